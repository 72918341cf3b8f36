#include "game/vehicle/effects/GroundShadow.h"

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
    if (fullAlpha < 0) fullAlpha = shadow->colour.a;

    constexpr float startHeight = 0.8f; // m above the car's origin; the ray must start above the ground
    constexpr float gap = 0.03f;        // m between the ground and the shadow
    static const LayerMask groundLayers = ~LayerMaskOf({"Car"});
    const Vector3 rayStart = car->transform.Position() + Vector3::Up() * startHeight;
    const auto ground = Physics::RayCast(rayStart, {0, -1, 0}, startHeight + highest, groundLayers);
    const float carHeight = ground ? std::max(ground->distance - startHeight, 0.0f) : highest;
    shadow->colour.a = fullAlpha * (1 - Clamp01(carHeight / highest));
    if (!ground) return;
    const Vector3 forward = car->transform.Forward();
    const Vector3 forwardAlongGround = forward - ground->normal * Dot(forward, ground->normal);
    transform.SetPose(ground->point + ground->normal * gap, Quaternion::LookRotation(forwardAlongGround, ground->normal));
}

} // namespace zento
