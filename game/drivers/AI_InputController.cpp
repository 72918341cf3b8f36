/*
 * Turns waypoints into a driving line and, in each frame of a race, into pedal, steering and
 * handbrake values. Created collects the route data and builds the driving line; without that
 * line, Frame does nothing. Frame first chooses a target point, then measures the angle to it, and
 * then derives the inputs, which later steps can still change before they are published. Two sets
 * of waypoint indices run side by side: one looks ahead for steering, and the other changes only
 * when a waypoint is passed and feeds the zone progress, which selects entries from the recorded
 * driving style.
 */
#include "game/drivers/AI_InputController.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "game/combat/pickups/Powerups.h"
#include "game/core/GameManager.h"
#include "game/drivers/TrackGizmos.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

namespace zento {

static const RegisterComponent<AI_InputController> aiInputController("AI_InputController");

void AI_InputController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields.Property(
        "gizmos", [this] { return hasGizmos; }, [this](bool areShown) { SetGizmos(areShown); });
    fields.Operation("SaveDataToLocalFile", &AI_InputController::SaveDataToLocalFile, this);
}

static Vector3 WithoutHeight(Vector3 vector) { return {vector.x, 0, vector.z}; }

// The cross product supplies the sign that Angle lacks. With a heading of (0, 0, 1) and a
// direction of (1, 0, 0), its y is 1, so the result is +90. Heights are removed first, so slopes
// don't change the angle.
float AI_InputController::AngleInPlane(Vector3 from, Vector3 forward, Vector3 to) {
    const Vector3 heading = WithoutHeight(forward);
    const Vector3 direction = WithoutHeight(to - from);
    const float angle = Angle(heading, direction);
    const bool isToTheRight = Cross(heading, direction).y > 0;
    return isToTheRight ? angle : -angle;
}

Vector3 AI_InputController::GetOffsettedPosition(Vector3 current, Vector3 currentForward, Vector3 next, float offset) {
    // Adding the angle to `next` lines the vector up with the road before it is turned sideways.
    // The sign of the offset is used up here: -2 turns by 270 degrees, which is left, and then
    // moves by 2 metres.
    const float turn = (offset >= 0 ? 90.0f : 270.0f) + AngleInPlane(current, currentForward, next);
    return current + Quaternion::AngleAxis(turn, Vector3::Up()) * currentForward * std::abs(offset);
}

// ---- set-up ----

void AI_InputController::Created() {
    if (!instance) instance = this;
    car = object.Get<CarControl>();
    if (!car) return;
    SetWaypointsDatas();
    // The waypoints are loaded before this check because they are also needed when the player
    // drives. The driving line is not built in that case, so Frame returns early.
    if (!GameManager::instance->isAiControlled) return;
    if (!waypoints) return Log("AI_InputController: the track has no waypoints, so the car can't drive by itself");
    SetBoxcastDatas();
    SetOffsettedWaypoints();
}

void AI_InputController::SetWaypointsDatas() {
    waypoints = World::FindComponent<WaypointsDataHandler>();
    // The route needs a current and a next waypoint, and the index of the next one starts at 1. A
    // single waypoint is therefore treated like none.
    if (waypoints && waypoints->waypointsTransform.size() < 2) waypoints = nullptr;
    if (!waypoints) return;
    const int lastIndex = int(waypoints->waypointsTransform.size()) - 1;
    // The track is a loop and the car starts before waypoint 0, so the waypoint behind it is the
    // last one.
    previousWaypointIndex = lastIndex;
    nearestPreviousWaypointIndex = lastIndex;
    // Keeps the order of splitTrack, because UpdateZone uses the same index for both lists.
    for (const TrackSplitTurnData& zone : waypoints->splitTrack)
        totalZoneDistance.push_back(waypoints->FindZoneDistance(zone.startWaypointIndex, zone.endWaypointIndex));
}

void AI_InputController::SetOffsettedWaypoints() {
    const auto& waypointObjects = waypoints->waypointsTransform;
    const size_t count = waypointObjects.size();
    for (size_t i = 0; i < count; ++i) {
        const Vector3 position = waypointObjects[i]->transform.Position();
        // The last waypoint takes its road direction from the first one. The loop also needs an
        // entry in waypointsOffset for each waypoint.
        const Vector3 nextPosition = waypointObjects[(i + 1) % count]->transform.Position();
        const Vector3 roadDirection = (nextPosition - position).Normalized();
        waypointsOffsettedPosition.push_back(GetOffsettedPosition(position, roadDirection, nextPosition, waypoints->waypointsOffset[i]));
    }
}

bool AI_InputController::HasZones() const { return waypoints && !waypoints->splitTrack.empty(); }
float AI_InputController::Speed() const { return car->speed; }

void AI_InputController::SetGizmos(bool areShown) {
    hasGizmos = areShown;
    if (!areShown) {
        TrackGizmos::Clear(object);
        return;
    }
    const Colour red{1, 0.1f, 0.1f}, green{0.1f, 1, 0.2f}, yellow{1, 0.9f, 0.1f};
    TrackGizmos gizmos(object);
    gizmos.DrawLoop(waypointsOffsettedPosition, red, green);
    // Starts without points. Frame sets both ends whenever the car drives itself.
    targetLine = &gizmos.DrawLine({}, yellow);
}

// ---- each frame ----

void AI_InputController::Frame() {
    const bool isDriving = car && car->inputAIControlled && !waypointsOffsettedPosition.empty() && GameManager::_gameStatus == GameStatus::Race;
    if (!isDriving) return;
    // The order matters: the angles in GetTargetData depend on the target, and GetAIInputs depends
    // on the angles. The temporary inputs are copied at the end, so that the car gets the final
    // values.
    FetchTarget();
    if (targetLine) targetLine->points = {transform.Position(), targetPos};
    PlanOvertaking();
    GetTargetData();
    GetAIInputs();
    GetObstacleInputs();
    constexpr float minAcceleration = 0.05f; // smaller values count as 0, so that the car rolls instead of braking
    // Only the published value is set to 0. tempAccelAI keeps its small value, so the smoothing
    // goes on from there in the next frame.
    accelAI = std::abs(tempAccelAI) < minAcceleration ? 0 : tempAccelAI;
    steerAI = tempSteerAI;
    handbrakeAI = tempHandbrakeAI;
}

// ---- route ----

bool AI_InputController::HasPassedWaypoint(int index, int nextIndex) const {
    const Vector3 position = waypoints->waypointsTransform[size_t(index)]->transform.Position();
    const Vector3 nextPosition = waypoints->waypointsTransform[size_t(nextIndex)]->transform.Position();
    // Tests on which side of a line across the road the car is. For a waypoint at the origin and
    // the next one at (0, 0, 10), a car at (3, 0, 1) is at about 72 degrees and has passed; at (3,
    // 0, -1) it is at about 108 degrees and has not.
    return std::abs(AngleInPlane(position, nextPosition - position, transform.Position())) <= 90;
}

// The waypoints are updated before the zone and the target, which read their indices. Pickups come
// last because they replace the target.
void AI_InputController::FetchTarget() {
    UpdateWaypoint();
    UpdateNearestWaypoint();
    if (HasZones()) UpdateZone();

    constexpr float minDriftSpeed = 20;
    // The minimum speed also ensures that the velocity has a clear direction to normalize. A car
    // that rolls backwards doesn't count as drifting.
    const bool isDrifting = GameManager::instance->isDrifting && Speed() > minDriftSpeed && car->carLocalVelocity.z > 0;
    forwardDirection = isDrifting ? car->myRigidbody->Velocity().Normalized() : transform.Forward();
    targetPos = isDrifting ? GetOffsettedPointInTarget() : waypointsOffsettedPosition[size_t(waypointIndex)];
    DetectPowerups();
}

void AI_InputController::UpdateWaypoint() {
    // The faster the car is, the earlier it changes to the next waypoint.
    constexpr float extraDistanceAtTopSpeed = 10; // m
    const float topSpeed = car->carSetting.LimitForwardSpeed;
    // At 100 km/h with a limit of 200 km/h, this adds 5 m to the scan radius. A limit of 0 adds
    // nothing, which avoids a division by zero.
    const float extraDistance = topSpeed > 0 ? Speed() * extraDistanceAtTopSpeed / topSpeed : 0;
    const float maxDistance = waypoints->waypointsScanRadius[size_t(waypointIndex)] + extraDistance;

    const Vector3 waypointPosition = waypoints->waypointsTransform[size_t(waypointIndex)]->transform.Position();
    const bool isClose = Distance(waypointPosition, transform.Position()) < maxDistance;
    // The second test catches a car that goes by outside the radius. Without it, the car would
    // keep steering back to a waypoint behind it.
    if (!isClose && !HasPassedWaypoint(waypointIndex, nextWaypointIndex)) return;
    previousWaypointIndex = waypointIndex;
    waypointIndex = nextWaypointIndex;
    nextWaypointIndex = (waypointIndex + 1) % int(waypointsOffsettedPosition.size());
}

void AI_InputController::UpdateNearestWaypoint() {
    if (!HasPassedWaypoint(nearestWaypointIndex, nearestNextWaypointIndex)) return;
    nearestPreviousWaypointIndex = nearestWaypointIndex;
    nearestWaypointIndex = nearestNextWaypointIndex;
    nearestNextWaypointIndex = (nearestWaypointIndex + 1) % int(waypointsOffsettedPosition.size());
}

// Must only be called if HasZones is true, because the number of zones is a divisor here.
void AI_InputController::UpdateZone() {
    const auto& zones = waypoints->splitTrack;
    const int zoneCount = int(zones.size());
    nextZoneIndex = (currentZoneIndex + 1) % zoneCount;
    // The nearest waypoint is the first one not yet passed. If a zone starts at waypoint 12, the
    // car has entered it when this index becomes 13.
    const bool hasEnteredNextZone = nearestWaypointIndex == zones[size_t(nextZoneIndex)].startWaypointIndex + 1;
    if (hasEnteredNextZone) {
        currentZoneIndex = nextZoneIndex;
        nextZoneIndex = (currentZoneIndex + 1) % zoneCount;
        waypoints->SetCurrentZoneData(currentZoneIndex);
    }

    const int startIndex = zones[size_t(currentZoneIndex)].startWaypointIndex;
    const SceneObject& passedWaypoint = *waypoints->waypointsTransform[size_t(nearestPreviousWaypointIndex)];
    const float distanceSinceWaypoint = passedWaypoint.transform.ToLocalPoint(transform.Position()).z;
    // Adds the distance beyond the last passed waypoint, measured along that waypoint's z axis, to
    // the length of the road up to it. The sum can be negative at the start of a zone, hence the
    // lower limit.
    currentZoneDistance = std::max(0.0f, waypoints->FindZoneDistance(startIndex, nearestPreviousWaypointIndex) + distanceSinceWaypoint);
    const float zoneLength = totalZoneDistance[size_t(currentZoneIndex)];
    const float percent = zoneLength > 0 ? Clamp(100 * currentZoneDistance / zoneLength, 0.0f, 100.0f) : 0;
    // Yields an index from 0 to 99 for the recorded samples. After 104 m of a 200 m zone, 52
    // percent becomes 51; both 0 and 1 percent become 0.
    zoneProgressPercent = std::max(0, int(RoundHalfToEven(percent)) - 1);
}

// Returns the target during a drift. The car then doesn't move in the direction of its heading, so it would miss the waypoint. The target is
// moved sideways, towards the point where the car will pass the waypoint.
Vector3 AI_InputController::GetOffsettedPointInTarget() {
    const Vector3 target = waypointsOffsettedPosition[size_t(waypointIndex)];
    const Vector3 nextTarget = waypointsOffsettedPosition[size_t(nextWaypointIndex)];
    const Vector3 previousTarget = waypointsOffsettedPosition[size_t(previousWaypointIndex)];
    constexpr float minBend = 3; // degrees
    // Compares the road ahead with the way back to the previous target. In a right-hand bend the
    // result is positive: from (0, 0, -10) through the origin to (10, 0, 10) it is +135. The
    // target may then move only to the right, the inside of the bend.
    const float bend = AngleInPlane(target, nextTarget - target, previousTarget);
    if (std::abs(bend) > minBend) allowedOffsetSide = bend > 0 ? 1 : -1;

    // Find where the car's path crosses the line through the target that runs across the road.
    const Vector3 right = waypoints->waypointsTransform[size_t(waypointIndex)]->transform.Right();
    const Vector3 position = transform.Position();
    const float denominator = forwardDirection.z * right.x - forwardDirection.x * right.z;
    const bool areParallel = denominator == 0;
    if (areParallel) return target;
    // Metres along `right` from the target to the crossing. A car at (2, 0, -20) that moves along
    // z passes a target at the origin 2 m to its right, and the formula gives 2 for a `right` of
    // (1, 0, 0).
    const float crossing = (forwardDirection.z * (position.x - target.x) - forwardDirection.x * (position.z - target.z)) / denominator;

    constexpr float maxShift = 10; // m
    float shift = std::min(WithoutHeight(right * crossing).Length(), maxShift);
    const float range = waypoints->waypointsRange[size_t(waypointIndex)];
    // Keeps the target on the usable width: with a range of 6 m, a crossing 8 m away gives a shift
    // of 4 m.
    if (shift > range) shift = range - 2;
    // The length above has lost its sign. If the target lies to the left of the path, the car will
    // pass on its right, so the shift goes to the right.
    const int side = AngleInPlane(position, forwardDirection, target) < 0 ? 1 : -1;
    if (allowedOffsetSide != 0 && side != allowedOffsetSide) shift = 0;
    return target + right * (float(side) * shift);
}

void AI_InputController::GetTargetData() {
    const Vector3 position = transform.Position();
    const Vector3 nearestWaypoint = waypoints->waypointsTransform[size_t(nearestWaypointIndex)]->transform.Position();
    angleBetweenTarget = AngleInPlane(position, forwardDirection, targetPos);
    angleBetweenNearestTarget = AngleInPlane(position, forwardDirection, nearestWaypoint);
}

// ---- pickups ----

static constexpr float maxPickupAngle = 45;       // the car steers to a pickup if it is less far off the heading
// Between the two limits, a pickup is neither a target nor dropped, so the car can steer to it
// again after a short swing.
static constexpr float passedPickupAngle = 67.5f; // the car has passed a pickup if it is further off the heading

// Uses the direction of the car's nose even during a drift, unlike the angles in GetTargetData.
float AI_InputController::AngleFromHeading(Vector3 point) const { return std::abs(AngleInPlane(transform.Position(), transform.Forward(), point)); }

void AI_InputController::DetectPowerups() {
    DetectNormalPowerup();
    DetectSpecialPowerup(); // comes last: if both are ahead, the car steers to the special pickup
}

void AI_InputController::DetectNormalPowerup() {
    if (normalPowerups.empty()) return;
    // Starts again with the first pickup after the last one, for the next lap. The check for an
    // empty list must come first, because its size is the divisor.
    upcomingPowerupIndex %= int(normalPowerups.size());
    const Powerups* pickup = normalPowerups[size_t(upcomingPowerupIndex)];
    if (!pickup) {
        ++upcomingPowerupIndex;
        return;
    }
    if (!pickup->frontPoint) return;
    constexpr float minDistance = 5, maxDistance = 70; // m
    const Vector3 pickupPosition = pickup->frontPoint->transform.Position();
    const float distance = Distance(transform.Position(), pickupPosition);
    // Very close to the pickup, the route target applies again and the index stays. The pickup
    // counts as passed once it is more than 5 m away and far enough off the heading.
    if (distance <= minDistance || distance >= maxDistance) return;

    // A Changer without boost is never a target, but it still has to be passed before the next
    // pickup gets its turn.
    const bool isUseful = pickup->powerupType != PowerUpType::Changer || pickup->isBoost;
    const float angle = AngleFromHeading(pickupPosition);
    if (isUseful && angle < maxPickupAngle) targetPos = pickupPosition;
    else if (angle > passedPickupAngle) ++upcomingPowerupIndex;
}

void AI_InputController::DetectSpecialPowerup() {
    if (!specialPowerup || !specialPowerup->frontPoint) return;
    constexpr float maxDistance = 100; // m
    const Vector3 pickupPosition = specialPowerup->frontPoint->transform.Position();
    if (Distance(transform.Position(), pickupPosition) >= maxDistance) return;
    // Once the special pickup is passed, its reference is cleared, so the car doesn't turn around
    // for it.
    const float angle = AngleFromHeading(pickupPosition);
    if (angle < maxPickupAngle) targetPos = pickupPosition;
    else if (angle > passedPickupAngle) specialPowerup = nullptr;
}

// ---- pedals and handbrake ----

static constexpr float minTargetAngleToReverse = 100;
static constexpr float slowSpeed = 30; // up to this speed, the car ignores the recorded driving style and the handbrake

void AI_InputController::GetAIInputs() {
    const size_t percent = size_t(zoneProgressPercent);
    // Full throttle is the default, and it also applies when there is no recorded sample for this
    // percentage.
    float acceleration = 1;
    if (std::abs(angleBetweenTarget) > minTargetAngleToReverse) acceleration = -1;
    else if (Speed() > slowSpeed && percent < waypoints->waypointsAccel.size()) acceleration = float(waypoints->waypointsAccel[percent]);
    // accelVelocity carries the smoothing state from frame to frame, so the pedal moves gradually
    // even when the samples jump.
    tempAccelAI = SmoothDamp(tempAccelAI, acceleration, accelVelocity, inputSmoothTime, Time::Delta());
    UpdateHandbrake();
}

void AI_InputController::UpdateHandbrake() {
    const std::vector<int>& driftSamples = waypoints->waypointsDrift;
    const float angle = std::abs(angleBetweenTarget);
    const bool isFast = Speed() > slowSpeed;
    // Without a usable recording, the angle to the target decides: at 80 km/h, 30 degrees turns
    // the handbrake on, while 3 degrees doesn't.
    if (driftSamples.size() < 2) {
        tempHandbrakeAI = isFast && angle > 5 && angle < minTargetAngleToReverse;
        return;
    }
    constexpr float holdTime = 0.7f; // s; the handbrake stays on for this time after a drift
    const size_t percent = size_t(zoneProgressPercent);
    const bool shouldDrift = percent < driftSamples.size() && driftSamples[percent] == 1;
    // Three cases follow: a drift sample turns the handbrake on, a missing one holds it for up to
    // 0.7 s, and otherwise it is released. The hold needs a handbrake that is already on, and a
    // slow car releases it at once.
    if (isFast && shouldDrift) {
        tempHandbrakeAI = true;
    } else if (isFast && tempHandbrakeAI && handBrakeTimer < holdTime) {
        handBrakeTimer += Time::Delta();
    } else {
        tempHandbrakeAI = false;
        handBrakeTimer = 0;
    }
}

} // namespace zento
