#include "game/combat/guns/GunWeapon.h"

#include "engine/physics/RigidBody.h"
#include "engine/render/ParticleEffect.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/guns/GunBullet.h"
#include "game/combat/guns/GunTarget.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

void GunWeapon::Init() {
    BaseWeaponHandler::Init();
    GunTarget* crossHair = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    if (crossHair && CarBody()) crossHair->Init(&CarBody()->object);
}

void GunWeapon::InitializeBullets() {
    const int bulletCount = int(FiringMuzzles().size()) * maxFireCapacity;
    CreatePools(bulletCount, bulletCount);
}

bool GunWeapon::FireBullet() {
    if (!BaseWeaponHandler::FireBullet()) return false;
    SendDataOnWeaponFire("");
    return true;
}

void GunWeapon::PostFireBullet() {
    constexpr float jitterFrequency = 0.5f;
    CameraControls* camera = CameraControls::instance;
    if (camera && kind.pullsCameraBack) camera->WeaponShotCameraPullback();
    JitterCamera(kind.cameraJitterStrength, jitterFrequency);
    BulletProjectileData();
}

Routine GunWeapon::ReceiveProjectileStringData(std::vector<std::string> /*data*/) {
    const double burstStartTime = Time::Now();
    for (int shotIndex = 0; shotIndex < ReplayedShotCount(); ++shotIndex) {
        BulletProjectileData();
        const float secondsUntilNextShot = SecondsUntilShot(shotIndex + 1, burstStartTime);
        if (secondsUntilNextShot > 0) co_await Seconds(secondsUntilNextShot);
    }
}

// Finds the nearest enemy in a narrow lane straight ahead of the gun.
GunWeapon::EnemyInLineOfFire GunWeapon::FindEnemyInLineOfFire() const {
    constexpr float laneHalfWidth = 1.5f; // m
    EnemyInLineOfFire nearest{.enemy = nullptr, .distance = kind.range};
    for (const Ref<SceneObject>& enemy : Enemies()) {
        if (!enemy) continue;
        const Vector3 positionRelativeToGun = transform.ToLocalPoint(enemy->transform.Position());
        const float distanceAhead = positionRelativeToGun.z;
        const bool isInLane = std::abs(positionRelativeToGun.x) <= laneHalfWidth && distanceAhead > 0;
        if (isInLane && distanceAhead <= nearest.distance) nearest = {.enemy = enemy, .distance = distanceAhead};
    }
    return nearest;
}

Vector3 GunWeapon::FindShotDirection(Vector3 muzzlePosition, float flightSpeed) const {
    const auto [enemy, distance] = FindEnemyInLineOfFire();
    if (!enemy) return transform.Forward();
    // Aim at the point where the enemy will be when the bullet arrives. Also aim up or down at the enemy, because the shooter's car may be
    // on a slope.
    constexpr float heightAboveRoad = 0.6f; // metres; the height at which the bullet hits the enemy's car
    const Vector3 targetPosition = EnemyAhead::PredictPosition(*enemy, distance / flightSpeed) + Vector3::Up() * heightAboveRoad;
    return (targetPosition - muzzlePosition).Normalized();
}

void GunWeapon::BulletProjectileData() {
    const RigidBody* carBody = CarBody();
    const Vector3 startVelocity = kind.bulletsInheritCarVelocity && carBody ? carBody->Velocity() : Vector3::Zero();
    const std::vector<SceneObject*> muzzles = FiringMuzzles();
    for (size_t i = 0; i < muzzles.size(); ++i) {
        auto* bullet = dynamic_cast<GunBullet*>(TakeBulletFromPool());
        if (!bullet) return;
        LaunchBullet(*muzzles[i], *bullet, startVelocity);
        if (i < muzzleEffects.size() && muzzleEffects[i]) muzzleEffects[i]->Play();
        if (i < bulletShellEffects.size() && bulletShellEffects[i]) bulletShellEffects[i]->Emit(1);
        AudioManager* audio = AudioManager::Instance();
        SoundEffect* sound = audio ? audio->ambientGrp.GetSoundEffectFor(kind.sound, bullet->transform.Position()) : nullptr;
        if (sound) sound->Play();
    }
}

void GunWeapon::LaunchBullet(const SceneObject& muzzle, GunBullet& bullet, Vector3 startVelocity) {
    const Vector3 muzzlePosition = muzzle.transform.Position();
    // For guns, bulletSpeed is the force that drives the bullet. Drag limits the bullet to the speed that is computed here.
    const RigidBody* bulletBody = bullet.GetRigidbody();
    const float flightSpeed = bulletBody ? bulletSpeed / (bulletBody->mass * bulletBody->drag) : bulletSpeed;
    const Vector3 shotDirection = FindShotDirection(muzzlePosition, flightSpeed);
    bullet.Initialize(*this, checkTargetRaycastLayer, muzzlePosition + shotDirection * kind.bulletStartDistance, muzzlePosition + shotDirection * kind.range);
    bullet.AddImpulse({0, 0, bulletSpeed}, startVelocity);
}

} // namespace zento
