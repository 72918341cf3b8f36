/*
 * Switches the particles of a portal on and off and turns its disc. StartTeleport and StopTeleport
 * only change settings, while Frame animates the disc in each frame. They are linked by the disc's
 * scale: StartTeleport sets it to 1, and at that size Frame rotates the disc without shrinking it.
 */
#include "game/combat/pickups/TeleportController.h"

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

static void SetEmissionRate(const Ref<ParticleEffect>& effect, float particlesPerSecond) {
    if (effect) effect->settings.emission.rate = particlesPerSecond;
}

static void PullTowardsCentre(const Ref<ParticleEffect>& effect, float speed) { // m/s
    if (effect) effect->settings.velocity.radial = -speed;
}

void TeleportController::StartTeleport() {
    SetEmissionRate(teleportInner, 10);
    SetEmissionRate(temeportOuter, 10);
    SetEmissionRate(teleportSparks, 5);
    SetEmissionRate(teleportSmoke, 15);
    if (Quad) Quad->transform.SetLocalScale(1);
}

void TeleportController::StopTeleport() {
    // Cuts off only the supply of new particles; the disc keeps its scale.
    for (const auto& effect : {teleportInner, temeportOuter, teleportSparks, teleportSmoke}) SetEmissionRate(effect, 0);
    PullTowardsCentre(teleportInner, 0.3f);
    PullTowardsCentre(temeportOuter, 0.5f);
}

void TeleportController::Frame() {
    if (!Quad) return;
    constexpr float rotationSpeed = 90; // degrees per second
    Transform& quad = Quad->transform;
    quad.RotateAround(transform.Position(), transform.Forward() * -1, rotationSpeed * Time::Delta());

    const Vector3 scale = quad.LocalScale();
    // The y scale alone decides whether the disc shrinks.
    if (scale.y >= 1) return;
    // Each part loses 1 per second, so a disc at 0.5 is gone after half a second. The limit of 0
    // prevents a negative scale, which would mirror the disc.
    const auto shrink = [](float scalePart) { return std::max(scalePart - Time::Delta(), 0.0f); };
    quad.SetLocalScale({shrink(scale.x), shrink(scale.y), shrink(scale.z)});
}

} // namespace zento
