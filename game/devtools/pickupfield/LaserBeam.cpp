/*
 * Casts a ray forward in each frame, stretches the beam to the hit point and keeps the strike
 * effect there while something is hit.
 */
#include "game/devtools/pickupfield/LaserBeam.h"

#include "engine/physics/Physics.h"

namespace zento {

static const RegisterComponent<LaserBeam> laserBeam("LaserBeam");

void LaserBeam::Created() {
    laser = object.Get<Beam>();
    // The points set in Frame are world positions, so the beam must not treat them as relative to
    // its object.
    if (laser) laser->isInWorld = true;
}

void LaserBeam::Frame() {
    if (!laser) return;
    constexpr float maxLength = 50; // m
    const Vector3 start = transform.Position();
    const Vector3 direction = transform.Forward();
    const std::optional<CastHit> hit = Physics::RayCast(start, direction, maxLength, targetlayer);
    // Without a hit the beam ends 50 m ahead.
    const Vector3 end = hit ? hit->point : start + direction * maxLength;
    laser->points = {start, end};

    if (!targetStrikeVfx) return;
    // Don't call Play() in every frame, because it restarts the effect.
    if (hit) {
        // Moves the effect even while it is playing, so that it follows the hit point without a
        // restart.
        targetStrikeVfx->transform.SetPosition(hit->point);
        if (!targetStrikeVfx->IsEmitting()) targetStrikeVfx->Play();
    } else if (targetStrikeVfx->IsEmitting()) {
        targetStrikeVfx->Stop();
    }
}

void LaserBeam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("targetStrikeVfx", targetStrikeVfx);
    fields.Property(
        "targetlayer", [this] { return LayerNames(targetlayer); }, [this](const std::vector<std::string>& names) { targetlayer = LayerMaskOf(names); });
}

} // namespace zento
