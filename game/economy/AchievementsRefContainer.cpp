/*
 * Fills the panel of one achievement and sees its claim through. init draws stages, texts and
 * rewards, and keeps a copy of the record, which the later steps read. OnClick_Claim sends the
 * claim, and the reply comes to OnClaimed. From there onAnswered runs at once after a refusal, or
 * when the coins are counted after a success, so init has to come before a press.
 */
#include "game/economy/AchievementsRefContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinAnimationb.h"
#include "game/economy/ProfileController.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<AchievementsRefContainer> achievementRow("AchievementsRefContainer");

static constexpr size_t paid = 1; // the reward in LI, whose coins fly

void AchievementsRefContainer::init(const Achievements& shown, Ref<UiRect> target, Action whenAnswered) {
    achievement = shown;
    coinTarget = target;
    onAnswered = std::move(whenAnswered);
    const int stages = int(progressionStageImg.size());
    // A level beyond the number of pictures marks no stage as done. With three pictures, level 2
    // marks the first two, level 3 all three, and level 4 none.
    for (int stage = 0; stage < stages; ++stage)
        progressionStageImg[size_t(stage)]->SetSprite(
            (stage < achievement.level && achievement.level <= stages ? completedStageSprite : uncompletedStageSprite).value);
    achievementNameTxt->SetText(achievement.title);
    achievementDescriptionTxt->SetText(achievement.sub_title);
    achievementProgressTxt->SetText(std::to_string(achievement.cur) + "/" + std::to_string(achievement.max));
    achievementProgressSlider->SetFillAmount(achievement.max > 0 ? float(achievement.cur) / float(achievement.max) : 0);
    const bool isComplete = achievement.level == stages;
    completedRewardPanel->SetActive(isComplete);
    uncompletedRewardPanel->SetActive(!isComplete);
    // A finished achievement has no next reward, so neither the reward fields nor the claim button
    // are touched.
    if (isComplete) return;
    // The backend may send fewer than two rewards; the empty ones added here keep both indices
    // valid, also for OnClaimed later.
    achievement.rewards.resize(2);
    SetRewardValue(achievement.rewards[0], firstRewardImage, firstRewardTxt);
    SetRewardValue(achievement.rewards[paid], secondRewardImage, secondRewardTxt);
    claimButton->SetActive(achievement.btn_status == 1);
}

// The place of reward.t in kinds is also the index into rewardSprite, so both must keep the same
// order. "LI" with "50" takes sprite 4 and reads "50 LI"; an unknown kind takes sprite 0 and shows
// its value without a unit.
void AchievementsRefContainer::SetRewardValue(const AchievementsReward& reward, const Ref<Picture>& icon, const Ref<Label>& text) {
    static const std::vector<std::string> kinds{"", "ZC", "QP", "XP", "LI"};
    const auto found = std::ranges::find(kinds, reward.t);
    const size_t kind = found == kinds.end() ? 0 : size_t(found - kinds.begin());
    if (kind < rewardSprite.size()) icon->SetSprite(rewardSprite[kind].value);
    icon->SetColour(reward.t == "XP" ? Colour{0, 0.95f, 1, 1} : Colour::White());
    text->SetText(kind == 0 ? reward.v : reward.v + " " + reward.t);
}

void AchievementsRefContainer::OnClick_Claim() {
    // Hidden before the request goes out, so that a second press cannot send the claim again; a
    // refusal brings it back.
    claimButton->SetActive(false);
    NetworkManager::instance->GetClaimableUTAction(this, achievement.trans_id, ClaimUTTypeEnum::Achievements, [this](bool isClaimed) { OnClaimed(isClaimed); });
}

void AchievementsRefContainer::OnClaimed(bool isClaimed) {
    claimButton->SetActive(!isClaimed);
    if (!isClaimed) return onAnswered();
    const float won = float(Value(achievement.rewards[paid].v).ToInt());
    // onAnswered goes along with the coins, and runs at once if their screen cannot be found.
    ShowCoinsWon(won, secondRewardTxt->transform.Position(), coinTarget->transform.Position(), CoinTypes::LI, onAnswered);
    if (auto* screen = FindScreen<ProfileController>(ScreenName::Profile)) screen->ProfileDetailsAPI();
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
