/*
 * Fills and animates a row. The pulse changes its scale and the slide its position; each is kept
 * in its own field, so that a new one can stop its predecessor without disturbing the other.
 */
#include "game/race/PlayerRankItem.h"

namespace zento {

static const RegisterComponent<PlayerRankItem> playerRankItem("PlayerRankItem");

void PlayerRankItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("playerName", playerName)("playerRank", playerRank)("powerUpsIcon_Img", powerUpsIcon_Img);
    fields("userHighlight", userHighlight)("badge_GO", badge_GO);
}

void PlayerRankItem::SetIdAndPlayerName(const std::string& playerId, const std::string& name, int joiningOrder) {
    id = playerId;
    itemName = name;
    if (playerName) playerName->SetText(LiteralText(name));
    // Join orders count from 0 and places from 1: join order 2 starts in place 3.
    currentPosition = previousPosition = joiningOrder + 1;
    SetRank(std::to_string(currentPosition));
    if (badge_GO) badge_GO->SetActive(false); // only races against others show it
}

void PlayerRankItem::ChangeColor() {
    for (const auto& label : {playerRank, playerName})
        if (label) label->SetColour(Colour::Black());
}

void PlayerRankItem::SetRank(const std::string& text) {
    if (playerRank) playerRank->SetText(text);
}

void PlayerRankItem::ZoomIn(Vector3 peak) {
    constexpr float seconds = 0.1f;
    // A pulse still running would keep setting the scale against the new one, which rises, holds
    // and falls for 0.1 s each.
    pulse.Stop();
    pulse = TweenSequence(this);
    pulse.Append(TweenScale(transform, peak, seconds)).Wait(seconds).Append(TweenScale(transform, 1, seconds)).InRealTime();
}

// Shows currentPosition, so the caller has to set that first.
void PlayerRankItem::MoveToPosition(Vector3 position) {
    SetRank(std::to_string(currentPosition));
    slide.Stop();
    slide = TweenLocalPosition(transform, position, 0.3f).Eased(Ease::Linear).InRealTime();
}

void PlayerRankItem::PutAt(Vector3 position) {
    // A tween left running would carry the row away again or leave it enlarged.
    slide.Stop();
    pulse.Stop();
    transform.SetLocalPosition(position);
    transform.SetLocalScale(1);
}

} // namespace zento
