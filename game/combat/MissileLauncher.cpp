/*
 * Fires eight missiles one by one from two blocks of tubes, and looks after the mark on the road
 * and the crosshair. ShootBulletMissile lays the mark and starts the cooldown, while
 * BulletTriggered starts the chain in which ShootAllBullets schedules itself again. OnBulletEnded
 * takes the mark away, and Frame brings the crosshair back once the cooldown is over.
 */
#include "game/combat/MissileLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/BulletController.h"
#include "game/combat/MissileWeaponTarget.h"
#include "game/combat/WeaponHandler.h"

namespace zento {

static const RegisterComponent<MissileLauncher> missileLauncher("MissileLauncher");

void MissileLauncher::Describe(Fields& fields) {
    BaseWeaponController::Describe(fields);
    fields("missileGun", missileGun)("missileHitPositionParticle", missileHitPositionParticle)("crossHair", crossHair);
    fields("missileDistance", missileDistance)("decalDrawDistance", decalDrawDistance);
}

void MissileLauncher::FirstFrame() {
    BaseWeaponController::FirstFrame();
    if (!crossHair) return;
    const Vector3 scale = crossHair->transform.LocalScale();
    crossHair->transform.SetLocalScale({scale.x, scale.y, decalDrawDistance});
    crossHair->SetActive(true);
}

void MissileLauncher::Frame() {
    BaseWeaponController::Frame();
    // Only a shot sets canShowCrossHair, so the crosshair is switched on once after each cooldown
    // and not every frame.
    if (!canShowCrossHair || Time::Now() <= elapsedTime + double(coolDownTimer)) return;
    if (crossHair) crossHair->SetActive(true);
    canShowCrossHair = false;
}

void MissileLauncher::BulletTriggered() {
    spawnBulletsCount = 0;
    // A chain that still runs would go on counting in the same spawnBulletsCount as the new one.
    salvo.Stop();
    ShootAllBullets();
}

void MissileLauncher::ShootAllBullets() {
    constexpr int missiles = 8;
    constexpr float spacing = 0.085f, gap = 0.2f, pause = 0.1f; // m, m between the two blocks of tubes, s
    Vector3 place = turretPosition;
    // Missile 3 starts 0.255 m along, missile 4 at 0.34 + 0.2 = 0.54 m, as the second block begins
    // there.
    place.x += spacing * float(spawnBulletsCount) + (spawnBulletsCount >= missiles / 2 ? gap : 0);
    if (missileGun) place.y += missileGun->transform.LocalPosition().y;
    if (BulletController* bullet = TakeBullet(transform.ToWorldPoint(place), Quaternion::FromEuler(turretRotation))) {
        bullet->object.name = std::to_string(spawnBulletsCount);
        bullet->missileHitPos = missileHitPositionParticle;
        bullet->ejected = weaponHandler && weaponHandler->CanShoot();
        bullet->Initialize();
    }
    // The count rises even if no bullet could be taken, so the chain ends after eight tries, the
    // last about 0.7 s after the first.
    if (++spawnBulletsCount < missiles) salvo = CallAfter(pause, [this] { ShootAllBullets(); });
}

void MissileLauncher::ShootBulletMissile() {
    if (missileHitPositionParticle) {
        // Without a parent the mark stays on the road while the car drives on.
        missileHitPositionParticle->SetParent(nullptr);
        constexpr float flight = 2.3f; // s until the last one is down: the car drives on
        // At 30 m/s this adds 69 m, so the mark lies 129 m ahead with the default distance of 60
        // m.
        const Vector3 drive = carRigidbody ? carRigidbody->Velocity() * flight : Vector3{};
        MissileWeaponTarget::LayOnGround(missileHitPositionParticle->transform, transform.Position() + transform.Forward() * missileDistance + drive, {});
        missileHitPositionParticle->transform.SetLocalScale({10, 1, 10});
        missileHitPositionParticle->SetActive(true);
    }
    if (crossHair) crossHair->SetActive(false);
    if (!weaponHandler->CanShoot()) return;
    ShootOpponentsMissileBullet();
    elapsedTime = Time::Now();
    canShowCrossHair = true;
}

void MissileLauncher::ShootOpponentsMissileBullet() {
    missileShotAlready = true;
    MarkLaunched();
}

void MissileLauncher::MissileBulletHit() {
    if (bulletController) bulletController->End(true);
}

void MissileLauncher::HideMissileTarget() {
    if (!missileHitPositionParticle) return;
    missileHitPositionParticle->SetActive(false);
    // Under the launcher's parent again, it travels with the car until the next shot.
    missileHitPositionParticle->SetParent(object.Parent());
}

void MissileLauncher::OnBulletEnded() {
    HideMissileTarget();
    missileShotAlready = false;
}

} // namespace zento
