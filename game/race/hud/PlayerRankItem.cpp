/*
 * One row of a ranking list: it shows a player's name, rank, badge and status marks, and animates
 * its own movement. currentPosition starts from the join order, and MoveToPosition writes it as
 * the rank when the row slides. The slide changes the position and the pulse changes the scale, so
 * both can run at once.
 */
#include "game/race/hud/PlayerRankItem.h"

#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"

namespace zento {

static const RegisterComponent<PlayerRankItem> playerRankItem("PlayerRankItem");

void PlayerRankItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("playerName", playerName)("playerRank", playerRank)("powerUpsIcon_Img", powerUpsIcon_Img);
    fields("userHighlight", userHighlight)("badge_GO", badge_GO)("badge_Img", badge_Img);
    fields("emojiIcon_Image", emojiIcon_Image)("disconnectedImage", disconnectedImage)("tickImage", tickImage);
    fields("eliminatedImage", eliminatedImage)("highPingImgObj", highPingImgObj)("bgImgobj", bgImgobj);
}

void PlayerRankItem::SetIdAndPlayerName(const std::string& playerId, const std::string& name, int joinOrder) {
    id = playerId;
    itemName = name;
    if (playerName) playerName->SetText(LiteralText(name));
    // The join order counts from 0 and the rank from 1, so a join order of 2 is shown as rank 3.
    // Both positions start equal, so a new row does not look as if it had moved.
    currentPosition = joinOrder + 1;
    previousPosition = currentPosition;
    SetRank(std::to_string(currentPosition));
    // Outside multiplayer there is no socket to ask. The badge number is then 0, which hides the
    // badge.
    const MySocketManager* socket = GameManager::instance->Is_Multiplayer ? MySocketManager::instance.Get() : nullptr;
    ShowBadge(socket ? socket->IsNFTUser(joinOrder) : 0);
}

// Badge numbers start at 1. With three sprites, badge 3 uses index 2, while 0 or 4 hides the
// badge.
void PlayerRankItem::ShowBadge(int badgeNumber) {
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    const bool hasBadge = badgeNumber >= 1 && badgeNumber <= int(badges.size());
    if (badge_GO) badge_GO->SetActive(hasBadge);
    if (badge_Img && hasBadge) badge_Img->SetSprite(badges[size_t(badgeNumber - 1)].value);
}

void PlayerRankItem::ChangeColor() {
    for (const auto& label : {playerRank, playerName})
        if (label) label->SetColour(Colour::Black());
    if (powerUpsIcon_Img) powerUpsIcon_Img->SetColour(Colour::Black());
}

void PlayerRankItem::SetRank(const std::string& text) {
    if (playerRank) playerRank->SetText(text);
}

void PlayerRankItem::SetConnectedStatus(bool isConnected) {
    if (disconnectedImage) disconnectedImage->SetActive(!isConnected);
}

// Exactly one of the two objects is active, so the high ping picture takes the place of the normal
// background.
void PlayerRankItem::SetHighPing(bool isHigh) {
    if (highPingImgObj) highPingImgObj->SetActive(isHigh);
    if (bgImgobj) bgImgobj->SetActive(!isHigh);
}

void PlayerRankItem::SetAsRaceCompleted() {
    if (emojiIcon_Image) emojiIcon_Image->object.SetActive(false);
    const auto& mark = GameManager::_gameMode == GameMode::ELIMINATION ? eliminatedImage : tickImage;
    if (mark) mark->SetActive(true);
}

// Grows, holds and shrinks for 0.1 s each, so a pulse lasts 0.3 s and ends at a scale of 1.
void PlayerRankItem::ZoomIn(Vector3 maxScale) {
    constexpr float stepTime = 0.1f; // seconds
    pulse.Stop();
    pulse = TweenSequence(this);
    pulse.Append(TweenScale(transform, maxScale, stepTime)).Wait(stepTime).Append(TweenScale(transform, 1, stepTime)).InRealTime();
}

// Set currentPosition before this call, because the rank text is taken from it and not from the
// target position.
void PlayerRankItem::MoveToPosition(Vector3 position) {
    SetRank(std::to_string(currentPosition));
    slide.Stop();
    constexpr float slideTime = 0.3f; // seconds
    slide = TweenLocalPosition(transform, position, slideTime).Eased(Ease::Linear).InRealTime();
}

// Both tweens have to stop first, or they would overwrite the values set here. The scale is reset
// because a pulse that is cut off can leave the row enlarged.
void PlayerRankItem::JumpToPosition(Vector3 position) {
    slide.Stop();
    pulse.Stop();
    transform.SetLocalPosition(position);
    transform.SetLocalScale(1);
}

} // namespace zento
