/*
 * Cuts the push short at a wall found by a ray from the middle of the bounds, then looks for the
 * ground at the new place.
 */
#include "game/world/PushAside.h"

#include "engine/physics/Physics.h"

namespace zento {

void PushAside(Collider& collider, Vector3 away, float metres) {
    constexpr float step = 1; // m that the ground may rise or fall on the way
    Transform& place = collider.transform;
    const Vector3 along = Vector3{away.x, 0, away.z}.Normalized();
    const Bounds bounds = collider.WorldBounds();
    const float reach = std::min(bounds.extents.x, bounds.extents.z);
    // With a reach of 1, a wall at 1.5 cuts a push of 2 to 0.5; a wall nearer than the reach
    // leaves none.
    if (const auto wall = Physics::RayCast(bounds.centre, along, metres + reach)) metres = std::max(wall->distance - reach, 0.0f);
    Vector3 target = place.Position() + along * metres;
    if (const auto ground = Physics::RayCast(target + Vector3::Up() * step, -Vector3::Up(), 2 * step)) target.y = std::max(target.y, ground->point.y);
    place.SetPosition(target);
}

} // namespace zento
