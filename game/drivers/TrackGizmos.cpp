/*
 * Builds a drawing from beams below one root object, which is found again by its name when the
 * drawing is replaced or cleared.
 */
#include "game/drivers/TrackGizmos.h"

namespace zento {

static const std::string rootName = "Gizmos";

void TrackGizmos::Clear(SceneObject& owner) {
    if (SceneObject* previousRoot = owner.Find(rootName)) World::DestroyNow(previousRoot);
}

TrackGizmos::TrackGizmos(SceneObject& owner) {
    Clear(owner);
    root = &World::CreateObject(rootName, &owner);
    root->isCopiedWithParent = false;
}

Beam& TrackGizmos::DrawLine(std::vector<Vector3> points, Colour colour, float width) {
    Beam& beam = World::CreateObject("Line", root).Add<Beam>();
    beam.isInWorld = true;
    beam.points = std::move(points);
    beam.width = beam.endWidth = width;
    beam.colour = beam.endColour = colour;
    return beam;
}

void TrackGizmos::DrawLoop(std::vector<Vector3> points, Colour lineColour, Colour pointColour) {
    constexpr float radius = 1; // m
    if (points.empty()) return;
    for (Vector3& centre : points) {
        // A point at height 5 gets its centre at 6 and a beam from 5 to 7, so the connecting line
        // runs 1 m above the road.
        centre.y += radius; // the points stand on the road
        DrawLine({centre - Vector3::Up() * radius, centre + Vector3::Up() * radius}, pointColour, 2 * radius);
    }
    points.push_back(points.front());
    DrawLine(std::move(points), lineColour);
}

} // namespace zento
