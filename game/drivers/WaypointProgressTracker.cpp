/*
 * Measures the progress of a vehicle along its circuit and moves a target point ahead of it.
 * ResetProgress has to run first, because Frame does nothing until the vehicle and the start
 * distance are set. Frame places the target further ahead at higher speeds, then lets
 * progressDistance catch up with the vehicle. The trigger component starts a routine of a vehicle
 * that enters its area on the right lane.
 */
#include "game/drivers/WaypointProgressTracker.h"

#include "engine/physics/Collider.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"

namespace zento {

static const RegisterComponent<WaypointProgressTracker> waypointProgressTracker("WaypointProgressTracker");
static const RegisterComponent<TriggerWayPoint> triggerWayPoint("TriggerWayPoint");

void WaypointProgressTracker::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("circuit", circuit)("target", target)("lookAheadForTargetOffset", lookAheadForTargetOffset);
    fields("lookAheadForTargetFactor", lookAheadForTargetFactor);
}

void WaypointProgressTracker::Created() {
    if (!target) target = &World::CreateObject(object.name + " Waypoint Target", &object);
}

void WaypointProgressTracker::ResetProgress(AiCarContrtoller& controller, int index) {
    vehicleController = &controller;
    lastWayPointIndex = index;
    progressDistance = circuit->GetProgressDistance(index);
    loadedFully = true;
}

void WaypointProgressTracker::Frame() {
    if (!loadedFully || !circuit || !vehicleController) return;
    // The search for the target point works on a copy of the index. Otherwise, lastWayPointIndex
    // would run ahead to the target, and the forward-only search for the vehicle's own position
    // would start too late.
    int segmentHint = lastWayPointIndex;
    const float lookAhead = lookAheadForTargetOffset + lookAheadForTargetFactor * vehicleController->currentSpeed;
    _routePoint = circuit->GetRoutePoint(progressDistance + lookAhead, segmentHint, false);
    MoveTarget();

    progress = circuit->GetRoutePoint(progressDistance, lastWayPointIndex, true);
    progressDelta = progress.position - transform.Position();
    // The dot product is negative if the progress point lies behind the vehicle. If the vehicle is
    // 2 m past it, progressDistance grows by 1 m in this frame. It doesn't shrink if the vehicle
    // rolls back.
    const bool hasMovedForwards = Dot(progressDelta, progress.direction) < 0;
    if (hasMovedForwards) progressDistance += progressDelta.Length() * 0.5f;
}

void WaypointProgressTracker::MoveTarget() {
    if (!target) return;
    if (vehicleController->vehicleModel == VehicleType::Police_Car && objToFollow) {
        target->transform.SetPose(objToFollow->transform.Position(), objToFollow->transform.Rotation());
        return;
    }
    const Vector3 position = vehicleController->isGoingOnShortcut ? vehicleController->shortcutEndPos : _routePoint.position + GetOffset();
    target->transform.SetPose(position, Quaternion::LookRotation(_routePoint.direction));
}

Vector3 WaypointProgressTracker::GetOffset() const {
    const int index = UpcomingWaypointIndex();
    if (vehicleController->vehicleModel != VehicleType::Bot || circuit->IsStraightPoint(index)) return {};
    // An offset of 2 m becomes 3 m at a brake point. The switch turns it into the world axis on
    // the right of the road, for example +x if the road runs towards +z.
    const float offset = offsetAmount * (circuit->IsBrakePoint(index) ? 1.5f : 1);
    switch (circuit->GetCircuitWay(index)) {
    case CircuitWay::Forward: return {offset, 0, 0};
    case CircuitWay::Backward: return {-offset, 0, 0};
    case CircuitWay::Left: return {0, 0, offset};
    case CircuitWay::Right: return {0, 0, -offset};
    }
    return {};
}

void TriggerWayPoint::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("laneToWork", laneToWork)("endPoint", endPoint)("nextIndex", nextIndex);
}

void TriggerWayPoint::TriggerEntered(Collider& other) {
    const std::string& tag = other.object.tag;
    if (tag != "Bot" && tag != "AIVehicle") return;
    AiCarContrtoller* vehicle = TrafficCarManager::Find(other.object.name);
    if (!vehicle || !endPoint || vehicle->waypointTracker->circuit != laneToWork) return;
    StartRoutine(vehicle->WaitUntilReachNextPoint(nextIndex, endPoint->transform.Position()));
}

} // namespace zento
