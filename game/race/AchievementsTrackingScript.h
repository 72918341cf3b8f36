#pragma once
#include "game/Game.h"
#include "game/core/TrackValues.h"

#include <array>
#include <map>

namespace zento {

// What achievements can measure. The race server uses the same numbers.
enum class AchievementsTrackingType : int {
    SPEED = 1, // driving at top speed
    DRIFT = 2,
    AIRBORNE = 3,
    NITROUS = 4,
    BOOST = 5,
    DRAG = 6,
    CHANGER = 7,
    RAMP = 8,
    BOMB = 9,
    Key = 10,
    BOX = 11,
    CHARGE = 12,
    REPAIR = 13,
    TELEPORT = 14,
    ZC = 15,
    QP = 16,
};

// Measures the player's progress towards achievements in a multiplayer race. The race server names the achievements before the race, and
// receives one number for each of them after the race.
class AchievementsTrackingScript {
public:
    static inline std::shared_ptr<AchievementsTrackingScript> instance; // tracker of the current race; null if the server hasn't named any achievements

    // The ways to measure a type. The race server uses the same numbers.
    enum Measure {
        TotalSeconds = 0,
        LongestSeconds = 1, // the longest time without a break
        Pickups = 2,
        Uses = 3,
    };
    // Maps the id of each achievement to the types that it measures. The inner value is a Measure; unknown numbers are ignored.
    using MeasuresByAchievement = std::map<int, std::map<AchievementsTrackingType, int>>;

    void CacheCurrentRaceMissionsList(MeasuresByAchievement measures); // starts to track these achievements; missions have a tracker of their own
    // Adds up the time in which `isActive` is true, for example the duration of a drift. Call this in every update.
    void CheckAndUpdateProgressTimer(AchievementsTrackingType type, bool isActive);
    // Adds `pickValue` pickups if `isPick` is true, and `useValue` uses if `isUse` is true.
    void CheckAndUpdateProgressCount(AchievementsTrackingType type, bool isPick, int pickValue, bool isUse, int useValue);
    void OnRaceCompleteCacheFinalAchievementsData(); // sends the results to the race server
    std::string ComputeFinalJson();                  // returns the results as a JSON object: {"achievement id": number}

private:
    static constexpr int timedTypeCount = 4; // only the first four types are measured in seconds
    static bool IsTimed(AchievementsTrackingType type) { return int(type) >= 1 && int(type) <= timedTypeCount; }
    void UpdateRecordedSeconds(AchievementsTrackingType type); // copies the timers of this type to achievementsRecordedData

    MeasuresByAchievement achievementsRecievedData;
    std::map<AchievementsTrackingType, AchievementsTrackValues> achievementsRecordedData;
    std::map<int, int> achievementsFinalData; // results by achievement id
    // Timers in seconds. The index is the type, so the first entry isn't used.
    std::array<float, timedTypeCount + 1> continuousTimer{}, totalTimer{};
};

} // namespace zento
