/*
 * Runs the shots of the guns that derive from it: for each muzzle it takes a bullet, aims it and
 * launches it with effects and sound. A local shot goes through PostFireBullet and a replayed
 * burst through ReceiveProjectileStringData; both use BulletProjectileData. The derived guns
 * supply the muzzles, the number of replayed shots and a GunKind.
 */
#include "game/combat/GunWeapon.h"

#include "engine/physics/RigidBody.h"
#include "engine/render/ParticleEffect.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/GunBullet.h"
#include "game/combat/GunTarget.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/vehicle/CameraControls.h"

namespace zento {

void GunWeapon::Init() {
    BaseWeaponHandler::Init();
    GunTarget* target = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    // No weapon is passed, so the crosshair only marks what is ahead and doesn't lock on to
    // enemies.
    if (target && CarBody()) target->Init(&CarBody()->object);
}

void GunWeapon::InitializeBullets() {
    // Enough for a full burst: 2 muzzles and a capacity of 10 ask for 20 bullets.
    const int count = int(Muzzles().size()) * maxFireCapacity;
    FillPools(count, count);
}

bool GunWeapon::FireBullet() {
    if (!BaseWeaponHandler::FireBullet()) return false;
    SendDataOnWeaponFire("");
    return true;
}

void GunWeapon::PostFireBullet() {
    constexpr float frequency = 0.5f;
    if (CameraControls* camera = CameraControls::instance; camera && kind.pullsCameraBack) camera->WeaponShotCameraPullback();
    JitterCamera(kind.jitter, frequency);
    BulletProjectileData();
}

Routine GunWeapon::ReceiveProjectileStringData(std::vector<std::string> /*data*/) {
    const double start = Time::Now();
    for (int shot = 0; shot < ReplayedShots(); ++shot) {
        BulletProjectileData();
        // Counts from the start of the burst, so that delays don't add up: at 0.1 s a shot, a
        // second shot that comes late at 0.13 s is followed by a wait of 0.07 s.
        const float left = float(start + double(rateOfFire) * (shot + 1) - Time::Now());
        if (left > 0) co_await Seconds(left);
    }
}

// Where the car points, or to where whoever is in its sight will be: he drives on, and the nose rises and dips on the way.
Vector3 GunWeapon::WayFrom(Vector3 muzzle, float pace) const {
    constexpr float halfWidth = 1.5f, middle = 0.6f; // m, m above the road
    const SceneObject* target = nullptr;
    float nearest = kind.reach;
    for (const Ref<SceneObject>& enemy : Enemies()) {
        const Vector3 place = enemy ? transform.ToLocalPoint(enemy->transform.Position()) : Vector3{};
        // The sight is a strip 3 m wide in the weapon's own space, and height doesn't matter.
        // nearest shrinks with each match, so the closest enemy wins.
        if (!enemy || std::abs(place.x) > halfWidth || place.z <= 0 || place.z > nearest) continue;
        nearest = place.z;
        target = enemy;
    }
    if (!target) return transform.Forward();
    // Aims ahead by the flight time: for a target 50 m away and a pace of 100 m/s, that is 0.5 s.
    return (EnemyAhead::PlaceAfter(*target, nearest / pace) + Vector3::Up() * middle - muzzle).Normalized();
}

void GunWeapon::BulletProjectileData() {
    const RigidBody* car = CarBody();
    const Vector3 velocity = kind.keepsCarVelocity && car ? car->Velocity() : Vector3::Zero();
    const std::vector<SceneObject*> muzzles = Muzzles();
    for (size_t i = 0; i < muzzles.size(); ++i) {
        auto* bullet = dynamic_cast<GunBullet*>(TakeBullet());
        if (!bullet) return;
        const Vector3 muzzle = muzzles[i]->transform.Position();
        const RigidBody* body = bullet->GetRigidbody();
        // The driving force and the drag balance at force / (mass * drag): 600 N, 2 kg and a drag
        // of 3 give 100 m/s.
        const Vector3 ahead = WayFrom(muzzle, body ? bulletSpeed / (body->mass * body->drag) : bulletSpeed); // which drag lets it reach
        // The target is measured from the muzzle, not from the launch point: with 5 m ahead and a
        // reach of 100 m, the bullet has 95 m to fly.
        bullet->Initialize(*this, checkTargetRaycastLayer, muzzle + ahead * kind.launchedAhead, muzzle + ahead * kind.reach);
        bullet->AddImpulse({0, 0, bulletSpeed}, velocity);
        if (i < muzzleEffects.size() && muzzleEffects[i]) muzzleEffects[i]->Play();
        if (i < bulletShellEffects.size() && bulletShellEffects[i]) bulletShellEffects[i]->Emit(1);
        AudioManager* audio = AudioManager::Instance();
        if (SoundEffect* sound = audio ? audio->ambientGrp.GetSoundEffectFor(kind.sound, bullet->transform.Position()) : nullptr) sound->Play();
    }
}

} // namespace zento
