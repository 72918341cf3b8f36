#include "game/combat/RocketLauncher.h"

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
    BulletController* bullet = TakeBullet();
    if (!bullet) return;
    const Transform& gun = launcherGun ? launcherGun->transform : transform;
    constexpr float ahead = 100; // m
    bullet->transform.SetPose(gun.Position() + turretPosition, gun.Rotation());
    bullet->bulletTargetpos = bullet->transform.Position() + gun.Forward() * ahead;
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
    FlashPicture(bulletController->transform.Position());
    bulletController->End(false);
}

} // namespace zento
