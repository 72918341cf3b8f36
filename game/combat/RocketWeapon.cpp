#include "game/combat/RocketWeapon.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleEffect.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/GunTarget.h"
#include "game/combat/ProjectileText.h"
#include "game/combat/RocketBullet.h"
#include "game/combat/qtl.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CameraControls.h"

namespace zento {

static const RegisterComponent<RocketWeapon> rocketWeapon("RocketWeapon");

void RocketWeapon::Describe(Fields& fields) {
    BaseWeaponHandler::Describe(fields);
    fields("projArcPeak", projArcPeak)("bulletSmokeVfxPrefab", bulletSmokeVfxPrefab)("fakeReverseFireEffectGO", fakeReverseFireEffectGO);
    fields("slots", slots)("reference", reference);
}

// ---- set-up ----

void RocketWeapon::FirstFrame() {
    BaseWeaponHandler::FirstFrame();
    if (!bulletSmokeVfxPrefab || !turretTransParent || !turretTransToFirePos) return;
    smokeEffect = bulletSmokeVfxPrefab->Instantiate(turretTransToFirePos->transform.Position(), turretTransParent->transform.Rotation(), turretTransParent);
    if (smokeEffect) smokeEffect->SetActive(false);
}

void RocketWeapon::InitializeBullets() {
    FillPools(0, 1);
    if (!bulletHandler) return;
    SceneObject& copy = World::Copy(bulletHandler->object, &object);
    currentBullet = copy.Get<RocketBullet>();
    if (currentBullet) currentBullet->ResetAllTrans(&object, false);
    else World::Destroy(&copy);
}

void RocketWeapon::Init() {
    BaseWeaponHandler::Init();
    GunTarget* sight = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    if (sight && CarBody()) sight->Init(&CarBody()->object, this);
}

// ---- the shot ----

void RocketWeapon::AutoAimTarget() {
    constexpr float ahead = 100; // m
    const GunTarget* sight = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    isAutoAim = sight && sight->isAutoAim;
    enemy = isAutoAim ? sight->enemy : nullptr;
    targetPos = isAutoAim ? sight->cachedTargetPos : transform.Position() + transform.Forward() * ahead;
}

bool RocketWeapon::FireBullet() {
    const int reserve = temp_AvlAmmo;
    if (!BaseWeaponHandler::FireBullet()) return false;
    AutoAimTarget(); // while the trigger is held, it never rests to aim
    if (!isAutoAim) {
        constexpr float deepest = 100, above = 1; // m
        if (const auto ground = Physics::RayCast(targetPos, Vector3::Up() * -1, deepest)) targetPos = ground->point + Vector3{0, above, 0};
    }
    rocketData.bulletTransPos = std::max(weaponProperties.maxAmmoCapacity - reserve, 0) % std::max(int(slots.size()), 1);
    AssignProjectileData();
    PlaceInTube(rocketData.bulletTransPos, nullptr);
    if (fakeReverseFireEffectGO) fakeReverseFireEffectGO->Play();
    return true;
}

void RocketWeapon::AssignProjectileData() {
    const size_t slot = size_t(rocketData.bulletTransPos);
    rocketData.startPos = slot < slots.size() && slots[slot] ? slots[slot]->transform.Position() : transform.Position();
    if (const RigidBody* car = CarBody()) rocketData.startPos += car->Velocity() * (preFireTime * 1.2f); // where it will be then
    rocketData.endPos = targetPos;
    rocketData.speed = bulletSpeed;
    const float distance = Distance(rocketData.startPos, rocketData.endPos);
    constexpr float near = 40; // m
    if (distance < near) rocketData.speed *= Clamp(distance * 0.015f, 0.2f, 0.5f);
    if (isAutoAim && enemy) MeetEnemy(preFireTime * 1.2f, distance / rocketData.speed);
    Vector3 launch, impact;
    if (qtl::solve_ballistic_arc_lateral(rocketData.startPos, rocketData.speed, rocketData.endPos, {}, projArcPeak, launch, gravity, impact)) {
        rocketData.fireVel = launch;
        rocketData.impactPos = impact;
        rocketData.gravity = RoundToXDigits(gravity, 3);
    }
    SendDataOnWeaponFire(SendProjectileStringData(rocketData));
}

// It flies as long as if he stood, and so much faster or slower.
void RocketWeapon::MeetEnemy(float start, float flight) {
    rocketData.endPos += EnemyAhead::PlaceAfter(*enemy, start + flight) - enemy->transform.Position();
    rocketData.speed = Distance(rocketData.startPos, rocketData.endPos) / std::max(flight, 0.1f);
}

void RocketWeapon::PlaceInTube(int slot, const Vector3* start) {
    if (!currentBullet) return;
    currentBullet->canMove = false; // it may still fly from the last shot
    if (RigidBody* body = currentBullet->GetRigidbody()) body->isKinematic = true;
    currentBullet->ResetAllTrans(&object, true);
    const SceneObject* tube = size_t(slot) < slots.size() ? slots[size_t(slot)].Get() : nullptr;
    if (tube) currentBullet->transform.SetPose(start ? *start : tube->transform.Position(), tube->transform.Rotation());
    currentBullet->ToggleTrailsEffect(true, true);
    for (size_t i = 0; i < reference.size(); ++i) // one after the other, and all are filled again before the first
        if (reference[i]) reference[i]->SetActive(i > size_t(slot));
}

void RocketWeapon::PostFireBullet() {
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    JitterCamera(0.9f, 0.5f);
    BulletProjectileData(rocketData);
}

void RocketWeapon::BulletProjectileData(const RocketData& rocket) {
    if (smokeEffect) {
        smokeEffect->SetActive(false);
        smokeEffect->SetActive(true);
    }
    if (!currentBullet) return;
    currentBullet->object.SetParent(nullptr);
    currentBullet->Initialize(*this, checkTargetRaycastLayer, rocket.startPos, rocket.endPos, rocket.gravity, weaponProperties.radiusToEffect);
    currentBullet->AddImpulse(rocket.fireVel);
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::RocketLauncherFire, currentBullet->transform);
}

void RocketWeapon::ResetEachBullet(BaseBulletHandler&) {
    if (currentBullet) currentBullet->ResetAllTrans(&object, false);
}

// ---- as others see it ----

std::string RocketWeapon::SendProjectileStringData(const RocketData& rocket) const {
    return ProjectileText().Add(rocket.startPos).Add(rocket.endPos).Add(rocket.fireVel).Add(rocket.gravity).AddIndex(rocket.bulletTransPos).Text();
}

Routine RocketWeapon::ReceiveProjectileStringData(std::vector<std::string> data) {
    auto group = data.size() == 1 ? ProjectileGroup::Parse(data.front(), 11) : std::nullopt;
    RocketData rocket;
    if (group) {
        rocket.startPos = group->NextVector();
        rocket.endPos = group->NextVector();
        rocket.fireVel = group->NextVector();
        rocket.gravity = group->Next();
        rocket.bulletTransPos = group->NextIndex();
    }
    if (!group || rocket.bulletTransPos < 0 || size_t(rocket.bulletTransPos) >= slots.size()) {
        LogWarning("A racer's rocket can't be read; it is left out.");
        co_return;
    }
    PlaceInTube(rocket.bulletTransPos, &rocket.startPos);
    co_await Seconds(preFireTime);
    BulletProjectileData(rocket);
}

} // namespace zento
