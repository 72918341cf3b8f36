/*
 * Places a rocket at the launcher and gives it a target far ahead, then marks it as launched.
 * BulletTriggered takes the rocket from the pool and sets its course. ShootBulletMissile releases
 * the current bulletController, but only while the weapon handler allows shooting.
 * launcherShotAlready stays true from the launch until OnBulletFlightEnded clears it.
 */
#include "game/combat/missiles/RocketLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/ExplosionLook.h"
#include "game/combat/missiles/BulletController.h"
#include "game/combat/missiles/WeaponHandler.h"

namespace zento {

static const RegisterComponent<RocketLauncher> rocketLauncher("RocketLauncher");

void RocketLauncher::Describe(Fields& fields) {
    BaseWeaponController::Describe(fields);
    fields("launcherGun", launcherGun);
}

void RocketLauncher::BulletTriggered() {
    constexpr float crossHairDistance = 80; // metres ahead of the car, as in GunTarget::UpdateCrossHair
    constexpr float range = 250;            // metres; maximum range of a rocket
    // Without a launcherGun, the launcher's own transform is used, and without a car body, the gun
    // also takes the place of the car.
    const Transform& gun = launcherGun ? launcherGun->transform : transform;
    const Transform& car = carRigidbody ? carRigidbody->transform : gun;
    const Vector3 startPosition = gun.Position() + turretPosition;
    const Vector3 aimPoint = car.Position() + car.Forward() * crossHairDistance;
    const Vector3 direction = (aimPoint - startPosition).Normalized();
    BulletController* bullet = TakeBulletFromPool(startPosition, Quaternion::LookRotation(direction));
    if (bullet) bullet->bulletTargetpos = startPosition + direction * range;
}

void RocketLauncher::ShootBulletMissile() {
    if (!weaponHandler->IsShootingAllowed() || !bulletController) return;
    bulletController->SetTrailVisible(true);
    ShootOpponentsLauncherBullet();
    elapsedTime = Time::Now();
}

void RocketLauncher::ShootOpponentsLauncherBullet() {
    launcherShotAlready = true;
    MarkBulletLaunched();
}

void RocketLauncher::LauncherBulletHit() {
    if (!bulletController) return;
    FlashScreen(bulletController->transform.Position());
    bulletController->EndFlightWithoutBlast();
}

} // namespace zento
