#include "game/combat/missiles/MissileWeapon.h"

#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/missiles/MissileBullet.h"
#include "game/combat/missiles/MissileWeaponTarget.h"
#include "game/combat/missiles/ProjectileText.h"
#include "game/combat/missiles/qtl.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<MissileWeapon> missileWeapon("MissileWeapon");

void MissileWeapon::Describe(Fields& fields) {
    BaseWeaponHandler::Describe(fields);
    fields("projArcPeak", projArcPeak)("freezedAimMode", freezedAimMode)("curTarget", curTarget)("decalDrawDistance", decalDrawDistance);
    fields("missileHitPositionParticle", missileHitPositionParticle)("bulletOffsetX", bulletOffsetX);
    fields("rotationSpeed", rotationSpeed)("targetRotation", targetRotation)("smoothness", smoothness);
}

// ---- set-up ----

void MissileWeapon::FirstFrame() {
    BaseWeaponHandler::FirstFrame();
    if (!turretTransToFirePos || !turretTransParent || !bullletMuzzlePrefab) return;
    // Place one muzzle effect in front of each tube. The tubes form two blocks with a gap between them.
    constexpr float tubeSpacing = 0.085f;  // metres between two tubes
    constexpr float blockSpacing = 0.275f; // metres; extra gap between the two blocks, on top of tubeSpacing
    const Transform& muzzle = turretTransToFirePos->transform;
    Vector3 position = muzzle.Position();
    for (int i = 0; i < maxFireCapacity; ++i) {
        const bool isFirstOfSecondBlock = i == maxFireCapacity / 2;
        if (isFirstOfSecondBlock) position += muzzle.Right() * blockSpacing;
        position += muzzle.Right() * (i == 0 ? bulletOffsetX : tubeSpacing);
        SceneObject* effect = bullletMuzzlePrefab->Instantiate(position, turretTransParent->transform.Rotation(), turretTransParent);
        if (!effect) return;
        effect->isCopiedWithParent = false; // don't copy this effect with the weapon, because the copy creates its own effects
        effect->SetActive(false);
        muzzlePosArray.push_back(effect);
    }
}

void MissileWeapon::InitializeBullets() { CreatePools(maxFireCapacity, maxFireCapacity); }

void MissileWeapon::Init() {
    BaseWeaponHandler::Init();
    if (!curTarget) return;
    const Vector3 scale = curTarget->transform.LocalScale();
    curTarget->transform.SetLocalScale({scale.x, scale.y, decalDrawDistance});
}

void MissileWeapon::Destroyed() {
    BaseWeaponHandler::Destroyed();
    if (missileHitPositionParticle) World::Destroy(missileHitPositionParticle); // this object isn't a child of the weapon while a salvo is in the air
}

// ---- marks ----

void MissileWeapon::SetAimMarkVisible(bool isVisible) {
    if (curTarget) curTarget->object.SetActive(isVisible);
}

void MissileWeapon::AutoAimTarget() {
    const GameStatus status = GameManager::_gameStatus;
    const bool hasFinished = status == GameStatus::WaitingForResult || status == GameStatus::Result;
    SetAimMarkVisible(!hasFinished);
    if (curTarget && curTarget->aimPos) targetPos = curTarget->aimPos->transform.Position();
}

void MissileWeapon::SetMissileHitPosition(Vector3 position) {
    if (!missileHitPositionParticle) return;
    Transform& effectTransform = missileHitPositionParticle->transform;
    missileHitPositionParticle->SetParent(nullptr);
    MissileWeaponTarget::PlaceMarkOnGround(effectTransform, position, {});
    effectTransform.SetLocalScale({10, 3, 10});
    missileHitPositionParticle->SetActive(true);
}

void MissileWeapon::HideMissileHitPosition() {
    if (!missileHitPositionParticle) return;
    missileHitPositionParticle->SetActive(false);
    missileHitPositionParticle->SetParent(object.Parent());
}

// ---- the turret ----

void MissileWeapon::TiltTurret(float degrees) {
    tiltRoutine.Stop();
    if (turretTransParent) tiltRoutine = StartRoutine(RotateSmoothly(Quaternion::FromEuler(degrees, 0, 0)));
}

Routine MissileWeapon::RotateSmoothly(Quaternion targetQuaternion) {
    const Quaternion initialRotation = turretTransParent->transform.LocalRotation();
    float elapsed = 0;
    while (elapsed < smoothness) {
        co_await NextFrame();
        elapsed += Time::Delta();
        const float progress = Clamp01(Clamp01(elapsed / smoothness) * rotationSpeed);
        if (turretTransParent) turretTransParent->transform.SetLocalRotation(Slerp(initialRotation, targetQuaternion, progress));
    }
}

void MissileWeapon::ReloadWeapon() {
    BaseWeaponHandler::ReloadWeapon();
    TiltTurret(0);
}

// ---- firing a salvo ----

bool MissileWeapon::FireBullet() {
    if (!BaseWeaponHandler::FireBullet()) return false;
    AutoAimTarget(); // update the target now, because Frame() may not have done it yet
    const RigidBody* car = CarBody();
    const Vector3 carVelocity = car ? car->transform.Forward() * car->Velocity().Length() : Vector3{};
    const SceneObject* enemy = curTarget ? curTarget->FindNearestEnemyAhead() : nullptr;
    const Aim aim = enemy ? AimAtEnemy(*enemy, carVelocity) : AimAtMark(carVelocity);
    targetPos = aim.target;

    spawnBulletsCount = maxFireCapacity;
    missileData.clear();
    for (int i = 0; i < maxFireCapacity; ++i) missileData.push_back(ComputeFlight(i, carVelocity, aim.speed));
    TiltTurret(targetRotation);
    SendDataOnWeaponFire(SendProjectileStringData(missileData));
    return true;
}

// Aims at the mark on the road ahead. The mark moves with the car, so this function predicts where the mark will be when the missiles land.
MissileWeapon::Aim MissileWeapon::AimAtMark(Vector3 carVelocity) const {
    const float flightTime = Distance(targetPos, transform.Position()) / bulletSpeed;
    const float timeToImpact = ExpectedLaunchDelay() + flightTime;
    return {.target = MissileWeaponTarget::PointOnGround(targetPos + carVelocity * timeToImpact), .speed = bulletSpeed + carVelocity.Length()};
}

// Aims at an enemy. The missiles land one after the other. The target is the point where the enemy will be when half of them have landed.
MissileWeapon::Aim MissileWeapon::AimAtEnemy(const SceneObject& enemy, Vector3 carVelocity) const {
    const float averageLaunchDelay = ExpectedLaunchDelay() + rateOfFire * float(maxFireCapacity) / 2;
    const float flightTime = Distance(enemy.transform.Position(), transform.Position()) / bulletSpeed;
    const Vector3 targetPosition = MissileWeaponTarget::PointOnGround(EnemyAhead::PredictPosition(enemy, averageLaunchDelay + flightTime));
    const Vector3 launchPosition = transform.Position() + carVelocity * averageLaunchDelay;
    return {.target = targetPosition, .speed = Distance(launchPosition, targetPosition) / std::max(flightTime, 0.1f)};
}

// Computes the flight of a missile from its tube to a random point near targetPos. missileIndex is its number in the salvo.
MissileData MissileWeapon::ComputeFlight(int missileIndex, Vector3 carVelocity, float speed) {
    MissileData flight;
    const SceneObject* muzzle = size_t(missileIndex) < muzzlePosArray.size() ? muzzlePosArray[size_t(missileIndex)].Get() : nullptr;
    const float launchDelay = rateOfFire * float(missileIndex) + ExpectedLaunchDelay();
    flight._startPos = muzzle ? muzzle->transform.Position() : transform.Position();
    flight._startPos += carVelocity * launchDelay; // the car keeps moving until the launch

    const Vector2 scatter = Random::InUnitDisc() * weaponProperties.radiusToEffect;
    flight._centreTargetPos = targetPos;
    flight._tempTargetPos = targetPos + Vector3{scatter.x, 0, scatter.y};

    const Vector3 targetVelocity = curTarget ? curTarget->velocity : Vector3{};
    const BallisticArc arc = qtl::FindBallisticArc(flight._startPos, speed, flight._tempTargetPos, targetVelocity, projArcPeak);
    flight._fireVel = arc.fireVelocity;
    flight._impactPos = arc.impactPoint;
    gravity = RoundToXDigits(arc.gravity, 3); // the other clients receive this rounded value, too
    flight._gravity = gravity;
    return flight;
}

void MissileWeapon::PostFireBullet() {
    if (spawnBulletsCount <= 0) return;
    const int missileIndex = int(missileData.size()) - spawnBulletsCount;
    --spawnBulletsCount;
    SetAimMarkVisible(false);
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    JitterCamera(0.9f, 0.9f);
    MissileData flight = missileData[size_t(missileIndex)];
    if (!freezedAimMode) {
        const std::optional<Vector3> launchVelocity = FindLaunchVelocity(flight);
        if (!launchVelocity) return;
        flight._fireVel = *launchVelocity;
    }
    BulletProjectileData(flight, missileIndex);
}

// Returns a launch velocity that hits the missile's target. Returns nothing if the target can't be reached.
std::optional<Vector3> MissileWeapon::FindLaunchVelocity(const MissileData& flight) {
    const Vector3 startPosition = flight._startPos;
    const Vector3 targetPosition = flight._tempTargetPos;
    const Vector3 targetVelocity = curTarget ? curTarget->velocity : Vector3{};
    const bool isTargetMoving = targetVelocity != Vector3{};
    Vector3 solutions[2];
    int solutionCount = 0;
    if (isTargetMoving)
        solutionCount = qtl::solve_ballistic_arc(startPosition, bulletSpeed, targetPosition, targetVelocity, flight._gravity, solutions[0], solutions[1]);
    else solutionCount = qtl::solve_ballistic_arc(startPosition, bulletSpeed, targetPosition, flight._gravity, solutions[0], solutions[1]);
    if (solutionCount == 0) return std::nullopt;
    const Vector3 launchVelocity = solutions[solutionIndex % unsigned(solutionCount)];
    ++solutionIndex;
    return launchVelocity;
}

void MissileWeapon::BulletProjectileData(const MissileData& flight, int missileIndex) {
    auto* missile = dynamic_cast<MissileBullet*>(TakeBulletFromPool());
    if (!missile) return;
    missile->object.name = Join("Bullet_", missileIndex + 1);
    missile->Initialize(*this, checkTargetRaycastLayer, flight._startPos, flight._tempTargetPos, flight._centreTargetPos, flight._gravity,
                        weaponProperties.radiusToEffect);
    SceneObject* muzzleEffect = size_t(missileIndex) < muzzlePosArray.size() ? muzzlePosArray[size_t(missileIndex)].Get() : nullptr;
    if (muzzleEffect) {
        muzzleEffect->SetActive(false); // restart the effect if it is still playing
        muzzleEffect->SetActive(true);
    }
    missile->AddImpulse(flight._fireVel);
    if (muzzleEffect) missile->ShowAtTube(muzzleEffect->transform.Position());

    // The first missile of a full salvo shows the effect at the target. The effect disappears when this missile ends its flight.
    constexpr int fullSalvoSize = 8;
    const bool isFirstOfFullSalvo = missileIndex == maxFireCapacity - fullSalvoSize;
    if (isFirstOfFullSalvo) {
        missile->OnTargetReachCallBack(WhileAlive(this, [this] { HideMissileHitPosition(); }));
        SetMissileHitPosition(flight._centreTargetPos);
    }
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::MissileLauncherFire, missile->transform);
}

// ---- sending and replaying a salvo ----

std::string MissileWeapon::SendProjectileStringData(const std::vector<MissileData>& salvo) const {
    ProjectileText text;
    text.Add(targetPos);
    for (const MissileData& flight : salvo) {
        text.StartNewGroup();
        text.Add(flight._gravity).Add(flight._startPos).Add(flight._tempTargetPos).Add(flight._fireVel);
    }
    return text.Text();
}

std::optional<std::vector<MissileData>> MissileWeapon::ParseSalvo(const std::vector<std::string>& groups) const {
    if (groups.size() != size_t(maxFireCapacity) + 1) return std::nullopt; // one group for the salvo's target, and one for each missile
    auto targetGroup = ProjectileGroup::Parse(groups.front(), 3);
    if (!targetGroup) return std::nullopt;
    const Vector3 salvoTarget = targetGroup->ReadVector();
    std::vector<MissileData> salvo;
    for (size_t i = 1; i < groups.size(); ++i) {
        constexpr size_t valueCount = 10; // the gravity and three vectors
        auto group = ProjectileGroup::Parse(groups[i], valueCount);
        if (!group) return std::nullopt;
        MissileData& flight = salvo.emplace_back();
        flight._centreTargetPos = salvoTarget;
        flight._gravity = group->ReadNumber();
        flight._startPos = group->ReadVector();
        flight._tempTargetPos = group->ReadVector();
        flight._fireVel = group->ReadVector();
    }
    return salvo;
}

Routine MissileWeapon::ReceiveProjectileStringData(std::vector<std::string> data) {
    const auto salvo = ParseSalvo(data);
    if (!salvo) {
        LogWarning("A racer's salvo can't be read; it is left out.");
        co_return;
    }
    const double salvoStartTime = Time::Now();
    for (size_t i = 0; i < salvo->size(); ++i) {
        BulletProjectileData((*salvo)[i], int(i));
        const float secondsUntilNextShot = SecondsUntilShot(int(i) + 1, salvoStartTime);
        if (secondsUntilNextShot > 0) co_await Seconds(secondsUntilNextShot);
    }
}

} // namespace zento
