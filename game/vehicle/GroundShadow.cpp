/*
 * Casts a ray down from the car in each late frame and lays the decal on what it hits, fainter the
 * higher the car is.
 */
#include "game/vehicle/GroundShadow.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/Decal.h"

namespace zento {

static const RegisterComponent<GroundShadow> groundShadow("GroundShadow");

void GroundShadow::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("highest", highest);
}

void GroundShadow::LateFrame() {
    Decal* shadow = object.Get<Decal>();
    const SceneObject* car = object.Parent();
    if (!shadow || !car) return;
    // The alpha is overwritten below, so the original is read just once.
    if (strength < 0) strength = shadow->colour.a;

    constexpr float above = 0.8f, gap = 0.03f; // m
    static const LayerMask ground = ~LayerMaskOf({"Car"});
    const auto hit = Physics::RayCast(car->transform.Position() + Vector3::Up() * above, {0, -1, 0}, above + highest, ground);
    // A hit at 1.8 m means a height of 1 m, which leaves 1 - 1 / 2.5 = 0.6 of the strength. No hit
    // leaves 0.
    const float height = hit ? std::max(hit->distance - above, 0.0f) : highest;
    shadow->colour.a = strength * (1 - Clamp01(height / highest));
    if (!hit) return;
    const Vector3 forward = car->transform.Forward();
    transform.SetPose(hit->point + hit->normal * gap, Quaternion::LookRotation(forward - hit->normal * Dot(forward, hit->normal), hit->normal));
}

} // namespace zento
