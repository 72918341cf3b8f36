#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// What the driver of the local car sees of walls and others, and how it gets past them.
namespace zento {

namespace {

constexpr float seenFromBehind = 110, seenFromAhead = 70; // degrees off the other one's heading
constexpr float notMoving = 90;

HitObjectLayer LayerOf(const Collider& collider) {
    static const std::pair<int, HitObjectLayer> layers[] = {{LayerIndex("WallCollider"), HitObjectLayer::WallCollider},
                                                            {LayerIndex("TopWallCollider"), HitObjectLayer::TopWallCollider},
                                                            {LayerIndex("Arrows"), HitObjectLayer::Arrows},
                                                            {LayerIndex("RoadBlocks"), HitObjectLayer::RoadBlocks},
                                                            {LayerIndex("TrafficVehicle"), HitObjectLayer::TrafficVehicle},
                                                            {LayerIndex("Bots"), HitObjectLayer::Bots},
                                                            {LayerIndex("PowerUps"), HitObjectLayer::Powerup}};
    for (const auto& [layer, kind] : layers)
        if (collider.object.layer == layer) return kind;
    return HitObjectLayer::None;
}

HitObjectType TypeOf(HitObjectLayer layer) {
    if (layer == HitObjectLayer::None) return HitObjectType::None;
    if (layer <= HitObjectLayer::RoadBlocks) return HitObjectType::Wall;
    return layer == HitObjectLayer::Powerup ? HitObjectType::Powerup : HitObjectType::Vehicle;
}

bool IsPickup(const Collider& collider) { return collider.object.tag == "PowerUps" || collider.object.tag == "PowerUpRamp"; }

} // namespace

void AI_InputController::SetBoxcastDatas() {
    if (car->_collider.empty() || !car->_collider.front()) return;
    carBounds = car->_collider.front()->WorldBounds();
    const Vector3 half = carBounds.extents;
    boxcastHalfExtents = {half.x, half.y, 0.1f};
    sideBoxcastExtents = {0.1f, half.y, 0.3f * half.z};
    sideBoxcastDistance = 5 * half.x;
    rearBoxcastExtents = {0.8f * half.x, half.y, 0.1f * half.z};
    rearBoxcastDistance = 0.4f * half.z;
    obstacleLayers = LayerMaskOf({"TrafficVehicle", "Bots", "Arrows", "WallCollider", "TopWallCollider", "RoadBlocks", "PowerUps"});
}

void AI_InputController::GetObstacleInputs() {
    BoxcastFromCar();
    ObstaclesConclusion();
    FindPath();
    ChangeAcceleration();
    ChangeSteer();
}

// ---- what there is ----

void AI_InputController::BoxcastFromCar() {
    if (car->_collider.empty() || !car->_collider.front()) return;
    straightBoxcastPosition = car->_collider.front()->WorldBounds().centre;
    SidecastForBlockDetection();

    const Vector3 forward = transform.Forward();
    const float width = 2 * carBounds.extents.x;
    const auto beside = [&](float offset) {
        if (forwardDirection == forward) return straightBoxcastPosition + transform.Right() * offset;
        return GetOffsettedPosition(straightBoxcastPosition, forwardDirection, straightBoxcastPosition + forwardDirection, offset);
    };
    const auto look = [&](Vector3 origin) {
        return Physics::BoxCast(origin, boxcastHalfExtents, transform.Rotation(), forward, straightBoxcastDistance, obstacleLayers, Triggers::Report);
    };
    const Vector3 left = beside(-width), right = beside(width);
    TakeFrontHit(look(straightBoxcastPosition));
    TakeSideHit(leftHit, look(left), left, true);
    TakeSideHit(rightHit, look(right), right, false);

    if (car->carLocalVelocity.z <= 0) RearBoxcast();
    else rear = {};
}

void AI_InputController::SidecastForBlockDetection() {
    const float close = 4 * carBounds.extents.x; // of a wall; a vehicle beside may come closer by itself
    const Vector3 origin = straightBoxcastPosition + transform.Forward() * (carBounds.extents.z / 2);
    const auto look = [&](Vector3 direction) -> SideBlock {
        const auto hit = Physics::BoxCast(origin, sideBoxcastExtents, transform.Rotation(), direction, sideBoxcastDistance, obstacleLayers, Triggers::Report);
        if (!hit || IsPickup(*hit->collider)) return {};
        const HitObjectType type = TypeOf(LayerOf(*hit->collider));
        const bool isBlocked = type != HitObjectType::Wall || hit->distance <= close;
        return isBlocked ? SideBlock{true, type} : SideBlock{};
    };
    rightSide = look(transform.Right());
    leftSide = look(-transform.Right());
}

void AI_InputController::RearBoxcast() {
    const Vector3 back = -transform.Forward();
    const auto hit = Physics::BoxCast(straightBoxcastPosition + back * (0.75f * carBounds.extents.z), rearBoxcastExtents, transform.Rotation(), back,
                                      rearBoxcastDistance, obstacleLayers, Triggers::Report);
    rear = hit && !IsPickup(*hit->collider) ? SideBlock{true, TypeOf(LayerOf(*hit->collider))} : SideBlock{};
    constexpr float wedgedIn = 5, slow = 10;
    if (rear.isBlocked && Speed() < slow && directHit && directHit.distance < wedgedIn) car->StartRecovery();
}

float AI_InputController::BearingOfMovingVehicle(const Collider& collider) const {
    const HitObjectLayer layer = LayerOf(collider);
    const std::string& name = collider.object.name;
    if (layer != HitObjectLayer::Bots && (layer != HitObjectLayer::TrafficVehicle || name.find("Static") != std::string::npos)) return notMoving;
    constexpr float slow = 20;
    const AiCarContrtoller* other = TrafficCarManager::Find(name);
    if (!other || other->currentSpeed <= std::max(Speed(), slow)) return notMoving;
    return std::abs(AngleInPlane(other->transform.Position(), other->transform.Forward(), transform.Position()));
}

void AI_InputController::TakeFrontHit(const std::optional<CastHit>& hit) {
    constexpr float widest = 40;
    const Ref<Collider> before = directHit.collider;
    frontObstacleComingTowardsThePlayer = false;
    if (!hit || IsPickup(*hit->collider) || std::abs(AngleInPlane(transform.Position(), transform.Forward(), hit->point)) > widest) {
        if (before) previousDirectHit = before;
        directHit = {};
        pathFoundAlready = false;
        return;
    }
    const float bearing = BearingOfMovingVehicle(*hit->collider);
    const HitObjectLayer layer = LayerOf(*hit->collider);
    directHit = {hit->collider, hit->distance, layer, TypeOf(layer), bearing >= seenFromBehind};
    frontObstacleComingTowardsThePlayer = bearing <= seenFromAhead;

    // Once it has begun to turn away from something, it goes on until that is out of the way.
    constexpr float fast = 20;
    const bool canKeepTurning = !directHit.IsWall() && (directHit.type == HitObjectType::None || way != Way::Straight);
    if (before.Get() != hit->collider) {
        previousDirectHit = before;
        pathFoundAlready = false;
    } else if (!canKeepTurning) {
        pathFoundAlready = false;
    } else if (car->carLocalVelocity.z > 0 && Speed() > fast && !directHit.isMovingAway) {
        pathFoundAlready = true;
    }
}

void AI_InputController::TakeSideHit(FrontHit& side, const std::optional<CastHit>& hit, Vector3 origin, bool isLeft) {
    side = {};
    if (!hit || IsPickup(*hit->collider)) return;
    const bool isAlsoAhead = hit->collider == directHit.collider.Get();
    if (isAlsoAhead && !directHit.IsWall() && !IsOnThatSide(*hit->collider, origin, isLeft)) return;
    const HitObjectLayer layer = LayerOf(*hit->collider);
    side = {hit->collider, hit->distance, layer, TypeOf(layer), BearingOfMovingVehicle(*hit->collider) >= seenFromBehind};
}

bool AI_InputController::IsOnThatSide(const Collider& obstacle, Vector3 origin, bool isLeft) const {
    const float angle = AngleInPlane((straightBoxcastPosition + origin) / 2, transform.Forward(), obstacle.WorldBounds().centre);
    const float headings = std::abs(DeltaAngle(obstacle.transform.Euler().y, transform.Euler().y));
    const float beyondTheMiddle = headings >= 45 && headings <= 135 ? 15 : 0; // it stands across the road
    return isLeft ? angle < beyondTheMiddle : angle > -beyondTheMiddle;
}

// ---- what follows from it ----

// Who drives on the road is passed with room; who stands right before the car is an obstacle.
bool AI_InputController::IsPassable(const FrontHit& hit) const {
    constexpr float tooClose = 4; // m
    return hit.type == HitObjectType::Vehicle && (hit.distance > tooClose || Speed() > 20) && TrafficCarManager::Find(hit.collider->object.name);
}

void AI_InputController::ObstaclesConclusion() {
    const float distance = directHit.distance;
    frontObstacleIsCloser = dontGoStraight = CanGoReverse = false;
    if (directHit.IsWall()) {
        dontGoStraight = distance < 2;
        frontObstacleIsCloser = CanGoReverse = distance < 5;
    } else if (directHit.IsInTheWay()) {
        dontGoStraight = distance < 4;
        CanGoReverse = distance < 6;
        frontObstacleIsCloser = distance < (frontObstacleComingTowardsThePlayer ? 20 : 10);
    }
    const auto isForbidden = [this](const FrontHit& side) {
        if (!side) return false;
        if (previousDirectHit && previousDirectHit.Get() == side.collider.Get()) return true;
        constexpr float withFreeRoadAhead = 15;
        if (side.IsWall()) return side.distance < (directHit ? 2 : withFreeRoadAhead);
        return side.IsInTheWay() && side.distance < (directHit ? 6 : withFreeRoadAhead);
    };
    dontGoLeft = isForbidden(leftHit);
    dontGoRight = isForbidden(rightHit);
}

void AI_InputController::FindPath() {
    if (pathFoundAlready && !IsPassable(directHit)) return;
    if (directHit && !directHit.isMovingAway && accelAI > 0 && !IsPassable(directHit)) {
        way = ChooseWay();
        return;
    }
    const float straight = isPassing ? 0.7f : 3; // degrees
    if (std::abs(angleBetweenTarget) < straight) {
        way = Way::Straight;
        return;
    }
    const bool isLeft = angleBetweenTarget < 0;
    const bool isBlocked = isLeft ? leftSide.isBlocked : rightSide.isBlocked;
    way = isBlocked && accelAI > 0 ? Way::Straight : isLeft ? Way::Left : Way::Right;
}

AI_InputController::Way AI_InputController::Preferred(float angle) const { return angle < -3 ? Way::Left : Way::Right; }

AI_InputController::Way AI_InputController::TurnUsingDistanceDifference() const {
    constexpr float aboutEqual = 3; // m
    const float more = leftHit.distance - rightHit.distance;
    if (std::abs(more) < aboutEqual) return Preferred(angleBetweenTarget);
    return more > 0 ? Way::Left : Way::Right;
}

// To the side that is not forbidden; to the one with more room when none is.
AI_InputController::Way AI_InputController::ChooseByRoom(Way ifBothAreForbidden) const {
    if (dontGoLeft && dontGoRight) return ifBothAreForbidden;
    if (dontGoLeft) return Way::Right;
    return dontGoRight ? Way::Left : TurnUsingDistanceDifference();
}

// Rather into a vehicle, which may move, than into a wall.
AI_InputController::Way AI_InputController::ChooseByKind() const {
    if (leftHit.IsWall() && rightHit.IsWall()) return Preferred(angleBetweenTarget);
    if (leftHit.IsWall()) return Way::Right;
    return rightHit.IsWall() ? Way::Left : TurnUsingDistanceDifference();
}

AI_InputController::Way AI_InputController::ChooseWay() const {
    if (leftSide.isBlocked && rightSide.isBlocked) return ChooseWhenWedgedIn();
    if (leftHit && rightHit) return ChooseBetweenHits();
    if (rightSide.isBlocked) return leftHit && !frontObstacleIsCloser && dontGoLeft ? Way::Straight : Way::Left;
    if (leftSide.isBlocked) return rightHit && !frontObstacleIsCloser && dontGoRight ? Way::Straight : Way::Right;
    if (rightHit && dontGoRight) return Way::Left;
    if (leftHit && dontGoLeft) return Way::Right;
    return PastObstacle();
}

// Where the way leads or, while that is straight on, to the side on which less of the obstacle is.
AI_InputController::Way AI_InputController::PastObstacle() const {
    constexpr float bend = 8;
    if (std::abs(angleBetweenTarget) > bend || !directHit || directHit.IsWall()) return Preferred(angleBetweenTarget);
    return AngleInPlane(straightBoxcastPosition, transform.Forward(), directHit.collider->WorldBounds().centre) > 0 ? Way::Left : Way::Right;
}

AI_InputController::Way AI_InputController::ChooseWhenWedgedIn() const {
    if (!frontObstacleIsCloser || (leftSide.IsWall() && rightSide.IsWall())) return Way::Straight;
    if (leftSide.IsWall()) return Way::Right;
    if (rightSide.IsWall()) return Way::Left;
    if (leftHit && rightHit) return ChooseByRoom(ChooseByKind());
    return rightHit ? Way::Left : leftHit ? Way::Right : Preferred(angleBetweenTarget);
}

// Something on both lanes beside it, and at most one side blocked.
AI_InputController::Way AI_InputController::ChooseBetweenHits() const {
    const bool areWalls = leftHit.IsWall() && rightHit.IsWall();
    if (!leftSide.isBlocked && !rightSide.isBlocked) {
        if (areWalls) return Preferred(CanGoReverse ? angleBetweenNearestTarget : angleBetweenTarget);
        if (leftHit.IsWall() || rightHit.IsWall()) return Preferred(angleBetweenTarget);
        return ChooseByRoom(frontObstacleIsCloser ? TurnUsingDistanceDifference() : Way::Straight);
    }
    const bool isLeftBlocked = leftSide.isBlocked;
    if (!frontObstacleIsCloser && (isLeftBlocked ? dontGoRight : dontGoLeft)) return Way::Straight;
    if ((isLeftBlocked ? leftSide : rightSide).IsWall()) return areWalls ? Way::Straight : isLeftBlocked ? Way::Right : Way::Left;
    return frontObstacleIsCloser ? ChooseByRoom(ChooseByKind()) : Way::Straight;
}

// ---- what it does about it ----

void AI_InputController::ChangeAcceleration() {
    const bool isVehicleBehind = rear.type == HitObjectType::Vehicle || rear.type == HitObjectType::Powerup;
    const bool mustBackUp = directHit.IsWall() && directHit.distance < 2 && isVehicleBehind;
    if (rear.isBlocked && !mustBackUp) return;
    const bool goesForward = car->carLocalVelocity.z > 0;
    const size_t percent = size_t(zoneProgressPercent);
    const bool backsUp = (!goesForward || Speed() < 10) && (dontGoStraight || CanGoReverse);
    const bool nearsWall = directHit.IsWall() && directHit.distance < 15 && !(leftSide.isBlocked && rightSide.isBlocked) && Speed() > 50 && goesForward;
    const bool brakes = percent < waypoints->waypointsBrake.size() && waypoints->waypointsBrake[percent] == 1 && Speed() >= 80;
    const float share = goesForward ? Speed() / 3.6f / BendSpeed() : 0;
    if (backsUp || nearsWall || brakes || share > 1.05f) tempAccelAI = -1;
    else if (share > 1) tempAccelAI = 0;
    else if (goesForward) KeepDistance();
}

// It brakes as late as it can, since most can be passed in the end.
void AI_InputController::KeepDistance() {
    constexpr float hard = 6, gentle = 3; // m/s²
    if (neededBraking > hard) tempAccelAI = -1;
    else if (neededBraking > gentle) tempAccelAI = std::min(tempAccelAI, 0.0f);
}

void AI_InputController::ChangeSteer() {
    constexpr float sharp = 12, least = 0.3f; // degrees, of the whole lock: more would make it weave
    const float lock = directHit.IsInTheWay() && !IsPassable(directHit) ? 1 : Clamp(std::abs(angleBetweenTarget) / sharp, isPassing ? 0.05f : least, 1.0f);
    const float goal = way == Way::Right ? lock : way == Way::Left ? -lock : 0.0f;
    tempSteerAI = SmoothDamp(tempSteerAI, goal, steerVelocity, inputSmoothTime, Time::Delta());
    if (car->carLocalVelocity.z <= 0) tempSteerAI = way == Way::Right ? -1.0f : 1.0f;
}

} // namespace zento
