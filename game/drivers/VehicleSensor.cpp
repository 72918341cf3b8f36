#include "game/drivers/VehicleSensor.h"

#include "engine/math/Random.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<VehicleSensor> vehicleSensor("VehicleSensor");
static const RegisterComponent<CustomizedVehicleControl> customizedVehicleControl("CustomizedVehicleControl");

static constexpr float sweepInterval = 0.055f; // s

void VehicleSensor::Describe(Fields& fields) {
    Component::Describe(fields);
    fields.Property(
        "layerBlockers", [this] { return LayerNames(layerBlockers); }, [this](const std::vector<std::string>& names) { layerBlockers = LayerMaskOf(names); });
}

void VehicleSensor::Created() {
    vehicleController = object.Get<AiCarContrtoller>();
    MeshCollider* hull = object.GetInChildren<MeshCollider>();
    vehicleCollider = hull;
    if (!hull || !hull->mesh || !vehicleController) return LogError(object.Path(), ": its sensor needs a driver and a mesh collider");
    // Measure the mesh, not the bounds in the world: those depend on the vehicle's rotation.
    const Vector3 size = hull->mesh->bounds.extents * 2 * hull->transform.Scale();
    vehicleBoundSize = {std::min(size.x, size.z), size.y, std::max(size.x, size.z)};
    secondsSinceSweep = Random::Range(0.0f, sweepInterval); // spreads the sweeps of all vehicles over different frames

    switch (vehicleController->vehicleModel) {
    case VehicleType::Car:
        minDistanceToCheck = 30;
        maxDistanceToCheck = 40;
        break;
    case VehicleType::Bot:
        minDistanceToCheck = 30;
        maxDistanceToCheck = 70;
        break;
    case VehicleType::Police_Car:
        minDistanceToCheck = 25;
        maxDistanceToCheck = 35;
        break;
    }
}

void VehicleSensor::Frame() {
    if (!GameManager::IsRaceUnderWay() || !vehicleCollider || !vehicleController->waypointTracker || !vehicleController->waypointTracker->circuit) return;
    secondsSinceSweep += Time::Delta();
    if (secondsSinceSweep < sweepInterval) return;
    secondsSinceSweep = 0;
    BoxcastObstacleDetection();
}

// ---- detection ----

// Returns the angle in degrees by which the sensor looks to the side, so that it sees the road in a bend. Positive is to the right.
float VehicleSensor::BendAngleAhead() const {
    if (vehicleController->IsChasing()) return 0;
    constexpr float stepLength = 15; // m
    constexpr float maxAngle = 20;   // degrees
    const WaypointProgressTracker& tracker = *vehicleController->waypointTracker;
    int segmentHint = tracker.lastWayPointIndex;
    const auto roadPosition = [&](float distanceAhead) {
        return tracker.circuit->GetRoutePosition(tracker.progressDistance + distanceAhead, segmentHint, false);
    };
    const Vector3 start = roadPosition(0), middle = roadPosition(stepLength), end = roadPosition(2 * stepLength);
    return Clamp(SignedAngle(middle - start, end - middle, Vector3::Up()) / 2, -maxAngle, maxAngle);
}

// Moves a box through the world and returns the first obstacle that it hits.
std::optional<CastHit> VehicleSensor::Sweep(Vector3 start, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance) const {
    return Physics::BoxCast(start, halfSize, rotation, direction, distance, layerBlockers, Triggers::Ignore, vehicleController->vehicleRigidBody);
}

void VehicleSensor::BoxcastObstacleDetection() {
    const float width = vehicleBoundSize.x, height = vehicleBoundSize.y, length = vehicleBoundSize.z;
    const Quaternion rotation = Quaternion::AngleAxis(BendAngleAhead(), Vector3::Up()) * transform.Rotation();
    const Vector3 centre = vehicleCollider->WorldBounds().centre;
    const Vector3 forward = rotation * Vector3::Forward(), right = rotation * Vector3::Right();

    if (vehicleController->vehicleModel != VehicleType::Car) {
        const Vector3 sideHalfSize{0.1f, height / 2, length / 4};
        rightBlocked = Sweep(centre, sideHalfSize, rotation, right, width).has_value();
        leftBlocked = Sweep(centre, sideHalfSize, rotation, -right, width).has_value();
    }

    const Vector3 frontHalfSize{width / 2, height / 2, 0.1f};
    const Vector3 toRightLane = right * (1.05f * width);
    distanceToCheck = Clamp(0.5f * vehicleController->currentSpeed, minDistanceToCheck, maxDistanceToCheck);
    const auto ahead = Sweep(centre, frontHalfSize, rotation, forward, distanceToCheck);
    const auto leftHit = Sweep(centre - toRightLane, frontHalfSize, rotation, forward, minDistanceToCheck);
    const auto rightHit = Sweep(centre + toRightLane, frontHalfSize, rotation, forward, minDistanceToCheck);
    dontGoLeft = leftHit.has_value();
    dontGoRight = rightHit.has_value();
    constexpr float closeDistance = 12; // m
    isLeftClose = leftHit && leftHit->distance < closeDistance;
    isRightClose = rightHit && rightHit->distance < closeDistance;

    dontGoStraight = applyBrake = false;
    if (ahead) EvaluateObstacleAhead(*ahead);
    const bool isRoadBlocked = dontGoStraight && dontGoLeft && dontGoRight;
    if (isRoadBlocked && vehicleController->vehicleModel == VehicleType::Bot) applyBrake = true;

    const Vector3 toNextWaypoint = vehicleController->waypointTracker->GetNextPoint() - transform.Position();
    FindTurnAmount(ahead, (rotation.Inverse() * toNextWaypoint).x);
}

// The vehicle avoids oncoming vehicles and overtakes much slower ones. It follows all others.
void VehicleSensor::EvaluateObstacleAhead(const CastHit& hit) {
    const std::string& tag = hit.collider->object.tag;
    const bool isAiVehicle = tag == "AIVehicle" || tag == "Bot";
    const AiCarContrtoller* otherVehicle = isAiVehicle ? TrafficCarManager::Find(hit.collider->object.name) : nullptr;
    const GameManager& game = *GameManager::instance;
    float otherSpeed = 0; // km/h
    Vector3 otherHeading;
    if (otherVehicle) {
        otherSpeed = otherVehicle->currentSpeed;
        otherHeading = otherVehicle->transform.Forward();
    } else if (tag == "Player" && game.carControl) {
        otherSpeed = 0.6f * float(game.currentSpeed); // GameManager::currentSpeed is the higher value that the speedometer shows
        otherHeading = game.carControl->transform.Forward();
    } else {
        dontGoStraight = true;
        return;
    }

    constexpr float minDistance = 5; // m
    const bool isOncoming = Dot(otherHeading, transform.Forward()) < 0;
    const bool isMuchSlower = otherSpeed <= vehicleController->currentSpeed / 1.5f;
    if (isOncoming) {
        dontGoStraight = true;
        applyBrake = true;
    } else if (isMuchSlower) {
        dontGoStraight = true;
    } else if (hit.distance < minDistance) {
        dontGoStraight = true;
        applyBrake = true;
    }
}

// ---- decision ----

void VehicleSensor::FindTurnAmount(const std::optional<CastHit>& ahead, float nextWaypointOffset) {
    Collider* obstacle = ahead ? ahead->collider : nullptr;
    if (dontGoStraight) {
        constexpr float minDistance = 6; // m
        constexpr float slowSpeed = 20;  // km/h
        isObstacleInPath = true;
        takeReverse = ahead->distance < minDistance && vehicleController->currentSpeed < slowSpeed;
        turnmultiplyer = ChooseSide(obstacle, nextWaypointOffset);
    } else {
        takeReverse = false;
        KeepCourseUnlessBlocked(nextWaypointOffset);
    }
    lastHitMultiplyer = turnmultiplyer;
    lastHitCollider = obstacle;
}

// The road ahead is free, so the vehicle follows it. But it drives straight on instead of turning into something beside it.
void VehicleSensor::KeepCourseUnlessBlocked(float nextWaypointOffset) {
    constexpr float minOffset = 5; // m
    const bool isRoadTurningLeft = nextWaypointOffset < -minOffset;
    const bool isRoadTurningRight = nextWaypointOffset > minOffset;
    const bool isLaneBlocked = isLeftClose ? isRoadTurningLeft : isRightClose && isRoadTurningRight;
    const float steering = vehicleController->turnAI;
    const bool isSideBlocked = (leftBlocked && steering < 0) || (rightBlocked && steering > 0);
    isObstacleInPath = isLaneBlocked || isSideBlocked;
    turnmultiplyer = 0;
}

// Returns the direction in which the vehicle passes the obstacle ahead: -1 (left), 1 (right), or 0 if something is on both sides.
int VehicleSensor::ChooseSide(Collider* obstacle, float nextWaypointOffset) const {
    if (leftBlocked && rightBlocked) return 0;
    if (leftBlocked) return 1;
    if (rightBlocked) return -1;

    // Keep to the same side until the vehicle has passed the obstacle.
    const std::string& tag = obstacle->object.tag;
    const bool isSameObstacle = obstacle == lastHitCollider && tag != "Arrows" && tag != "Walls";
    if (isSameObstacle && lastHitMultiplyer != 0) return lastHitMultiplyer;

    if (dontGoLeft != dontGoRight) return dontGoLeft ? 1 : -1;
    return nextWaypointOffset > 0 ? 1 : -1;
}

// ---- narrow roads ----

// Returns null if the collider doesn't belong to a bot, a traffic vehicle or a police car.
static AiCarContrtoller* DriverOf(const Collider& collider) {
    const std::string& tag = collider.object.tag;
    return tag == "Bot" || tag == "AIVehicle" ? TrafficCarManager::Find(collider.object.name) : nullptr;
}

static void RestartIfWaiting(AiCarContrtoller& vehicle) {
    if (!vehicle.restartVehicle) return;
    vehicle.restartVehicle = false;
    vehicle.RestartVehicle();
}

std::vector<Ref<AiCarContrtoller>>& CustomizedVehicleControl::QueueOf(const AiCarContrtoller& vehicle) {
    return vehicle.laneType == LaneID::BackLane ? backwardQueueVehicles : forwardQueueVehicles;
}

void CustomizedVehicleControl::TriggerEntered(Collider& other) {
    AiCarContrtoller* vehicle = DriverOf(other);
    if (!vehicle) return;
    const bool mustWait = totalVehiclesInside > 0 && vehicle->vehicleModel != VehicleType::Bot;
    vehicle->restartVehicle = mustWait;
    if (mustWait) StartRoutine(vehicle->StopVehicle());
    QueueOf(*vehicle).emplace_back(vehicle);
}

void CustomizedVehicleControl::TriggerLeft(Collider& other) {
    AiCarContrtoller* vehicle = DriverOf(other);
    if (!vehicle) return;
    const auto isThisVehicle = [vehicle](const Ref<AiCarContrtoller>& entry) { return entry.Get() == vehicle; };
    std::erase_if(QueueOf(*vehicle), isThisVehicle);
    totalVehiclesInside -= int(std::erase_if(admittedVehicles, isThisVehicle));
    RestartIfWaiting(*vehicle); // another vehicle may have pushed it out of the area
}

void CustomizedVehicleControl::Frame() {
    // TriggerLeft isn't called for vehicles that are destroyed, or for motorbikes that have crashed here.
    const auto isGone = [](const Ref<AiCarContrtoller>& vehicle) { return !vehicle || vehicle->dead; };
    std::erase_if(forwardQueueVehicles, isGone);
    std::erase_if(backwardQueueVehicles, isGone);
    totalVehiclesInside -= int(std::erase_if(admittedVehicles, isGone));
    if (totalVehiclesInside > 0) return;

    // Let in all vehicles that wait in the next queue. The queues take turns, unless one is empty.
    isForwardTurn = backwardQueueVehicles.empty() || (!forwardQueueVehicles.empty() && !isForwardTurn);
    std::vector<Ref<AiCarContrtoller>>& nextQueue = isForwardTurn ? forwardQueueVehicles : backwardQueueVehicles;
    admittedVehicles = std::exchange(nextQueue, {});
    totalVehiclesInside = int(admittedVehicles.size());
    for (AiCarContrtoller* vehicle : admittedVehicles) RestartIfWaiting(*vehicle);
}

} // namespace zento
