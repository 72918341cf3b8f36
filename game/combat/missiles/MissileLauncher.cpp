/*
 * Launches a salvo as a chain of timers and manages two marks on the road. BulletTriggered()
 * restarts the chain, and each ShootAllBullets() call starts one missile and schedules the next.
 * ShootBulletMissile() places the target mark that the missiles receive as their destination,
 * hides the crosshair and notes the launch time. Frame() uses that time to bring the crosshair
 * back after the cool-down, and OnBulletFlightEnded() puts the target mark away.
 */
#include "game/combat/missiles/MissileLauncher.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/missiles/BulletController.h"
#include "game/combat/missiles/MissileWeaponTarget.h"
#include "game/combat/missiles/WeaponHandler.h"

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
    // elapsedTime holds the moment of the last launch, not a duration. With a launch at 100 s and
    // a cool-down of 5 s, the crosshair returns in the first frame after 105 s.
    const bool isCoolingDown = Time::Now() <= elapsedTime + double(coolDownTimer);
    if (!canShowCrossHair || isCoolingDown) return;
    if (crossHair) crossHair->SetActive(true);
    canShowCrossHair = false;
}

void MissileLauncher::BulletTriggered() {
    spawnBulletsCount = 0;
    // A chain that is still running would share spawnBulletsCount with the new one, and the two
    // salvos would use up each other's missiles.
    nextMissileTimer.Stop();
    ShootAllBullets();
}

void MissileLauncher::ShootAllBullets() {
    constexpr int salvoSize = 8;
    constexpr float tubeSpacing = 0.085f, blockSpacing = 0.2f; // metres between two tubes, and the extra gap between the two blocks of tubes
    constexpr float launchInterval = 0.1f;                     // seconds between two missiles
    const bool isInSecondBlock = spawnBulletsCount >= salvoSize / 2;
    Vector3 tubePosition = turretPosition;
    // The offsets are in the launcher's local space. Missile 3 starts 0.255 m along x, and missile
    // 4 starts at 0.34 + 0.2 = 0.54 m.
    tubePosition.x += tubeSpacing * float(spawnBulletsCount) + (isInSecondBlock ? blockSpacing : 0);
    if (missileGun) tubePosition.y += missileGun->transform.LocalPosition().y;

    BulletController* bullet = TakeBulletFromPool(transform.ToWorldPoint(tubePosition), Quaternion::FromEuler(turretRotation));
    if (bullet) {
        bullet->object.name = std::to_string(spawnBulletsCount);
        bullet->missileHitPos = missileHitPositionParticle;
        // This is asked again for each missile, so a change during the salvo affects only the
        // missiles that start later.
        bullet->ejected = weaponHandler && weaponHandler->IsShootingAllowed();
        bullet->Initialize();
    }
    // The count rises even if the pool gave no missile, so the salvo still ends after eight steps,
    // 0.7 s after the first.
    ++spawnBulletsCount;
    if (spawnBulletsCount < salvoSize) nextMissileTimer = CallAfter(launchInterval, [this] { ShootAllBullets(); });
}

void MissileLauncher::ShootBulletMissile() {
    PlaceTargetMark();
    if (crossHair) crossHair->SetActive(false);
    if (!weaponHandler->IsShootingAllowed()) return;
    ShootOpponentsMissileBullet();
    elapsedTime = Time::Now();
    canShowCrossHair = true;
}

void MissileLauncher::PlaceTargetMark() {
    if (!missileHitPositionParticle) return;
    // Without a parent, the mark stays at its place on the road while the car drives on.
    missileHitPositionParticle->SetParent(nullptr);
    constexpr float timeToLastImpact = 2.3f; // seconds until the last missile lands; the mark must still be ahead of the car then
    // At 20 m/s the car covers 46 m in this time, so with a missileDistance of 60 the mark lies
    // 106 m ahead.
    const Vector3 carMovement = carRigidbody ? carRigidbody->Velocity() * timeToLastImpact : Vector3{};
    const Vector3 position = transform.Position() + transform.Forward() * missileDistance + carMovement;
    Transform& mark = missileHitPositionParticle->transform;
    MissileWeaponTarget::PlaceMarkOnGround(mark, position, {});
    mark.SetLocalScale({10, 1, 10});
    missileHitPositionParticle->SetActive(true);
}

void MissileLauncher::ShootOpponentsMissileBullet() {
    missileShotAlready = true;
    MarkBulletLaunched();
}

void MissileLauncher::MissileBulletHit() {
    if (bulletController) bulletController->EndFlightWithBlast();
}

void MissileLauncher::HideMissileTarget() {
    if (!missileHitPositionParticle) return;
    missileHitPositionParticle->SetActive(false);
    // This undoes the detachment in PlaceTargetMark(), so the mark belongs to the launcher's
    // parent again between salvos.
    missileHitPositionParticle->SetParent(object.Parent());
}

void MissileLauncher::OnBulletFlightEnded() {
    HideMissileTarget();
    missileShotAlready = false;
}

} // namespace zento
