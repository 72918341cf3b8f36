#include "game/race/story/StoryModeObjectivePanel.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

static const RegisterComponent<StoryModeObjectivePanel> storyModeObjectivePanel("StoryModeObjectivePanel");

void StoryModeObjectivePanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("titleText", titleText)("objectivesBlock", objectivesBlock)("bossBlock", bossBlock)("completedMark", completedMark)("rewardStars", rewardStars);
    fields("objectiveTexts", objectiveTexts)("starImages", starImages)("starWon", starWon)("rewards", rewards);
    fields.Operation("OnRaceBtnClicked", &StoryModeObjectivePanel::OnRaceBtnClicked, this).Operation("Close", &StoryModeObjectivePanel::Close, this);
}

void StoryModeObjectivePanel::ShowPanel(const std::string& title, const StoryModeLevelDetails& level, int starsWon, Action startRace) {
    constexpr int allStars = 3;
    titleText->SetText(title);
    objectivesBlock->SetActive(!level.isBossLvl);
    bossBlock->SetActive(level.isBossLvl);
    for (size_t i = 0; i < objectiveTexts.size(); ++i) objectiveTexts[i]->SetText(level.starData[i].objective());
    for (size_t i = 0; i < starImages.size(); ++i) starImages[i]->SetOverrideSprite(int(i) < starsWon ? starWon.value : nullptr);
    completedMark->SetActive(starsWon >= allStars);
    rewardStars->SetActive(starsWon < allStars && !level.isBossLvl);
    ShowReward(StoryRewardType::XP, " XP", level, starsWon);
    ShowReward(StoryRewardType::ZC, " ZC", level, starsWon);
    ShowReward(StoryRewardType::LI, " LI", level, starsWon);
    ShowReward(StoryRewardType::QP, " QP", level, starsWon);
    raceAction = std::move(startRace);
    object.SetActive(true);
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(false);
}

// Shows how much the player gets for the stars that are still missing. Hides the line if there is nothing of this kind left to win.
void StoryModeObjectivePanel::ShowReward(StoryRewardType type, const char* unit, const StoryModeLevelDetails& level, int starsWon) {
    constexpr int allStars = 3;
    const Reward& reward = rewards[size_t(type)];
    const int amount = level.RewardForNewStars(type, starsWon, allStars);
    reward.line->SetActive(amount > 0);
    reward.text->SetText(std::to_string(amount) + unit);
}

void StoryModeObjectivePanel::OnRaceBtnClicked() { CallOnce(raceAction); }

void StoryModeObjectivePanel::Deactivated() {
    raceAction = nullptr;
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(true);
    for (const auto& star : starImages)
        if (star) star->SetOverrideSprite(nullptr);
}

} // namespace zento
