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
    CreatePools(0, 1);
    if (!bulletHandler) return;
    SceneObject& rocketObject = World::Copy(bulletHandler->object, &object);
    currentBullet = rocketObject.Get<RocketBullet>();
    if (currentBullet) currentBullet->ResetAllTrans(&object, false);
    else World::Destroy(&rocketObject);
}

void RocketWeapon::Init() {
    BaseWeaponHandler::Init();
    GunTarget* crossHair = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    if (crossHair && CarBody()) crossHair->Init(&CarBody()->object, this);
}

// ---- firing a rocket ----

void RocketWeapon::AutoAimTarget() {
    constexpr float distanceAhead = 100; // m
    const GunTarget* crossHair = crossHairTrans ? crossHairTrans->Get<GunTarget>() : nullptr;
    isAutoAim = crossHair && crossHair->isAutoAim;
    enemy = isAutoAim ? crossHair->enemy : nullptr;
    targetPos = isAutoAim ? crossHair->cachedTargetPos : transform.Position() + transform.Forward() * distanceAhead;
}

bool RocketWeapon::FireBullet() {
    const int rocketsLeft = temp_AvlAmmo;
    if (!BaseWeaponHandler::FireBullet()) return false;
    AutoAimTarget(); // update the target now, because Frame() may not have done it yet
    if (!isAutoAim) {
        constexpr float searchDepth = 100, heightAboveGround = 1; // m
        const auto ground = Physics::RayCast(targetPos, Vector3::Up() * -1, searchDepth);
        if (ground) targetPos = ground->point + Vector3{0, heightAboveGround, 0};
    }

    const int rocketsFired = std::max(weaponProperties.maxAmmoCapacity - rocketsLeft, 0);
    const int tubeCount = std::max(int(slots.size()), 1);
    rocketData.bulletTransPos = rocketsFired % tubeCount;
    AssignProjectileData();
    PlaceRocketInTube(rocketData.bulletTransPos);
    if (fakeReverseFireEffectGO) fakeReverseFireEffectGO->Play();
    return true;
}

const SceneObject* RocketWeapon::FindTube(int tubeIndex) const { return size_t(tubeIndex) < slots.size() ? slots[size_t(tubeIndex)].Get() : nullptr; }

void RocketWeapon::AssignProjectileData() {
    const SceneObject* tube = FindTube(rocketData.bulletTransPos);
    rocketData.startPos = tube ? tube->transform.Position() : transform.Position();
    if (const RigidBody* carBody = CarBody()) rocketData.startPos += carBody->Velocity() * ExpectedLaunchDelay(); // the car keeps moving until the launch
    rocketData.endPos = targetPos;
    rocketData.speed = bulletSpeed;

    constexpr float shortDistance = 40; // metres; rockets fly more slowly to targets that are closer than this
    const float distance = Distance(rocketData.startPos, rocketData.endPos);
    if (distance < shortDistance) rocketData.speed *= Clamp(distance * 0.015f, 0.2f, 0.5f);
    if (isAutoAim && enemy) AimAheadOfEnemy(distance / rocketData.speed);
    UpdateFlightArc();
    SendDataOnWeaponFire(SendProjectileStringData(rocketData));
}

// Moves the target to the position where the enemy will be when the rocket arrives. Changes the speed so that the flight still takes
// flightTime seconds.
void RocketWeapon::AimAheadOfEnemy(float flightTime) {
    rocketData.endPos += EnemyAhead::PredictPosition(*enemy, ExpectedLaunchDelay() + flightTime) - enemy->transform.Position();
    rocketData.speed = Distance(rocketData.startPos, rocketData.endPos) / std::max(flightTime, 0.1f);
}

// Computes the arc to the target. If the target can't be reached, the rocket uses the launch velocity and gravity of the previous shot.
void RocketWeapon::UpdateFlightArc() {
    constexpr Vector3 targetVelocity{}; // endPos already includes the movement of the target
    const BallisticArc arc = qtl::FindBallisticArc(rocketData.startPos, rocketData.speed, rocketData.endPos, targetVelocity, projArcPeak);
    gravity = arc.gravity;
    if (!arc.isReachable) return;
    rocketData.fireVel = arc.fireVelocity;
    rocketData.impactPos = arc.impactPoint;
    rocketData.gravity = RoundToXDigits(gravity, 3); // the other clients receive this rounded value, too
}

void RocketWeapon::PlaceRocketInTube(int tubeIndex, std::optional<Vector3> startPosition) {
    if (!currentBullet) return;
    currentBullet->canMove = false; // the rocket may still be flying from the previous shot
    if (RigidBody* body = currentBullet->GetRigidbody()) body->isKinematic = true;
    currentBullet->ResetAllTrans(&object, true);
    if (const SceneObject* tube = FindTube(tubeIndex)) {
        currentBullet->transform.SetPose(startPosition.value_or(tube->transform.Position()), tube->transform.Rotation());
        // This object only contains the effects of the launch, which have to appear at the tube.
        if (turretTransParent) turretTransParent->transform.SetPosition(tube->transform.Position());
    }
    currentBullet->ToggleTrailsEffect(true, true);
    ShowRocketsInFullTubes(tubeIndex);
}

// Shows the rocket models in all tubes after lastEmptyTube. The tubes fire in order, so all tubes before it are empty.
void RocketWeapon::ShowRocketsInFullTubes(int lastEmptyTube) {
    for (size_t i = 0; i < reference.size(); ++i) {
        const bool isFull = i > size_t(lastEmptyTube);
        if (reference[i]) reference[i]->SetActive(isFull);
    }
}

void RocketWeapon::PostFireBullet() {
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    JitterCamera(0.9f, 0.5f);
    BulletProjectileData(rocketData);
}

void RocketWeapon::BulletProjectileData(const RocketData& flight) {
    if (smokeEffect) {
        smokeEffect->SetActive(false); // restart the effect
        smokeEffect->SetActive(true);
    }
    if (!currentBullet) return;
    currentBullet->object.SetParent(nullptr);
    currentBullet->Initialize(*this, checkTargetRaycastLayer, flight.startPos, flight.endPos, flight.gravity, weaponProperties.radiusToEffect);
    currentBullet->AddImpulse(flight.fireVel);
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::RocketLauncherFire, currentBullet->transform);
}

void RocketWeapon::ResetEachBullet(BaseBulletHandler&) {
    if (currentBullet) currentBullet->ResetAllTrans(&object, false);
}

// ---- sending and replaying a shot ----

std::string RocketWeapon::SendProjectileStringData(const RocketData& flight) const {
    return ProjectileText().Add(flight.startPos).Add(flight.endPos).Add(flight.fireVel).Add(flight.gravity).AddInteger(flight.bulletTransPos).Text();
}

std::optional<RocketData> RocketWeapon::ParseFlight(const std::vector<std::string>& groups) const {
    constexpr size_t valueCount = 11; // three vectors, the gravity and the index of the tube
    if (groups.size() != 1) return std::nullopt;
    auto group = ProjectileGroup::Parse(groups.front(), valueCount);
    if (!group) return std::nullopt;
    RocketData flight;
    flight.startPos = group->ReadVector();
    flight.endPos = group->ReadVector();
    flight.fireVel = group->ReadVector();
    flight.gravity = group->ReadNumber();
    flight.bulletTransPos = group->ReadInteger();
    const bool hasTube = flight.bulletTransPos >= 0 && size_t(flight.bulletTransPos) < slots.size();
    if (!hasTube) return std::nullopt;
    return flight;
}

Routine RocketWeapon::ReceiveProjectileStringData(std::vector<std::string> data) {
    const std::optional<RocketData> flight = ParseFlight(data);
    if (!flight) {
        LogWarning("A racer's rocket can't be read; it is left out.");
        co_return;
    }
    PlaceRocketInTube(flight->bulletTransPos, flight->startPos);
    co_await Seconds(preFireTime);
    BulletProjectileData(*flight);
}

} // namespace zento
