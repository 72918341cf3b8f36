#pragma once
#include "game/Game.h"
#include "game/online/records/RewardRecords.h"

#include <array>

namespace zento {

// An achievement: how many of its three stages are done, how far the next one is, and what that pays.
class AchievementsRefContainer : public Component {
public:
    void init(const Achievements& achievement, Ref<UiRect> coinTarget, Action onAnswered); // and the coins have arrived
    void OnClick_Claim();
    void Describe(Fields& fields) override;

private:
    void SetRewardValue(const AchievementsReward& reward, const Ref<Picture>& icon, const Ref<Label>& text);
    void OnClaimed(bool isClaimed);

    Achievements achievement;
    Ref<UiRect> coinTarget;
    Action onAnswered;

    std::vector<Ref<Picture>> progressionStageImg;
    Asset<Sprite> uncompletedStageSprite, completedStageSprite;
    Ref<Label> achievementNameTxt, achievementDescriptionTxt, achievementProgressTxt;
    Ref<Picture> achievementProgressSlider;
    std::vector<Asset<Sprite>> rewardSprite; // other, ZC, QP, XP, LI
    Ref<Picture> firstRewardImage, secondRewardImage;
    Ref<Label> firstRewardTxt, secondRewardTxt;
    Ref<SceneObject> claimButton, uncompletedRewardPanel, completedRewardPanel;
};

} // namespace zento
