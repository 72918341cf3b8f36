/*
 * Takes a sphere from the pool, places it at the launcher at a reduced size, and later sets it
 * rolling along the launcher's forward direction. The launch happens only while the weapon handler
 * allows shooting and a bulletController exists.
 */
#include "game/combat/missiles/WorldDominationLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/missiles/WeaponHandler.h"

namespace zento {

static const RegisterComponent<WorldDominationLauncher> worldDominationLauncher("WorldDominationLauncher");

void WorldDominationLauncher::Describe(Fields& fields) {
    BaseWeaponController::Describe(fields);
    fields("launchSpeed", launchSpeed);
}

void WorldDominationLauncher::BulletTriggered() {
    BulletController* bullet = TakeBulletFromPool(transform.ToWorldPoint(turretPosition), transform.Rotation());
    if (!bullet) return;
    constexpr float startScale = 0.35f;
    bullet->transform.SetLocalScale(startScale);
    bullet->Initialize();
}

void WorldDominationLauncher::ShootBulletMissile() {
    if (!weaponHandler->IsShootingAllowed() || !bulletController) return;
    const Vector3 forward = transform.Forward();
    const Vector3 carVelocity = carRigidbody ? carRigidbody->Velocity() : Vector3{};
    // Only the part of the car's velocity along the launcher's forward direction counts, and never
    // less than 0. With a launchSpeed of 16, a car driving forward at 30 m/s gives 46 m/s, and a
    // reversing car still gives 16 m/s.
    const float carSpeed = std::max(Dot(carVelocity, forward), 0.0f);
    bulletController->rollVelocity = forward * (carSpeed + launchSpeed);
    bulletController->SetTrailVisible(true);
    MarkBulletLaunched();
    elapsedTime = Time::Now();
}

} // namespace zento
