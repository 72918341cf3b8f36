/*
 * Sets up the chain of track points for a race and follows the local car along it.
 * SetTrackpointsSlot has to fill racerTrackpoints before
 * UpdateTrackIndex_SpawPointAndFinishLineObj reads them, and AssignTrackpoints comes after both,
 * because it needs trackpointsData. From then on UpdateMethod advances the clock, tests one track
 * point a frame and reports the progress. The current index is held here, in ScoreManager and in
 * the local racer script; FetchedTrackPointIndex and ResetCurrentTrackpointIndex change all three
 * together.
 */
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
    // racerTrackpoints is not a field of the content: SetTrackpointsSlot fills it from the chosen
    // slot.
    fields("preResultUIMapAnchorPosition", preResultUIMapAnchorPosition)("trackpointsSlot", trackpointsSlot);
}

void TrackDataStorage::SetTrackpointsSlot(int slotId) {
    // With three slots, 1 to 3 are valid, and 0 or 4 falls back to 1. On a second call the list is
    // already empty, so the error is logged, the loop does nothing and racerTrackpoints keeps its
    // points.
    if (slotId < 1 || slotId > int(trackpointsSlot.size())) {
        LogError(object.Path(), ": the track has no slot ", slotId, "; the first one is taken");
        slotId = 1;
    }
    const GameDataManager* data = GameDataManager::instance;
    const bool isFirstRace = !GameManager::instance->Is_Multiplayer && data && !data->playerData->_isOnBoardingComplete;
    for (int i = 0; i < int(trackpointsSlot.size()); ++i) {
        const TrackpointsSlot& slot = trackpointsSlot[size_t(i)];
        const bool isChosen = i + 1 == slotId;
        if (!isChosen) {
            World::Destroy(slot.slotGO);
            continue;
        }
        racerTrackpoints = slot.trackpoints;
        if (isFirstRace && slot.trackModifiersGO) World::Destroy(slot.trackModifiersGO); // beginners race without barriers
    }
    trackpointsSlot.clear();
}

// Looked up again for each use, and null while there is no ScoreManager or no racer script, so
// callers test the result.
static PerfectRacerScript* LocalRacerScript() { return ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr; }

static Quaternion RotationTowards(const SceneObject& from, const SceneObject& to) {
    return Quaternion::LookRotation(to.transform.Position() - from.transform.Position());
}

// ---- before the race ----

void TrackpointsManager::UpdateTrackIndex_SpawPointAndFinishLineObj(int index, SceneObject& spawnPoint, SceneObject& finishLine, TrackDataStorage& trackData) {
    trackpointsData = &trackData;
    trackIndex = index;
    const auto& points = trackData.racerTrackpoints;
    // The rotations below need a neighbour for the first and the last point. On this early return
    // trackpointsData and trackIndex are already set, but spawnPoint and finishLine keep their old
    // poses.
    if (points.size() < 2) {
        LogError(trackData.object.Path(), ": the track has too few points for a race");
        return;
    }
    const SceneObject& first = *points.front();
    const SceneObject& second = *points[1];
    const SceneObject& secondToLast = *points[points.size() - 2];
    const SceneObject& last = *points.back();
    spawnPoint.transform.SetPose(first.transform.Position(), RotationTowards(first, second));
    const Vector3 finishPosition = last.transform.Position() + Vector3::Up() * FinishLine::bannerHeight;
    // The finish line looks back along the track, at the point before the last, so it faces the
    // arriving cars.
    finishLine.transform.SetPose(finishPosition, RotationTowards(last, secondToLast));
}

void TrackpointsManager::AssignTrackpoints(SceneObject& /*car*/) {
    GameManager& game = *GameManager::instance;
    if (!trackpointsData) return;
    totalTrackPointsCount = int(trackpointsData->racerTrackpoints.size());
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->ValuesAssigner(trackpointsData->racerTrackpoints);
    if (!game.Is_Multiplayer) {
        game.totalLap = game.trainingMode_LapCount;
        game.currentLap = 1;
        game.lapsCompletedTime.clear();
    }
    // Scales the limit to the number of laps, in place: 20 with 3 laps becomes 60, and a second
    // call would make it 180. The laps must be set first, and max keeps a lap count of 0 from
    // wiping out the limit.
    if (ScoreManager* score = ScoreManager::instance) score->maxDriftTimeForThisMap *= float(std::max(game.totalLap, 1));
}

// ---- after the car was placed somewhere ----

void TrackpointsManager::GetTrackPointIndex(Vector3 pos) {
    // Walks the closed loop; segment i runs from point i to the next one, which becomes the
    // current point. With 5 points and a position on both 2-3 and 3-4, i = 2 sets 3, i = 3 sets 4,
    // and i = 4 ends the search. If no segment or bend matches, the index stays as it was.
    if (!trackpointsData) return;
    const auto& points = trackpointsData->racerTrackpoints;
    const int count = int(points.size());
    const auto positionOf = [&](int index) { return points[size_t(index % count)]->transform.Position(); };
    constexpr float minBend = 0.1f; // degrees

    bool isFound = false;
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        const bool isOnSegment = ScoreManager::TrackpointCrossedCheck(pos, positionOf(i), positionOf(next));
        if (isOnSegment) {
            FetchedTrackPointIndex(next, count);
            isFound = true;
            continue;
        }
        if (isFound) return; // segments overlap at bends; the last one that contains the position counts

        // The position can also be on the outside of the bend after the segment.
        angleBetweenForwardAndTrackpoint = ScoreManager::AngleCalculator(positionOf(next), positionOf(i));
        const float angleAfterBend = ScoreManager::AngleCalculator(positionOf(next + 1), positionOf(next));
        // Where the road runs nearly straight on, there is no wedge between the two directions to
        // test.
        const bool isBend = std::abs(angleBetweenForwardAndTrackpoint - angleAfterBend) > minBend;
        if (isBend && ScoreManager::TrackpointCrossedCheck_Triangle(angleBetweenForwardAndTrackpoint, angleAfterBend, pos, positionOf(next))) {
            FetchedTrackPointIndex(next, count);
            isFound = true;
        }
    }
}

// count must not be 0, as the next index wraps around with it: of 80 points, index 79 is followed
// by 0.
void TrackpointsManager::FetchedTrackPointIndex(int index, int count) {
    currentTrackpointIndex = index;
    nextTrackpointIndex = (index + 1) % count;
    if (ScoreManager::instance) ScoreManager::instance->currentTrackpointIndex = index;
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->UpdateCurrentTrackPointIndex(currentTrackpointIndex, nextTrackpointIndex);
}

// Needs trackpointsData, a track with points and an expectedIndex that is not negative. Adding
// count before taking the remainder keeps prevIndex in range: with 80 points, index 0 gives 79.
bool TrackpointsManager::IsCarInitialPositionIsInTrack(int expectedIndex, SceneObject& car, Vector3 carPos) {
    const auto& points = trackpointsData->racerTrackpoints;
    const int count = int(points.size());
    prevIndex = (expectedIndex + count - 1) % count;
    const SceneObject& previousPoint = *points[size_t(prevIndex)];
    const SceneObject& expectedPoint = *points[size_t(expectedIndex % count)];
    if (ScoreManager::TrackpointCrossedCheck(carPos, previousPoint.transform.Position(), expectedPoint.transform.Position())) return true;
    constexpr float distancePastPoint = 0.01f; // metres
    car.transform.SetPose(previousPoint.transform.Position(), RotationTowards(previousPoint, expectedPoint));
    // Puts the car just inside the segment instead of exactly on its starting point.
    car.transform.Move(car.transform.Forward() * distancePastPoint);
    return false;
}

// ---- during the race ----

void TrackpointsManager::UpdateMethod() {
    GameManager& game = *GameManager::instance;
    overallTime += Time::Delta();
    // Cut to hundredths for other users, 12.347 to 12.34. The member keeps the full value, so the
    // cuts do not add up.
    game.overallTime = std::floor(overallTime * 100) / 100;
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->UpdateMethod();
    // Until AssignTrackpoints has counted the points, or without a car, only the clock and the
    // racer script run.
    if (!trackpointsData || totalTrackPointsCount < 2 || !game.carTransform) return;

    PassTrackpointIfCrossed();
    constexpr int lastPointBeforeBanner = 60; // the banner for the end of the lap appears after this track point
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (currentTrackpointIndex > lastPointBeforeBanner && players && players->finishLineScript) players->finishLineScript->SetActiveFinishLine();
    ReportProgressToServer();
}

void TrackpointsManager::PassTrackpointIfCrossed() {
    const GameManager& game = *GameManager::instance;
    const auto& points = trackpointsData->racerTrackpoints;
    const SceneObject& current = *points[size_t(currentTrackpointIndex)];
    const SceneObject& next = *points[size_t(nextTrackpointIndex)];
    angleBetweenCarAndTrackpoint = ScoreManager::AngleCalculator(*game.carTransform, current);
    angleBetweenForwardAndTrackpoint = ScoreManager::AngleCalculator(next, current);
    const bool isCrossed = ScoreManager::TrackpointCrossedCheck(angleBetweenForwardAndTrackpoint, angleBetweenCarAndTrackpoint);
    if (!isCrossed || game.carExploded) return;
    // The racer script hears of the crossing while its indices still name the point that was
    // crossed; the next line moves them on.
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->OnTrackPointCrossed();
    FetchedTrackPointIndex((currentTrackpointIndex + 1) % totalTrackPointsCount, totalTrackPointsCount);
}

void TrackpointsManager::ReportProgressToServer() {
    const GameManager& game = *GameManager::instance;
    MySocketManager* socket = MySocketManager::instance;
    // A negative extraScoreSendTime turns the reports off; 0 sends one in each frame.
    const bool needsReports = game.Is_Multiplayer && socket && socket->extraScoreSendTime >= 0;
    if (!needsReports) return;
    syncTime += Time::Delta();
    if (syncTime < float(socket->extraScoreSendTime)) return;
    syncTime = 0;

    // These stay 0 if there is no racer script, since the getter then leaves its arguments alone.
    float drift = 0, airborne = 0, nearMiss = 0;
    GetExtraScoreValuesAtRaceEnd(drift, airborne, nearMiss);
    // The number counts on across laps: with 80 points, index 15 in lap 2 is reported as 95.
    const int pointsInPreviousLaps = totalTrackPointsCount * (game.currentLap - 1);
    socket->EmitExtraScorePercentages(drift, airborne, nearMiss, pointsInPreviousLaps + currentTrackpointIndex);
}

void TrackpointsManager::ResetCurrentTrackpointIndex() {
    currentTrackpointIndex = 0;
    nextTrackpointIndex = 1;
    // The race server stores ScoreManager's index. After a reconnection, the race continues from there.
    if (ScoreManager::instance) ScoreManager::instance->currentTrackpointIndex = 0;
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->UpdateCurrentTrackPointIndex(0, 1);
}

void TrackpointsManager::GetExtraScoreValuesAtRaceEnd(float& drift, float& airborne, float& nearMiss) const {
    // The racer script takes airborne before drift, the other way round than here. All are floats,
    // so the compiler would accept a mix-up.
    if (const PerfectRacerScript* racer = LocalRacerScript()) racer->GetAverageRacerPercentage(airborne, drift, nearMiss);
}
void TrackpointsManager::UpdateScorePercentagesAtReconnection(float drift, float airborne, float nearMiss) {
    if (PerfectRacerScript* racer = LocalRacerScript()) racer->UpdateAvgScorePercentAtReconnection(airborne, drift, nearMiss);
}
void TrackpointsManager::GetMiniMapUIAnchorPosition(Vector2& pos) const {
    // Without a track, pos keeps the value that the caller gave it.
    if (trackpointsData) pos = trackpointsData->preResultUIMapAnchorPosition;
}

} // namespace zento
