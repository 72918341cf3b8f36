#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

// A racer on the leaderboard.
class LbReferenceContainer : public Component {
public:
    void Init(int place, const std::string& name, const std::string& league, int batch_id, const std::string& score, const std::string& rewardType,
              const std::string& rewardValue);
    void ResetOnDisable(); // it goes back to its pool
    void Describe(Fields& fields) override;

private:
    void ShowLeague(const std::string& league);

    Ref<Label> place_Text, name_Text, score_Text, rewardValue_Text;
    Ref<Picture> leagueIcon_Img, badge_Img, positionIcon_Img, reward_Img;
    Asset<Sprite> firstPlaceIcon_Sprite, secondPlaceIcon_Sprite, thirdPlaceIcon_Sprite, ZC_Sprite, QP_Sprite;
    Colour placeColour, medalPlaceColour; // of the place's text, without and with a medal
    AssetHandle<Sprite> leagueLoad;
};

} // namespace zento
