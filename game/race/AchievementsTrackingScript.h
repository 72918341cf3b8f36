#pragma once
#include "game/Game.h"
#include "game/core/TrackValues.h"

#include <array>
#include <map>

namespace zento {

// What achievements measure. The first four have a duration, all have counts.
enum class AchievementsTrackingType : int {
    SPEED = 1,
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

// Measures the achievements that the server names for a race against others, and tells it how far they came.
class AchievementsTrackingScript {
public:
    static inline std::shared_ptr<AchievementsTrackingScript> instance; // of the current race; none when it has no achievements
    enum Measure { TotalSeconds = 0, LongestSeconds = 1, Pickups = 2, Uses = 3 };
    using MeasuresByAchievement = std::map<int, std::map<AchievementsTrackingType, int>>; // by achievement: what is measured, and how

    void CacheCurrentRaceMissionsList(MeasuresByAchievement wanted);
    void CheckAndUpdateProgressTimer(AchievementsTrackingType type, bool isActive); // every frame
    void CheckAndUpdateProgressCount(AchievementsTrackingType type, bool isPick, int pickValue, bool isUse, int useValue);
    void OnRaceCompleteCacheFinalAchievementsData();
    std::string FinalJson(); // by achievement

private:
    static constexpr int timed = 4; // types that have a duration
    void TakeTimes(AchievementsTrackingType type, AchievementsTrackValues& values) const;

    MeasuresByAchievement achievementsRecievedData;
    std::map<AchievementsTrackingType, AchievementsTrackValues> achievementsRecordedData;
    std::map<int, int> achievementsFinalData;
    std::array<float, timed + 1> continuousTimer{}, totalTimer{}; // s, by type
};

} // namespace zento
