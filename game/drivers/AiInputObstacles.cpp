/*
 * Sweeps boxes ahead of the car, to its sides and behind it, and turns the hits into steering and
 * pedal values. GetObstacleInputs runs the whole chain: the casts fill directHit, leftHit,
 * rightHit, leftSide, rightSide and rear, the conclusions turn distances into flags, and FindPath
 * picks chosenDirection from both. ChangeAcceleration and ChangeSteer then update tempAccelAI and
 * tempSteerAI. SetBoxcastDatas has to run first, because the casts use its box sizes and layer
 * mask. chosenDirection, pathFoundAlready and previousDirectHit outlive a call, so that the car
 * can stick to a decision.
 */
#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// Detects obstacles right around the local player's car when it drives by itself, and steers and brakes to avoid them. AiOvertaking has usually
// avoided other vehicles before.
namespace zento {

namespace {

HitObjectLayer LayerOf(const Collider& collider) {
    static const std::pair<int, HitObjectLayer> layers[] = {{LayerIndex("WallCollider"), HitObjectLayer::WallCollider},
                                                            {LayerIndex("TopWallCollider"), HitObjectLayer::TopWallCollider},
                                                            {LayerIndex("Arrows"), HitObjectLayer::Arrows},
                                                            {LayerIndex("RoadBlocks"), HitObjectLayer::RoadBlocks},
                                                            {LayerIndex("TrafficVehicle"), HitObjectLayer::TrafficVehicle},
                                                            {LayerIndex("Bots"), HitObjectLayer::Bots},
                                                            {LayerIndex("PowerUps"), HitObjectLayer::Powerup}};
    for (const auto& [layerIndex, layer] : layers)
        if (collider.object.layer == layerIndex) return layer;
    return HitObjectLayer::None;
}

HitObjectType TypeOf(const Collider& collider) {
    switch (LayerOf(collider)) {
    case HitObjectLayer::None: return HitObjectType::None;
    case HitObjectLayer::WallCollider:
    case HitObjectLayer::TopWallCollider:
    case HitObjectLayer::Arrows:
    case HitObjectLayer::RoadBlocks: return HitObjectType::Wall;
    case HitObjectLayer::TrafficVehicle:
    case HitObjectLayer::Bots: return HitObjectType::Vehicle;
    case HitObjectLayer::Powerup: return HitObjectType::Powerup;
    }
    return HitObjectType::None;
}

// Pickups aren't obstacles.
bool IsPickup(const Collider& collider) { return collider.object.tag == "PowerUps" || collider.object.tag == "PowerUpRamp"; }

} // namespace

void AI_InputController::SetBoxcastDatas() {
    if (car->_collider.empty() || !car->_collider.front()) return;
    carBounds = car->_collider.front()->WorldBounds();
    const Vector3 halfSize = carBounds.extents;
    // These are half sizes. For a car with half extents of 1, 0.7 and 2.5 m, the side box is 1.5 m
    // long and sweeps 5 m, and the rear box is 1.6 m wide and sweeps 1 m.
    boxcastHalfExtents = {halfSize.x, halfSize.y, 0.1f};
    sideBoxcastExtents = {0.1f, halfSize.y, 0.3f * halfSize.z};
    sideBoxcastDistance = 5 * halfSize.x;
    rearBoxcastExtents = {0.8f * halfSize.x, halfSize.y, 0.1f * halfSize.z};
    rearBoxcastDistance = 0.4f * halfSize.z;
    // Pickups are in the mask too, so a cast can return one, and the code that uses the hit has to
    // filter it out with IsPickup.
    obstacleLayers = LayerMaskOf({"TrafficVehicle", "Bots", "Arrows", "WallCollider", "TopWallCollider", "RoadBlocks", "PowerUps"});
}

void AI_InputController::GetObstacleInputs() {
    BoxcastFromCar();
    ObstaclesConclusion();
    FindPath();
    ChangeAcceleration();
    ChangeSteer();
}

// ---- detection ----

void AI_InputController::BoxcastFromCar() {
    if (car->_collider.empty() || !car->_collider.front()) return;
    straightBoxcastPosition = car->_collider.front()->WorldBounds().centre;
    SidecastForBlockDetection();

    const float carWidth = 2 * carBounds.extents.x;
    const Vector3 leftLane = NeighbouringLane(-carWidth);
    const Vector3 rightLane = NeighbouringLane(carWidth);
    // directHit has to be updated before the lanes, because ObstacleInLane compares their hits
    // with it, and before RearBoxcast, which uses it to detect a car that is wedged in.
    UpdateDirectHit(FindObstacleAhead(straightBoxcastPosition));
    leftHit = ObstacleInLane(FindObstacleAhead(leftLane), leftLane, Direction::Left);
    rightHit = ObstacleInLane(FindObstacleAhead(rightLane), rightLane, Direction::Right);

    const bool isMovingForwards = car->carLocalVelocity.z > 0;
    // Clearing rear matters: a stale blocked rear could make ChangeAcceleration return early while
    // the car drives forwards.
    if (isMovingForwards) rear = {};
    else RearBoxcast();
}

// Returns the position beside the car, at this distance to the right.
Vector3 AI_InputController::NeighbouringLane(float offset) const {
    // While forwardDirection differs from where the nose points, the lanes are laid out beside
    // that direction, not beside the car body.
    const bool isDrifting = forwardDirection != transform.Forward();
    if (!isDrifting) return straightBoxcastPosition + transform.Right() * offset;
    return GetOffsettedPosition(straightBoxcastPosition, forwardDirection, straightBoxcastPosition + forwardDirection, offset);
}

std::optional<CastHit> AI_InputController::FindObstacleAhead(Vector3 start) const {
    return Physics::BoxCast(start, boxcastHalfExtents, transform.Rotation(), transform.Forward(), straightBoxcastDistance, obstacleLayers, Triggers::Report);
}

void AI_InputController::SidecastForBlockDetection() {
    rightSide = CheckSide(transform.Right());
    leftSide = CheckSide(-transform.Right());
}

AI_InputController::AdjacentSpace AI_InputController::CheckSide(Vector3 direction) const {
    // The box starts ahead of the middle. With a half length of 2.5 m it covers 0.5 to 2 m in
    // front of the centre, so it watches the space beside the front half of the car.
    const Vector3 start = straightBoxcastPosition + transform.Forward() * (carBounds.extents.z / 2);
    const auto hit = Physics::BoxCast(start, sideBoxcastExtents, transform.Rotation(), direction, sideBoxcastDistance, obstacleLayers, Triggers::Report);
    if (!hit || IsPickup(*hit->collider)) return {};
    // A wall only blocks the side if it is close. A vehicle always does, because it can come closer.
    const float maxWallDistance = 4 * carBounds.extents.x;
    const HitObjectType type = TypeOf(*hit->collider);
    // With a half width of 1 m, a wall at 3.5 m blocks the side and one at 4.5 m doesn't, while a
    // vehicle blocks it over the full 5 m of the sweep.
    const bool isBlocked = type != HitObjectType::Wall || hit->distance <= maxWallDistance;
    if (!isBlocked) return {};
    return {true, type};
}

void AI_InputController::RearBoxcast() {
    const Vector3 backwards = -transform.Forward();
    // From here, the sweep reaches 1.25 half lengths behind the centre, so with a half length of 2
    // m it sees 0.5 m beyond the rear end.
    const Vector3 start = straightBoxcastPosition + backwards * (0.75f * carBounds.extents.z);
    const auto hit = Physics::BoxCast(start, rearBoxcastExtents, transform.Rotation(), backwards, rearBoxcastDistance, obstacleLayers, Triggers::Report);
    rear = {};
    if (hit && !IsPickup(*hit->collider)) rear = {true, TypeOf(*hit->collider)};

    constexpr float maxFrontDistance = 5; // m
    constexpr float slowSpeed = 10;
    const bool isWedgedIn = rear.isBlocked && directHit && directHit.distance < maxFrontDistance;
    if (isWedgedIn && Speed() < slowSpeed) car->StartRecovery();
}

AI_InputController::VehicleMotion AI_InputController::MotionOf(const Collider& collider) const {
    const HitObjectLayer layer = LayerOf(collider);
    const std::string& name = collider.object.name;
    const bool isParked = name.find("Static") != std::string::npos;
    const bool canMove = layer == HitObjectLayer::Bots || (layer == HitObjectLayer::TrafficVehicle && !isParked);
    if (!canMove) return VehicleMotion::Other;
    constexpr float minSpeed = 20;
    const AiCarContrtoller* vehicle = TrafficCarManager::Find(name);
    // Only a vehicle faster than both the car and the minimum is judged by its direction. With the
    // car at 80, one at 70 is Other whichever way it heads, and one at 100 goes on to the angle
    // test.
    if (!vehicle || vehicle->currentSpeed <= std::max(Speed(), minSpeed)) return VehicleMotion::Other;

    // The angle at which the vehicle sees the car. 0 is straight ahead of the vehicle, 180 is behind it.
    const float angleToCar = std::abs(AngleInPlane(vehicle->transform.Position(), vehicle->transform.Forward(), transform.Position()));
    if (angleToCar >= 110) return VehicleMotion::AwayFromCar;
    return angleToCar <= 70 ? VehicleMotion::TowardsCar : VehicleMotion::Other;
}

void AI_InputController::UpdateDirectHit(const std::optional<CastHit>& hit) {
    constexpr float maxAngle = 40;
    const Ref<Collider> previousCollider = directHit.collider;
    const bool isObstacle = hit && !IsPickup(*hit->collider) && AngleFromHeading(hit->point) <= maxAngle;
    if (!isObstacle) {
        // The last obstacle is remembered while the lane is free, so that IsLaneForbidden can keep
        // the car from turning back into it.
        if (previousCollider) previousDirectHit = previousCollider;
        directHit = {};
        frontObstacleComingTowardsThePlayer = false;
        pathFoundAlready = false;
        return;
    }
    const VehicleMotion motion = MotionOf(*hit->collider);
    directHit = {
        .collider = hit->collider,
        .distance = hit->distance,
        .type = TypeOf(*hit->collider),
        .isMovingAway = motion == VehicleMotion::AwayFromCar,
    };
    frontObstacleComingTowardsThePlayer = motion == VehicleMotion::TowardsCar;

    const bool isSameObstacle = previousCollider.Get() == hit->collider;
    // If the lane was free just before, previousCollider is empty and this clears the memory.
    if (!isSameObstacle) previousDirectHit = previousCollider;

    // Once the car steers around an obstacle, it keeps its direction until it has passed the obstacle.
    constexpr float minSpeed = 20;
    const bool canKeepDirection = !directHit.IsWall() && (directHit.type == HitObjectType::None || chosenDirection != Direction::Straight);
    const bool isApproaching = car->carLocalVelocity.z > 0 && Speed() > minSpeed && !directHit.isMovingAway;
    // A new obstacle, a wall or a straight course frees the choice again. Otherwise the direction
    // is locked while the car approaches. If the car is slow or the vehicle drives away, the flag
    // stays as it was.
    if (!isSameObstacle || !canKeepDirection) pathFoundAlready = false;
    else if (isApproaching) pathFoundAlready = true;
}

AI_InputController::FrontObstacle AI_InputController::ObstacleInLane(const std::optional<CastHit>& hit, Vector3 start, Direction side) const {
    if (!hit || IsPickup(*hit->collider)) return {};
    // An obstacle in the car's own lane can reach into a neighbouring lane. Then it only counts for the side on which its middle is.
    const bool isAlsoInOwnLane = hit->collider == directHit.collider.Get();
    if (isAlsoInOwnLane && !directHit.IsWall() && !IsOnSide(*hit->collider, start, side)) return {};
    return {
        .collider = hit->collider,
        .distance = hit->distance,
        .type = TypeOf(*hit->collider),
        .isMovingAway = MotionOf(*hit->collider) == VehicleMotion::AwayFromCar,
    };
}

bool AI_InputController::IsOnSide(const Collider& obstacle, Vector3 laneStart, Direction side) const {
    const Vector3 betweenLanes = (straightBoxcastPosition + laneStart) / 2;
    const float angle = AngleInPlane(betweenLanes, transform.Forward(), obstacle.WorldBounds().centre);
    const float headingDifference = std::abs(DeltaAngle(obstacle.transform.Euler().y, transform.Euler().y));
    const bool standsAcrossRoad = headingDifference >= 45 && headingDifference <= 135;
    // A vehicle across the road may cover both sides. At an angle of 10 degrees, a normal vehicle
    // counts only for the right, but one across the road passes both tests, 10 < 15 and 10 > -15.
    const float tolerance = standsAcrossRoad ? 15 : 0;
    return side == Direction::Left ? angle < tolerance : angle > -tolerance;
}

// ---- forbidden directions ----

bool AI_InputController::CanOvertake(const FrontObstacle& obstacle) const {
    constexpr float minDistance = 4; // m
    constexpr float minSpeed = 20;
    const bool hasRoomToSteer = obstacle.distance > minDistance || Speed() > minSpeed;
    // While this is true, FindPath and ChangeSteer don't dodge the vehicle but follow the target.
    // The type check has to come before the lookup, because an empty obstacle has no collider to
    // take a name from.
    return obstacle.type == HitObjectType::Vehicle && hasRoomToSteer && TrafficCarManager::Find(obstacle.collider->object.name);
}

void AI_InputController::ObstaclesConclusion() {
    const float distance = directHit.distance;
    frontObstacleIsCloser = dontGoStraight = CanGoReverse = false;
    if (directHit.IsWall()) {
        dontGoStraight = distance < 2;
        frontObstacleIsCloser = CanGoReverse = distance < 5;
    } else if (directHit.IsVehicleInTheWay()) {
        // A vehicle at 5 m allows reversing but doesn't yet forbid going straight; at 3 m both
        // flags are set.
        dontGoStraight = distance < 4;
        CanGoReverse = distance < 6;
        // An oncoming vehicle closes the gap faster, so it counts as close from twice the
        // distance.
        frontObstacleIsCloser = distance < (frontObstacleComingTowardsThePlayer ? 20 : 10);
    }
    dontGoLeft = IsLaneForbidden(leftHit);
    dontGoRight = IsLaneForbidden(rightHit);
}

bool AI_InputController::IsLaneForbidden(const FrontObstacle& obstacle) const {
    if (!obstacle) return false;
    // The car has just steered around this obstacle.
    if (previousDirectHit && previousDirectHit.Get() == obstacle.collider.Get()) return true;
    // If the car's own lane is free, it only changes to a lane with a lot of room.
    constexpr float minDistanceIfOwnLaneIsFree = 15; // m
    // A wall 10 m ahead in the other lane forbids that lane while the car's own lane is free (10 <
    // 15), but not while there is an obstacle in its own lane (10 >= 2).
    if (obstacle.IsWall()) return obstacle.distance < (directHit ? 2 : minDistanceIfOwnLaneIsFree);
    return obstacle.IsVehicleInTheWay() && obstacle.distance < (directHit ? 6 : minDistanceIfOwnLaneIsFree);
}

// ---- direction ----

void AI_InputController::FindPath() {
    const bool canOvertake = CanOvertake(directHit);
    if (pathFoundAlready && !canOvertake) return;
    const bool mustAvoidObstacle = directHit && !directHit.isMovingAway && !canOvertake;
    // The car only dodges while it accelerates. When it coasts, brakes or reverses, it steers by
    // the target below, and blocked sides don't count either.
    if (mustAvoidObstacle && accelAI > 0) {
        chosenDirection = ChooseDirectionAroundObstacle();
        return;
    }
    const float minAngleToSteer = isOvertaking ? 0.7f : 3;
    if (std::abs(angleBetweenTarget) < minAngleToSteer) {
        chosenDirection = Direction::Straight;
        return;
    }
    const bool isTargetLeft = angleBetweenTarget < 0;
    const bool isSideBlocked = isTargetLeft ? leftSide.isBlocked : rightSide.isBlocked;
    if (isSideBlocked && accelAI > 0) chosenDirection = Direction::Straight;
    else chosenDirection = isTargetLeft ? Direction::Left : Direction::Right;
}

AI_InputController::Direction AI_InputController::ChooseDirectionAroundObstacle() const {
    if (leftSide.isBlocked && rightSide.isBlocked) return ChooseWithBothSidesBlocked();
    if (leftHit && rightHit) return leftSide.isBlocked || rightSide.isBlocked ? ChooseWithOneSideBlocked() : ChooseWithBothLanesOccupied();
    if (rightSide.isBlocked) {
        // With an obstacle close ahead, even a forbidden lane is better than going straight on.
        const bool isLeftLaneFree = !leftHit || frontObstacleIsCloser || !dontGoLeft;
        return isLeftLaneFree ? Direction::Left : Direction::Straight;
    }
    if (leftSide.isBlocked) {
        const bool isRightLaneFree = !rightHit || frontObstacleIsCloser || !dontGoRight;
        return isRightLaneFree ? Direction::Right : Direction::Straight;
    }
    // At most one lane holds an obstacle here, because the case of two has returned above, and an
    // empty lane is never forbidden. So these two flags can't both be set.
    if (dontGoRight) return Direction::Left;
    if (dontGoLeft) return Direction::Right;
    return ShorterWayAroundObstacle();
}

AI_InputController::Direction AI_InputController::ChooseWithBothSidesBlocked() const {
    // Far from the obstacle, the car can still wait in its lane instead of pushing sideways.
    // Between two walls, there is nowhere to go.
    if (!frontObstacleIsCloser || (leftSide.IsWall() && rightSide.IsWall())) return Direction::Straight;
    if (leftSide.IsWall()) return Direction::Right;
    if (rightSide.IsWall()) return Direction::Left;
    if (leftHit && rightHit) return ChooseAllowedLane(ChooseLaneWithoutWall());
    if (rightHit) return Direction::Left;
    if (leftHit) return Direction::Right;
    return DirectionTowards(angleBetweenTarget);
}

// Chooses a direction if there are obstacles in both neighbouring lanes, but none directly beside the car.
AI_InputController::Direction AI_InputController::ChooseWithBothLanesOccupied() const {
    // If the obstacle is close enough for reversing, the angle to the nearest target decides
    // instead of the usual one.
    if (leftHit.IsWall() && rightHit.IsWall()) return DirectionTowards(CanGoReverse ? angleBetweenNearestTarget : angleBetweenTarget);
    if (leftHit.IsWall() || rightHit.IsWall()) return DirectionTowards(angleBetweenTarget);
    return ChooseAllowedLane(frontObstacleIsCloser ? TurnUsingDistanceDifference() : Direction::Straight);
}

// Chooses a direction if there are obstacles in both neighbouring lanes, and also one directly beside the car.
AI_InputController::Direction AI_InputController::ChooseWithOneSideBlocked() const {
    const AdjacentSpace& blockedSide = leftSide.isBlocked ? leftSide : rightSide;
    const Direction freeSide = leftSide.isBlocked ? Direction::Right : Direction::Left;
    const bool isFreeSideForbidden = leftSide.isBlocked ? dontGoRight : dontGoLeft;
    // With distance left, the car stays behind the obstacle instead of squeezing into a forbidden
    // lane. Close up, it may accept that lane.
    if (!frontObstacleIsCloser && isFreeSideForbidden) return Direction::Straight;
    if (blockedSide.IsWall()) {
        const bool haveBothLanesWalls = leftHit.IsWall() && rightHit.IsWall();
        return haveBothLanesWalls ? Direction::Straight : freeSide;
    }
    return frontObstacleIsCloser ? ChooseAllowedLane(ChooseLaneWithoutWall()) : Direction::Straight;
}

// A vehicle is better than a wall, because it may move out of the way.
AI_InputController::Direction AI_InputController::ChooseLaneWithoutWall() const {
    if (leftHit.IsWall() && rightHit.IsWall()) return DirectionTowards(angleBetweenTarget);
    if (leftHit.IsWall()) return Direction::Right;
    if (rightHit.IsWall()) return Direction::Left;
    return TurnUsingDistanceDifference();
}

AI_InputController::Direction AI_InputController::ChooseAllowedLane(Direction directionIfBothAreForbidden) const {
    if (dontGoLeft && dontGoRight) return directionIfBothAreForbidden;
    if (dontGoLeft) return Direction::Right;
    if (dontGoRight) return Direction::Left;
    return TurnUsingDistanceDifference();
}

AI_InputController::Direction AI_InputController::TurnUsingDistanceDifference() const {
    constexpr float minDifference = 3; // m
    const float extraRoomOnLeft = leftHit.distance - rightHit.distance;
    // Small differences don't count, or the choice could flip with slight changes in distance.
    // With 12 m on the left and 7 m on the right the car goes left; with 9 m and 7 m the target
    // decides.
    if (std::abs(extraRoomOnLeft) < minDifference) return DirectionTowards(angleBetweenTarget);
    return extraRoomOnLeft > 0 ? Direction::Left : Direction::Right;
}

// Never returns Straight, so a caller that must dodge gets a side. The limit favours the right: -2
// gives Right, -4 gives Left.
AI_InputController::Direction AI_InputController::DirectionTowards(float angle) const { return angle < -3 ? Direction::Left : Direction::Right; }

// In a bend, follows the road. On a straight, passes a vehicle on the side where less of it is in the way.
AI_InputController::Direction AI_InputController::ShorterWayAroundObstacle() const {
    constexpr float minBendAngle = 8;
    const bool isInBend = std::abs(angleBetweenTarget) > minBendAngle;
    if (isInBend || !directHit || directHit.IsWall()) return DirectionTowards(angleBetweenTarget);
    const float angleToObstacle = AngleInPlane(straightBoxcastPosition, transform.Forward(), directHit.collider->WorldBounds().centre);
    return angleToObstacle > 0 ? Direction::Left : Direction::Right;
}

// ---- pedals and steering ----

void AI_InputController::ChangeAcceleration() {
    const bool isWallVeryClose = directHit.IsWall() && directHit.distance < 2;
    const bool canPushRearObstacle = rear.type == HitObjectType::Vehicle || rear.type == HitObjectType::Powerup;
    // With something behind the car, tempAccelAI keeps its earlier value, because the code below
    // could make the car reverse into it. The exception is a wall less than 2 m ahead with a
    // vehicle or powerup behind, which may give way.
    if (rear.isBlocked && !(isWallVeryClose && canPushRearObstacle)) return;

    const bool isMovingForwards = car->carLocalVelocity.z > 0;
    const bool isSlow = !isMovingForwards || Speed() < 10;
    // A fast car keeps dodging even if the flags are set. Reversing is only for a car that is
    // slower than 10 or not moving forwards.
    const bool mustReverse = isSlow && (dontGoStraight || CanGoReverse);

    const bool isSideFree = !leftSide.isBlocked || !rightSide.isBlocked;
    const bool isApproachingWall = directHit.IsWall() && directHit.distance < 15 && isSideFree && Speed() > 50 && isMovingForwards;

    const size_t percent = size_t(zoneProgressPercent);
    const std::vector<int>& brakeSamples = waypoints->waypointsBrake;
    // The index is the whole part of the percentage, so 42.9 reads sample 42. The size check
    // covers a list that is empty or too short.
    const bool wouldPlayerBrake = percent < brakeSamples.size() && brakeSamples[percent] == 1 && Speed() >= 80;

    // 3.6 converts km/h to m/s. At 90 km/h, or 25 m/s, a safe speed of 24 gives 1.04 and the car
    // coasts, while 23 gives 1.09 and it brakes. Moving backwards gives 0, so bends don't matter
    // then.
    const float shareOfSafeSpeed = isMovingForwards ? Speed() / 3.6f / SafeBendSpeed() : 0;
    const bool isMuchTooFast = shareOfSafeSpeed > 1.05f;
    if (mustReverse || isApproachingWall || wouldPlayerBrake || isMuchTooFast) tempAccelAI = -1;
    else if (shareOfSafeSpeed > 1) tempAccelAI = 0;
    else if (isMovingForwards) KeepDistance();
}

// Brakes for vehicles that the car can't pass. It brakes as late as possible, because there is often room in the end.
void AI_InputController::KeepDistance() {
    constexpr float hardBraking = 6, gentleBraking = 3; // m/s²
    if (neededBraking > hardBraking) tempAccelAI = -1;
    else if (neededBraking > gentleBraking) tempAccelAI = std::min(tempAccelAI, 0.0f);
}

void AI_InputController::ChangeSteer() {
    // The car steers fully to avoid an obstacle. Otherwise, it steers only as much as the target requires, so that it doesn't swerve.
    constexpr float fullSteeringAngle = 12;
    const float minSteering = isOvertaking ? 0.05f : 0.3f;
    const bool mustAvoidVehicle = directHit.IsVehicleInTheWay() && !CanOvertake(directHit);
    // An angle of 6 degrees gives 0.5. At 1 degree, 0.08 is raised to 0.3, but stays as it is
    // while overtaking, where the minimum is 0.05.
    const float strength = mustAvoidVehicle ? 1 : Clamp(std::abs(angleBetweenTarget) / fullSteeringAngle, minSteering, 1.0f);
    float steering = 0;
    if (chosenDirection == Direction::Right) steering = strength;
    else if (chosenDirection == Direction::Left) steering = -strength;
    tempSteerAI = SmoothDamp(tempSteerAI, steering, steerVelocity, inputSmoothTime, Time::Delta());

    const bool isReversing = car->carLocalVelocity.z <= 0;
    // In reverse, the same steering swings the nose the other way, so the sign is swapped. The
    // steering is always full here and replaces the smoothed value, and Straight is treated like
    // Left.
    if (isReversing) tempSteerAI = chosenDirection == Direction::Right ? -1.0f : 1.0f;
}

} // namespace zento
