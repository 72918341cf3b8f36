#include "engine/math/Scalar.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/PowerupManager.h"
#include "game/combat/Powerups.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// How the driver of the local car gets past others: it looks along the road instead of straight on, chooses early where
// on the road there will be room when it meets them, and brakes where there is none.
namespace zento {

namespace {

constexpr float soon = 4.5f; // s until it meets somebody: later ones don't matter yet

} // namespace

// On the first stretch of road from the car on that the point lies beside.
std::optional<AI_InputController::RoadPlace> AI_InputController::PlaceOnRoad(Vector3 point) const {
    constexpr float behind = 15, furthest = 220, widest = 15; // m
    const auto& points = waypoints->waypointsTransform;
    const size_t count = points.size();
    std::optional<RoadPlace> found;
    float along = -StretchDriven();
    size_t index = (size_t(nearestPreviousWaypointIndex) + count - 1) % count;
    along -= Distance(points[index]->transform.Position(), points[(index + 1) % count]->transform.Position());
    while (along < furthest) {
        const Vector3 start = points[index]->transform.Position(), way = points[(index + 1) % count]->transform.Position() - start;
        const float length = Vector3{way.x, 0, way.z}.Length();
        if (length < 0.1f) break;
        const Vector3 forward = Vector3{way.x, 0, way.z} * (1 / length), there = point - start;
        const float part = Dot(there, forward), across = there.x * forward.z - there.z * forward.x;
        constexpr float seam = 2; // m, that the outside of a bend belongs to neither stretch
        if (part > -seam && part < length + seam && std::abs(across) < widest && along + part > -behind &&
            (!found || std::abs(across) < std::abs(found->across) - 1))
            found = RoadPlace{along + part, across, forward};
        else if (found) break;
        along += length;
        index = (index + 1) % count;
    }
    return found;
}

float AI_InputController::StretchDriven() const {
    const SceneObject& passed = *waypoints->waypointsTransform[size_t(nearestPreviousWaypointIndex)];
    const Vector3 next = waypoints->waypointsTransform[size_t(nearestWaypointIndex)]->transform.Position() - passed.transform.Position();
    return Dot(transform.Position() - passed.transform.Position(), Vector3{next.x, 0, next.z}.Normalized());
}

Vector3 AI_InputController::PointOnRoad(float along, float across) const {
    const auto& points = waypoints->waypointsTransform;
    const size_t count = points.size();
    size_t index = size_t(nearestPreviousWaypointIndex);
    for (along += StretchDriven();; index = (index + 1) % count) {
        const Vector3 start = points[index]->transform.Position(), way = points[(index + 1) % count]->transform.Position() - start;
        const float length = way.Length();
        if (along > length && length > 0) {
            along -= length;
            continue;
        }
        const Vector3 forward = way.Normalized();
        return start + forward * along + Vector3{forward.z, 0, -forward.x} * across;
    }
}

std::vector<AI_InputController::Neighbour> AI_InputController::Neighbours(RoadPlace own, float speed) const {
    constexpr float furthest = 200; // m
    std::vector<Neighbour> found;
    for (const auto& [id, other] : TrafficCarManager::instance->trafficVehicles) {
        if (!other || Distance(other->transform.Position(), transform.Position()) > furthest) continue;
        const auto place = PlaceOnRoad(other->transform.Position());
        if (!place) continue;
        const float length = (other->vehicleLength + 2 * carBounds.extents.z) / 2, ahead = place->along - own.along;
        const Vector3 velocity = other->vehicleRigidBody->Velocity();
        const float closing = speed - Dot(velocity, place->forward);
        const float gap = std::max(ahead - length, 0.0f);
        const float time = gap == 0 ? 0 : closing > 0.5f ? gap / closing : soon;
        if (time >= soon || ahead < -length) continue;
        const float drift = Clamp(Dot(velocity, {place->forward.z, 0, -place->forward.x}), -3.0f, 3.0f) * std::min(time, 1.0f);
        found.push_back({place->across + drift, other->vehicleWidth / 2 + carBounds.extents.x, gap, closing, time});
    }
    AddTraps(found, own, speed);
    return found;
}

// Bombs and brake pads are driven round, but not braked for.
void AI_InputController::AddTraps(std::vector<Neighbour>& found, RoadPlace own, float speed) const {
    constexpr float furthest = 150, halfWidth = 1.2f; // m
    const PowerupManager* pickups = PowerupManager::instance;
    if (!pickups || speed < 1) return;
    for (const Powerups* trap : pickups->allPowerups) {
        if (!trap || !trap->isActive || (trap->powerupType != PowerUpType::Bomb && trap->powerupType != PowerUpType::Drag)) continue;
        if (Distance(trap->transform.Position(), transform.Position()) > furthest) continue;
        const auto place = PlaceOnRoad(trap->transform.Position());
        const float gap = place ? place->along - own.along - carBounds.extents.z : 0;
        if (gap > 0 && gap / speed < soon) found.push_back({place->across, halfWidth + carBounds.extents.x, gap, 0, gap / speed});
    }
}

// What it costs to drive there: the way to it, and whom it would touch.
float AI_InputController::CostOf(float across, RoadPlace own, float line, const std::vector<Neighbour>& others, float& needed) const {
    constexpr float room = 0.9f, sideways = 3.5f; // m, m/s
    constexpr float touch = 12, cutIn = 20;       // as bad as so many metres
    float cost = 0.3f * std::abs(across - line) + 1.2f * std::abs(across - passing);
    needed = 0;
    for (const Neighbour& other : others) {
        const float reach = sideways * std::max(other.time - 0.2f, 0.0f);
        const float then = own.across + Clamp(across - own.across, -reach, reach);
        const float apart = std::abs(then - other.across) - other.width;
        const bool crosses = other.time == 0 && (across - other.across) * (own.across - other.across) < 0;
        if (apart >= room && !crosses) continue;
        cost += (crosses ? cutIn : 0) + (apart < 0.2f ? touch : 4 * (room - apart)) * (1.3f - other.time / soon);
        if (apart < 0.3f && other.gap > 0) needed = std::max(needed, other.closing * other.closing / (2 * std::max(other.gap - 1.5f, 0.5f)));
    }
    return cost;
}

// The most at which it can still take the bends ahead, in m/s.
float AI_InputController::BendSpeed() const {
    constexpr float grip = 12, braking = 12; // m/s²
    constexpr float reaction = 0.5f;         // s until the brakes bite
    constexpr float furthest = 150;          // m
    const auto& points = waypoints->waypointsTransform;
    const size_t count = points.size();
    const auto place = [&](size_t index) { return points[index % count]->transform.Position(); };
    float least = std::numeric_limits<float>::max(), ahead = -StretchDriven();
    for (size_t i = size_t(nearestPreviousWaypointIndex) + count; ahead < furthest; ++i) {
        const Vector3 before = place(i) - place(i - 1), after = place(i + 1) - place(i);
        const float turn = std::abs(SignedAngle(before, after, Vector3::Up())) * degreesToRadians; // over half of each stretch
        const float radius = (before.Length() + after.Length()) / 2 / std::max(turn, 0.001f);
        least = std::min(least, grip * radius + 2 * braking * std::max(ahead - reaction * Speed() / 3.6f, 0.0f));
        ahead += after.Length();
    }
    return std::sqrt(least);
}

void AI_InputController::FindRoom() {
    neededBraking = 0;
    isPassing = false;
    const auto own = PlaceOnRoad(transform.Position());
    if (!own || !TrafficCarManager::instance) return;
    const float speed = Dot(car->myRigidbody->Velocity(), own->forward);
    const std::vector<Neighbour> others = Neighbours(*own, speed);
    const float line = waypoints->waypointsOffset[size_t(waypointIndex)];
    if (others.empty()) {
        passing = line;
        return;
    }
    // The range reaches beyond the edge of the road by half of it and more.
    const float half = std::max(waypoints->waypointsRange[size_t(waypointIndex)] / 1.6f - 1.6f, 3.0f);
    float best = line, least = std::numeric_limits<float>::max();
    for (float across = -half; across <= half; across += 0.5f) {
        float needed = 0;
        const float cost = CostOf(across, *own, line, others, needed);
        if (cost >= least) continue;
        least = cost;
        best = across;
        neededBraking = needed;
    }
    passing = best;
    constexpr float seconds = 0.8f, nearest = 10; // that it aims ahead, at least so many metres
    isPassing = std::abs(passing - line) > 0.4f || std::abs(own->across - line) > 1.5f;
    if (isPassing) targetPos = PointOnRoad(std::max(nearest, speed * seconds), passing);
}

} // namespace zento
