/*
 * Launches a rolling sphere in two steps. BulletTriggered takes a bullet at the turret, shrinks it
 * and initializes it; ShootBulletMissile gives the held bullet its velocity and marks it as
 * launched.
 */
#include "game/combat/WorldDominationLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/WeaponHandler.h"

namespace zento {

static const RegisterComponent<WorldDominationLauncher> worldDominationLauncher("WorldDominationLauncher");

void WorldDominationLauncher::Describe(Fields& fields) {
    BaseWeaponController::Describe(fields);
    fields("launchSpeed", launchSpeed);
}

void WorldDominationLauncher::BulletTriggered() {
    BulletController* bullet = TakeBullet(transform.ToWorldPoint(turretPosition), transform.Rotation());
    if (!bullet) return;
    constexpr float small = 0.35f;
    bullet->transform.SetLocalScale(small);
    bullet->Initialize();
}

void WorldDominationLauncher::ShootBulletMissile() {
    if (!weaponHandler->CanShoot() || !bulletController) return;
    const Vector3 drive = carRigidbody ? carRigidbody->Velocity() : Vector3{};
    // Only the forward part of the car's velocity is added, and reversing counts as zero. With
    // launchSpeed 16, a car at 20 m/s gives 36 m/s.
    bulletController->rollVelocity = transform.Forward() * (std::max(Dot(drive, transform.Forward()), 0.0f) + launchSpeed);
    bulletController->ShowTrail(true);
    MarkLaunched();
    elapsedTime = Time::Now();
}

} // namespace zento
