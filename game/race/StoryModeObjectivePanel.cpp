/*
 * Presents a chosen level with its objectives, the stars already won and the rewards still open,
 * and holds the action that starts its race. ShowPanel fills everything in before it activates the
 * object, and Deactivated takes back what must not outlast the showing. The action therefore lives
 * only from one ShowPanel to the race button or the closing.
 */
#include "game/race/StoryModeObjectivePanel.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

static const RegisterComponent<StoryModeObjectivePanel> storyModeObjectivePanel("StoryModeObjectivePanel");

void StoryModeObjectivePanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("titleText", titleText)("objectivesBlock", objectivesBlock)("bossBlock", bossBlock)("completedMark", completedMark);
    fields("objectiveTexts", objectiveTexts)("starImages", starImages)("starWon", starWon)("rewards", rewards);
    fields.Operation("OnRaceBtnClicked", &StoryModeObjectivePanel::OnRaceBtnClicked, this).Operation("Close", &StoryModeObjectivePanel::Close, this);
}

void StoryModeObjectivePanel::ShowPanel(const std::string& title, const StoryModeLevelDetails& level, int won, Action onRace) {
    constexpr int all = 3;
    titleText->SetText(title);
    objectivesBlock->SetActive(!level.isBossLvl);
    bossBlock->SetActive(level.isBossLvl);
    // A level has three entries, so there may be at most three texts.
    for (size_t i = 0; i < objectiveTexts.size(); ++i) objectiveTexts[i]->SetText(level.starData[i].objective());
    // With 2 stars won, the first two pictures get the won star and the third has its override
    // removed, which matters when another level was shown before.
    for (size_t i = 0; i < starImages.size(); ++i) starImages[i]->SetOverrideSprite(int(i) < won ? starWon.value : nullptr);
    completedMark->SetActive(won >= all);
    ShowReward(StoryRewardType::XP, " XP", level, won);
    ShowReward(StoryRewardType::ZC, " ZC", level, won);
    ShowReward(StoryRewardType::LI, " LI", level, won);
    ShowReward(StoryRewardType::QP, " QP", level, won);
    raceAction = std::move(onRace);
    object.SetActive(true);
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(false);
}

// As much as the stars that are still to be won will grant.
void StoryModeObjectivePanel::ShowReward(StoryRewardType type, const char* unit, const StoryModeLevelDetails& level, int won) {
    const Reward& reward = rewards[size_t(type)];
    EnumMap<StoryRewardType, int> first = level.starData[0].rewardsValues;
    // The first entry decides whether the currency has a line, not the amount that is left to win.
    reward.line->SetActive(first[type] >= 1);
    reward.text->SetText(std::to_string(level.RewardFor(type, won, 3)) + unit);
}

void StoryModeObjectivePanel::OnRaceBtnClicked() { CallOnce(raceAction); }

// Counterpart of ShowPanel: without the action, a later tap cannot start the race of a level that
// is no longer shown, and the floating icon comes back.
void StoryModeObjectivePanel::Deactivated() {
    raceAction = nullptr;
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(true);
    for (const auto& star : starImages)
        if (star) star->SetOverrideSprite(nullptr);
}

} // namespace zento
