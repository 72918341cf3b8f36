#pragma once
#include "game/race/story/StoryModeSO.h"

namespace zento {

// Measures how well the player meets the objective of a story level. Calculates the stars at the finish.
class StoryObjectiveTracking {
public:
    static inline std::shared_ptr<StoryObjectiveTracking> instance; // null unless the current race is a story level
    StoryModeLevelDetails lvlDetails;
    int currentChapter = 0, currentLevel = 0; // from 0
    std::string bossName;
    SpriteAsset bossSprite;

    int starsGained = 0; // 0 to 3

    // ---- measurements; only those that the objective needs are updated ----
    int achievedPosition = 0;   // rank at the finish, from 1
    int finishTime = 0;         // seconds
    int nitrousCount = 0;       // how often nitrous was used or picked up
    float actionTimerValue = 0; // seconds of drifting, in the air, or with nitrous
    float speedTimerValue = 0;  // seconds at the required speed or faster

    void InitializeTracking(const StoryModeChapterSO& chapterContent, int chapter, int level);
    void ResetResults(); // call this before the same level is driven again

    void CheckAndUpdateProgressTimer(StoryObjectiveType type); // called in each frame while the car drifts, flies or uses nitrous
    void NitrousUseOrPick(StoryObjectiveType type);
    void CheckStayOnSpeedTimer(float shownSpeed); // called whenever the car updates its speed; km/h, as the speedometer shows it
    void FinishPositionAndTime(int rank, float seconds);
    void CalculateResult(); // sets starsGained

private:
    StoryObjectiveType ObjectiveType() const { return lvlDetails.starData[0].objectiveType; }
    int CalculateStarsGained() const;
    bool IsMet(const StarData& objective) const;
};

} // namespace zento
