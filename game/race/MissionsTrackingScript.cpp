#include "game/race/MissionsTrackingScript.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/TraningModeResultScreen.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace zento {

std::span<const EnumName> NamesOf(MissionsType) {
    static constexpr EnumName names[] = {{0, "drift"}, {1, "speed"}, {2, "play"}, {3, "obs"}, {4, "pos"}, {5, "near_miss"}, {6, "air_borne"}};
    return names;
}

std::span<const EnumName> NamesOf(Interactables) {
    static constexpr EnumName names[] = {
        {0, "Any"},         {1, "StreetLamp"},   {2, "TrafficSignal"}, {3, "Banner"},     {4, "TrafficCone"},     {5, "PostBox"},    {6, "Crate"},
        {7, "TrashBin"},    {8, "RoadBarrier"},  {9, "Umbrella"},      {10, "SighBoard"}, {11, "Ball"},           {12, "Tube"},      {13, "Chair"},
        {14, "SurfBoat"},   {15, "OpponentCar"}, {16, "TrafficCar"},   {17, "Bike"},      {18, "HumanCharacter"}, {19, "PoliceCar"}, {20, "CelebrationPoppers"},
        {21, "PillarCone"}, {22, "WaterTank"},   {23, "OilCan"}};
    return names;
}

static bool IsHitCount(MissionsType type) { return type == MissionsType::obs || type == MissionsType::near_miss; }

// ---- the race's missions ----

void MissionsTrackingScript::ClearCachedMissionsData() {
    missionsSyncList.clear();
    missionsData.clear();
    missionsTrackingIndices.clear();
    drift = flight = {};
}

void MissionsTrackingScript::CacheCurrentRaceMissionsList(Missions missions) {
    ClearCachedMissionsData();
    constexpr size_t most = 255; // an index is a byte
    if (missions.size() > most) {
        LogWarning("Missions: of ", missions.size(), " only the first ", most, " are followed");
        missions.resize(most);
    }
    missionsData = std::move(missions);
    for (size_t i = 0; i < missionsData.size(); ++i) {
        std::erase_if(missionsData[i], [&](const auto& kind) {
            const bool isUnknown = size_t(kind.first) >= NamesOf(MissionsType{}).size();
            if (isUnknown) LogWarning("Missions: ", i, " is of a kind that is not known: ", int(kind.first));
            return isUnknown;
        });
        for (auto& [type, values] : missionsData[i]) {
            values.lapsProgress = values.inlap;
            if (!IsHitCount(type)) values.pc = values.c;
            missionsTrackingIndices[type].push_back(uint8_t(i));
        }
    }
}

void MissionsTrackingScript::TearDown() {
    if (instance && !std::exchange(instance->ignoreDestroy, false)) instance = nullptr;
}

// ---- the rules ----

// Of a copy of the list: a rule may complete the mission, which takes it out.
void MissionsTrackingScript::ForEachOpen(MissionsType type, const Rule& rule) {
    const auto found = missionsTrackingIndices.find(type);
    if (found == missionsTrackingIndices.end() || found->second.empty()) return;
    for (const uint8_t index : std::vector<uint8_t>(found->second)) {
        MissionTrackValues& values = missionsData[index].at(type);
        if (values.co != 1 && !values.doneInThisLap) rule(index, values);
    }
}

void MissionsTrackingScript::AddToSyncList(uint8_t index) {
    if (std::ranges::find(missionsSyncList, index) == missionsSyncList.end()) missionsSyncList.push_back(index);
}

void MissionsTrackingScript::MeetGoal(MissionsType type, uint8_t index, MissionTrackValues& values) {
    if (values.pc > 0) --values.pc;
    if (values.pc <= 0) {
        const bool isPlay = type == MissionsType::play;
        if (!isPlay && values.lapsProgress > 0) --values.lapsProgress;
        if (isPlay || values.lapsProgress <= 0) {
            values.co = 1;
            std::erase(missionsTrackingIndices[type], index);
            ShowMissionsUIToSetAsComplete(index);
        }
        values.doneInThisLap = !isPlay;
    }
    AddToSyncList(index);
}

static float Part(float progress, int whole) { return whole > 0 ? std::clamp(progress / float(whole), 0.0f, 1.0f) : 0; }

void MissionsTrackingScript::TrackSpell(MissionsType type, Spell& spell, float seconds, bool hasEnded) {
    const bool isNew = !hasEnded && seconds < spell.seconds; // the end of a flight is not reported
    if (isNew) spell.counted.clear();
    spell.seconds = seconds;
    ForEachOpen(type, [&](uint8_t index, MissionTrackValues& values) {
        const bool isContinuous = values.cs == 1, hasCounted = isContinuous && spell.counted.contains(index);
        if (isContinuous && (isNew || hasEnded)) values.progress = 0;
        if (!hasEnded && !hasCounted) values.progress += Time::Delta();
        SetFill(index, Part(values.progress, values.t));
        const bool isMet = isContinuous ? !hasCounted && seconds >= float(values.t) : values.progress >= float(values.t);
        if (isMet) {
            if (isContinuous) spell.counted.insert(index);
            values.progress = 0;
            MeetGoal(type, index, values);
        } else if (!isContinuous) {
            AddToSyncList(index);
        }
    });
    if (hasEnded) spell = {};
}
void MissionsTrackingScript::CheckAndTrackDriftMissionData(float driftedTime, bool driftEnded) {
    TrackSpell(MissionsType::drift, drift, driftedTime, driftEnded);
}
void MissionsTrackingScript::CheckAndTrackAirBorneMissionData(float airBorneTime, bool airborneEnded) {
    TrackSpell(MissionsType::air_borne, flight, airBorneTime, airborneEnded);
}

// A speed or a place, for some time or just once.
void MissionsTrackingScript::TrackHolding(MissionsType type, uint8_t index, MissionTrackValues& values, bool isHeld, float seconds) {
    if (isHeld && values.t > 0) values.progress += seconds;
    if (!isHeld && values.cs == 1) values.progress = 0;
    if (values.t > 0 || !isHeld) SetFill(index, Part(values.progress, values.t));
    if (isHeld && values.progress >= float(values.t)) {
        values.progress = 0;
        MeetGoal(type, index, values);
    } else if (values.cs == 0 && int(values.progress) % 3 == 0) {
        AddToSyncList(index);
    }
}
void MissionsTrackingScript::CheckAndTrack_Speed_MissionData(float shownSpeed) {
    if (shownSpeed <= 0) return;
    ForEachOpen(MissionsType::speed, [&](uint8_t index, MissionTrackValues& values) {
        TrackHolding(MissionsType::speed, index, values, shownSpeed >= float(values.s), Time::Delta());
    });
}
void MissionsTrackingScript::CheckAndTrack_MaintainPosition_MissionData(int playerRank, float seconds) {
    ForEachOpen(MissionsType::pos,
                [&](uint8_t index, MissionTrackValues& values) { TrackHolding(MissionsType::pos, index, values, values.r >= playerRank, seconds); });
}

void MissionsTrackingScript::TrackHit(MissionsType type, uint8_t index, MissionTrackValues& values) {
    const int now = int(Time::Now());                               // a pause takes none of it
    if (values.t > 0 && now >= values.startTime_Local + values.t) { // a hit that comes too late begins anew
        values.progress = 0;
        values.startTime_Local = now;
    }
    values.progress += 1;
    SetFill(index, Part(values.progress, values.c));
    if (values.progress >= float(values.c)) {
        values.progress = 0;
        if (type == MissionsType::near_miss) values.pc = 0;
        MeetGoal(type, index, values);
    } else if (values.cs == 0) {
        AddToSyncList(index);
    }
}
void MissionsTrackingScript::CheckAndTrack_ObstacleHit_MissionData(Interactables kind) {
    ForEachOpen(MissionsType::obs, [&](uint8_t index, MissionTrackValues& values) {
        const auto counts = [&](Interactables one) { return std::ranges::find(values.o, int(one)) != values.o.end(); };
        if (values.o.empty() || counts(kind) || counts(Interactables::Any)) TrackHit(MissionsType::obs, index, values);
    });
}
void MissionsTrackingScript::CheckAndTrack_NearMiss_MissionData(int) {
    ForEachOpen(MissionsType::near_miss, [&](uint8_t index, MissionTrackValues& values) { TrackHit(MissionsType::near_miss, index, values); });
}

// ---- laps ----

void MissionsTrackingScript::CheckAndResetLapCompletionMissions(float driftedTime, float airBorneTime) {
    if (driftedTime > 0) CheckAndTrackDriftMissionData(driftedTime, false);
    if (airBorneTime > 0) CheckAndTrackAirBorneMissionData(airBorneTime, false);
    for (const EnumName& type : NamesOf(MissionsType{}))
        if (MissionsType(type.value) != MissionsType::play) ResetForNextLap(MissionsType(type.value));
}

void MissionsTrackingScript::ResetForNextLap(MissionsType type) {
    const auto found = missionsTrackingIndices.find(type);
    if (found == missionsTrackingIndices.end()) return;
    for (const uint8_t index : found->second) {
        MissionTrackValues& values = missionsData[index].at(type);
        if (values.co != 0 || values.inlap <= 0) continue;
        if (!IsHitCount(type)) values.pc = values.c;
        values.progress = 0;
        values.doneInThisLap = false;
        AddToSyncList(index);
    }
}

// Of that many laps: the last ones, or the fastest ones.
static int TimeOfLaps(std::vector<int> laps, int count, bool areLast) {
    if (!areLast) std::ranges::sort(laps, std::greater());
    const auto begin = laps.end() - std::min(size_t(count), laps.size());
    return std::accumulate(begin, laps.end(), 0);
}

void MissionsTrackingScript::CheckAndTrack_Finish_MissionData(bool isDrifting, bool isRaceComplete, int completedLapsCount, float seconds, int playerRank) {
    ForEachOpen(MissionsType::play, [&](uint8_t index, MissionTrackValues& values) {
        if (values.fd != 0 && !isDrifting) return;
        if (values.r != 0 && values.r < playerRank) return;
        bool isMet = false;
        if (values.inlap <= 0) {
            isMet = isRaceComplete && (values.t <= 0 || seconds <= float(values.t));
        } else if (values.t <= 0) {
            isMet = completedLapsCount >= values.inlap;
            if (!isMet) SetFill(index, Part(float(completedLapsCount), values.inlap));
        } else if (completedLapsCount < values.inlap) {
            values.progress = seconds;
        } else if (completedLapsCount == values.inlap) {
            isMet = seconds <= float(values.t);
        } else {
            isMet = TimeOfLaps(GameManager::instance->lapsCompletedTime, values.inlap, values.cs == 1) <= values.t;
        }
        if (!isMet) return;
        values.progress = 0;
        MeetGoal(MissionsType::play, index, values);
    });
}

// ---- the server ----

static double SentProgress(MissionsType type, const MissionTrackValues& values) {
    return IsHitCount(type) ? double(values.progress) : std::trunc(double(values.progress) * 100) / 100;
}

std::string MissionsTrackingScript::GetMissionsSyncJson() const {
    if (missionsSyncList.empty()) return {};
    Value list = Value::MakeList();
    for (const uint8_t index : missionsSyncList) {
        Value mission = Value::MakeObject();
        mission.Set("i", int(index));
        for (const auto& [type, values] : missionsData[index]) {
            Value kind = Value::MakeObject();
            if (values.co == 1) {
                kind.Set("completed", 1);
            } else {
                if (values.c > 0 && values.pc != values.c && !IsHitCount(type)) kind.Set("count", values.pc);
                if (values.inlap > 0 && values.lapsProgress != values.inlap && type != MissionsType::play) kind.Set("inlap", values.lapsProgress);
                kind.Set("progress", SentProgress(type, values));
            }
            mission.Set(NamesOf(type)[size_t(type)].name, std::move(kind));
        }
        list.Append(std::move(mission));
    }
    return WriteJson(list);
}

void MissionsTrackingScript::CheckAndSyncMissionsToServer() {
    constexpr double interval = 5; // s
    if (Time::RealNow() - lastSyncTime < interval) return;
    lastSyncTime = Time::RealNow();
    MySocketManager* server = MySocketManager::instance;
    if (!GameManager::instance->Is_Multiplayer || !server) return;
    const std::string json = GetMissionsSyncJson();
    if (json.empty()) return;
    server->EmitMissionsSync(json, [json] {
        if (instance) instance->ClearMissionsSyncListAfterAcknowledgementReceived(json);
    });
}

// What changed after it was sent stays, and goes out again.
void MissionsTrackingScript::ClearMissionsSyncListAfterAcknowledgementReceived(const std::string& sentJson) {
    const Value sent = ParseJson(sentJson).value;
    for (const Value& mission : sent.Items()) {
        const int index = mission["i"].ToInt(-1);
        if (index < 0 || size_t(index) >= missionsData.size()) continue;
        const auto hasChanged = [&](const auto& kind) {
            const auto& [type, values] = kind;
            const Value* known = mission.Find(NamesOf(type)[size_t(type)].name);
            if (!known || known->Has("completed")) return false;
            return values.co == 1 || (known->Has("count") && (*known)["count"].ToInt() != values.pc) ||
                   (known->Has("inlap") && (*known)["inlap"].ToInt() != values.lapsProgress) || (*known)["progress"].ToDouble() != SentProgress(type, values);
        };
        if (std::ranges::none_of(missionsData[size_t(index)], hasChanged)) std::erase(missionsSyncList, uint8_t(index));
    }
}

void MissionsTrackingScript::OnRaceCompleteCacheFinalMissionsData() {
    std::string json = GetMissionsSyncJson();
    if (json.empty()) json = "[]";
    if (GameManager::instance->Is_Multiplayer) {
        if (MySocketManager* server = MySocketManager::instance) server->CacheFinalMissionData(json);
    } else if (auto* result = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen)) {
        result->SetFinalMissionsData(json);
    }
    missionsSyncList.clear();
}

} // namespace zento
