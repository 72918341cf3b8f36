#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

// A row of the leaderboard. It shows a player with their rank, score and reward.
class LbReferenceContainer : public Component {
public:
    // `league` is the number of the league, and `batch_id` the number of the badge, from 1. `rewardType` is "ZC", "QP" or empty.
    void Init(int rank, const std::string& name, const std::string& league, int batch_id, const std::string& score, const std::string& rewardType,
              const std::string& rewardValue);
    void ResetOnDisable(); // called by PooledRows when the row returns to the pool
    void Describe(Fields& fields) override;

private:
    void LoadLeagueIcon(const std::string& league);

    Ref<Label> place_Text, name_Text, score_Text, rewardValue_Text;
    Ref<Picture> leagueIcon_Img, badge_Img, positionIcon_Img, reward_Img;
    Asset<Sprite> firstPlaceIcon_Sprite, secondPlaceIcon_Sprite, thirdPlaceIcon_Sprite, ZC_Sprite, QP_Sprite;
    Colour placeColour;             // colour of the rank
    Colour medalPlaceColour;        // colour of the rank if there is a medal behind it
    AssetHandle<Sprite> leagueLoad; // keeps the league's icon loaded
};

} // namespace zento
