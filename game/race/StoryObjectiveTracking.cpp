/*
 * Measures one quantity during a story race and grades it at the finish. The first star entry
 * names the kind of objective, and reports of other kinds are ignored, so the race can report
 * everything without knowing the level. InitializeTracking comes first, then the measurements,
 * then FinishPositionAndTime, and CalculateResult last.
 */
#include "game/race/StoryObjectiveTracking.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void StoryObjectiveTracking::InitializeTracking(const StoryModeChapterSO& chapterContent, int chapter, int level) {
    currentChapter = chapter;
    currentLevel = level;
    // A copy, so the tracking does not depend on the content staying loaded. A level out of range
    // throws here.
    lvlDetails = chapterContent.lvlDetails.at(size_t(level));
    bossName = chapterContent.bossName; // a boss keeps the name when the level is driven again
    bossSprite = chapterContent.bossChar.value;
}

void StoryObjectiveTracking::StartAgain() {
    starsGained = achievedPosition = finishTime = nitrousCount = 0;
    actionTimerValue = speedTimerValue = 0;
}

void StoryObjectiveTracking::CheckAndUpdateProgressTimer(StoryObjectiveType type) {
    if (type == Kind()) actionTimerValue += Time::Delta();
}
void StoryObjectiveTracking::NitrousUseOrPick(StoryObjectiveType type) {
    if (type == Kind()) ++nitrousCount;
}
// The speed comes from the first entry alone; the entries' sub-targets say how many seconds are
// needed for each number of stars.
void StoryObjectiveTracking::CheckStayOnSpeedTimer(float shownSpeed) {
    if (Kind() == StoryObjectiveType::STAY_ON_SPEED && shownSpeed >= float(lvlDetails.starData[0].objectiveTarget)) speedTimerValue += Time::Delta();
}

void StoryObjectiveTracking::FinishPositionAndTime(int rank, float seconds) {
    if (Kind() == StoryObjectiveType::FINISH_POS || Kind() == StoryObjectiveType::BOSS) achievedPosition = rank;
    else if (Kind() == StoryObjectiveType::FINISH_TIME) finishTime = int(seconds);
}

void StoryObjectiveTracking::CalculateResult() { starsGained = CalculateStarsGained(); }

int StoryObjectiveTracking::CalculateStarsGained() {
    // The entries run from the hardest to the easiest, and the first one reached decides. With
    // places 1, 2 and 3 as targets, a second place fails the first, meets the second and gives 3 -
    // 1 = 2 stars; a fourth place gives 0.
    const auto first = [&](const auto& isReached) {
        for (int i = 0; i < 3; ++i)
            if (isReached(lvlDetails.starData[size_t(i)])) return 3 - i;
        return 0;
    };
    // A value still at 0 would meet such a target, so the finish has to be recorded before the
    // result is calculated.
    const auto atMost = [&](int value) { return first([value](const StarData& star) { return value <= star.objectiveTarget; }); };
    const auto atLeast = [&](int value) { return first([value](const StarData& star) { return value >= star.objectiveTarget; }); };
    switch (Kind()) {
    case StoryObjectiveType::FINISH_POS: return atMost(achievedPosition);
    case StoryObjectiveType::FINISH_TIME: return atMost(finishTime);
    case StoryObjectiveType::NITROUS_USE:
    case StoryObjectiveType::NITROUS_PICK: return atLeast(nitrousCount);
    case StoryObjectiveType::DRIFT:
    case StoryObjectiveType::AIRBORNE:
    // The stored time is rounded down as well, so what is read afterwards agrees with the grading:
    // 9.8 s counts as 9 and misses a target of 10.
    case StoryObjectiveType::UNDER_NITROUS: actionTimerValue = std::floor(actionTimerValue); return atLeast(int(actionTimerValue));
    case StoryObjectiveType::STAY_ON_SPEED:
        speedTimerValue = std::floor(speedTimerValue);
        return first([this](const StarData& star) { return int(speedTimerValue) >= star.objectiveSubTarget; });
    // All or nothing: the targets are not looked at.
    case StoryObjectiveType::BOSS: return achievedPosition == 1 ? 3 : 0;
    }
    return 0;
}

} // namespace zento
