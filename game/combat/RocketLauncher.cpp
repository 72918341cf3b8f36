/*
 * Aims, launches and ends the one rocket of this weapon. BulletTriggered takes a bullet and sets
 * its target; ShootBulletMissile launches it if the handler allows, and shares its marks with the
 * opponents' launch, which makes no such check.
 */
#include "game/combat/RocketLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/BulletController.h"
#include "game/combat/ExplosionLook.h"
#include "game/combat/WeaponHandler.h"

namespace zento {

static const RegisterComponent<RocketLauncher> rocketLauncher("RocketLauncher");

void RocketLauncher::Describe(Fields& fields) {
    BaseWeaponController::Describe(fields);
    fields("launcherGun", launcherGun);
}

void RocketLauncher::BulletTriggered() {
    const Transform& gun = launcherGun ? launcherGun->transform : transform;
    const Vector3 start = gun.Position() + turretPosition;
    const Transform& car = carRigidbody ? carRigidbody->transform : gun;
    constexpr float ahead = 80, reach = 250; // m to where the crosshair is, and on
    // The rocket is turned to meet the car's axis 80 m ahead and then keeps its line: from a gun 2
    // m above the axis, it is about 4 m below it at 250 m.
    const Vector3 way = (car.Position() + car.Forward() * ahead - start).Normalized();
    if (BulletController* bullet = TakeBullet(start, Quaternion::LookRotation(way))) bullet->bulletTargetpos = start + way * reach;
}

void RocketLauncher::ShootBulletMissile() {
    if (!weaponHandler->CanShoot() || !bulletController) return;
    bulletController->ShowTrail(true);
    ShootOpponentsLauncherBullet();
    elapsedTime = Time::Now();
}

void RocketLauncher::ShootOpponentsLauncherBullet() {
    launcherShotAlready = true;
    MarkLaunched();
}

void RocketLauncher::LauncherBulletHit() {
    if (!bulletController) return;
    // The flash needs the bullet's position, so it comes before the end.
    FlashPicture(bulletController->transform.Position());
    bulletController->End(false);
}

} // namespace zento
