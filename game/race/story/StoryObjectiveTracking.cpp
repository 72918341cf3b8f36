/*
 * Collects the measurements of a story race and turns them into zero to three stars.
 * InitializeTracking copies the level's data, and the calls during the race add to a measurement
 * when their type matches the level's objective. FinishPositionAndTime then stores the position or
 * the time, and CalculateResult compares the measurement with the targets. It has to run after
 * FinishPositionAndTime, because the 0 left by ResetResults would meet any position or time target
 * from 0 upwards.
 */
#include "game/race/story/StoryObjectiveTracking.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void StoryObjectiveTracking::InitializeTracking(const StoryModeChapterSO& chapterContent, int chapter, int level) {
    currentChapter = chapter;
    currentLevel = level;
    lvlDetails = chapterContent.lvlDetails.at(size_t(level));
    bossName = chapterContent.bossName;
    bossSprite = chapterContent.bossChar.value;
}

void StoryObjectiveTracking::ResetResults() {
    starsGained = 0;
    achievedPosition = 0;
    finishTime = 0;
    nitrousCount = 0;
    actionTimerValue = 0;
    speedTimerValue = 0;
}

void StoryObjectiveTracking::CheckAndUpdateProgressTimer(StoryObjectiveType type) {
    if (type == ObjectiveType()) actionTimerValue += Time::Delta();
}
void StoryObjectiveTracking::NitrousUseOrPick(StoryObjectiveType type) {
    if (type == ObjectiveType()) ++nitrousCount;
}
void StoryObjectiveTracking::CheckStayOnSpeedTimer(float shownSpeed) {
    const float requiredSpeed = float(lvlDetails.starData[0].objectiveTarget);
    if (ObjectiveType() == StoryObjectiveType::STAY_ON_SPEED && shownSpeed >= requiredSpeed) speedTimerValue += Time::Delta();
}

void StoryObjectiveTracking::FinishPositionAndTime(int rank, float seconds) {
    const StoryObjectiveType type = ObjectiveType();
    if (type == StoryObjectiveType::FINISH_POS || type == StoryObjectiveType::BOSS) achievedPosition = rank;
    else if (type == StoryObjectiveType::FINISH_TIME) finishTime = int(seconds);
}

void StoryObjectiveTracking::CalculateResult() {
    actionTimerValue = std::floor(actionTimerValue);
    speedTimerValue = std::floor(speedTimerValue);
    starsGained = CalculateStarsGained();
}

int StoryObjectiveTracking::CalculateStarsGained() const {
    // Tests from three stars downwards and stops at the first target met, so entry 0 must hold the
    // hardest target.
    if (IsMet(lvlDetails.starData[0])) return 3;
    if (IsMet(lvlDetails.starData[1])) return 2;
    if (IsMet(lvlDetails.starData[2])) return 1;
    return 0;
}

bool StoryObjectiveTracking::IsMet(const StarData& objective) const {
    switch (ObjectiveType()) {
    case StoryObjectiveType::FINISH_POS: return achievedPosition <= objective.objectiveTarget;
    case StoryObjectiveType::FINISH_TIME: return finishTime <= objective.objectiveTarget;
    case StoryObjectiveType::NITROUS_USE:
    case StoryObjectiveType::NITROUS_PICK: return nitrousCount >= objective.objectiveTarget;
    case StoryObjectiveType::DRIFT:
    case StoryObjectiveType::AIRBORNE:
    case StoryObjectiveType::UNDER_NITROUS: return int(actionTimerValue) >= objective.objectiveTarget;
    // For this objective, objectiveTarget is the required speed, so the seconds to reach are in
    // objectiveSubTarget.
    case StoryObjectiveType::STAY_ON_SPEED: return int(speedTimerValue) >= objective.objectiveSubTarget;
    // The targets aren't used here, so a boss level gives either three stars or none.
    case StoryObjectiveType::BOSS: return achievedPosition == 1;
    }
    return false;
}

} // namespace zento
