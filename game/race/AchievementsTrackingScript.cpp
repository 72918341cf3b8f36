/*
 * Turns the flags and pickup events of one race into a whole number for each achievement. Values
 * are recorded by type, not by achievement, so achievements that share a type read the same
 * record. CacheCurrentRaceMissionsList has to run first, because both update methods drop a type
 * without a record; which value counts for an achievement is decided only when the JSON is built.
 */
#include "game/race/AchievementsTrackingScript.h"

#include "engine/time/Time.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>
#include <optional>

namespace zento {

void AchievementsTrackingScript::CacheCurrentRaceMissionsList(MeasuresByAchievement measures) {
    achievementsRecievedData = std::move(measures);
    achievementsRecordedData.clear();
    achievementsFinalData.clear();
    for (const auto& [achievementId, measuredTypes] : achievementsRecievedData) {
        achievementsFinalData[achievementId] = 0;
        // The existence of a record marks the type as tracked.
        for (const auto& [type, measure] : measuredTypes) achievementsRecordedData[type] = {};
    }
}

// The type must be timed and have a record: the index has to fit the timer arrays, and at() throws
// for a missing record.
void AchievementsTrackingScript::UpdateRecordedSeconds(AchievementsTrackingType type) {
    AchievementsTrackValues& values = achievementsRecordedData.at(type);
    // Fractions are cut off here, not in the timers. Drifts of 2.6 and 1.9 seconds give a timeC of
    // 2 and a timeO of 4, from 4.5.
    values.timeC = std::max(values.timeC, int(continuousTimer[size_t(type)]));
    values.timeO = int(totalTimer[size_t(type)]);
}

void AchievementsTrackingScript::CheckAndUpdateProgressTimer(AchievementsTrackingType type, bool isActive) {
    if (!IsTimed(type) || !achievementsRecordedData.contains(type)) return;
    if (isActive) {
        totalTimer[size_t(type)] += Time::Delta();
        continuousTimer[size_t(type)] += Time::Delta();
    } else {
        // Record the stretch that just ended before its timer is cleared, or it would be lost for
        // timeC.
        UpdateRecordedSeconds(type);
        continuousTimer[size_t(type)] = 0;
    }
}

void AchievementsTrackingScript::CheckAndUpdateProgressCount(AchievementsTrackingType type, bool isPick, int pickValue, bool isUse, int useValue) {
    // find() doesn't add a record for an untracked type, as operator[] would.
    const auto recorded = achievementsRecordedData.find(type);
    if (recorded == achievementsRecordedData.end()) return;
    if (isPick) recorded->second.pickCount += pickValue;
    if (isUse) recorded->second.useCount += useValue;
}

// Returns nothing if this version of the game doesn't know the measure.
static std::optional<int> MeasuredValue(const AchievementsTrackValues& values, int measure) {
    switch (measure) {
    case AchievementsTrackingScript::TotalSeconds: return values.timeO;
    case AchievementsTrackingScript::LongestSeconds: return values.timeC;
    case AchievementsTrackingScript::Pickups: return values.pickCount;
    case AchievementsTrackingScript::Uses: return values.useCount;
    default: return std::nullopt;
    }
}

std::string AchievementsTrackingScript::ComputeFinalJson() {
    for (const auto& [type, values] : achievementsRecordedData)
        if (IsTimed(type)) UpdateRecordedSeconds(type); // a drift that still lasts at the end of the race counts, too

    Value json = Value::MakeObject();
    for (auto& [achievementId, result] : achievementsFinalData) {
        // If an achievement measures several types, the result is that of the last one.
        for (const auto& [type, measure] : achievementsRecievedData[achievementId])
            if (const std::optional<int> value = MeasuredValue(achievementsRecordedData[type], measure)) result = *value;
        // An achievement whose measures are all unknown is still sent, with the 0 set at the
        // start.
        json.Set(std::to_string(achievementId), result);
    }
    return WriteJson(json);
}

void AchievementsTrackingScript::OnRaceCompleteCacheFinalAchievementsData() {
    const std::string json = ComputeFinalJson();
    // Without a socket manager the results are dropped.
    if (MySocketManager* server = MySocketManager::instance) server->EmitFinalAchievementData(json);
}

} // namespace zento
