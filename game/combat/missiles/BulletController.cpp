/*
 * Flies the launchers' three kinds of projectile and ends each flight, with or without a blast.
 * The equipped weapon decides in every physics step whether the bullet follows a missile's arc, a
 * rocket's straight line or the rolling path of a sphere. Arrival, a hit or the timeout leads to
 * EndFlight, which lets only the first of them through. StopAndRemove then sets off the blast,
 * waits for the explosion effect and returns the bullet to the pool or destroys it. Activated
 * resets the state of the last flight, so a pooled bullet can start afresh.
 */
#include "game/combat/missiles/BulletController.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
#include "game/combat/ExplosionLook.h"
#include "game/combat/missiles/BaseWeaponController.h"
#include "game/combat/missiles/WeaponHandler.h"
#include "game/core/audio/AudioManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<BulletController> bulletController("BulletController");

// Differs from rocketBlast in two values only: the force factor is an eighth of the rocket's, and
// a parked car counts as 3000 kg instead of 1000 kg.
const BlastSettings BulletController::missileBlast{
    .liftSpeed = 1.5f, .forcePerKilogram = 1900, .forceLossPerMetre = 20, .forceFactor = 0.125f, .immovableMass = 18000, .parkedCarMass = 3000};
const BlastSettings BulletController::rocketBlast{
    .liftSpeed = 1.5f, .forcePerKilogram = 1900, .forceLossPerMetre = 20, .forceFactor = 1, .immovableMass = 18000, .parkedCarMass = 1000};

void BulletController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletMesh", bulletMesh)("trail", trail)("explosion", explosion);
    fields("gravity", gravity)("radius", radius)("rocketlauncherRadius", rocketlauncherRadius);
    fields.Property(
        "targetLayers", [this] { return LayerNames(targetLayers); }, [this](const std::vector<std::string>& names) { targetLayers = LayerMaskOf(names); });
}

static bool IsNonPlayerCar(const Collider& other) {
    const std::string& tag = other.object.tag;
    return tag == "Static_Vehicles" || tag == "AIVehicle" || tag == "Bot";
}

Weapons BulletController::EquippedWeapon() const { return weaponHandler ? weaponHandler->equippedWeapon : Weapons::None; }

// ---- start and end ----

void BulletController::Activated() {
    // A pooled bullet still has isEnding set from its last flight. Without this reset, FixedStep
    // wouldn't move it and EndFlight would ignore it.
    isTargetSet = isEnding = ejected = false;
    thrownBodies.SetBodies({});
    directlyHitCar = nullptr;
    if (bulletMesh) bulletMesh->SetActive(true);
    if (explosion) explosion->object.SetActive(false);
    SetTrailVisible(false);
}

// Starts the time limit of the flight. weaponHandler has to be set before, or a missile gets 4 s
// instead of 5 s. A missile whose arc takes longer than the limit explodes in the air.
void BulletController::Initialize() {
    constexpr float missileTimeLimit = 5, otherTimeLimit = 4; // s
    const float maxFlightTime = EquippedWeapon() == Weapons::MissileLauncher ? missileTimeLimit : otherTimeLimit;
    // A timer left from an earlier flight would end the new one too soon.
    flightTimeout.Stop();
    flightTimeout = CallAfter(maxFlightTime, [this] { EndFlightWithBlast(); });
}

void BulletController::SetTrailVisible(bool isVisible) {
    if (trail) trail->SetActive(isVisible);
}

void BulletController::EndFlight(bool hasBlast) {
    if (isEnding) return;
    // Set before the routine starts, so that a timeout and a hit close together cause one blast
    // and one return to the pool.
    isEnding = true;
    flightTimeout.Stop();
    StartRoutine(StopAndRemove(hasBlast));
}

Routine BulletController::StopAndRemove(bool hasBlast) {
    // Read once, because another weapon may be equipped by the time the wait below is over.
    const Weapons weapon = EquippedWeapon();
    RigidBody* body = object.Get<RigidBody>();
    if (body && !body->isKinematic) body->Stop();
    // Only the mesh is hidden. The object has to stay active to show the explosion and to let
    // FixedStep slow down the thrown bodies.
    if (bulletMesh) bulletMesh->SetActive(false);
    if (hasBlast) Explode(weapon);

    if (baseWeaponController) baseWeaponController->OnBulletFlightEnded();
    // Cleared before the wait, so the shot counts as over while the explosion is still visible.
    if (weaponHandler) weaponHandler->weaponShot = false;
    if (hasBlast && explosion) co_await Seconds(explosion->settings.duration);

    const bool isPooled = weapon != Weapons::WorldDomination;
    if (baseWeaponController && isPooled) baseWeaponController->ReturnBulletToPool(*this);
    else World::Destroy(&object);
}

void BulletController::Explode(Weapons weapon) {
    const bool isMissile = weapon == Weapons::MissileLauncher;
    if (!isMissile) FlashScreen(transform.Position());
    thrownBodies.SetBodies(ThrowNearbyBodies(weapon));
    if (AudioManager* audio = AudioManager::Instance())
        audio->ambientGrp.PlayClipAtPoint(isMissile ? SoundType::MissileExplotion : SoundType::RocketLauncherBlast, transform);
    if (explosion) {
        explosion->transform.SetRotation({}); // the explosion is always upright
        explosion->object.SetActive(true);
        explosion->Play();
    }
}

// Applies the blast of the given weapon and returns the bodies it moved. Explode hands them to
// thrownBodies, which limits their speed and pushes them down as they fall.
std::vector<Ref<RigidBody>> BulletController::ThrowNearbyBodies(Weapons weapon) const {
    if (weapon == Weapons::WorldDomination) return DominationBlastRadiusEffect();

    const Vector3 position = transform.Position();
    const auto isProtected = [this](const Collider& collider) {
        // A car hit by a rocket has already got its own force and spin in OnCarHit, so the blast
        // leaves it out. It is added to the result further down, so that its flight is dampened
        // too.
        const bool isDirectlyHitCar = directlyHitCar && collider.Body() == directlyHitCar;
        return IsShootersCar(collider) || isDirectlyHitCar;
    };
    if (weapon == Weapons::MissileLauncher) {
        // The scatter is at most one radius, so a missile that arrives is within 2 * radius of the
        // mark, and the blast is centred on the mark. With a radius of 5 m, a missile landing 4 m
        // away still blasts around the mark, but one stopped 30 m away blasts where it is.
        const bool isFarFromTarget = Distance(position, centreTargetPos) > 2 * radius; // true if the missile has hit something on the way
        const Blast blast{
            .settings = missileBlast,
            .centre = isFarFromTarget ? position : centreTargetPos,
            .radius = radius,
            .layers = targetLayers,
            .source = position,
            .pushRadius = radius,
            .isProtected = isProtected,
        };
        return blast.Explode();
    }
    const Blast blast{
        .settings = rocketBlast,
        .centre = position,
        .radius = rocketlauncherRadius,
        .layers = targetLayers,
        .source = position,
        .pushRadius = radius,
        .isProtected = isProtected,
    };
    std::vector<Ref<RigidBody>> bodies = blast.Explode();
    if (directlyHitCar) bodies.push_back(directlyHitCar);
    return bodies;
}

void BulletController::FixedStep() {
    // Comes before the check of isEnding, because bodies are thrown only once the flight is
    // ending.
    thrownBodies.DampenHighSpeeds();
    thrownBodies.PushFallingBodiesDown();
    if (isEnding) return;
    switch (EquippedWeapon()) {
    case Weapons::MissileLauncher: MissileLauncherUpdate(); break;
    case Weapons::RocketLauncher: RocketlauncherUpdate(); break;
    case Weapons::WorldDomination: WorldDominationUpdate(); break;
    case Weapons::None: break;
    }
}

void BulletController::MoveAndTurnTo(Vector3 position) {
    const Vector3 movement = position - transform.Position();
    // A bullet that doesn't move has no direction of movement, so it keeps its rotation.
    const Quaternion heading = movement != Vector3{} ? Quaternion::LookRotation(movement) : transform.Rotation();
    if (RigidBody* body = object.Get<RigidBody>()) {
        body->MoveRotation(heading);
        body->MovePosition(position);
    } else {
        transform.SetPose(position, heading);
    }
}

// ---- missiles ----

// Chooses a random point near the mark on the road and computes the arc to this point.
void BulletController::StartMissileFlight() {
    isTargetSet = true;
    SetTrailVisible(true);
    const Vector2 scatter = Random::InUnitDisc() * radius;
    // Without a mark, the missile aims around its own position and comes down close to where it
    // started.
    centreTargetPos = missileHitPos ? missileHitPos->transform.Position() : transform.Position();
    targetHitPos = centreTargetPos + Vector3{scatter.x, 0, scatter.y};
    MissileBulletProjectile(transform.Position(), targetHitPos);
}

void BulletController::MissileLauncherUpdate() {
    if (!isTargetSet) StartMissileFlight();
    if (elapse_time >= totalFlightTime) {
        EndFlightWithBlast();
        return;
    }
    const float timeStep = Time::FixedDelta();
    const Vector3 velocity{newVel.x, newVel.y - gravity * elapse_time, newVel.z};
    MoveAndTurnTo(transform.Position() + velocity * timeStep);
    elapse_time += timeStep;
}

// Computes the start velocity and flight time of an arc through a chosen peak. Example with start
// and end at height 0, 40 m apart, and gravity 10: the peak is 20 m, climb and fall take sqrt(40 /
// 10) = 2 s each, and newVel is 10 m/s forwards and 20 m/s upwards. MissileLauncherUpdate
// subtracts gravity from the upward part as time passes.
void BulletController::MissileBulletProjectile(Vector3 start, Vector3 end) {
    const Vector3 horizontalOffset{end.x - start.x, 0, end.z - start.z};
    const float horizontalDistance = horizontalOffset.Length();
    const float minPeakHeight = start.y + 20; // height in the world, in metres
    float peakHeight = horizontalDistance / 2 > minPeakHeight ? horizontalDistance / 4 : minPeakHeight;
    // The peak has to be above both ends of the arc.
    if (peakHeight <= start.y) peakHeight = start.y + 2;
    // A peak below the end would put a negative number under the root of fallTime. With a peak of
    // 20 and an end at 25, the peak becomes 27.
    if (peakHeight <= end.y) peakHeight = end.y + 2;

    // Keeps the divisions below from dividing by zero.
    const float positiveGravity = std::max(gravity, 0.1f);
    const float climbTime = std::sqrt(2 * (peakHeight - start.y) / positiveGravity);
    const float fallTime = std::sqrt(2 * (peakHeight - end.y) / positiveGravity);
    totalFlightTime = climbTime + fallTime;
    newVel = horizontalOffset * (1 / totalFlightTime) + Vector3{0, std::sqrt(2 * positiveGravity * (peakHeight - start.y)), 0};
    elapse_time = 0;
}

// ---- rockets ----

void BulletController::RocketlauncherUpdate() {
    if (!ejected) return;
    constexpr float speed = 200;       // m/s
    constexpr float tolerance = 1e-5f; // metres
    const Vector3 position = transform.Position();
    // MoveTowards doesn't overshoot, so the rocket reaches the target point exactly. Arriving
    // there means that it has hit nothing on its way, so it vanishes without a blast.
    if (Distance(position, bulletTargetpos) <= tolerance) {
        EndFlightWithoutBlast();
        return;
    }
    MoveAndTurnTo(MoveTowards(position, bulletTargetpos, speed * Time::FixedDelta()));
}

// Returns the local axis around which a car spins after a rocket hit. A hit at the front or back flips the car over lengthways (x axis). A
// hit from the side makes the car roll (z axis). In both cases, the car also turns a little to one side (y axis).
static Vector3 SpinAxis(const Transform& car, Vector3 rocketDirection) {
    constexpr float yawComponent = 0.5f;
    // Euler angles run from 0 to 360 here, so a roll between 90 and 270 means that the roof points
    // down. The x and z parts of the axis then change sign.
    const float roll = car.LocalEuler().z;
    const bool isUpsideDown = roll > 90 && roll < 270;
    const float uprightSign = isUpsideDown ? -1.0f : 1.0f;
    // The rocket's direction is negated to point back to where it came from. A head-on rocket
    // gives 0 and the axis {-1, 0.5, 0} on an upright car. A rocket from behind gives 180, which
    // fits none of the three ranges and reaches the last return.
    const float hitAngle = SignedAngle(-rocketDirection, car.Forward(), car.Up()); // degrees; 0 is a hit at the front, 90 at the left, -90 at the right
    const bool isFrontHit = hitAngle >= -45 && hitAngle < 45;
    const bool isLeftHit = hitAngle >= 45 && hitAngle < 135;
    const bool isRightHit = hitAngle >= -135 && hitAngle < -45;
    if (isFrontHit) return {-uprightSign, yawComponent, 0};
    if (isLeftHit) return {0, yawComponent, -uprightSign};
    if (isRightHit) return {0, yawComponent, uprightSign};
    return {uprightSign, yawComponent, 0};
}

void BulletController::OnCarHit(Collider& carCollider) {
    PrepareForBlast(carCollider, rocketBlast.parkedCarMass); // gives a parked car a rigid body
    RigidBody* carBody = carCollider.Body();
    if (!carBody) return;
    directlyHitCar = carBody;
    if (weaponHandler) weaponHandler->SuspendDownForceOfAiCars();

    const Vector3 rocketDirection = transform.Forward();
    constexpr float sidewaysForce = 2'000'000, upwardForce = 1'000'000; // N
    carBody->AddForce({rocketDirection.z > 0.5f ? sidewaysForce : 0, upwardForce, rocketDirection.z * sidewaysForce});
    constexpr float spinSpeed = 100'000; // SetAngularVelocity reduces this to the maximum speed of the body
    // SpinAxis works in the car's local space, so its result is turned into world space first.
    carBody->SetAngularVelocity(carBody->transform.ToWorldDirection(SpinAxis(carBody->transform, rocketDirection)) * spinSpeed);
}

// ---- world domination ----

void BulletController::WorldDominationUpdate() {
    if (!ejected) return;
    constexpr float smoothTime = 2.5f; // s
    // Lets the sphere grow or shrink smoothly to full size; dominationSmoothVel carries the rate
    // of change from step to step.
    transform.SetLocalScale(SmoothDamp(transform.LocalScale(), {1, 1, 1}, dominationSmoothVel, smoothTime, Time::FixedDelta()));

    constexpr float heightAboveRoad = 1.9f;            // m
    constexpr float searchAbove = 4, searchBelow = 12; // range of the search for the road, in metres above and below the sphere
    Vector3 position = transform.Position() + rollVelocity * Time::FixedDelta();
    // The ray starts 4 m above the sphere, so it also finds a road that has risen above the
    // sphere's centre. Without a hit, the height follows rollVelocity alone.
    const auto roadHit = Physics::RayCast(position + Vector3{0, searchAbove, 0}, Vector3::Up() * -1, searchAbove + searchBelow, LayerMaskOf({"Default"}));
    constexpr float correctionFraction = 0.2f; // correct only a part of the height in each step, or the sphere would jump at bumps
    // Example: a sphere 3.9 m above the road is 2 m too high. The first step lowers it by 0.4 m,
    // the next by 0.32 m.
    if (roadHit) position.y += (roadHit->point.y + heightAboveRoad - position.y) * correctionFraction;
    MoveAndTurnTo(position);
}

void BulletController::WorldDominationOnTrigger(Collider& other) {
    RigidBody* car = IsNonPlayerCar(other) ? other.Body() : nullptr;
    if (car) {
        // Points from the car to the sphere, so the impulse pulls the car in, and more strongly
        // the further away its centre is.
        const Vector3 toSphere = transform.Position() - car->Position();
        car->AddForce({toSphere.x * 3000, 1500, toSphere.z * 3000}, ForceMode::Impulse);
    }
    if (other.object.tag != "Player") EndFlightWithBlast();
}

std::vector<Ref<RigidBody>> BulletController::DominationBlastRadiusEffect() const {
    constexpr float pullRadius = 21;        // m
    constexpr float impulsePerMetre = 3000; // N·s
    constexpr float maxSpeedPerMetre = 4;   // m/s
    std::vector<Ref<RigidBody>> pulledBodies;
    for (Collider* collider : Physics::OverlapSphere(transform.Position(), pullRadius, targetLayers, Triggers::Report)) {
        // A body is needed before the checks below, as they compare bodies and not colliders.
        if (!collider->Body()) PrepareForBlast(*collider, rocketBlast.parkedCarMass); // gives props and parked cars a rigid body
        RigidBody* body = collider->Body();
        const bool isSphere = body == object.Get<RigidBody>();
        const bool isAlreadyPulled = std::find(pulledBodies.begin(), pulledBodies.end(), body) != pulledBodies.end(); // a body can have several colliders
        if (!body || isSphere || isAlreadyPulled) continue;
        const Vector3 toSphere = transform.Position() - body->Position();
        // The smaller limit counts, and the two meet at 750 kg. Per metre of distance, a 500 kg
        // body gets 2000 N·s and so 4 m/s, while a 1500 kg body gets 3000 N·s and so 2 m/s.
        body->AddForce(toSphere * std::min(impulsePerMetre, maxSpeedPerMetre * body->mass), ForceMode::Impulse);
        pulledBodies.push_back(body);
    }
    return pulledBodies;
}

// ---- hits ----

bool BulletController::IsShootersCar(const Collider& other) const {
    // The check of other.Body() matters: without it, an object without a body would count as the
    // shooter's car whenever carRigidbody is null.
    return baseWeaponController && other.Body() && other.Body() == baseWeaponController->carRigidbody;
}

bool BulletController::CanHit(const Collider& other) const {
    static const char* const tags[] = {"PowerUpRamp", "Ramp",      "Walls",  "Opponent", "Sand",           "Divider", "RoadRamp", "Static_Vehicles",
                                       "Pillers",     "AIVehicle", "Arrows", "Road",     "Arrows-Movable", "Bot",     "Ground",   "Player"};
    if (isEnding || IsShootersCar(other)) return false;
    return std::find(std::begin(tags), std::end(tags), other.object.tag) != std::end(tags);
}

// Only bullets launched by the player react to hits. Other bullets end by arrival or timeout.
void BulletController::TriggerEntered(Collider& other) {
    const bool isLaunchedByPlayer = ejected && weaponHandler && weaponHandler->isPlayer;
    if (!isLaunchedByPlayer || !CanHit(other)) return;
    switch (EquippedWeapon()) {
    case Weapons::MissileLauncher: EndFlightWithBlast(); break;
    case Weapons::RocketLauncher:
        if (other.object.tag == "Player") break;
        // The direct hit comes before the blast, because ThrowNearbyBodies needs directlyHitCar to
        // tell this car from the others.
        if (IsNonPlayerCar(other)) OnCarHit(other);
        EndFlightWithBlast();
        break;
    case Weapons::WorldDomination: WorldDominationOnTrigger(other); break;
    case Weapons::None: break;
    }
}

} // namespace zento
