#include "game/combat/guns/GunWeapon.h"

#include "engine/physics/RigidBody.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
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

// Returns the nearest enemy in a narrow lane straight ahead of the gun, or null.
const SceneObject* GunWeapon::FindEnemyInLineOfFire() const {
    constexpr float laneHalfWidth = 1.5f; // m
    const SceneObject* nearestEnemy = nullptr;
    float nearestDistance = kind.range;
    for (const Ref<SceneObject>& enemy : Enemies()) {
        if (!enemy) continue;
        const Vector3 positionRelativeToGun = transform.ToLocalPoint(enemy->transform.Position());
        const float distanceAhead = positionRelativeToGun.z;
        const bool isInLane = std::abs(positionRelativeToGun.x) <= laneHalfWidth && distanceAhead > 0;
        if (!isInLane || distanceAhead > nearestDistance) continue;
        nearestEnemy = enemy;
        nearestDistance = distanceAhead;
    }
    return nearestEnemy;
}

Vector3 GunWeapon::FindShotDirection(Vector3 muzzlePosition, float flightSpeed) const {
    const SceneObject* enemy = FindEnemyInLineOfFire();
    if (!enemy) return transform.Forward();
    // Aim at the point where the enemy will be when the bullet arrives. Also aim up or down at the enemy, because the shooter's car may be
    // on a slope.
    constexpr float heightAboveRoad = 0.6f;    // metres; the height at which the bullet hits the enemy's car
    constexpr float accelerationDelay = 0.03f; // seconds that the bullet loses because it starts slowly
    constexpr int rounds = 4;                  // each round makes the flight time more exact, because the enemy keeps moving in this time
    Vector3 targetPosition = enemy->transform.Position();
    for (int round = 0; round < rounds; ++round) {
        const float flightTime = Distance(muzzlePosition, targetPosition) / flightSpeed + accelerationDelay;
        targetPosition = EnemyAhead::PredictPosition(*enemy, flightTime) + Vector3::Up() * heightAboveRoad;
    }
    return (targetPosition - muzzlePosition).Normalized();
}

// Returns the speed that a bullet soon reaches, in m/s. For guns, bulletSpeed is the force that drives the bullet, and drag limits its speed.
float GunWeapon::FlightSpeed(const RigidBody& bullet) const {
    const float acceleration = bulletSpeed / bullet.mass;
    return acceleration * (1 / bullet.drag - Time::FixedDelta()); // in each physics step, the drag follows after the acceleration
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
    const RigidBody* bulletBody = bullet.GetRigidbody();
    const Vector3 shotDirection = bulletBody ? FindShotDirection(muzzlePosition, FlightSpeed(*bulletBody)) : transform.Forward();
    bullet.Initialize(*this, checkTargetRaycastLayer, muzzlePosition + shotDirection * kind.bulletStartDistance, muzzlePosition + shotDirection * kind.range);
    bullet.AddImpulse({0, 0, bulletSpeed}, startVelocity);
}

} // namespace zento
