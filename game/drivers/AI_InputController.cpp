#include "game/drivers/AI_InputController.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "game/combat/Powerups.h"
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

static Vector3 Level(Vector3 direction) { return {direction.x, 0, direction.z}; }

float AI_InputController::AngleInPlane(Vector3 from, Vector3 forward, Vector3 to) {
    const Vector3 ahead = Level(forward), there = Level(to - from);
    const float angle = Angle(ahead, there);
    return Cross(ahead, there).y > 0 ? angle : -angle;
}

Vector3 AI_InputController::GetOffsettedPosition(Vector3 current, Vector3 currentForward, Vector3 next, float offset) {
    const float turn = (offset >= 0 ? 90.0f : 270.0f) + AngleInPlane(current, currentForward, next);
    return current + Quaternion::AngleAxis(turn, Vector3::Up()) * currentForward * std::abs(offset);
}

// ---- set-up ----

void AI_InputController::Created() {
    if (!instance) instance = this;
    car = object.Get<CarControl>();
    if (!car) return;
    SetWaypointsDatas();
    if (!GameManager::instance->isAiControlled) return;
    if (!waypoints) return Log("AI_InputController: this track has no way points to drive by.");
    SetBoxcastDatas();
    SetOffsettedWaypoints();
}

void AI_InputController::SetWaypointsDatas() {
    waypoints = World::FindComponent<WaypointsDataHandler>();
    if (waypoints && waypoints->waypointsTransform.size() < 2) waypoints = nullptr;
    if (!waypoints) return;
    previousWaypointIndex = nearestPreviousWaypointIndex = int(waypoints->waypointsTransform.size()) - 1;
    for (const TrackSplitTurnData& zone : waypoints->splitTrack)
        totalZoneDistance.push_back(waypoints->FindZoneDistance(zone.startWaypointIndex, zone.endWaypointIndex));
}

void AI_InputController::SetOffsettedWaypoints() {
    const auto& points = waypoints->waypointsTransform;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3 place = points[i]->transform.Position(), next = points[(i + 1) % points.size()]->transform.Position();
        waypointsOffsettedPosition.push_back(GetOffsettedPosition(place, (next - place).Normalized(), next, waypoints->waypointsOffset[i]));
    }
}

bool AI_InputController::HasZones() const { return waypoints && !waypoints->splitTrack.empty(); }
float AI_InputController::Speed() const { return car->speed; }

void AI_InputController::SetGizmos(bool areShown) {
    hasGizmos = areShown;
    if (!areShown) return TrackGizmos::Clear(object);
    const Colour red{1, 0.1f, 0.1f}, green{0.1f, 1, 0.2f}, yellow{1, 0.9f, 0.1f};
    TrackGizmos gizmos(object);
    gizmos.DrawLoop(waypointsOffsettedPosition, red, green);
    targetLine = &gizmos.DrawLine({}, yellow);
}

// ---- each frame ----

void AI_InputController::Frame() {
    if (!car || !car->inputAIControlled || waypointsOffsettedPosition.empty() || GameManager::_gameStatus != GameStatus::Race) return;
    FetchTarget();
    if (targetLine) targetLine->points = {transform.Position(), targetPos};
    FindRoom();
    GetTargetData();
    GetAIInputs();
    GetObstacleInputs();
    constexpr float leastPressed = 0.05f; // the car brakes for the least touch, and would not roll
    accelAI = std::abs(tempAccelAI) < leastPressed ? 0 : tempAccelAI;
    steerAI = tempSteerAI;
    handbrakeAI = tempHandbrakeAI;
}

// Whether the car is level with the way point or beyond it.
bool AI_InputController::IsPast(int index, int next) const {
    const auto& points = waypoints->waypointsTransform;
    const Vector3 place = points[size_t(index)]->transform.Position();
    return std::abs(AngleInPlane(place, points[size_t(next)]->transform.Position() - place, transform.Position())) <= 90;
}

void AI_InputController::FetchTarget() {
    const int count = int(waypointsOffsettedPosition.size());
    const auto offsetPoint = [this](int index) { return waypointsOffsettedPosition[size_t(index)]; };
    constexpr float furtherAtTopSpeed = 10; // m
    const float top = car->carSetting.LimitForwardSpeed;
    const float reach = waypoints->waypointsScanRadius[size_t(waypointIndex)] + (top > 0 ? Speed() * furtherAtTopSpeed / top : 0);
    const Vector3 place = waypoints->waypointsTransform[size_t(waypointIndex)]->transform.Position();
    if (Distance(place, transform.Position()) < reach || IsPast(waypointIndex, nextWaypointIndex)) {
        previousWaypointIndex = waypointIndex;
        waypointIndex = nextWaypointIndex;
        nextWaypointIndex = (waypointIndex + 1) % count;
    }

    FollowNearestWaypoint();
    if (HasZones()) FollowZone();

    constexpr float driftFrom = 20;
    const bool drifts = GameManager::instance->isDrifting && Speed() > driftFrom && car->carLocalVelocity.z > 0;
    forwardDirection = drifts ? car->myRigidbody->Velocity().Normalized() : transform.Forward();
    targetPos = drifts ? GetOffsettedPointInTarget() : offsetPoint(waypointIndex);
    DetectPowerups();
}

void AI_InputController::FollowNearestWaypoint() {
    if (!IsPast(nearestWaypointIndex, nearestNextWaypointIndex)) return;
    nearestPreviousWaypointIndex = nearestWaypointIndex;
    nearestWaypointIndex = nearestNextWaypointIndex;
    nearestNextWaypointIndex = (nearestWaypointIndex + 1) % int(waypointsOffsettedPosition.size());
}

void AI_InputController::FollowZone() {
    const auto& zones = waypoints->splitTrack;
    const int zoneCount = int(zones.size());
    nextZoneIndex = (currentZoneIndex + 1) % zoneCount;
    if (nearestWaypointIndex == zones[size_t(nextZoneIndex)].startWaypointIndex + 1) {
        currentZoneIndex = nextZoneIndex;
        nextZoneIndex = (currentZoneIndex + 1) % zoneCount;
        waypoints->SetCurrentZoneData(currentZoneIndex);
    }
    const int start = zones[size_t(currentZoneIndex)].startWaypointIndex;
    const SceneObject& passed = *waypoints->waypointsTransform[size_t(nearestPreviousWaypointIndex)];
    currentZoneDistance =
        std::max(0.0f, waypoints->FindZoneDistance(start, nearestPreviousWaypointIndex) + passed.transform.ToLocalPoint(transform.Position()).z);
    const float length = totalZoneDistance[size_t(currentZoneIndex)];
    const float percent = length > 0 ? Clamp(100 * currentZoneDistance / length, 0.0f, 100.0f) : 0;
    zoneProgressPercent = std::max(0, int(RoundHalfToEven(percent)) - 1);
}

// In a drift the car does not go where it points: it aims beside the way point, towards where it would pass it.
Vector3 AI_InputController::GetOffsettedPointInTarget() {
    const Vector3 target = waypointsOffsettedPosition[size_t(waypointIndex)];
    const Vector3 next = waypointsOffsettedPosition[size_t(nextWaypointIndex)], previous = waypointsOffsettedPosition[size_t(previousWaypointIndex)];
    constexpr float bendFrom = 3;
    const float bend = AngleInPlane(target, next - target, previous);
    if (std::abs(bend) > bendFrom) allowedOffsetSide = bend > 0 ? 1 : -1;

    const Vector3 right = waypoints->waypointsTransform[size_t(waypointIndex)]->transform.Right();
    const Vector3 place = transform.Position();
    const float parallel = forwardDirection.z * right.x - forwardDirection.x * right.z;
    if (parallel == 0) return target;
    const float along = (forwardDirection.z * (place.x - target.x) - forwardDirection.x * (place.z - target.z)) / parallel;
    constexpr float furthest = 10; // m
    float shift = std::min(Level(right * along).Length(), furthest);
    const float range = waypoints->waypointsRange[size_t(waypointIndex)];
    if (shift > range) shift = range - 2;
    const int side = AngleInPlane(place, forwardDirection, target) < 0 ? 1 : -1;
    if (allowedOffsetSide != 0 && side != allowedOffsetSide) shift = 0;
    return target + right * (float(side) * shift);
}

void AI_InputController::DetectPowerups() {
    const Vector3 place = transform.Position();
    constexpr float ahead = 45, passed = 67.5f;
    const auto angleTo = [&](Vector3 point) { return std::abs(AngleInPlane(place, transform.Forward(), point)); };
    if (!normalPowerups.empty()) {
        upcomingPowerupIndex %= int(normalPowerups.size());
        const Powerups* pickup = normalPowerups[size_t(upcomingPowerupIndex)];
        const Vector3 point = pickup && pickup->frontPoint ? pickup->frontPoint->transform.Position() : place;
        const float distance = Distance(place, point);
        if (!pickup) {
            ++upcomingPowerupIndex;
        } else if (distance > 5 && distance < 70) {
            const bool isWelcome = pickup->powerupType != PowerUpType::Changer || pickup->isBoost;
            if (isWelcome && angleTo(point) < ahead) targetPos = point;
            else if (angleTo(point) > passed) ++upcomingPowerupIndex;
        }
    }
    if (!specialPowerup || !specialPowerup->frontPoint) return;
    const Vector3 point = specialPowerup->frontPoint->transform.Position();
    if (Distance(place, point) >= 100) return;
    if (angleTo(point) < ahead) targetPos = point;
    else if (angleTo(point) > passed) specialPowerup = nullptr;
}

void AI_InputController::GetTargetData() {
    const Vector3 place = transform.Position();
    angleBetweenTarget = AngleInPlane(place, forwardDirection, targetPos);
    angleBetweenNearestTarget = AngleInPlane(place, forwardDirection, waypoints->waypointsTransform[size_t(nearestWaypointIndex)]->transform.Position());
}

void AI_InputController::GetAIInputs() {
    constexpr float behind = 100, slow = 30;
    const float angle = std::abs(angleBetweenTarget);
    const size_t percent = size_t(zoneProgressPercent);
    float goal = angle > behind ? -1 : 1;
    if (angle <= behind && Speed() > slow && percent < waypoints->waypointsAccel.size()) goal = float(waypoints->waypointsAccel[percent]);
    tempAccelAI = SmoothDamp(tempAccelAI, goal, accelVelocity, inputSmoothTime, Time::Delta());

    constexpr float holdTime = 0.7f; // s
    if (waypoints->waypointsDrift.size() < 2) {
        tempHandbrakeAI = Speed() > slow && angle > 5 && angle < behind;
    } else if (Speed() > slow && percent < waypoints->waypointsDrift.size() && waypoints->waypointsDrift[percent] == 1) {
        tempHandbrakeAI = true;
    } else if (tempHandbrakeAI && handBrakeTimer < holdTime && Speed() > slow) {
        handBrakeTimer += Time::Delta();
    } else {
        tempHandbrakeAI = false;
        handBrakeTimer = 0;
    }
}

} // namespace zento
