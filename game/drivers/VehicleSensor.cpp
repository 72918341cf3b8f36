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

static constexpr float interval = 0.055f; // s between two looks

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
    // In its own axes: the vehicle may stand at any angle.
    const Vector3 size = hull->mesh->bounds.extents * 2 * hull->transform.Scale();
    vehicleBoundSize = {std::min(size.x, size.z), size.y, std::max(size.x, size.z)};
    const VehicleType kind = vehicleController->vehicleModel;
    sinceLook = Random::Range(0.0f, interval);
    minDistanceToCheck = kind == VehicleType::Police_Car ? 25 : 30;
    maxDistanceToCheck = kind == VehicleType::Police_Car ? 35 : kind == VehicleType::Bot ? 70 : 40; // who is fast looks further
}

void VehicleSensor::Frame() {
    if (!GameManager::IsRaceUnderWay() || !vehicleCollider || !vehicleController->waypointTracker || !vehicleController->waypointTracker->circuit) return;
    // In turns: nothing changes much in so little time.
    sinceLook += Time::Delta();
    if (sinceLook < interval) return;
    sinceLook = 0;
    BoxcastObstacleDetection();
}

// Degrees that it has to look aside, to see the road that it is going to take.
float VehicleSensor::BendAhead() const {
    if (vehicleController->HasFixedTarget()) return 0;
    constexpr float half = 15, most = 20; // m, degrees
    const WaypointProgressTracker& tracker = *vehicleController->waypointTracker;
    int hint = tracker.lastWayPointIndex;
    const auto place = [&](float ahead) { return tracker.circuit->GetRoutePosition(tracker.progressDistance + ahead, hint, false); };
    const Vector3 here = place(0), middle = place(half), end = place(2 * half);
    return Clamp(SignedAngle(middle - here, end - middle, Vector3::Up()) / 2, -most, most);
}

void VehicleSensor::BoxcastObstacleDetection() {
    const auto& [width, height, length] = vehicleBoundSize;
    const auto sweep = [this](Vector3 from, Vector3 half, const Quaternion& rotation, Vector3 way, float distance) {
        return Physics::BoxCast(from, half, rotation, way, distance, layerBlockers, Triggers::Ignore, vehicleController->vehicleRigidBody);
    };
    const Quaternion rotation = Quaternion::AngleAxis(BendAhead(), Vector3::Up()) * transform.Rotation();
    const Vector3 centre = vehicleCollider->WorldBounds().centre;
    const Vector3 forward = rotation * Vector3::Forward(), right = rotation * Vector3::Right();

    if (vehicleController->vehicleModel != VehicleType::Car) {
        const Vector3 side{0.1f, height / 2, length / 4};
        rightBlocked = sweep(centre, side, rotation, right, width).has_value();
        leftBlocked = sweep(centre, side, rotation, -right, width).has_value();
    }
    const Vector3 front{width / 2, height / 2, 0.1f};
    const Vector3 nextLane = right * (1.05f * width);
    distanceToCheck = Clamp(0.5f * vehicleController->currentSpeed, minDistanceToCheck, maxDistanceToCheck);
    const auto ahead = sweep(centre, front, rotation, forward, distanceToCheck);
    const auto leftHit = sweep(centre - nextLane, front, rotation, forward, minDistanceToCheck);
    const auto rightHit = sweep(centre + nextLane, front, rotation, forward, minDistanceToCheck);
    dontGoLeft = leftHit.has_value();
    dontGoRight = rightHit.has_value();
    constexpr float close = 12; // m; further on, it may turn in behind them
    isLeftClose = leftHit && leftHit->distance < close;
    isRightClose = rightHit && rightHit->distance < close;

    dontGoStraight = applyBrake = false;
    if (ahead) JudgeWhatIsAhead(*ahead);
    if (dontGoStraight && dontGoLeft && dontGoRight && vehicleController->vehicleModel == VehicleType::Bot) applyBrake = true; // there is no way past
    FindTurnAmount(ahead, (rotation.Inverse() * (vehicleController->waypointTracker->GetNextPoint() - transform.Position())).x);
}

// Oncoming ones are dodged, much slower ones overtaken, others followed.
void VehicleSensor::JudgeWhatIsAhead(const CastHit& hit) {
    constexpr float tooClose = 5; // m
    const std::string& tag = hit.collider->object.tag;
    const GameManager& game = *GameManager::instance;
    float speed = 0; // km/h, of the other one
    Vector3 heading;
    if (const AiCarContrtoller* other = tag == "AIVehicle" || tag == "Bot" ? TrafficCarManager::Find(hit.collider->object.name) : nullptr) {
        speed = other->currentSpeed;
        heading = other->transform.Forward();
    } else if (tag == "Player" && game.carControl) {
        speed = 0.6f * float(game.currentSpeed);
        heading = game.carControl->transform.Forward();
    } else {
        dontGoStraight = true;
        return;
    }
    if (Dot(heading, transform.Forward()) < 0) dontGoStraight = applyBrake = true;
    else if (speed <= vehicleController->currentSpeed / 1.5f) dontGoStraight = true;
    else if (hit.distance < tooClose) dontGoStraight = applyBrake = true;
}

void VehicleSensor::FindTurnAmount(const std::optional<CastHit>& ahead, float next) {
    constexpr float aside = 5;            // m to the next way point
    constexpr float close = 6, slow = 20; // m, km/h: it backs up
    Collider* hit = ahead ? ahead->collider : nullptr;
    if (!dontGoStraight) {
        isObstacleInPath = isLeftClose ? next < -aside : isRightClose && next > aside;
        const float demand = vehicleController->turnAI;
        if ((leftBlocked && demand < 0) || (rightBlocked && demand > 0)) isObstacleInPath = true; // it keeps its course until it is past
        turnmultiplyer = lastHitMultiplyer = 0;
        takeReverse = false;
        lastHitCollider = hit;
        return;
    }
    isObstacleInPath = true;
    takeReverse = ahead->distance < close && vehicleController->currentSpeed < slow;

    int way = lastHitMultiplyer;
    const bool isSame = hit == lastHitCollider && hit->object.tag != "Arrows" && hit->object.tag != "Walls";
    if (!isSame || way == 0) {
        if (dontGoLeft != dontGoRight) way = dontGoLeft ? 1 : -1;
        else way = next > 0 ? 1 : -1;
    }
    if (leftBlocked || rightBlocked) way = leftBlocked && rightBlocked ? 0 : leftBlocked ? 1 : -1;
    turnmultiplyer = lastHitMultiplyer = way;
    lastHitCollider = hit;
}

// ---- one-way zones ----

static AiCarContrtoller* DriverOf(const Collider& collider) {
    const std::string& tag = collider.object.tag;
    return tag == "Bot" || tag == "AIVehicle" ? TrafficCarManager::Find(collider.object.name) : nullptr;
}

std::vector<Ref<AiCarContrtoller>>& CustomizedVehicleControl::QueueOf(const AiCarContrtoller& vehicle) {
    return vehicle.laneType == LaneID::BackLane ? backwardQueueVehicles : forwardQueueVehicles;
}

void CustomizedVehicleControl::TriggerEntered(Collider& other) {
    AiCarContrtoller* vehicle = DriverOf(other);
    if (!vehicle) return;
    vehicle->restartVehicle = totalVehiclesInside > 0 && vehicle->vehicleModel != VehicleType::Bot;
    if (vehicle->restartVehicle) StartRoutine(vehicle->StopVehicle());
    QueueOf(*vehicle).emplace_back(vehicle);
}

void CustomizedVehicleControl::TriggerLeft(Collider& other) {
    AiCarContrtoller* vehicle = DriverOf(other);
    if (!vehicle) return;
    const auto isIt = [vehicle](const Ref<AiCarContrtoller>& one) { return one.Get() == vehicle; };
    std::erase_if(QueueOf(*vehicle), isIt);
    totalVehiclesInside -= int(std::erase_if(admitted, isIt));
    if (std::exchange(vehicle->restartVehicle, false)) vehicle->RestartVehicle(); // it was pushed out while it waited
}

void CustomizedVehicleControl::Frame() {
    // Nobody tells of those that are destroyed inside, and a wreck stays there.
    const auto isGone = [](const Ref<AiCarContrtoller>& one) { return !one || one->dead; };
    std::erase_if(forwardQueueVehicles, isGone);
    std::erase_if(backwardQueueVehicles, isGone);
    totalVehiclesInside -= int(std::erase_if(admitted, isGone));
    if (totalVehiclesInside > 0) return;
    isForwardsTurn = backwardQueueVehicles.empty() || (!forwardQueueVehicles.empty() && !isForwardsTurn);
    admitted = std::exchange(isForwardsTurn ? forwardQueueVehicles : backwardQueueVehicles, {});
    totalVehiclesInside = int(admitted.size());
    for (AiCarContrtoller* vehicle : admitted)
        if (std::exchange(vehicle->restartVehicle, false)) vehicle->RestartVehicle();
}

} // namespace zento
