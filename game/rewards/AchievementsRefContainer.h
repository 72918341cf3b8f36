#pragma once
#include "game/Game.h"
#include "game/online/records/RewardRecords.h"

#include <array>

namespace zento {

// A row with an achievement. An achievement has three stages. The row shows the completed ones, the progress of the next one, and its rewards.
class AchievementsRefContainer : public Component {
public:
    // `onFinished` is called after a press on the claim button: when the coins have arrived, or immediately if the reward wasn't granted.
    void init(const Achievements& achievement, Ref<UiRect> coinTarget, Action onFinished);
    void OnClick_Claim();
    void Describe(Fields& fields) override;

private:
    void SetRewardValue(const AchievementsReward& reward, const Ref<Picture>& icon, const Ref<Label>& text);
    void OnClaimAnswered(bool isClaimed);

    Achievements achievement;
    Ref<UiRect> coinTarget; // the coins of the reward fly to this balance
    Action onFinished;

    std::vector<Ref<Picture>> progressionStageImg; // one for each stage
    Asset<Sprite> uncompletedStageSprite, completedStageSprite;
    Ref<Label> achievementNameTxt, achievementDescriptionTxt, achievementProgressTxt;
    Ref<Picture> achievementProgressSlider;
    std::vector<Asset<Sprite>> rewardSprite; // icons of the rewards: the first for unknown kinds, then ZC, QP, XP and LI
    Ref<Picture> firstRewardImage, secondRewardImage;
    Ref<Label> firstRewardTxt, secondRewardTxt;
    Ref<SceneObject> claimButton, uncompletedRewardPanel, completedRewardPanel;
};

} // namespace zento
