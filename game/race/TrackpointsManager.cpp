#include "game/race/TrackpointsManager.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/ScoreManager.h"

#include <cmath>

namespace zento {

static const RegisterComponent<TrackDataStorage> trackDataStorage("TrackDataStorage");
static const RegisterComponent<TrackpointsManager> trackpointsManager("TrackpointsManager");

void TrackDataStorage::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("preResultUIMapAnchorPosition", preResultUIMapAnchorPosition)("trackpointsSlot", trackpointsSlot);
}

void TrackDataStorage::SetTrackpointsSlot(int slotId) {
    if (slotId < 1 || slotId > int(trackpointsSlot.size())) {
        LogError(object.Path(), ": the track has no slot ", slotId, "; the first one is taken");
        slotId = 1;
    }
    const GameDataManager* data = GameDataManager::instance;
    const bool isFirstRace = !GameManager::instance->Is_Multiplayer && data && !data->playerData->_isOnBoardingComplete;
    for (int i = 0; i < int(trackpointsSlot.size()); ++i) {
        TrackpointsSlot& slot = trackpointsSlot[size_t(i)];
        if (i + 1 != slotId) {
            World::Destroy(slot.slotGO);
            continue;
        }
        racerTrackpoints = slot.trackpoints;
        if (isFirstRace && slot.trackModifiersGO) World::Destroy(slot.trackModifiersGO);
    }
    trackpointsSlot.clear();
}

static PerfectRacerScript* Racer() { return ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr; }

static Quaternion Facing(const SceneObject& from, const SceneObject& to) {
    return Quaternion::LookRotation(to.transform.Position() - from.transform.Position());
}

// ---- set-up ----

void TrackpointsManager::UpdateTrackIndex_SpawPointAndFinishLineObj(int index, SceneObject& spawnPoint, SceneObject& finishLine, TrackDataStorage& trackData) {
    trackpointsData = &trackData;
    trackIndex = index;
    const auto& points = trackData.racerTrackpoints;
    if (points.size() < 2) return LogError(trackData.object.Path(), ": the track has too few points for a race");
    const SceneObject &first = *points.front(), &last = *points.back();
    spawnPoint.transform.SetPose(first.transform.Position(), Facing(first, *points[1]));
    finishLine.transform.SetPose(last.transform.Position() + Vector3::Up() * FinishLine::bannerHeight, Facing(last, *points[points.size() - 2]));
}

void TrackpointsManager::AssignTrackpoints(SceneObject&) {
    GameManager& game = *GameManager::instance;
    if (!trackpointsData) return;
    totalTrackPointsCount = int(trackpointsData->racerTrackpoints.size());
    if (PerfectRacerScript* racer = Racer()) racer->ValuesAssigner(trackpointsData->racerTrackpoints);
    if (!game.Is_Multiplayer) {
        game.totalLap = game.trainingMode_LapCount;
        game.currentLap = 1;
        game.lapsCompletedTime.clear();
    }
    if (ScoreManager* score = ScoreManager::instance) score->maxDriftTimeForThisMap *= float(std::max(game.totalLap, 1));
}

// ---- finding the car again ----

void TrackpointsManager::GetTrackPointIndex(Vector3 pos) {
    if (!trackpointsData) return;
    const auto& points = trackpointsData->racerTrackpoints;
    const int count = int(points.size());
    const auto at = [&](int i) { return points[size_t(i % count)]->transform.Position(); };
    bool isFound = false;
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        if (ScoreManager::TrackpointCrossedCheck(pos, at(i), at(next))) {
            FetchedTrackPointIndex(next, count);
            isFound = true;
            continue;
        }
        if (isFound) return; // the end of the first run of segments that hold it
        angleBetweenForwardAndTrackpoint = ScoreManager::AngleCalculator(at(next), at(i));
        const float after = ScoreManager::AngleCalculator(at(next + 1), at(next));
        if (std::abs(angleBetweenForwardAndTrackpoint - after) <= 0.1f) continue;
        if (!ScoreManager::TrackpointCrossedCheck_Triangle(angleBetweenForwardAndTrackpoint, after, pos, at(next))) continue;
        FetchedTrackPointIndex(next, count);
        isFound = true;
    }
}

void TrackpointsManager::FetchedTrackPointIndex(int index, int count) {
    currentTrackpointIndex = index;
    nextTrackpointIndex = (index + 1) % count;
    if (ScoreManager::instance) ScoreManager::instance->currentTrackpointIndex = index;
    if (PerfectRacerScript* racer = Racer()) racer->UpdateCurrentTrackPointIndex(currentTrackpointIndex, nextTrackpointIndex);
}

bool TrackpointsManager::IsCarInitialPositionIsInTrack(int expectedIndex, SceneObject& carNode, Vector3 carPos) {
    const auto& points = trackpointsData->racerTrackpoints;
    const int count = int(points.size());
    prevIndex = (expectedIndex + count - 1) % count;
    const SceneObject &before = *points[size_t(prevIndex)], &expected = *points[size_t(expectedIndex % count)];
    if (ScoreManager::TrackpointCrossedCheck(carPos, before.transform.Position(), expected.transform.Position())) return true;
    carNode.transform.SetPose(before.transform.Position(), Facing(before, expected));
    carNode.transform.Move(carNode.transform.Forward() * 0.01f);
    return false;
}

// ---- the race ----

void TrackpointsManager::UpdateMethod() {
    GameManager& game = *GameManager::instance;
    overallTime += Time::Delta();
    game.overallTime = std::floor(overallTime * 100) / 100;
    PerfectRacerScript* racer = Racer();
    if (racer) racer->UpdateMethod();
    if (!trackpointsData || totalTrackPointsCount < 2 || !game.carTransform) return;

    const auto& points = trackpointsData->racerTrackpoints;
    const SceneObject &current = *points[size_t(currentTrackpointIndex)], &next = *points[size_t(nextTrackpointIndex)];
    angleBetweenCarAndTrackpoint = ScoreManager::AngleCalculator(*game.carTransform, current);
    angleBetweenForwardAndTrackpoint = ScoreManager::AngleCalculator(next, current);
    if (!game.carExploded && ScoreManager::TrackpointCrossedCheck(angleBetweenForwardAndTrackpoint, angleBetweenCarAndTrackpoint)) {
        if (racer) racer->OnTrackPointCrossed();
        FetchedTrackPointIndex((currentTrackpointIndex + 1) % totalTrackPointsCount, totalTrackPointsCount);
    }
    constexpr int lateInTheLap = 60;
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (currentTrackpointIndex > lateInTheLap && players && players->finishLineScript) players->finishLineScript->SetActiveFinishLine();
    ReportProgress();
}

void TrackpointsManager::ReportProgress() {
    const GameManager& game = *GameManager::instance;
    MySocketManager* socket = MySocketManager::instance;
    if (!game.Is_Multiplayer || !socket || socket->extraScoreSendTime < 0) return;
    syncTime += Time::Delta();
    if (syncTime < float(socket->extraScoreSendTime)) return;
    syncTime = 0;
    float drift = 0, airborne = 0, nearMiss = 0;
    GetExtraScoreValuesAtRaceEnd(drift, airborne, nearMiss);
    socket->EmitExtraScorePercentages(drift, airborne, nearMiss, currentTrackpointIndex + totalTrackPointsCount * (game.currentLap - 1));
}

void TrackpointsManager::ResetCurrentTrackpointIndex() {
    currentTrackpointIndex = 0;
    nextTrackpointIndex = 1;
    if (ScoreManager::instance) ScoreManager::instance->currentTrackpointIndex = 0; // by which the race is gone on with
    if (PerfectRacerScript* racer = Racer()) racer->UpdateCurrentTrackPointIndex(0, 1);
}

void TrackpointsManager::GetExtraScoreValuesAtRaceEnd(float& drift, float& airborne, float& nearMiss) const {
    if (const PerfectRacerScript* racer = Racer()) racer->GetAverageRacerPercentage(airborne, drift, nearMiss);
}
void TrackpointsManager::UpdateScorePercentagesAtReconnection(float drift, float airborne, float nearMiss) {
    if (PerfectRacerScript* racer = Racer()) racer->UpdateAvgScorePercentAtReconnection(airborne, drift, nearMiss);
}
void TrackpointsManager::GetMiniMapUIAnchorPosition(Vector2& pos) const {
    if (trackpointsData) pos = trackpointsData->preResultUIMapAnchorPosition;
}

} // namespace zento
