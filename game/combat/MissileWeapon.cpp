/*
 * Computes a whole salvo at the trigger and launches its missiles later from the stored data.
 * FireBullet aims, solves each missile into missileData and sends the same figures out as text;
 * PostFireBullet then takes them one at a time. A received text passes through Read and ends in
 * the same BulletProjectileData. Aim moves targetPos, which Solve reads, so the order of the two
 * matters. The remaining code pitches the turret and shows or hides the marks.
 */
#include "game/combat/MissileWeapon.h"

#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/EnemyAhead.h"
#include "game/combat/MissileBullet.h"
#include "game/combat/MissileWeaponTarget.h"
#include "game/combat/ProjectileText.h"
#include "game/combat/qtl.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CameraControls.h"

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
    constexpr float gap = 0.275f, spacing = 0.085f; // m, between the two blocks of tubes and in them
    const Transform& muzzle = turretTransToFirePos->transform;
    Vector3 place = muzzle.Position();
    // Only the first step uses bulletOffsetX. With eight tubes and the default offset, muzzle 0 is
    // at 0.085 m, muzzle 3 at 0.34 m, and muzzle 4 at 0.34 + 0.275 + 0.085 = 0.7 m.
    float offset = bulletOffsetX;
    for (int i = 0; i < maxFireCapacity; ++i) {
        if (i == maxFireCapacity / 2) place += muzzle.Right() * gap;
        place += muzzle.Right() * offset;
        offset = spacing;
        SceneObject* effect = bullletMuzzlePrefab->Instantiate(place, turretTransParent->transform.Rotation(), turretTransParent);
        // The array may thus stay shorter than the salvo, which is why its users check the index
        // first.
        if (!effect) return;
        effect->isCopied = false;
        effect->SetActive(false);
        muzzlePosArray.push_back(effect);
    }
}

void MissileWeapon::InitializeBullets() { FillPools(maxFireCapacity, maxFireCapacity); }

void MissileWeapon::Init() {
    BaseWeaponHandler::Init();
    if (!curTarget) return;
    const Vector3 scale = curTarget->transform.LocalScale();
    curTarget->transform.SetLocalScale({scale.x, scale.y, decalDrawDistance});
}

void MissileWeapon::Destroyed() {
    BaseWeaponHandler::Destroyed();
    if (missileHitPositionParticle) World::Destroy(missileHitPositionParticle); // it may lie on the road
}

// ---- marks ----

void MissileWeapon::ShowTarget(bool isShown) {
    if (curTarget) curTarget->object.SetActive(isShown);
}

void MissileWeapon::AutoAimTarget() {
    const GameStatus status = GameManager::_gameStatus;
    ShowTarget(status != GameStatus::WaitingForResult && status != GameStatus::Result); // the others are watched then
    if (curTarget && curTarget->aimPos) targetPos = curTarget->aimPos->transform.Position();
}

void MissileWeapon::SetMissileHitPosition(Vector3 place) {
    if (!missileHitPositionParticle) return;
    Transform& mark = missileHitPositionParticle->transform;
    // Taken off the car, the mark stays where the salvo will land.
    missileHitPositionParticle->SetParent(nullptr);
    MissileWeaponTarget::LayOnGround(mark, place, {});
    mark.SetLocalScale({10, 3, 10});
    missileHitPositionParticle->SetActive(true);
}

void MissileWeapon::HideMissileHitPosition() {
    if (!missileHitPositionParticle) return;
    missileHitPositionParticle->SetActive(false);
    missileHitPositionParticle->SetParent(object.Parent());
}

// ---- the turret ----

void MissileWeapon::Tilt(float degrees) {
    // Two routines at once would both write the turret's rotation, each towards its own angle.
    tilting.Stop();
    if (turretTransParent) tilting = StartRoutine(RotateSmoothly(Quaternion::FromEuler(degrees, 0, 0)));
}

Routine MissileWeapon::RotateSmoothly(Quaternion targetQuaternion) {
    const Quaternion initialRotation = turretTransParent->transform.LocalRotation();
    for (float elapsed = 0; elapsed < smoothness;) {
        co_await NextFrame();
        elapsed += Time::Delta();
        // rotationSpeed shortens the turn within the time given: with 2 and a smoothness of 1 s,
        // the share is 0.5 after 0.25 s and reaches 1 after 0.5 s. The rest of the loop holds the
        // final angle.
        const float share = Clamp01(Clamp01(elapsed / smoothness) * rotationSpeed);
        // The turret is checked again after each wait, since it may have gone in the meantime.
        if (turretTransParent) turretTransParent->transform.SetLocalRotation(Slerp(initialRotation, targetQuaternion, share));
    }
}

void MissileWeapon::ReloadWeapon() {
    BaseWeaponHandler::ReloadWeapon();
    Tilt(0);
}

// ---- a salvo ----

bool MissileWeapon::FireBullet() {
    // If the base class refuses the shot, nothing is computed or sent, and the former salvo's data
    // stays as it is.
    if (!BaseWeaponHandler::FireBullet()) return false;
    AutoAimTarget();
    const RigidBody* car = CarBody();
    // The car's full speed is taken along its nose, so a sideways slide doesn't turn the
    // prediction.
    const Vector3 drive = car ? car->transform.Forward() * car->Velocity().Length() : Vector3{};
    const float speed = Aim(drive);
    spawnBulletsCount = maxFireCapacity;
    missileData.clear();
    for (int i = 0; i < maxFireCapacity; ++i) missileData.push_back(Solve(i, drive, speed));
    Tilt(targetRotation);
    // This sends the stored results and not the inputs, because the scatter is random and couldn't
    // be computed again elsewhere.
    SendDataOnWeaponFire(SendProjectileStringData(missileData));
    return true;
}

// The mark drives on, with the car or with the enemy whom the middle of the salvo is to meet.
float MissileWeapon::Aim(Vector3 drive) {
    // With preFireTime 0.5 s, rateOfFire 0.1 s and eight missiles, start is 0.6 s, or 1 s with an
    // enemy, when half the salvo is out. A target 100 m away at a bulletSpeed of 50 m/s adds 2 s
    // of flight, so the enemy's place is predicted 3 s ahead.
    const SceneObject* enemy = curTarget ? curTarget->Enemy() : nullptr;
    const float start = preFireTime * 1.2f + (enemy ? rateOfFire * float(maxFireCapacity) / 2 : 0);
    const float flight = Distance(enemy ? enemy->transform.Position() : targetPos, transform.Position()) / bulletSpeed;
    targetPos = MissileWeaponTarget::OnGround(enemy ? EnemyAhead::PlaceAfter(*enemy, start + flight) : targetPos + drive * (start + flight));
    // For an enemy, the speed is what covers the way from the car's later place in the estimated
    // flight time; the lower limit of 0.1 s keeps the division from blowing up at close range.
    // Without one, the mark moves on with the car, so the car's speed is simply added.
    return enemy ? Distance(transform.Position() + drive * start, targetPos) / std::max(flight, 0.1f) : bulletSpeed + drive.Length();
}

MissileData MissileWeapon::Solve(int place, Vector3 drive, float speed) {
    MissileData missile;
    const size_t muzzle = size_t(place);
    missile._startPos = muzzle < muzzlePosArray.size() && muzzlePosArray[muzzle] ? muzzlePosArray[muzzle]->transform.Position() : transform.Position();
    // With the same figures, missile 4 leaves after 0.4 + 0.6 = 1 s, so at 30 m/s it starts 30 m
    // further on.
    missile._startPos += drive * (rateOfFire * float(place) + preFireTime * 1.2f); // where it will be then
    // The scatter is horizontal and stays within the blast radius around the common centre.
    const Vector2 scatter = Random::InUnitDisc() * weaponProperties.radiusToEffect;
    missile._centreTargetPos = targetPos;
    missile._tempTargetPos = targetPos + Vector3{scatter.x, 0, scatter.y};
    qtl::solve_ballistic_arc_lateral(missile._startPos, speed, missile._tempTargetPos, curTarget ? curTarget->velocity : Vector3{}, projArcPeak,
                                     missile._fireVel, gravity, missile._impactPos);
    // The rounded figure goes both into the flight here and into the text for the others. The
    // member keeps that of the last missile solved.
    missile._gravity = gravity = RoundToXDigits(gravity, 3);
    return missile;
}

void MissileWeapon::PostFireBullet() {
    if (spawnBulletsCount <= 0) return;
    // Of eight missiles with eight waiting, this gives place 0; with seven waiting, place 1. The
    // count drops before anything can return early, so a missile that can't be aimed is skipped
    // and doesn't hold up the next.
    const int place = int(missileData.size()) - spawnBulletsCount;
    --spawnBulletsCount;
    ShowTarget(false);
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    JitterCamera(0.9f, 0.9f);
    // This is a copy, so aiming again below leaves the stored salvo untouched.
    MissileData missile = missileData[size_t(place)];
    if (!freezedAimMode) {
        Vector3 solutions[2];
        const Vector3 velocity = curTarget ? curTarget->velocity : Vector3{};
        const int numSolutions =
            velocity == Vector3{}
                ? qtl::solve_ballistic_arc(missile._startPos, bulletSpeed, missile._tempTargetPos, missile._gravity, solutions[0], solutions[1])
                : qtl::solve_ballistic_arc(missile._startPos, bulletSpeed, missile._tempTargetPos, velocity, missile._gravity, solutions[0], solutions[1]);
        if (numSolutions == 0) return;
        // With two solutions, successive missiles take them in turn; with one, the remainder is 0
        // each time.
        missile._fireVel = solutions[solutionIndex++ % unsigned(numSolutions)];
    }
    BulletProjectileData(missile, place);
}

// Both the player's own salvo and a received one are launched here, so it relies only on the data
// passed in and not on missileData or targetPos.
void MissileWeapon::BulletProjectileData(const MissileData& data, int place) {
    BaseBulletHandler* taken = TakeBullet();
    // The cast also gives null when no bullet could be taken, so one test covers both cases.
    auto* missile = dynamic_cast<MissileBullet*>(taken);
    if (!missile) return;
    missile->object.name = Join("Bullet_", place + 1);
    missile->Initialize(*this, checkTargetRaycastLayer, data._startPos, data._tempTargetPos, data._centreTargetPos, data._gravity,
                        weaponProperties.radiusToEffect);
    if (SceneObject* muzzle = size_t(place) < muzzlePosArray.size() ? muzzlePosArray[size_t(place)].Get() : nullptr) {
        muzzle->SetActive(false); // it may still play for the last one
        muzzle->SetActive(true);
    }
    missile->AddImpulse(data._fireVel);
    constexpr int waitingAfterFirst = 7; // of the eight in a full salvo
    // For a capacity of eight this holds at place 0, as 8 - 1 - 0 = 7; for ten it would be place
    // 2. That one missile lays the mark for the salvo and removes it when its flight ends.
    if (maxFireCapacity - 1 - place == waitingAfterFirst) {
        // This must follow Initialize, which clears the action.
        missile->OnTargetReachCallBack(WhileThere(this, [this] { HideMissileHitPosition(); }));
        SetMissileHitPosition(data._centreTargetPos);
    }
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::MissileLauncherFire, missile->transform);
}

// ---- as others see it ----

std::string MissileWeapon::SendProjectileStringData(const std::vector<MissileData>& salvo) const {
    // The first group is the common centre with 3 numbers. Each missile then adds a group of 10:
    // gravity, start, target and velocity, the last three as vectors. Read takes them in the same
    // order, so the two must change together.
    ProjectileText text;
    text.Add(targetPos);
    for (const MissileData& missile : salvo) text.NextGroup().Add(missile._gravity).Add(missile._startPos).Add(missile._tempTargetPos).Add(missile._fireVel);
    return text.Text();
}

std::optional<std::vector<MissileData>> MissileWeapon::Read(const std::vector<std::string>& groups) const {
    // Eight missiles need nine groups. A salvo of another size is refused, as is the whole salvo
    // if a single group can't be parsed.
    if (groups.size() != size_t(maxFireCapacity) + 1) return std::nullopt;
    auto centre = ProjectileGroup::Parse(groups.front(), 3);
    if (!centre) return std::nullopt;
    const Vector3 target = centre->NextVector();
    std::vector<MissileData> salvo;
    for (size_t i = 1; i < groups.size(); ++i) {
        auto group = ProjectileGroup::Parse(groups[i], 10);
        if (!group) return std::nullopt;
        MissileData& missile = salvo.emplace_back();
        missile._centreTargetPos = target;
        missile._gravity = group->Next();
        missile._startPos = group->NextVector();
        missile._tempTargetPos = group->NextVector();
        missile._fireVel = group->NextVector();
    }
    return salvo;
}

// The data comes by value, since a coroutine can outlive the argument of its caller.
Routine MissileWeapon::ReceiveProjectileStringData(std::vector<std::string> data) {
    const auto salvo = Read(data);
    if (!salvo) {
        LogWarning("A racer's salvo can't be read; it is left out.");
        co_return;
    }
    const double start = Time::Now();
    for (size_t i = 0; i < salvo->size(); ++i) {
        BulletProjectileData((*salvo)[i], int(i));
        // Waits are measured from the start of the salvo, so late frames don't add up. At 0.1 s a
        // missile, if missile 1 leaves at 0.13 s, the wait for missile 2 is only 0.07 s; if that
        // time has passed already, it follows at once.
        const float left = float(start + double(rateOfFire) * double(i + 1) - Time::Now());
        if (left > 0) co_await Seconds(left);
    }
}

} // namespace zento
