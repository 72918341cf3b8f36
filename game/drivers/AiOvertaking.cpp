#include "engine/math/Scalar.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/combat/pickups/Powerups.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// Plans how the local player's car passes other vehicles when it drives by itself. It looks along the road and chooses early on which side
// there will be room. Where there is no room, it brakes.
namespace zento {

static constexpr float planningSeconds = 4.5f; // vehicles that the car reaches later don't matter yet

static Vector3 WithoutHeight(Vector3 vector) { return {vector.x, 0, vector.z}; }
static Vector3 RightOf(Vector3 roadDirection) { return {roadDirection.z, 0, -roadDirection.x}; }

// ---- positions on the road ----

// How far the car has driven since it passed the last waypoint.
float AI_InputController::DistanceSinceLastWaypoint() const {
    const Vector3 lastWaypoint = waypoints->waypointsTransform[size_t(nearestPreviousWaypointIndex)]->transform.Position();
    const Vector3 nextWaypoint = waypoints->waypointsTransform[size_t(nearestWaypointIndex)]->transform.Position();
    return Dot(transform.Position() - lastWaypoint, WithoutHeight(nextWaypoint - lastWaypoint).Normalized());
}

std::optional<AI_InputController::RoadPosition> AI_InputController::FindRoadPosition(Vector3 point) const {
    constexpr float maxDistanceBehind = 15, maxDistanceAhead = 220, maxOffset = 15; // m
    constexpr float overlap = 2; // m; extends each section of the road, because there is a gap between two sections on the outside of a bend
    const auto& waypointObjects = waypoints->waypointsTransform;
    const size_t count = waypointObjects.size();
    const auto positionOf = [&](size_t index) { return waypointObjects[index % count]->transform.Position(); };

    // Go through the sections between the waypoints. Start with the section behind the one on which the car is.
    std::optional<RoadPosition> result;
    size_t index = (size_t(nearestPreviousWaypointIndex) + count - 1) % count;
    float sectionStart = -DistanceSinceLastWaypoint(); // m ahead of the car
    sectionStart -= Distance(positionOf(index), positionOf(index + 1));
    while (sectionStart < maxDistanceAhead) {
        const Vector3 start = positionOf(index);
        const Vector3 section = WithoutHeight(positionOf(index + 1) - start);
        const float length = section.Length();
        if (length < 0.1f) break;
        const Vector3 roadDirection = section * (1 / length);
        const Vector3 fromStart = point - start;
        const float distanceInSection = Dot(fromStart, roadDirection);
        const float offset = fromStart.x * roadDirection.z - fromStart.z * roadDirection.x;

        const bool isBesideSection = distanceInSection > -overlap && distanceInSection < length + overlap;
        const bool isNearRoad = std::abs(offset) < maxOffset && sectionStart + distanceInSection > -maxDistanceBehind;
        const bool isBestResult = !result || std::abs(offset) < std::abs(result->offset) - 1;
        if (isBesideSection && isNearRoad && isBestResult) result = RoadPosition{sectionStart + distanceInSection, offset, roadDirection};
        else if (result) break;
        sectionStart += length;
        index = (index + 1) % count;
    }
    return result;
}

Vector3 AI_InputController::PointOnRoad(float distanceAhead, float offset) const {
    const auto& waypointObjects = waypoints->waypointsTransform;
    const size_t count = waypointObjects.size();
    size_t index = size_t(nearestPreviousWaypointIndex);
    float distance = distanceAhead + DistanceSinceLastWaypoint(); // from the waypoint at `index`
    while (true) {
        const Vector3 start = waypointObjects[index]->transform.Position();
        const Vector3 section = waypointObjects[(index + 1) % count]->transform.Position() - start;
        const float length = section.Length();
        const bool isBeyondSection = distance > length && length > 0;
        if (!isBeyondSection) {
            const Vector3 roadDirection = section.Normalized();
            return start + roadDirection * distance + RightOf(roadDirection) * offset;
        }
        distance -= length;
        index = (index + 1) % count;
    }
}

// ---- hazards ----

std::vector<AI_InputController::Hazard> AI_InputController::FindVehiclesAhead(const RoadPosition& carPosition, float speed) const {
    constexpr float maxDistance = 200; // m
    std::vector<Hazard> hazards;
    for (const auto& [id, vehicle] : TrafficCarManager::instance->trafficVehicles) {
        if (!vehicle || Distance(vehicle->transform.Position(), transform.Position()) > maxDistance) continue;
        const std::optional<RoadPosition> vehiclePosition = FindRoadPosition(vehicle->transform.Position());
        if (!vehiclePosition) continue;

        const float touchingLength = (vehicle->vehicleLength + 2 * carBounds.extents.z) / 2;
        const float distanceAhead = vehiclePosition->ahead - carPosition.ahead;
        const bool isBehind = distanceAhead < -touchingLength;
        const Vector3 velocity = vehicle->vehicleRigidBody->Velocity();
        const float closingSpeed = speed - Dot(velocity, vehiclePosition->roadDirection);
        const float gap = std::max(distanceAhead - touchingLength, 0.0f);
        float secondsLeft = planningSeconds;
        if (gap == 0) secondsLeft = 0;
        else if (closingSpeed > 0.5f) secondsLeft = gap / closingSpeed;
        if (isBehind || secondsLeft >= planningSeconds) continue;

        // Expect the vehicle to keep moving sideways, but for one second at most.
        const float sidewaysSpeed = Clamp(Dot(velocity, RightOf(vehiclePosition->roadDirection)), -3.0f, 3.0f);
        const float sidewaysMovement = sidewaysSpeed * std::min(secondsLeft, 1.0f);
        hazards.push_back({
            .offset = vehiclePosition->offset + sidewaysMovement,
            .touchingDistance = vehicle->vehicleWidth / 2 + carBounds.extents.x,
            .gap = gap,
            .closingSpeed = closingSpeed,
            .secondsLeft = secondsLeft,
        });
    }
    return hazards;
}

std::vector<AI_InputController::Hazard> AI_InputController::FindTrapsAhead(const RoadPosition& carPosition, float speed) const {
    constexpr float maxDistance = 150, trapHalfWidth = 1.2f; // m
    const PowerupManager* pickups = PowerupManager::instance;
    std::vector<Hazard> hazards;
    if (!pickups || speed < 1) return hazards;
    for (const Powerups* pickup : pickups->allPowerups) {
        if (!pickup || !pickup->isActive) continue;
        const bool isTrap = pickup->powerupType == PowerUpType::Bomb || pickup->powerupType == PowerUpType::Drag;
        if (!isTrap || Distance(pickup->transform.Position(), transform.Position()) > maxDistance) continue;
        const std::optional<RoadPosition> trapPosition = FindRoadPosition(pickup->transform.Position());
        if (!trapPosition) continue;
        const float gap = trapPosition->ahead - carPosition.ahead - carBounds.extents.z;
        const float secondsLeft = gap / speed;
        if (gap <= 0 || secondsLeft >= planningSeconds) continue;
        hazards.push_back({
            .offset = trapPosition->offset,
            .touchingDistance = trapHalfWidth + carBounds.extents.x,
            .gap = gap,
            .closingSpeed = 0,
            .secondsLeft = secondsLeft,
        });
    }
    return hazards;
}

// ---- plan ----

// Rates how good it is to drive at this offset from the middle of the road. lineOffset is the offset of the driving line.
AI_InputController::OffsetRating AI_InputController::RateOffset(float offset, const RoadPosition& carPosition, float lineOffset,
                                                                const std::vector<Hazard>& hazards) const {
    constexpr float comfortableGap = 0.9f; // m to the side of a hazard
    constexpr float sidewaysSpeed = 3.5f;  // m/s; how fast the car can change its offset
    constexpr float contactCost = 12, crossingCost = 20;
    OffsetRating rating;
    rating.cost = 0.3f * std::abs(offset - lineOffset) + 1.2f * std::abs(offset - plannedOffset);
    for (const Hazard& hazard : hazards) {
        // The car may reach the hazard before it has reached the offset.
        const float maxMovement = sidewaysSpeed * std::max(hazard.secondsLeft - 0.2f, 0.0f);
        const float offsetAtHazard = carPosition.offset + Clamp(offset - carPosition.offset, -maxMovement, maxMovement);
        const float sideGap = std::abs(offsetAtHazard - hazard.offset) - hazard.touchingDistance;
        const bool isBesideCar = hazard.secondsLeft == 0;
        const bool wouldCrossHazard = isBesideCar && (offset - hazard.offset) * (carPosition.offset - hazard.offset) < 0;
        if (sideGap >= comfortableGap && !wouldCrossHazard) continue;

        const float gapCost = sideGap < 0.2f ? contactCost : 4 * (comfortableGap - sideGap);
        const float urgency = 1.3f - hazard.secondsLeft / planningSeconds;
        rating.cost += (wouldCrossHazard ? crossingCost : 0) + gapCost * urgency;

        const bool wouldHitFromBehind = sideGap < 0.3f && hazard.gap > 0;
        if (wouldHitFromBehind) {
            const float brakingDistance = std::max(hazard.gap - 1.5f, 0.5f);
            rating.neededBraking = std::max(rating.neededBraking, hazard.closingSpeed * hazard.closingSpeed / (2 * brakingDistance));
        }
    }
    return rating;
}

// Returns the highest speed at which the car can still take all bends ahead.
float AI_InputController::SafeBendSpeed() const {
    constexpr float cornering = 12, braking = 12; // m/s²
    constexpr float reactionTime = 0.5f;          // s until the brakes work
    constexpr float viewDistance = 150;           // m
    const auto& waypointObjects = waypoints->waypointsTransform;
    const size_t count = waypointObjects.size();
    const auto positionOf = [&](size_t index) { return waypointObjects[index % count]->transform.Position(); };

    float safeSpeedSquared = std::numeric_limits<float>::max();
    float distanceAhead = -DistanceSinceLastWaypoint();
    size_t index = size_t(nearestPreviousWaypointIndex) + count; // adding `count` keeps index - 1 positive
    while (distanceAhead < viewDistance) {
        const Vector3 previousSection = positionOf(index) - positionOf(index - 1);
        const Vector3 nextSection = positionOf(index + 1) - positionOf(index);
        const float turn = std::abs(SignedAngle(previousSection, nextSection, Vector3::Up())) * degreesToRadians;
        const float radius = (previousSection.Length() + nextSection.Length()) / 2 / std::max(turn, 0.001f);
        const float brakingDistance = std::max(distanceAhead - reactionTime * Speed() / 3.6f, 0.0f);
        safeSpeedSquared = std::min(safeSpeedSquared, cornering * radius + 2 * braking * brakingDistance);
        distanceAhead += nextSection.Length();
        ++index;
    }
    return std::sqrt(safeSpeedSquared);
}

// Chooses at which offset from the middle of the road the car drives, and moves the target there if the car has to leave its driving line.
void AI_InputController::PlanOvertaking() {
    neededBraking = 0;
    isOvertaking = false;
    const std::optional<RoadPosition> carPosition = FindRoadPosition(transform.Position());
    if (!carPosition || !TrafficCarManager::instance) return;
    const float speed = Dot(car->myRigidbody->Velocity(), carPosition->roadDirection); // m/s
    std::vector<Hazard> hazards = FindVehiclesAhead(*carPosition, speed);
    const std::vector<Hazard> traps = FindTrapsAhead(*carPosition, speed);
    hazards.insert(hazards.end(), traps.begin(), traps.end());
    const float lineOffset = waypoints->waypointsOffset[size_t(waypointIndex)];
    if (hazards.empty()) {
        plannedOffset = lineOffset;
        return;
    }

    // The range of a waypoint is 1.6 times half the width of the road. The car keeps a distance of 1.6 m from the edge.
    const float maxOffset = std::max(waypoints->waypointsRange[size_t(waypointIndex)] / 1.6f - 1.6f, 3.0f);
    float bestOffset = lineOffset;
    float lowestCost = std::numeric_limits<float>::max();
    for (float offset = -maxOffset; offset <= maxOffset; offset += 0.5f) {
        const OffsetRating rating = RateOffset(offset, *carPosition, lineOffset, hazards);
        if (rating.cost >= lowestCost) continue;
        lowestCost = rating.cost;
        bestOffset = offset;
        neededBraking = rating.neededBraking;
    }
    plannedOffset = bestOffset;

    const bool mustLeaveLine = std::abs(plannedOffset - lineOffset) > 0.4f;
    const bool isOffLine = std::abs(carPosition->offset - lineOffset) > 1.5f;
    isOvertaking = mustLeaveLine || isOffLine;
    if (isOvertaking) {
        constexpr float targetSeconds = 0.8f, minTargetDistance = 10; // how far ahead the target is, in seconds and metres
        targetPos = PointOnRoad(std::max(minTargetDistance, speed * targetSeconds), plannedOffset);
    }
}

} // namespace zento
