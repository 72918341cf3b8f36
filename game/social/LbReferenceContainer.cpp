/*
 * Fills a leaderboard row from plain values and hides the pictures that have no sprite. Texts,
 * medal, reward and badge are set at once, while the league's icon appears when its load has
 * finished. The row holds the load handle until it is filled again or reset.
 */
#include "game/social/LbReferenceContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<LbReferenceContainer> lbReferenceContainer("LbReferenceContainer");

// Hides the picture if there is no sprite. Otherwise a reused row would still show the picture of another player.
static void ShowOrHide(Picture& picture, const SpriteAsset& sprite) {
    picture.SetSprite(sprite);
    picture.object.SetActive(sprite != nullptr);
}

void LbReferenceContainer::Init(int rank, const std::string& name, const std::string& league, int batch_id, const std::string& score,
                                const std::string& rewardType, const std::string& rewardValue) {
    // From rank 4 on the medal stays empty, which hides its picture and selects the normal colour
    // for the rank.
    SpriteAsset medal;
    if (rank == 1) medal = firstPlaceIcon_Sprite.value;
    else if (rank == 2) medal = secondPlaceIcon_Sprite.value;
    else if (rank == 3) medal = thirdPlaceIcon_Sprite.value;
    ShowOrHide(*positionIcon_Img, medal);
    place_Text->SetText(std::to_string(rank));
    place_Text->SetColour(medal ? medalPlaceColour : placeColour);

    name_Text->SetText(LiteralText(name));
    score_Text->SetText(score);

    SpriteAsset rewardIcon;
    if (rewardType == "ZC") rewardIcon = ZC_Sprite.value;
    else if (rewardType == "QP") rewardIcon = QP_Sprite.value;
    rewardValue_Text->SetText(rewardValue);
    ShowOrHide(*reward_Img, rewardIcon);

    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // Badge numbers start at 1, so number 3 takes badges[2]. With 0 or a number beyond the list,
    // the badge is hidden.
    const bool hasBadge = batch_id >= 1 && batch_id <= int(badges.size());
    ShowOrHide(*badge_Img, hasBadge ? badges[size_t(batch_id - 1)].value : nullptr);
    LoadLeagueIcon(league);
}

void LbReferenceContainer::LoadLeagueIcon(const std::string& league) {
    // Hides the old icon and gives up its handle first, since a row can be filled again without
    // returning to the pool. If the new load fails, the picture stays hidden.
    ResetOnDisable();
    leagueLoad = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + league);
    leagueLoad.WhenDone(this, [this](const AssetHandle<Sprite>& icon) {
        if (icon.HasSucceeded()) ShowOrHide(*leagueIcon_Img, icon.Result());
    });
}

void LbReferenceContainer::ResetOnDisable() {
    // The sprite is taken off the picture before its handle is released, so the picture doesn't go
    // on using an icon that may be unloaded.
    ShowOrHide(*leagueIcon_Img, nullptr);
    leagueLoad.Release();
}

void LbReferenceContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("place_Text", place_Text)("name_Text", name_Text)("score_Text", score_Text)("rewardValue_Text", rewardValue_Text);
    fields("leagueIcon_Img", leagueIcon_Img)("badge_Img", badge_Img)("positionIcon_Img", positionIcon_Img)("reward_Img", reward_Img);
    fields("firstPlaceIcon_Sprite", firstPlaceIcon_Sprite)("secondPlaceIcon_Sprite", secondPlaceIcon_Sprite);
    fields("thirdPlaceIcon_Sprite", thirdPlaceIcon_Sprite)("ZC_Sprite", ZC_Sprite)("QP_Sprite", QP_Sprite);
    fields("placeColour", placeColour)("medalPlaceColour", medalPlaceColour);
}

} // namespace zento
