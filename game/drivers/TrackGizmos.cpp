#include "game/drivers/TrackGizmos.h"

namespace zento {

static const std::string rootName = "Gizmos";

void TrackGizmos::Clear(SceneObject& owner) {
    if (SceneObject* before = owner.Find(rootName)) World::DestroyNow(before);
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

void TrackGizmos::DrawLoop(std::vector<Vector3> points, Colour line, Colour point) {
    constexpr float radius = 1; // m
    if (points.empty()) return;
    for (Vector3& place : points) {
        place.y += radius; // it stands on the road
        DrawLine({place - Vector3::Up() * radius, place + Vector3::Up() * radius}, point, 2 * radius);
    }
    points.push_back(points.front());
    DrawLine(std::move(points), line);
}

} // namespace zento
