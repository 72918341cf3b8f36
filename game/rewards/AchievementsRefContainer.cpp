/*
 * Fills one row of the achievement list and handles the claim of its reward. init copies the
 * achievement and draws stages, progress and rewards from it. A press on the claim button asks the
 * backend, and OnClaimAnswered then either offers the button again or lets the coins fly. The
 * copied achievement and onFinished are kept for that answer, so init must have run before a
 * claim.
 */
#include "game/rewards/AchievementsRefContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/profile/ProfileController.h"

namespace zento {

static const RegisterComponent<AchievementsRefContainer> achievementRow("AchievementsRefContainer");

static constexpr size_t firstReward = 0, liReward = 1; // indices in Achievements::rewards

void AchievementsRefContainer::init(const Achievements& newAchievement, Ref<UiRect> target, Action finishedAction) {
    achievement = newAchievement;
    coinTarget = target;
    onFinished = std::move(finishedAction);

    const int stageCount = int(progressionStageImg.size());
    // A level above the number of stage pictures marks no stage as completed. With three pictures,
    // level 2 marks stages 0 and 1.
    const bool isValidLevel = achievement.level <= stageCount;
    for (int stage = 0; stage < stageCount; ++stage) {
        const bool isCompleted = isValidLevel && stage < achievement.level;
        progressionStageImg[size_t(stage)]->SetSprite((isCompleted ? completedStageSprite : uncompletedStageSprite).value);
    }
    achievementNameTxt->SetText(achievement.title);
    achievementDescriptionTxt->SetText(achievement.sub_title);
    achievementProgressTxt->SetText(std::to_string(achievement.cur) + "/" + std::to_string(achievement.max));
    // A maximum of 0 gives an empty bar instead of a division by zero.
    achievementProgressSlider->SetFillAmount(achievement.max > 0 ? float(achievement.cur) / float(achievement.max) : 0);

    const bool areAllStagesCompleted = achievement.level == stageCount;
    completedRewardPanel->SetActive(areAllStagesCompleted);
    uncompletedRewardPanel->SetActive(!areAllStagesCompleted);
    // The rewards and the claim button aren't updated in this case, because they belong to a next
    // stage that doesn't exist.
    if (areAllStagesCompleted) return;
    // Makes both indices below valid: a shorter list is filled up with empty rewards, and further
    // entries are dropped.
    achievement.rewards.resize(2);
    SetRewardValue(achievement.rewards[firstReward], firstRewardImage, firstRewardTxt);
    SetRewardValue(achievement.rewards[liReward], secondRewardImage, secondRewardTxt);
    claimButton->SetActive(achievement.btn_status == 1);
}

void AchievementsRefContainer::SetRewardValue(const AchievementsReward& reward, const Ref<Picture>& icon, const Ref<Label>& text) {
    static const std::vector<std::string> rewardTypes{"", "ZC", "QP", "XP", "LI"}; // in the order of rewardSprite
    const auto found = std::ranges::find(rewardTypes, reward.t);
    // An unknown type falls back to entry 0, just like an empty one. The text then has no unit,
    // while "LI" with value "50" gives index 4 and "50 LI".
    const size_t type = found == rewardTypes.end() ? 0 : size_t(found - rewardTypes.begin());
    if (type < rewardSprite.size()) icon->SetSprite(rewardSprite[type].value);
    icon->SetColour(reward.t == "XP" ? Colour{0, 0.95f, 1, 1} : Colour::White());
    text->SetText(type == 0 ? reward.v : reward.v + " " + reward.t);
}

void AchievementsRefContainer::OnClick_Claim() {
    // Hidden before the request starts, so that a second press can't send another claim while the
    // answer is awaited.
    claimButton->SetActive(false);
    const auto onAnswered = [this](bool isClaimed) { OnClaimAnswered(isClaimed); };
    NetworkManager::instance->GetClaimableUTAction(this, achievement.trans_id, ClaimUTTypeEnum::Achievements, onAnswered);
}

void AchievementsRefContainer::OnClaimAnswered(bool isClaimed) {
    // After a refusal the button comes back, so the player can try again.
    claimButton->SetActive(!isClaimed);
    if (!isClaimed) {
        onFinished();
        return;
    }
    // The amount is stored as text. The entry exists because init has resized the list. The coins
    // show this second reward, not the first one.
    const float reward = float(Value(achievement.rewards[liReward].v).ToInt());
    ShowCoinsWon(reward, secondRewardTxt->transform.Position(), coinTarget->transform.Position(), CoinTypes::LI, onFinished);
    // Requests the profile again after the claim, provided that its screen exists.
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->ProfileDetailsAPI();
}

void AchievementsRefContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("progressionStageImg", progressionStageImg)("uncompletedStageSprite", uncompletedStageSprite);
    fields("completedStageSprite", completedStageSprite)("achievementNameTxt", achievementNameTxt);
    fields("achievementDescriptionTxt", achievementDescriptionTxt)("achievementProgressTxt", achievementProgressTxt);
    fields("achievementProgressSlider", achievementProgressSlider)("rewardSprite", rewardSprite)("firstRewardImage", firstRewardImage);
    fields("secondRewardImage", secondRewardImage)("firstRewardTxt", firstRewardTxt)("secondRewardTxt", secondRewardTxt);
    fields("claimButton", claimButton)("uncompletedRewardPanel", uncompletedRewardPanel)("completedRewardPanel", completedRewardPanel);
    fields.Operation("OnClick_Claim", &AchievementsRefContainer::OnClick_Claim, this);
}

} // namespace zento
