/*
 * Drives a portal through the emission rates of its particle effects, while Frame turns the quad
 * around the portal's forward axis. Effects and quad may each be absent and are then passed over.
 */
#include "game/world/TeleportController.h"

#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<TeleportController> teleportController("TeleportController");

void TeleportController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("teleportInner", teleportInner)("temeportOuter", temeportOuter)("teleportSparks", teleportSparks);
    fields("teleportSmoke", teleportSmoke)("Quad", Quad);
}

static void SetRate(const Ref<ParticleEffect>& effect, float rate) {
    if (effect) effect->settings.emission.rate = rate;
}
static void SetPull(const Ref<ParticleEffect>& effect, float radial) {
    if (effect) effect->settings.velocity.radial = radial;
}

void TeleportController::StartTeleport() {
    SetRate(teleportInner, 10);
    SetRate(temeportOuter, 10);
    SetRate(teleportSparks, 5);
    SetRate(teleportSmoke, 15);
    if (Quad) Quad->transform.SetLocalScale(1);
}

void TeleportController::StopTeleport() {
    // A rate of 0 only ends the supply; the negative radial speeds set below draw the particles
    // that are left inwards.
    for (const auto& effect : {teleportInner, temeportOuter, teleportSparks, teleportSmoke}) SetRate(effect, 0);
    SetPull(teleportInner, -0.3f);
    SetPull(temeportOuter, -0.5f);
}

void TeleportController::Frame() {
    if (!Quad) return;
    constexpr float pace = 90; // degrees a second
    Transform& quad = Quad->transform;
    // A full round takes 4 s, and the negated axis reverses its sense.
    quad.RotateAround(transform.Position(), transform.Forward() * -1, pace * Time::Delta());
    const Vector3 scale = quad.LocalScale();
    if (scale.y >= 1) return;
    // Each side loses 1 a second, so 0.5 is gone after half a second. The floor of 0 keeps the
    // scale from turning negative, which would mirror the quad.
    const auto shrink = [](float part) { return std::max(part - Time::Delta(), 0.0f); };
    quad.SetLocalScale({shrink(scale.x), shrink(scale.y), shrink(scale.z)});
}

} // namespace zento
