/*
 * Draws a beam from the object straight ahead to the first thing in targetlayer, and plays an
 * effect where it strikes. Created looks for the Beam on the same object; without one, Frame does
 * nothing.
 */
#include "game/combat/LaserBeam.h"

#include "engine/physics/Physics.h"

namespace zento {

static const RegisterComponent<LaserBeam> laserBeam("LaserBeam");

void LaserBeam::Created() {
    laser = object.Get<Beam>();
    // Frame gives the beam its points in world space.
    if (laser) laser->isInWorld = true;
}

void LaserBeam::Frame() {
    if (!laser) return;
    constexpr float reach = 50; // m
    const Vector3 start = transform.Position(), way = transform.Forward();
    const std::optional<CastHit> hit = Physics::RayCast(start, way, reach, targetlayer);
    // If nothing is hit, the beam ends 50 m ahead.
    laser->points = {start, hit ? hit->point : start + way * reach};
    if (!targetStrikeVfx) return;
    if (hit) {
        targetStrikeVfx->transform.SetPosition(hit->point);
        if (!targetStrikeVfx->IsEmitting()) targetStrikeVfx->Play(); // to play it anew in each frame would show its first moment only
    } else if (targetStrikeVfx->IsEmitting()) {
        targetStrikeVfx->Stop();
    }
}

void LaserBeam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("targetStrikeVfx", targetStrikeVfx);
    // The mask is written as layer names and built again from them when read.
    fields.Property(
        "targetlayer", [this] { return LayerNames(targetlayer); }, [this](const std::vector<std::string>& names) { targetlayer = Layers(names); });
}

} // namespace zento
