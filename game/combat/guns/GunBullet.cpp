/*
 * Flies a gun's bullet to a target point and reacts to what it touches on the way. Initialize sets
 * the pose and target, AddImpulse stores the driving force and starts the flight, and FixedStep
 * follows the target until the bullet is close enough. TriggerEntered picks a reaction by the tag
 * of the touched object. A reaction that wants a hit effect fills hitPoint before it calls
 * ResetOnCollision, and ShowExplosionEffect reads it.
 */
#include "game/combat/guns/GunBullet.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/vehicle/CarControl.h"
#include "game/world/props/InteractableObjectsCollisionController.h"
#include "game/world/props/StaticTrafficCar.h"

namespace zento {

static const RegisterComponent<DoubleBarrelBullet> doubleBarrelBullet("DoubleBarrelBullet");
static const RegisterComponent<FreeGunBullet> freeGunBullet("FreeGunBullet");

void GunBullet::Describe(Fields& fields) {
    BaseBulletHandler::Describe(fields);
    fields("speedReduce", speedReduce);
}

// ---- flight ----

void GunBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target) {
    Initialize(weapon, layers);
    // Bullets are reused from a pool. Without this, a flight that ends without a hit could show
    // its effect at the previous hit's position.
    hitPoint.reset();
    targetPos = target;
    const Quaternion rotation = Quaternion::LookRotation(target - start);
    if (RigidBody* body = GetRigidbody()) body->Teleport(start, rotation);
    transform.SetPose(start, rotation);
}

void GunBullet::AddImpulse(Vector3 force, Vector3 startVelocity) {
    // Kept because FixedStep needs the z component as the driving force in every step of the
    // flight.
    impulse = force;
    AddImpulse(force);
    RigidBody* body = GetRigidbody();
    if (!body) return;
    body->isKinematic = false;
    body->SetVelocity(startVelocity);
}

void GunBullet::FixedStep() {
    if (!canMove) return;
    const float distance = FollowTargetWithRotation(targetPos, impulse.z);
    // The bullet got there without hitting anything, so hitPoint is still unset and no effect is
    // shown.
    if (distance <= distanceToStop) ResetOnCollision();
}

void GunBullet::ShowExplosionEffect() {
    if (hitPoint) ShowHitEffect(*hitPoint, transform.Rotation());
}

// ---- hits ----

const GunBullet::HitReaction GunBullet::hitReactions[] = {
    {"Road", &GunBullet::OnHitSurface},
    {"Ground", &GunBullet::OnHitSurface},
    {"Sand", &GunBullet::OnHitSurface},
    {"Ramp", &GunBullet::OnHitSurface},
    {"RoadRamp", &GunBullet::OnHitSurface},
    {"PowerUpRamp", &GunBullet::OnHitSurface},
    {"Walls", &GunBullet::OnHitSurface},
    {"Divider", &GunBullet::OnHitSurface},
    {"Pillers", &GunBullet::OnHitSurface},
    {"Arrows", &GunBullet::OnHitSurface},
    {"Arrows-Movable", &GunBullet::OnHitSurface},
    {"Player", &GunBullet::OnHitPlayer},
    {"Opponent", &GunBullet::OnHitOpponent},
    {"Obstacle", &GunBullet::OnHitObstacle},
    {"Static_Vehicles", &GunBullet::OnHitParkedCar},
    {"AIVehicle", &GunBullet::OnHitAiCar},
    {"Bot", &GunBullet::OnHitAiCar},
    {"Shield_Car", &GunBullet::OnHitShield},
};

void GunBullet::TriggerEntered(Collider& other) {
    if (!canMove || IsShootersCar(other)) return;
    // The first row with a matching tag decides. An object whose tag isn't in the table doesn't
    // stop the bullet.
    for (const HitReaction& reaction : hitReactions) {
        if (other.object.tag != reaction.tag) continue;
        (this->*reaction.react)(other);
        return;
    }
}

// A fast bullet may already have passed through an object when TriggerEntered is called. So the search for the hit point starts this far
// behind the bullet.
static constexpr float hitSearchDistance = 12; // metres; farther than a bullet flies in two physics steps

Vector3 GunBullet::PointBehindBullet() const { return transform.Position() - transform.Forward() * hitSearchDistance; }

Vector3 GunBullet::FindHitPoint(Collider& surface) const {
    // The ray covers 12 metres on either side of the bullet. Hits on other colliders are skipped,
    // since the ray may cross them first. If it misses this surface altogether, the surface's
    // closest point to the bullet has to do.
    for (const CastHit& hit : Physics::RayCastAll(PointBehindBullet(), transform.Forward(), 2 * hitSearchDistance, allLayers, Triggers::Report))
        if (hit.collider == &surface) return hit.point;
    return surface.ClosestPoint(transform.Position());
}

void GunBullet::OnHitSurface(Collider& other) {
    hitPoint = FindHitPoint(other);
    ResetOnCollision();
}

// hitPoint stays unset, so a shield gets no hit effect from ShowExplosionEffect.
void GunBullet::OnHitShield(Collider& /*other*/) { ResetOnCollision(); }

// Only the shooter's client decides whether an opponent was hit. On all other clients, the bullet flies on.
void GunBullet::OnHitOpponent(Collider& other) {
    if (!IsFiredByLocalPlayer()) return;
    ReportHitToServer(other);
    ResetOnCollision();
}

void GunBullet::OnHitPlayer(Collider& other) {
    RigidBody* body = other.Body();
    const CarControl* car = body ? body->object.Get<CarControl>() : nullptr;
    // The bullet flies on through trigger colliders and through objects whose body has no
    // CarControl.
    if (!car || other.isTrigger) return;
    if (IsShielded(*body)) {
        OnHitShield(other);
        return;
    }
    const float topSpeed = car->carSetting.LimitForwardSpeed;
    // The impulse scales with the share of top speed: a speedReduce of 200 at half the limit gives
    // 100 N·s against the driving direction. A limit of 0 is skipped, as it would divide by zero.
    if (topSpeed > 0) body->AddForce(car->transform.Forward() * (-speedReduce * car->speed / topSpeed), ForceMode::Impulse);
    hitPoint = FindHitPointOnCar(*body, car->vehicleWidth, car->vehicleLength);
    LiftCarAt(*body, *hitPoint);
    ResetOnCollision();
}

void GunBullet::OnHitAiCar(Collider& other) {
    RigidBody* body = other.Body();
    AiCarContrtoller* driver = body ? body->object.Get<AiCarContrtoller>() : nullptr;
    if (!driver) return;
    driver->OnMissileHit();
    hitPoint = FindHitPointOnCar(*body, driver->vehicleWidth, driver->vehicleLength);
    LiftCarAt(*body, *hitPoint);
    ResetOnCollision();
}

Vector3 GunBullet::FindHitPointOnCar(const RigidBody& car, float halfWidth, float halfLength) const {
    return GetHitPosition(car.transform, PointBehindBullet(), halfWidth, halfLength);
}

void GunBullet::LiftCarAt(RigidBody& car, Vector3 point) {
    constexpr float liftSpeed = 0.5f; // m/s
    // Scaling by mass gives every car the same change of speed: 1200 kg gets 600 N·s, which is 0.5
    // m/s upwards. Applied away from the centre of mass, it also tilts the car.
    car.AddForceAt(Vector3::Up() * (car.mass * liftSpeed), point, ForceMode::Impulse);
}

void GunBullet::OnHitObstacle(Collider& other) {
    hitPoint = FindHitPoint(other);
    if (auto* prop = other.object.GetInParents<InteractableObjectsCollisionController>()) prop->OnMissileHit(other);
    if (RigidBody* body = other.Body()) Push(*body, *hitPoint);
    ResetOnCollision();
}

void GunBullet::OnHitParkedCar(Collider& other) {
    hitPoint = FindHitPoint(other);
    // Comes before the body is looked up, so that a body added here is found and pushed.
    if (auto* parkedCar = other.object.GetInParents<StaticTrafficCar>()) parkedCar->AddTemporaryBody();
    if (RigidBody* body = other.Body()) Push(*body, *hitPoint);
    ResetOnCollision();
}

void GunBullet::Push(RigidBody& body, Vector3 point) const {
    constexpr float pushSpeed = 1.5f; // m/s
    // As in LiftCarAt, the mass cancels out: a 20 kg prop gets 30 N·s along the bullet's path.
    body.AddForceAt(transform.Forward() * (body.mass * pushSpeed), point, ForceMode::Impulse);
}

} // namespace zento
