#include "game/social/LbReferenceContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<LbReferenceContainer> lbReferenceContainer("LbReferenceContainer");

// A row is used again for somebody else, who may have no such picture.
static void Show(Picture& picture, const SpriteAsset& sprite) {
    picture.SetSprite(sprite);
    picture.object.SetActive(sprite != nullptr);
}

void LbReferenceContainer::Init(int place, const std::string& name, const std::string& league, int batch_id, const std::string& score,
                                const std::string& rewardType, const std::string& rewardValue) {
    const SpriteAsset medal = place == 1   ? firstPlaceIcon_Sprite.value
                              : place == 2 ? secondPlaceIcon_Sprite.value
                              : place == 3 ? thirdPlaceIcon_Sprite.value
                                           : nullptr;
    Show(*positionIcon_Img, medal);
    place_Text->SetText(std::to_string(place));
    place_Text->SetColour(medal ? medalPlaceColour : placeColour);
    name_Text->SetText(LiteralText(name));
    score_Text->SetText(score);
    rewardValue_Text->SetText(rewardValue);
    Show(*reward_Img, rewardType == "ZC" ? ZC_Sprite.value : rewardType == "QP" ? QP_Sprite.value : nullptr);
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    Show(*badge_Img, batch_id >= 1 && batch_id <= int(badges.size()) ? badges[size_t(batch_id - 1)].value : nullptr);
    ShowLeague(league);
}

void LbReferenceContainer::ShowLeague(const std::string& league) {
    ResetOnDisable();
    leagueLoad = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + league);
    leagueLoad.WhenDone(this, [this](const AssetHandle<Sprite>& done) {
        if (done.HasSucceeded()) Show(*leagueIcon_Img, done.Result());
    });
}

void LbReferenceContainer::ResetOnDisable() {
    Show(*leagueIcon_Img, nullptr);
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
