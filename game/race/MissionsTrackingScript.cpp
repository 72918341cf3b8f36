/*
 * Follows the tasks of a race's missions, decides when each is done, and reports their state to
 * the race server or the result screen. Caching the missions comes first and builds an index from
 * task type to missions; the tracking methods go through that index and hand each success to one
 * shared count of repeats and laps. The index, the panel and the JSON all know a mission by its
 * place in missionsData. Changed missions wait in missionsSyncList until the server has
 * acknowledged the state they are in, or the race ends.
 */
#include "game/race/MissionsTrackingScript.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/result/TraningModeResultScreen.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace zento {

std::span<const EnumName> NamesOf(MissionsType) {
    // Entries are looked up by position, so each value must equal its place in the table. The size
    // also decides which types are known, and the names are the keys in the JSON for the server.
    static constexpr EnumName names[] = {{0, "drift"}, {1, "speed"}, {2, "play"}, {3, "obs"}, {4, "pos"}, {5, "near_miss"}, {6, "air_borne"}};
    return names;
}

std::span<const EnumName> NamesOf(Interactables) {
    // ObstacleNames picks from this table by position too, so a new kind belongs at the end with
    // the next number.
    static constexpr EnumName names[] = {
        {0, "Any"},         {1, "StreetLamp"},   {2, "TrafficSignal"}, {3, "Banner"},     {4, "TrafficCone"},     {5, "PostBox"},    {6, "Crate"},
        {7, "TrashBin"},    {8, "RoadBarrier"},  {9, "Umbrella"},      {10, "SighBoard"}, {11, "Ball"},           {12, "Tube"},      {13, "Chair"},
        {14, "SurfBoat"},   {15, "OpponentCar"}, {16, "TrafficCar"},   {17, "Bike"},      {18, "HumanCharacter"}, {19, "PoliceCar"}, {20, "CelebrationPoppers"},
        {21, "PillarCone"}, {22, "WaterTank"},   {23, "OilCan"}};
    return names;
}

// For these types c is the number of hits that one attempt needs. For the others it is how often
// the task has to succeed, and pc counts that down.
static bool CountsHits(MissionsType type) { return type == MissionsType::obs || type == MissionsType::near_miss; }

// ---- the missions of the race ----

void MissionsTrackingScript::ClearCachedMissionsData() {
    missionsSyncList.clear();
    missionsData.clear();
    missionsTrackingIndices.clear();
    currentDrift = {};
    currentJump = {};
}

void MissionsTrackingScript::CacheCurrentRaceMissionsList(Missions missions) {
    ClearCachedMissionsData();
    constexpr size_t maxMissions = 255; // the index of a mission is a byte
    if (missions.size() > maxMissions) {
        LogWarning("Missions: only the first ", maxMissions, " of ", missions.size(), " are tracked");
        missions.resize(maxMissions);
    }
    missionsData = std::move(missions);
    for (size_t i = 0; i < missionsData.size(); ++i) {
        // An unknown type must go, because types are later used as positions in the table of
        // names; a negative one turns into a huge size_t and is caught too. A mission that loses
        // all its tasks stays as an empty entry, since removing it would shift the indices of
        // those after it.
        std::erase_if(missionsData[i], [&](const auto& typeAndTask) {
            const MissionsType type = typeAndTask.first;
            const bool isUnknown = size_t(type) >= NamesOf(MissionsType{}).size();
            if (isUnknown) LogWarning("Missions: mission ", i, " has a task of an unknown type: ", int(type));
            return isUnknown;
        });
        for (auto& [type, task] : missionsData[i]) {
            // lapsProgress and pc hold what is still to be done and count down to 0.
            task.lapsProgress = task.inlap;
            if (!CountsHits(type)) task.pc = task.c;
            missionsTrackingIndices[type].push_back(uint8_t(i));
        }
    }
}

void MissionsTrackingScript::TearDown() {
    if (!instance) return;
    // ignoreDestroy spares the instance once: the flag is used up here, and the next call lets go
    // of it.
    if (instance->ignoreDestroy) instance->ignoreDestroy = false;
    else instance = nullptr;
}

// ---- progress of the tasks ----

void MissionsTrackingScript::ForEachOpenTask(MissionsType type, const TaskUpdate& update) {
    const auto found = missionsTrackingIndices.find(type);
    if (found == missionsTrackingIndices.end()) return;
    const std::vector<uint8_t> openMissions = found->second; // a copy, because `update` can complete a mission and remove it from the list
    for (const uint8_t index : openMissions) {
        MissionTrackValues& task = missionsData[index].at(type);
        // A task that is done for this lap stays in the list but is passed over until
        // ResetTasksForNextLap opens it again.
        if (task.co != 1 && !task.doneInThisLap) update(index, task);
    }
}

void MissionsTrackingScript::AddToSyncList(uint8_t index) {
    if (std::ranges::find(missionsSyncList, index) == missionsSyncList.end()) missionsSyncList.push_back(index);
}

// Call this when the player has done what a task asks for. Some tasks have to be done several times in a lap, or in several laps.
void MissionsTrackingScript::CountSuccess(MissionsType type, uint8_t index, MissionTrackValues& task) {
    // With c = 2 and inlap = 3, the first success only lowers pc to 1. The second brings it to 0,
    // so lapsProgress falls to 2 and the task rests until the next lap, which sets pc back to 2.
    // After three such laps the task is complete. The laps needn't follow each other, because a
    // missed lap doesn't raise lapsProgress again.
    if (task.pc > 0) --task.pc;
    const bool isDoneInThisLap = task.pc <= 0;
    if (isDoneInThisLap) {
        const bool isFinishTask = type == MissionsType::play; // such a task has already counted the laps itself
        if (!isFinishTask && task.lapsProgress > 0) --task.lapsProgress;
        // Without a lap condition lapsProgress is already 0, so the task is complete as soon as
        // its repeats are.
        if (isFinishTask || task.lapsProgress <= 0) CompleteTask(type, index, task);
        task.doneInThisLap = !isFinishTask;
    }
    AddToSyncList(index);
}

void MissionsTrackingScript::CompleteTask(MissionsType type, uint8_t index, MissionTrackValues& task) {
    task.co = 1;
    // Changes the list that ForEachOpenTask found, but not missionsData, so `task` stays valid for
    // the caller.
    std::erase(missionsTrackingIndices[type], index);
    ShowMissionsUIToSetAsComplete(index);
}

// Returns the progress from 0 to 1.
static float ProgressShare(float progress, int target) { return target > 0 ? std::clamp(progress / float(target), 0.0f, 1.0f) : 0; }

// ---- drifts and jumps ----

void MissionsTrackingScript::CheckAndTrackDriftMissionData(float driftedTime, bool driftEnded) {
    TrackStunt(MissionsType::drift, currentDrift, driftedTime, driftEnded);
}

void MissionsTrackingScript::CheckAndTrackAirBorneMissionData(float airBorneTime, bool airborneEnded) {
    TrackStunt(MissionsType::air_borne, currentJump, airBorneTime, airborneEnded);
}

void MissionsTrackingScript::TrackStunt(MissionsType type, Stunt& stunt, float seconds, bool hasEnded) {
    // The car doesn't report the end of a jump. If the time is shorter than before, a new jump has begun.
    const bool isNewStunt = !hasEnded && seconds < stunt.seconds;
    // countedMissions belongs to a single stunt. Without clearing it, a continuous task that has
    // to be repeated would not count the new stunt.
    if (isNewStunt) stunt.countedMissions.clear();
    stunt.seconds = seconds;

    ForEachOpenTask(type, [&](uint8_t index, MissionTrackValues& task) {
        const bool isContinuous = task.cs == 1; // one stunt has to last the whole time; otherwise, the times of all stunts are added
        const bool hasCounted = isContinuous && stunt.countedMissions.contains(index);
        if (isContinuous && (isNewStunt || hasEnded)) task.progress = 0;
        // Each call adds one frame, while `seconds` is the length of the stunt so far. The call
        // that reports the end adds nothing.
        if (!hasEnded && !hasCounted) task.progress += Time::Delta();
        SetProgressBar(index, ProgressShare(task.progress, task.t));

        // For t = 5, drifts of 2 s and 3 s are enough if times are added up, but neither is enough
        // for a continuous task.
        const float secondsReached = isContinuous ? seconds : task.progress;
        const bool isSuccess = !hasCounted && secondsReached >= float(task.t);
        if (isSuccess) {
            if (isContinuous) stunt.countedMissions.insert(index); // however long the stunt lasts, it counts only once
            task.progress = 0;
            CountSuccess(type, index, task);
        } else if (!isContinuous) {
            AddToSyncList(index);
        }
    });
    if (hasEnded) stunt = {};
}

// ---- speed and rank ----

void MissionsTrackingScript::CheckAndTrack_Speed_MissionData(float shownSpeed) {
    // At a standstill nothing is counted or reset, so a task with a speed of 0 ("Play for") only
    // runs while the car moves.
    if (shownSpeed <= 0) return;
    ForEachOpenTask(MissionsType::speed, [&](uint8_t index, MissionTrackValues& task) {
        const bool isFastEnough = shownSpeed >= float(task.s);
        TrackSpeedOrRank(MissionsType::speed, index, task, isFastEnough, Time::Delta());
    });
}

void MissionsTrackingScript::CheckAndTrack_MaintainPosition_MissionData(int playerRank, float seconds) {
    ForEachOpenTask(MissionsType::pos, [&](uint8_t index, MissionTrackValues& task) {
        // A smaller rank is better: r = 3 accepts places 1 to 3.
        const bool isRankGoodEnough = playerRank <= task.r;
        TrackSpeedOrRank(MissionsType::pos, index, task, isRankGoodEnough, seconds);
    });
}

// The player has to hold the speed or the rank for task.t seconds. If task.t is 0, reaching the speed or the rank once is enough.
void MissionsTrackingScript::TrackSpeedOrRank(MissionsType type, uint8_t index, MissionTrackValues& task, bool isReached, float seconds) {
    const bool isContinuous = task.cs == 1;
    if (isReached && task.t > 0) task.progress += seconds;
    if (!isReached && isContinuous) task.progress = 0;
    // For t = 0 ProgressShare gives 0, so the bar is left alone when such a task is reached.
    if (task.t > 0 || !isReached) SetProgressBar(index, ProgressShare(task.progress, task.t));

    constexpr int syncInterval = 3; // seconds of progress
    // isReached has to be tested as well: for t = 0 the comparison 0 >= 0 holds even when the
    // speed or rank was missed.
    if (isReached && task.progress >= float(task.t)) {
        task.progress = 0;
        CountSuccess(type, index, task);
    } else if (task.cs == 0 && int(task.progress) % syncInterval == 0) {
        // Queues the mission while the whole seconds are a multiple of three, that is from 0 to 1,
        // 3 to 4, 6 to 7 and so on.
        AddToSyncList(index);
    }
}

// ---- hits and near misses ----

void MissionsTrackingScript::CheckAndTrack_ObstacleHit_MissionData(Interactables kind) {
    ForEachOpenTask(MissionsType::obs, [&](uint8_t index, MissionTrackValues& task) {
        const auto includes = [&](Interactables wantedKind) { return std::ranges::find(task.o, int(wantedKind)) != task.o.end(); };
        // No kinds at all means the same as Any: every hit counts.
        if (task.o.empty() || includes(kind) || includes(Interactables::Any)) CountHit(MissionsType::obs, index, task);
    });
}

void MissionsTrackingScript::CheckAndTrack_NearMiss_MissionData(int /*count*/) {
    ForEachOpenTask(MissionsType::near_miss, [&](uint8_t index, MissionTrackValues& task) { CountHit(MissionsType::near_miss, index, task); });
}

void MissionsTrackingScript::CountHit(MissionsType type, uint8_t index, MissionTrackValues& task) {
    // If there is a time limit, it starts with the first hit. A hit after the time limit is the first one of a new attempt.
    const int currentTime = int(Time::Now()); // game time, which stops during a pause
    // With t = 10 and a start at 100, a hit at 109 still belongs to the attempt. One at 110 starts
    // a new attempt and is its first hit.
    const bool isTooLate = task.t > 0 && currentTime >= task.startTime_Local + task.t;
    if (isTooLate) {
        task.progress = 0;
        task.startTime_Local = currentTime;
    }
    task.progress += 1;
    SetProgressBar(index, ProgressShare(task.progress, task.c));

    if (task.progress >= float(task.c)) {
        task.progress = 0;
        // With pc at 0, CountSuccess takes this lap's part as done without further repeats.
        if (type == MissionsType::near_miss) task.pc = 0;
        CountSuccess(type, index, task);
    } else if (task.cs == 0) {
        AddToSyncList(index);
    }
}

// ---- laps ----

void MissionsTrackingScript::CheckAndResetLapCompletionMissions(float driftedTime, float airBorneTime) {
    // A drift or jump that is still going on is tracked once more before the reset, so that it can
    // still count for the lap that ends here.
    if (driftedTime > 0) CheckAndTrackDriftMissionData(driftedTime, false);
    if (airBorneTime > 0) CheckAndTrackAirBorneMissionData(airBorneTime, false);
    for (const EnumName& name : NamesOf(MissionsType{})) {
        const MissionsType type = MissionsType(name.value);
        // Finish tasks look at the laps of the whole race, so a new lap must not reset them.
        if (type != MissionsType::play) ResetTasksForNextLap(type);
    }
}

void MissionsTrackingScript::ResetTasksForNextLap(MissionsType type) {
    const auto found = missionsTrackingIndices.find(type);
    if (found == missionsTrackingIndices.end()) return;
    for (const uint8_t index : found->second) {
        MissionTrackValues& task = missionsData[index].at(type);
        const bool dependsOnLaps = task.inlap > 0;
        // Tasks without a lap condition keep their progress from lap to lap.
        if (task.co != 0 || !dependsOnLaps) continue;
        if (!CountsHits(type)) task.pc = task.c;
        task.progress = 0;
        task.doneInThisLap = false;
        AddToSyncList(index);
    }
}

static int TimeOfLastLaps(const std::vector<int>& lapTimes, int count) {
    // Asking for more laps than were driven adds up all of them, instead of reaching before the
    // start of the list.
    const size_t countedLaps = std::min(size_t(count), lapTimes.size());
    return std::accumulate(lapTimes.end() - std::ptrdiff_t(countedLaps), lapTimes.end(), 0);
}

static int TimeOfFastestLaps(std::vector<int> lapTimes, int count) {
    // The slowest come first, so the last ones are the fastest: 40, 50 and 45 become 50, 45, 40,
    // and the best two take 85. Sorting a copy leaves the caller's list in the order driven.
    std::ranges::sort(lapTimes, std::greater());
    return TimeOfLastLaps(lapTimes, count);
}

// Returns true if the player has finished the race, or enough laps, within the time limit.
static bool IsFinishTaskDone(const MissionTrackValues& task, bool isRaceComplete, int completedLaps, float raceSeconds) {
    const bool hasTimeLimit = task.t > 0;
    const bool isWithinTimeLimit = !hasTimeLimit || raceSeconds <= float(task.t);
    if (task.inlap <= 0) return isRaceComplete && isWithinTimeLimit;
    if (completedLaps < task.inlap) return false;
    // With exactly the laps needed, the time of the race is the time of those laps, and the
    // separate lap times aren't required.
    if (!hasTimeLimit || completedLaps == task.inlap) return isWithinTimeLimit;

    // The player has driven more laps than necessary. Only some of them count.
    const std::vector<int>& lapTimes = GameManager::instance->lapsCompletedTime;
    const bool isContinuous = task.cs == 1;
    // After laps of 40, 50 and 45 s, a task for two laps in 90 s is done with the fastest two (85
    // s), but not if they must be continuous, because the last two took 95 s.
    const int countedTime = isContinuous ? TimeOfLastLaps(lapTimes, task.inlap) : TimeOfFastestLaps(lapTimes, task.inlap);
    return countedTime <= task.t;
}

void MissionsTrackingScript::CheckAndTrack_Finish_MissionData(bool isDrifting, bool isRaceComplete, int completedLapsCount, float seconds, int playerRank) {
    ForEachOpenTask(MissionsType::play, [&](uint8_t index, MissionTrackValues& task) {
        // Drifting and rank are judged at the moment of the call. If either is missing, the task
        // isn't failed but stays open for a later call.
        const bool mustDrift = task.fd != 0;
        const bool isRankGoodEnough = task.r == 0 || playerRank <= task.r;
        if ((mustDrift && !isDrifting) || !isRankGoodEnough) return;
        if (IsFinishTaskDone(task, isRaceComplete, completedLapsCount, seconds)) {
            task.progress = 0;
            CountSuccess(MissionsType::play, index, task);
            return;
        }
        const bool needsMoreLaps = completedLapsCount < task.inlap;
        if (!needsMoreLaps) return;
        // With a time limit progress holds the seconds of the race, not a share. Without one only
        // the bar changes: 1 of 4 laps fills a quarter.
        if (task.t > 0) task.progress = seconds;
        else SetProgressBar(index, ProgressShare(float(completedLapsCount), task.inlap));
    });
}

// ---- the race server ----

// Returns the progress as the server receives it. Times are cut off after two decimals.
static double ProgressForServer(MissionsType type, const MissionTrackValues& task) {
    const double progress = double(task.progress);
    // 2.349 becomes 2.34. HasChangedSinceSent cuts off in the same way, so a change that doesn't
    // show in two decimals doesn't cause another message.
    return CountsHits(type) ? progress : std::trunc(progress * 100) / 100;
}

static Value TaskForServer(MissionsType type, const MissionTrackValues& task) {
    Value record = Value::MakeObject();
    if (task.co == 1) {
        record.Set("completed", 1);
        return record;
    }
    // Sends what is left, not what has been done, and only once it differs from the full number.
    if (task.c > 0 && task.pc != task.c && !CountsHits(type)) record.Set("count", task.pc);
    if (task.inlap > 0 && task.lapsProgress != task.inlap && type != MissionsType::play) record.Set("inlap", task.lapsProgress);
    record.Set("progress", ProgressForServer(type, task));
    return record;
}

std::string MissionsTrackingScript::GetMissionsSyncJson() const {
    // An empty string means that there is nothing to send. The list isn't cleared here, because
    // the missions have to stay in it until the server has answered.
    if (missionsSyncList.empty()) return {};
    Value list = Value::MakeList();
    for (const uint8_t index : missionsSyncList) {
        Value mission = Value::MakeObject();
        mission.Set("i", int(index));
        // Writes all tasks of the mission, not just the one that changed.
        for (const auto& [type, task] : missionsData[index]) mission.Set(NamesOf(type)[size_t(type)].name, TaskForServer(type, task));
        list.Append(std::move(mission));
    }
    return WriteJson(list);
}

void MissionsTrackingScript::CheckAndSyncMissionsToServer() {
    constexpr double interval = 5; // s
    if (Time::RealNow() - lastSyncTime < interval) return;
    // Set before the checks below, so a call that finds nothing to send also starts a new
    // interval.
    lastSyncTime = Time::RealNow();
    MySocketManager* server = MySocketManager::instance;
    if (!GameManager::instance->Is_Multiplayer || !server) return;
    const std::string json = GetMissionsSyncJson();
    if (json.empty()) return;
    // The callback keeps its own copy of the JSON, to compare the missions with what was sent and
    // not with what they have become. It asks for `instance` again because that may be gone by the
    // time the answer arrives.
    server->EmitMissionsSync(json, [json] {
        if (instance) instance->ClearMissionsSyncListAfterAcknowledgementReceived(json);
    });
}

// Returns true if a task has changed since it was sent to the server. `sentMission` is the mission as it was sent.
static bool HasChangedSinceSent(MissionsType type, const MissionTrackValues& task, const Value& sentMission) {
    const Value* sentTask = sentMission.Find(NamesOf(type)[size_t(type)].name);
    // A task that was sent as completed can't change any more, so it doesn't hold its mission in
    // the list.
    if (!sentTask || sentTask->Has("completed")) return false;
    const bool hasNewCount = sentTask->Has("count") && (*sentTask)["count"].ToInt() != task.pc;
    const bool hasNewLaps = sentTask->Has("inlap") && (*sentTask)["inlap"].ToInt() != task.lapsProgress;
    const bool hasNewProgress = (*sentTask)["progress"].ToDouble() != ProgressForServer(type, task);
    // If the task was completed after an unfinished state was sent, the server doesn't know yet,
    // and the mission has to be sent again.
    return task.co == 1 || hasNewCount || hasNewLaps || hasNewProgress;
}

// Missions that have changed after they were sent stay in the list, and are sent again.
void MissionsTrackingScript::ClearMissionsSyncListAfterAcknowledgementReceived(const std::string& sentJson) {
    const Value sentMissions = ParseJson(sentJson).value;
    for (const Value& sentMission : sentMissions.Items()) {
        const int index = sentMission["i"].ToInt(-1);
        // The missions may have been replaced since the message was sent, so an index from it can
        // lie beyond the present list.
        if (index < 0 || size_t(index) >= missionsData.size()) continue;
        const bool hasChanged = std::ranges::any_of(
            missionsData[size_t(index)], [&](const auto& typeAndTask) { return HasChangedSinceSent(typeAndTask.first, typeAndTask.second, sentMission); });
        if (!hasChanged) std::erase(missionsSyncList, uint8_t(index));
    }
}

void MissionsTrackingScript::OnRaceCompleteCacheFinalMissionsData() {
    std::string json = GetMissionsSyncJson();
    // Whoever takes the final data gets a valid list even if nothing is waiting.
    if (json.empty()) json = "[]";
    if (GameManager::instance->Is_Multiplayer) {
        if (MySocketManager* server = MySocketManager::instance) server->CacheFinalMissionData(json);
    } else if (auto* result = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen)) {
        result->SetFinalMissionsData(json);
    }
    // Only after the JSON has been made from the list. An acknowledgement that still arrives then
    // finds nothing to remove.
    missionsSyncList.clear();
}

} // namespace zento
