/*
 * Flies a launched bullet and ends it with or without a blast, in a way chosen by the equipped
 * weapon. Activated clears the state, Initialize starts a time limit, and FixedStep moves the
 * bullet. The time limit, the end of the flight and TriggerEntered all lead to End, which lets
 * only the first caller through and starts Vanish. Vanish sets off the blast, informs the
 * launcher, waits for the explosion and then returns or destroys the object. The bodies that were
 * thrown are kept in a shared member, and each FixedStep limits them.
 */
#include "game/combat/BulletController.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
#include "game/combat/BaseWeaponController.h"
#include "game/combat/ExplosionLook.h"
#include "game/combat/WeaponHandler.h"
#include "game/core/audio/AudioManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<BulletController> bulletController("BulletController");

// The rocket's mass for parked cars also serves OnCarHit and the sphere of WorldDomination, so a
// change there affects all three.
const BlastSettings BulletController::missileBlast{.upwards = 1.5f, .force = 1900, .fallOff = 20, .share = 0.125f, .heaviest = 18000, .parkedCarMass = 3000};
const BlastSettings BulletController::rocketBlast{.upwards = 1.5f, .force = 1900, .fallOff = 20, .share = 1, .heaviest = 18000, .parkedCarMass = 1000};

void BulletController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletMesh", bulletMesh)("trail", trail)("explosion", explosion)("gravity", gravity)("radius", radius)("rocketlauncherRadius",
                                                                                                                   rocketlauncherRadius);
    fields.Property(
        "targetLayers", [this] { return LayerNames(targetLayers); }, [this](const std::vector<std::string>& names) { targetLayers = Layers(names); });
}

static bool IsCar(const Collider& hit) {
    const std::string& tag = hit.object.tag;
    return tag == "Static_Vehicles" || tag == "AIVehicle" || tag == "Bot";
}

// Read afresh at each call. Without a handler the result is None, and the bullet then stays where
// it is until its timer ends it.
Weapons BulletController::Kind() const { return weaponHandler ? weaponHandler->equippedWeapon : Weapons::None; }

// ---- its life ----

void BulletController::Activated() {
    isTargetSet = isEnding = ejected = false;
    thrown.Set({});
    struck = nullptr;
    if (bulletMesh) bulletMesh->SetActive(true);
    if (explosion) explosion->object.SetActive(false);
    ShowTrail(false);
}

// The handler must be set before this call, or a missile gets 4 s instead of 5. Stopping the old
// timer keeps an earlier flight from ending this one.
void BulletController::Initialize() {
    constexpr float longestMissileFlight = 5, longestFlight = 4; // s
    timer.Stop();
    timer = CallAfter(Kind() == Weapons::MissileLauncher ? longestMissileFlight : longestFlight, [this] { End(true); });
}

void BulletController::ShowTrail(bool isShown) {
    if (trail) trail->SetActive(isShown);
}

void BulletController::End(bool hasBlast) {
    // A hit, an arrival and the timer can come close together. The exchange makes every call after
    // the first do nothing until Activated resets the flag.
    if (std::exchange(isEnding, true)) return;
    timer.Stop();
    StartRoutine(Vanish(hasBlast));
}

Routine BulletController::Vanish(bool hasBlast) {
    // Kept in a local because the equipped weapon may change during the wait below, and the last
    // step still depends on it.
    const Weapons kind = Kind();
    if (RigidBody* body = object.Get<RigidBody>(); body && !body->isKinematic) body->Stop();
    if (bulletMesh) bulletMesh->SetActive(false);
    if (hasBlast) {
        const Vector3 place = transform.Position();
        const auto isOther = [this](Collider& hit, Outline&) { return !IsOwnCar(hit) && (!struck || hit.Body() != struck); };
        if (kind != Weapons::MissileLauncher) FlashPicture(place);
        if (kind == Weapons::WorldDomination) {
            thrown.Set(DominationBlastRadiusEffect());
        } else if (kind == Weapons::MissileLauncher) {
            // A missile that ends near its mark blasts around the middle of the salvo, not around
            // its own landing place. With a radius of 10, one that ends 12 m from the middle
            // blasts there, but one stopped 25 m short blasts where it is. The push comes from the
            // missile's own place in both cases.
            const bool isStopped = Distance(place, centreTargetPos) > 2 * radius; // on its way: it explodes there
            thrown.Set(Blast{missileBlast, isStopped ? place : centreTargetPos, radius, targetLayers, place, radius, isOther}.Explode());
        } else {
            std::vector<Ref<RigidBody>> bodies = Blast{rocketBlast, place, rocketlauncherRadius, targetLayers, place, radius, isOther}.Explode();
            // OnCarHit has already thrown this car. It joins the list so that its speed and fall
            // are controlled like those of the others.
            if (struck) bodies.push_back(struck);
            thrown.Set(std::move(bodies));
        }
        if (AudioManager* audio = AudioManager::Instance())
            audio->ambientGrp.PlayClipAtPoint(kind == Weapons::MissileLauncher ? SoundType::MissileExplotion : SoundType::RocketLauncherBlast, transform);
        if (explosion) {
            explosion->transform.SetRotation({}); // on the ground
            explosion->object.SetActive(true);
            explosion->Play();
        }
    }
    // The launcher is told before the wait, so the length of the explosion does not hold it up.
    if (baseWeaponController) baseWeaponController->OnBulletEnded();
    if (weaponHandler) weaponHandler->weaponShot = false;
    // The explosion belongs to this bullet, so the object must stay until the effect has played.
    if (hasBlast && explosion) co_await Seconds(explosion->settings.duration);
    if (baseWeaponController && kind != Weapons::WorldDomination) baseWeaponController->ReturnBullet(*this);
    else World::Destroy(&object);
}

void BulletController::FixedStep() {
    // This comes before the check of isEnding because Vanish fills the list after that flag is
    // set. Returning first would leave the thrown bodies uncontrolled.
    thrown.LimitSpeeds();
    thrown.PushDown();
    if (isEnding) return;
    switch (Kind()) {
    case Weapons::MissileLauncher: return MissileLauncherUpdate();
    case Weapons::RocketLauncher: return RocketlauncherUpdate();
    case Weapons::WorldDomination: return WorldDominationUpdate();
    case Weapons::None: return;
    }
}

void BulletController::MoveTo(Vector3 place) {
    const Vector3 way = place - transform.Position();
    // A step of zero length has no direction to look in, so the bullet keeps its rotation.
    const Quaternion heading = way != Vector3{} ? Quaternion::LookRotation(way) : transform.Rotation();
    if (RigidBody* body = object.Get<RigidBody>()) {
        body->MoveRotation(heading);
        body->MovePosition(place);
    } else {
        transform.SetPose(place, heading);
    }
}

// ---- missiles ----

void BulletController::MissileLauncherUpdate() {
    // The arc is found in the first step of the flight, from the place the bullet has then. Each
    // missile picks its own random spot within radius of the mark, which spreads a salvo.
    if (!isTargetSet) {
        isTargetSet = true;
        ShowTrail(true);
        const Vector2 spread = Random::InUnitDisc() * radius;
        centreTargetPos = missileHitPos ? missileHitPos->transform.Position() : transform.Position();
        targetHitPos = centreTargetPos + Vector3{spread.x, 0, spread.y};
        MissileBulletProjectile(transform.Position(), targetHitPos);
    }
    if (elapse_time >= totalFlightTime) return End(true);
    const float step = Time::FixedDelta();
    MoveTo(transform.Position() + Vector3{newVel.x, newVel.y - gravity * elapse_time, newVel.z} * step);
    elapse_time += step;
}

// Chooses a peak height, adds the times of the climb and of the fall, and derives the launch
// velocity from them. On level ground at height 0, a mark 100 m away gives a peak of 25 m and one
// 30 m away gives 20 m. With a gravity of 9.81 the latter takes about 4.04 s and starts upwards at
// 19.8 m/s.
void BulletController::MissileBulletProjectile(Vector3 start, Vector3 end) {
    const Vector3 ground{end.x - start.x, 0, end.z - start.z};
    const float distance = ground.Length(), least = start.y + 20; // m
    float peak = distance / 2 > least ? distance / 4 : least;
    // The peak must lie above both ends, or the square roots below would get negative values. From
    // height 0 to a mark at 100 m, a peak of 20 becomes 102.
    for (const float height : {start.y, end.y})
        if (peak <= height) peak = height + 2;
    // Keeps the divisions below away from zero when gravity is 0.
    const float pull = std::max(gravity, 0.1f);
    totalFlightTime = std::sqrt(2 * (peak - start.y) / pull) + std::sqrt(2 * (peak - end.y) / pull);
    newVel = ground * (1 / totalFlightTime) + Vector3{0, std::sqrt(2 * pull * (peak - start.y)), 0};
    elapse_time = 0;
}

// ---- rockets ----

void BulletController::RocketlauncherUpdate() {
    if (!ejected) return;
    constexpr float speed = 200, arrived = 1e-5f; // m/s, m
    const Vector3 place = transform.Position();
    // A rocket that gets here has hit nothing on its way, so it ends without a blast.
    if (Distance(place, bulletTargetpos) <= arrived) return End(false);
    MoveTo(MoveTowards(place, bulletTargetpos, speed * Time::FixedDelta()));
}

// The car is thrown up and spins about an axis that depends on the side that was hit.
void BulletController::OnCarHit(Collider& hit) {
    Outline outline;
    // A parked car may get its body only in this call, so the body is read afterwards.
    Rouse(hit, rocketBlast.parkedCarMass, outline);
    RigidBody* body = hit.Body();
    if (!body) return;
    struck = body;
    if (weaponHandler) weaponHandler->FreeCarsInAir();
    const Transform& car = body->transform;
    const Vector3 way = transform.Forward();
    constexpr float sideways = 2'000'000, up = 1'000'000; // N
    body->AddForce({way.z > 0.5f ? sideways : 0, up, way.z * sideways});

    // The angle is between the way back to the rocket and the car's front: near 0 the car was hit
    // in front, near 90 or -90 on a flank, otherwise from behind. A car on its roof, with a roll
    // between 90 and 270, gets the opposite sign.
    const float side = SignedAngle(-way, car.Forward(), car.Up()), roll = car.LocalEuler().z;
    const float turn = roll > 90 && roll < 270 ? -1.0f : 1.0f;
    Vector3 axis;
    if (side >= 45 && side < 135) axis = {0, 0.5f, -turn};
    else if (side >= -135 && side < -45) axis = {0, 0.5f, turn};
    else axis = {(side >= -45 && side < 45 ? -1.0f : 1.0f) * turn, 0.5f, 0};
    constexpr float fastest = 100'000; // the body's own limit holds
    // The axis was chosen in the car's own space and has to be turned into world space here.
    body->SetAngularVelocity(car.ToWorldDirection(axis) * fastest);
}

// ---- world domination ----

void BulletController::WorldDominationUpdate() {
    constexpr float smoothTime = 2.5f; // s
    if (!ejected) return;
    transform.SetLocalScale(SmoothDamp(transform.LocalScale(), {1, 1, 1}, dominationSmoothVel, smoothTime, Time::FixedDelta()));
    constexpr float floats = 1.9f, above = 4, below = 12; // m over the road, and how far it is looked for
    Vector3 place = transform.Position() + rollVelocity * Time::FixedDelta();
    // The ray starts above the sphere so that it also finds a road that has risen past it. Each
    // step closes a fifth of the gap: 5 m off becomes 4 m, then 3.2 m. Where no road is found, the
    // height stays as it is.
    if (const auto road = Physics::RayCast(place + Vector3{0, above, 0}, Vector3::Up() * -1, above + below, Layers({"Default"})))
        place.y += (road->point.y + floats - place.y) * 0.2f;
    MoveTo(place);
}

void BulletController::WorldDominationOnTrigger(Collider& other) {
    if (RigidBody* body = IsCar(other) ? other.Body() : nullptr) {
        // Points from the car to the sphere, so the car is drawn in, and more strongly the farther
        // away it is.
        const Vector3 way = transform.Position() - body->Position();
        body->AddForce({way.x * 3000, 1500, way.z * 3000}, ForceMode::Impulse);
    }
    if (other.object.tag != "Player") End(true);
}

std::vector<Ref<RigidBody>> BulletController::DominationBlastRadiusEffect() const {
    constexpr float reach = 21, pull = 3000, fastest = 4; // m, N·s a metre, m/s a metre
    std::vector<Ref<RigidBody>> drawn;
    for (Collider* hit : Physics::OverlapSphere(transform.Position(), reach, targetLayers, Triggers::Report)) {
        Outline outline;
        if (!hit->Body()) Rouse(*hit, rocketBlast.parkedCarMass, outline);
        RigidBody* body = hit->Body();
        if (!body || body == object.Get<RigidBody>() || std::find(drawn.begin(), drawn.end(), body) != drawn.end()) continue;
        // The impulse grows with distance. The cap by mass keeps light bodies from gaining more
        // than 4 m/s a metre: 500 kg gets 2000 N·s a metre, while 1500 kg gets the full 3000,
        // which is 2 m/s a metre.
        body->AddForce((transform.Position() - body->Position()) * std::min(pull, fastest * body->mass), ForceMode::Impulse);
        // A body with several colliders turns up several times in the overlap. The search in this
        // list gives it one impulse only.
        drawn.push_back(body);
    }
    return drawn;
}

// ---- what they touch ----

bool BulletController::IsOwnCar(const Collider& other) const {
    return baseWeaponController && other.Body() && other.Body() == baseWeaponController->carRigidbody;
}

// Objects with other tags do not stop a bullet, so a new kind of obstacle needs its tag in this
// list.
bool BulletController::CanHit(const Collider& other) const {
    static const char* const tags[] = {"PowerUpRamp", "Ramp",      "Walls",  "Opponent", "Sand",           "Divider", "RoadRamp", "Static_Vehicles",
                                       "Pillers",     "AIVehicle", "Arrows", "Road",     "Arrows-Movable", "Bot",     "Ground",   "Player"};
    return !isEnding && !IsOwnCar(other) && std::find(std::begin(tags), std::end(tags), other.object.tag) != std::end(tags);
}

void BulletController::TriggerEntered(Collider& other) {
    if (!ejected || !weaponHandler || !weaponHandler->isPlayer || !CanHit(other)) return;
    switch (Kind()) {
    case Weapons::MissileLauncher: return End(true);
    case Weapons::RocketLauncher:
        // CanHit accepts this tag for the other weapons, but a rocket flies on through it.
        if (other.object.tag == "Player") return;
        // Must precede End, because Vanish reads struck to treat this car apart from the rest.
        if (IsCar(other)) OnCarHit(other);
        return End(true);
    case Weapons::WorldDomination: return WorldDominationOnTrigger(other);
    case Weapons::None: return;
    }
}

} // namespace zento
