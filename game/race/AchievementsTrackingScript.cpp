#include "game/race/AchievementsTrackingScript.h"

#include "engine/time/Time.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

namespace zento {

void AchievementsTrackingScript::CacheCurrentRaceMissionsList(MeasuresByAchievement wanted) {
    achievementsRecievedData = std::move(wanted);
    achievementsRecordedData.clear();
    achievementsFinalData.clear();
    for (const auto& [achievement, measures] : achievementsRecievedData) {
        achievementsFinalData[achievement] = 0;
        for (const auto& [type, measure] : measures) achievementsRecordedData[type] = {};
    }
}

void AchievementsTrackingScript::TakeTimes(AchievementsTrackingType type, AchievementsTrackValues& values) const {
    values.timeC = std::max(values.timeC, int(continuousTimer[size_t(type)]));
    values.timeO = int(totalTimer[size_t(type)]);
}

void AchievementsTrackingScript::CheckAndUpdateProgressTimer(AchievementsTrackingType type, bool isActive) {
    const auto recorded = achievementsRecordedData.find(type);
    if (recorded == achievementsRecordedData.end() || int(type) < 1 || int(type) > timed) return;
    if (isActive) {
        totalTimer[size_t(type)] += Time::Delta();
        continuousTimer[size_t(type)] += Time::Delta();
    } else {
        TakeTimes(type, recorded->second);
        continuousTimer[size_t(type)] = 0;
    }
}

void AchievementsTrackingScript::CheckAndUpdateProgressCount(AchievementsTrackingType type, bool isPick, int pickValue, bool isUse, int useValue) {
    const auto recorded = achievementsRecordedData.find(type);
    if (recorded == achievementsRecordedData.end()) return;
    if (isPick) recorded->second.pickCount += pickValue;
    if (isUse) recorded->second.useCount += useValue;
}

std::string AchievementsTrackingScript::FinalJson() {
    for (auto& [type, values] : achievementsRecordedData)
        if (int(type) >= 1 && int(type) <= timed) TakeTimes(type, values); // the spell that still lasts counts too
    Value json = Value::MakeObject();
    for (auto& [achievement, result] : achievementsFinalData) {
        for (const auto& [type, measure] : achievementsRecievedData[achievement]) {
            const AchievementsTrackValues& values = achievementsRecordedData[type];
            switch (measure) {
            case TotalSeconds: result = values.timeO; break;
            case LongestSeconds: result = values.timeC; break;
            case Pickups: result = values.pickCount; break;
            case Uses: result = values.useCount; break;
            }
        }
        json.Set(std::to_string(achievement), result);
    }
    return WriteJson(json);
}

void AchievementsTrackingScript::OnRaceCompleteCacheFinalAchievementsData() {
    const std::string json = FinalJson();
    if (MySocketManager* server = MySocketManager::instance) server->EmitFinalAchievementData(json);
}

} // namespace zento
