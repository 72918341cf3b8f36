#include "game/world/TrainMovement.h"

#include "engine/data/Log.h"
#include "engine/math/Quaternion.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/ScoreManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<TrainMovement> trainMovement("TrainMovement");

static constexpr int firstTarget = 3, station = 50, firstTargetBack = 83;
static constexpr int secondTrack = 1, thirdTrack = 2; // of GameManager::trackID

void TrainMovement::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("waypoints", waypoints)("trains", trains)("movementSpeed", movementSpeed)("rotationSpeed", rotationSpeed);
}

void TrainMovement::FirstFrame() {
    lastWaypointIndex = int(waypoints.size()) - 1;
    const auto isNone = [](const Ref<SceneObject>& object) { return !object; };
    if (trains.empty() || lastWaypointIndex <= firstTarget || std::any_of(waypoints.begin(), waypoints.end(), isNone) ||
        std::any_of(trains.begin(), trains.end(), isNone)) {
        LogError(object.Path(), ": a train needs its cars, and a line of more than ", firstTarget + 1, " waypoints");
        return SetEnabled(false);
    }
    trainIndex.assign(trains.size(), firstTarget);
    const int trackID = GameManager::instance ? GameManager::instance->trackID : 0;
    if (trackID == thirdTrack) triggerPointIndex = 41;
    if (trackID == secondTrack) {
        triggerPointIndex = 68;
        isWaiting = true;
    }
}

void TrainMovement::Frame() {
    const int trackID = GameManager::instance ? GameManager::instance->trackID : 0;
    if (!GameManager::IsRaceUnderWay() || isHome || (trackID != secondTrack && trackID != thirdTrack)) return;
    const ScoreManager* score = ScoreManager::instance;
    if (score && score->racerScript && score->racerScript->currentTrackpointIndex == triggerPointIndex) isWaiting = false;
    if (isWaiting) return;
    for (size_t car = 0; car < trains.size(); ++car) {
        Transform& place = trains[car]->transform;
        if (HasPassed(place, trainIndex[car])) {
            trainIndex[car] += movingForward ? 1 : -1;
            AfterWaypoint();
            if (isHome) return;
        }
        Steer(place, waypoints[size_t(trainIndex[car])]->transform.Position());
    }
}

// The waypoint lies behind the car, as it does for the one after it.
bool TrainMovement::HasPassed(const Transform& car, int waypoint) const {
    const int next = waypoint + (movingForward ? 1 : -1);
    if (next < 0 || next > lastWaypointIndex) return false;
    const Vector3 place = waypoints[size_t(waypoint)]->transform.Position();
    const Vector3 fromNext = place - waypoints[size_t(next)]->transform.Position(), fromCar = place - car.Position();
    return fromNext.x * fromCar.x + fromNext.z * fromCar.z > 0;
}

void TrainMovement::Steer(Transform& car, Vector3 target) const {
    const Vector3 way = target - car.Position();
    car.SetRotation(Slerp(car.Rotation(), Quaternion::LookRotation(way), rotationSpeed * Time::Delta()));
    car.Move(way.Normalized() * (movementSpeed * Time::Delta()));
}

// Everything goes by the front car, whichever has passed one.
void TrainMovement::AfterWaypoint() {
    const int front = trainIndex.front();
    if (movingForward && GameManager::instance->trackID == thirdTrack && front == station) isWaiting = true;
    if (movingForward && front == lastWaypointIndex) TurnBack();
    if (front != 0) return;
    isHome = true;
    World::Destroy(&object);
}

// The cars change places and look back, so that the front one leads again.
void TrainMovement::TurnBack() {
    std::vector<std::pair<Vector3, Quaternion>> places;
    for (const auto& car : trains) places.emplace_back(car->transform.Position(), car->transform.Rotation() * Quaternion::FromEuler(0, 180, 0));
    for (size_t car = 0; car < trains.size(); ++car)
        trains[car]->transform.SetPose(places[places.size() - 1 - car].first, places[places.size() - 1 - car].second);
    trainIndex.assign(trains.size(), std::min(firstTargetBack, lastWaypointIndex - 1));
    movingForward = false;
    isWaiting = true;
    triggerPointIndex = 100;
}

} // namespace zento
