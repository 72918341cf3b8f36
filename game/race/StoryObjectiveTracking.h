#pragma once
#include "game/race/StoryModeSO.h"

namespace zento {

// Measures what the stars of the driven story level are won with, and turns it into stars at the finish.
class StoryObjectiveTracking {
public:
    static inline std::shared_ptr<StoryObjectiveTracking> instance; // of the current race
    StoryModeLevelDetails lvlDetails;
    int currentChapter = 0, currentLevel = 0; // from 0
    std::string bossName;
    SpriteAsset bossSprite;

    int starsGained = 0;      // 0 to 3
    int achievedPosition = 0; // 1 is the first
    int finishTime = 0;       // s
    int nitrousCount = 0;
    float actionTimerValue = 0; // s of drift, flight or nitrous
    float speedTimerValue = 0;  // s at the speed asked for, or above

    void InitializeTracking(const StoryModeChapterSO& chapterContent, int chapter, int level);
    void StartAgain(); // the same level, from nothing

    void CheckAndUpdateProgressTimer(StoryObjectiveType type); // each frame that it lasts
    void NitrousUseOrPick(StoryObjectiveType type);
    void CheckStayOnSpeedTimer(float shownSpeed);
    void FinishPositionAndTime(int rank, float seconds);
    void CalculateResult();

private:
    StoryObjectiveType Kind() const { return lvlDetails.starData[0].objectiveType; }
    int CalculateStarsGained();
};

} // namespace zento
