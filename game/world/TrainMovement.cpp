/*
 * Drives the carriages along the waypoints to the end of the line and back, each towards its own
 * target in trainIndex. FirstFrame checks the references and sets up the track; Frame releases a
 * waiting train once the racer is at triggerPointIndex, then moves the carriages. Each waypoint
 * passed leads to OnWaypointPassed, which may halt the train, turn it back or destroy it. Frame
 * uses waypoints and carriages unchecked, relying on FirstFrame to disable the component if one is
 * missing.
 */
#include "game/world/TrainMovement.h"

#include "engine/data/Log.h"
#include "engine/math/Quaternion.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/ScoreManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<TrainMovement> trainMovement("TrainMovement");

// Indices of waypoints.
static constexpr int firstTarget = 3;
static constexpr int station = 50;
static constexpr int firstTargetOnWayBack = 83;

// Values of GameManager::trackID.
static constexpr int secondTrack = 1;
static constexpr int thirdTrack = 2;

static int CurrentTrackID() { return GameManager::instance ? GameManager::instance->trackID : 0; }

void TrainMovement::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("waypoints", waypoints)("trains", trains)("movementSpeed", movementSpeed)("rotationSpeed", rotationSpeed);
}

void TrainMovement::FirstFrame() {
    lastWaypointIndex = int(waypoints.size()) - 1;
    const auto isNull = [](const Ref<SceneObject>& object) { return !object; };
    // The first target needs a waypoint after it, or HasPassedWaypoint could never find it passed.
    const bool hasAllWaypoints = lastWaypointIndex > firstTarget && std::none_of(waypoints.begin(), waypoints.end(), isNull);
    const bool hasAllCarriages = !trains.empty() && std::none_of(trains.begin(), trains.end(), isNull);
    if (!hasAllWaypoints || !hasAllCarriages) {
        LogError(object.Path(), ": a train needs carriages and more than ", firstTarget + 1, " waypoints");
        SetEnabled(false);
        return;
    }

    trainIndex.assign(trains.size(), firstTarget);
    // On the third track this trackpoint lets the train leave the station; on the second, the
    // train stands from the start until the racer reaches 68.
    if (CurrentTrackID() == thirdTrack) triggerPointIndex = 41;
    if (CurrentTrackID() == secondTrack) {
        triggerPointIndex = 68;
        isWaiting = true;
    }
}

void TrainMovement::Frame() {
    const bool isTrackWithTrain = CurrentTrackID() == secondTrack || CurrentTrackID() == thirdTrack;
    if (!GameManager::IsRaceUnderWay() || hasReturned || !isTrackWithTrain) return;
    const ScoreManager* score = ScoreManager::instance;
    if (score && score->racerScript && score->racerScript->currentTrackpointIndex == triggerPointIndex) isWaiting = false;
    if (isWaiting) return;

    for (size_t i = 0; i < trains.size(); ++i) {
        Transform& carriage = trains[i]->transform;
        // When the train turns back, all carriages get the same target. Those at the front may already be several waypoints past it.
        while (HasPassedWaypoint(carriage, trainIndex[i])) {
            trainIndex[i] += movingForward ? 1 : -1;
            // May reset all targets, the direction and the poses of the carriages, so the loop
            // condition has to read them afresh each time.
            OnWaypointPassed();
            if (hasReturned) return;
        }
        DriveTowards(carriage, waypoints[size_t(trainIndex[i])]->transform.Position());
    }
}

bool TrainMovement::HasPassedWaypoint(const Transform& carriage, int waypointIndex) const {
    const int nextIndex = waypointIndex + (movingForward ? 1 : -1);
    // The outermost waypoint has no next one to give a direction, so it never counts as passed and
    // stays the target.
    if (nextIndex < 0 || nextIndex > lastWaypointIndex) return false;
    const Vector3 waypoint = waypoints[size_t(waypointIndex)]->transform.Position();
    const Vector3 nextWaypoint = waypoints[size_t(nextIndex)]->transform.Position();
    const Vector3 backwards = waypoint - nextWaypoint;
    const Vector3 carriageToWaypoint = waypoint - carriage.Position();
    // A positive dot product means the waypoint lies behind; height is ignored. With waypoints at
    // x 0 and 10, a carriage at 1 gives -10 * -1 = 10 and has passed, one at -1 gives -10 and has
    // not.
    const bool isWaypointBehindCarriage = backwards.x * carriageToWaypoint.x + backwards.z * carriageToWaypoint.z > 0;
    return isWaypointBehindCarriage;
}

void TrainMovement::DriveTowards(Transform& carriage, Vector3 target) const {
    const Vector3 toTarget = target - carriage.Position();
    // Closes a share of the remaining angle: a rotationSpeed of 2 at 0.02 s a frame gives 4
    // percent. The move below heads straight for the target, whichever way the carriage still
    // faces.
    carriage.SetRotation(Slerp(carriage.Rotation(), Quaternion::LookRotation(toTarget), rotationSpeed * Time::Delta()));
    carriage.Move(toTarget.Normalized() * (movementSpeed * Time::Delta()));
}

// Called when any carriage has passed a waypoint. Only the target of the front carriage decides whether the train stops, turns back or disappears.
void TrainMovement::OnWaypointPassed() {
    const int frontCarriageTarget = trainIndex.front();
    const bool isAtStation = movingForward && GameManager::instance->trackID == thirdTrack && frontCarriageTarget == station;
    // True as soon as the last waypoint becomes the front carriage's target, thus when it passes
    // the last but one.
    const bool isAtEndOfLine = movingForward && frontCarriageTarget == lastWaypointIndex;
    if (isAtStation) isWaiting = true;
    if (isAtEndOfLine) TurnBack();
    if (frontCarriageTarget == 0) {
        hasReturned = true;
        World::Destroy(&object);
    }
}

// Turns the whole train round. The carriages swap their positions, so that the front carriage is in front again.
void TrainMovement::TurnBack() {
    struct Pose {
        Vector3 position;
        Quaternion rotation;
    };
    // All poses are gathered before one is written, as the carriages trade places among
    // themselves. Of three, the first takes the place of the third, turned by 180 degrees.
    std::vector<Pose> turnedPoses;
    for (const auto& carriage : trains)
        turnedPoses.push_back({carriage->transform.Position(), carriage->transform.Rotation() * Quaternion::FromEuler(0, 180, 0)});
    std::reverse(turnedPoses.begin(), turnedPoses.end());
    for (size_t i = 0; i < trains.size(); ++i) trains[i]->transform.SetPose(turnedPoses[i].position, turnedPoses[i].rotation);

    // Keeps the target inside a short list: with 60 waypoints the last index is 59, so the way
    // back starts at 58 and not at 83.
    trainIndex.assign(trains.size(), std::min(firstTargetOnWayBack, lastWaypointIndex - 1));
    movingForward = false;
    isWaiting = true;
    triggerPointIndex = 100;
}

} // namespace zento
