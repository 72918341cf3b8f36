/*
 * Shortens the push if a ray finds a wall, then uses a second ray to lift the target onto higher
 * ground.
 */
#include "game/world/props/PushAside.h"

#include "engine/physics/Physics.h"

namespace zento {

void PushAside(Collider& collider, Vector3 direction, float metres) {
    constexpr float maxHeightDifference = 1; // metres; the ground may rise or fall this much
    const Vector3 horizontalDirection = Vector3{direction.x, 0, direction.z}.Normalized();
    const Bounds bounds = collider.WorldBounds();
    const float radius = std::min(bounds.extents.x, bounds.extents.z);

    float distance = metres;
    // The ray starts at the centre, so it is longer by the radius. For a push of 2 m, a radius of
    // 0.5 m and a wall at 1.5 m, the object moves 1 m.
    const auto wall = Physics::RayCast(bounds.centre, horizontalDirection, metres + radius);
    if (wall) distance = std::max(wall->distance - radius, 0.0f);

    Vector3 target = collider.transform.Position() + horizontalDirection * distance;
    const auto ground = Physics::RayCast(target + Vector3::Up() * maxHeightDifference, -Vector3::Up(), 2 * maxHeightDifference);
    if (ground) target.y = std::max(target.y, ground->point.y);
    collider.transform.SetPosition(target);
}

} // namespace zento
