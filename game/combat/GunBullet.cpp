/*
 * Flies a reusable bullet to a fixed point and applies the effect of what it hits. Initialize
 * places it and AddImpulse sets it going; FixedStep then drives it until it is close enough to
 * targetPos. TriggerEntered looks up the tag of whatever it touches in hits and calls the matching
 * method. Methods that have an impact to show store hitPoint before they call ResetOnCollision,
 * and ShowExplosionEffect reads it.
 */
#include "game/combat/GunBullet.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/vehicle/CarControl.h"
#include "game/world/InteractableObjectsCollisionController.h"
#include "game/world/StaticTrafficCar.h"

namespace zento {

static const RegisterComponent<DoubleBarrelBullet> doubleBarrelBullet("DoubleBarrelBullet");
static const RegisterComponent<FreeGunBullet> freeGunBullet("FreeGunBullet");

void GunBullet::Describe(Fields& fields) {
    BaseBulletHandler::Describe(fields);
    fields("speedReduce", speedReduce);
}

// ---- its flight ----

void GunBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target) {
    Initialize(weapon, layers);
    // Bullets are used again, so the hit of the last flight must not be shown in this one.
    hitPoint.reset();
    targetPos = target;
    const Quaternion rotation = Quaternion::LookRotation(target - start);
    if (RigidBody* body = GetRigidbody()) body->Teleport(start, rotation);
    transform.SetPose(start, rotation);
}

void GunBullet::AddImpulse(Vector3 newImpulse, Vector3 velocity) {
    // FixedStep takes the driving force from the z of this.
    impulse = newImpulse;
    AddImpulse(newImpulse);
    RigidBody* body = GetRigidbody();
    if (!body) return;
    // A kinematic body doesn't respond to forces, so this must be off before the bullet can be
    // driven.
    body->isKinematic = false;
    body->SetVelocity(velocity);
}

void GunBullet::FixedStep() {
    // A bullet that reaches its target without touching anything ends here, with hitPoint still
    // empty.
    if (canMove && FollowTargetWithRotation(targetPos, impulse.z) <= distanceToStop) ResetOnCollision();
}

void GunBullet::ShowExplosionEffect() {
    if (hitPoint) ShowHit(*hitPoint, transform.Rotation());
}

// ---- what it touches ----

const GunBullet::Hit GunBullet::hits[] = {
    {"Road", &GunBullet::HitSurface},
    {"Ground", &GunBullet::HitSurface},
    {"Sand", &GunBullet::HitSurface},
    {"Ramp", &GunBullet::HitSurface},
    {"RoadRamp", &GunBullet::HitSurface},
    {"PowerUpRamp", &GunBullet::HitSurface},
    {"Walls", &GunBullet::HitSurface},
    {"Divider", &GunBullet::HitSurface},
    {"Pillers", &GunBullet::HitSurface},
    {"Arrows", &GunBullet::HitSurface},
    {"Arrows-Movable", &GunBullet::HitSurface},
    {"Player", &GunBullet::HitPlayer},
    {"Opponent", &GunBullet::HitOpponent},
    {"Obstacle", &GunBullet::HitObstacle},
    {"Static_Vehicles", &GunBullet::HitParkedCar},
    {"AIVehicle", &GunBullet::HitDriver},
    {"Bot", &GunBullet::HitDriver},
    {"Shield_Car", &GunBullet::HitShield},
};

// A tag that isn't in the table doesn't stop the bullet: it flies on.
void GunBullet::TriggerEntered(Collider& other) {
    if (!canMove || IsOwnCar(other)) return;
    const auto hit = std::find_if(std::begin(hits), std::end(hits), [&](const Hit& one) { return other.object.tag == one.tag; });
    if (hit != std::end(hits)) (this->*hit->act)(other);
}

// By the time that it is told of a hit, it may be through.
static constexpr float back = 12; // m, more than it flies in two steps
Vector3 GunBullet::CameFrom() const { return transform.Position() - transform.Forward() * back; }

// Casts a ray from 12 m behind the bullet to 12 m ahead of it and takes the point on this very
// collider, whatever else lies on the line. If the ray misses the collider, its point closest to
// the bullet is used.
Vector3 GunBullet::PointOn(Collider& surface) const {
    const auto passed = Physics::RayCastAll(CameFrom(), transform.Forward(), 2 * back, allLayers, Triggers::Report);
    const auto hit = std::find_if(passed.begin(), passed.end(), [&](const CastHit& one) { return one.collider == &surface; });
    return hit != passed.end() ? hit->point : surface.ClosestPoint(transform.Position());
}

void GunBullet::HitSurface(Collider& other) {
    hitPoint = PointOn(other);
    ResetOnCollision();
}

// Leaves hitPoint empty, so ShowExplosionEffect shows nothing.
void GunBullet::HitShield(Collider& /*other*/) { ResetOnCollision(); }

// Each client hits others only with its own bullets.
void GunBullet::HitOpponent(Collider& other) {
    // A bullet that isn't the local player's flies on through the opponent.
    if (!IsOfLocalPlayer()) return;
    ReportHit(other);
    ResetOnCollision();
}

void GunBullet::HitPlayer(Collider& other) {
    RigidBody* body = other.Body();
    const CarControl* car = body ? body->object.Get<CarControl>() : nullptr;
    if (!car || other.isTrigger) return;
    if (IsShielded(*body)) return HitShield(other);
    // The push grows with the car's share of its top speed: a speedReduce of -100 at half the
    // limit gives 50 N·s forwards, and a positive value brakes. The check also prevents a division
    // by zero.
    const float limit = car->carSetting.LimitForwardSpeed;
    if (limit > 0) body->AddForce(car->transform.Forward() * (-speedReduce * car->speed / limit), ForceMode::Impulse);
    Lift(*body, car->vehicleWidth, car->vehicleLength);
}

void GunBullet::HitDriver(Collider& other) {
    RigidBody* body = other.Body();
    AiCarContrtoller* driver = body ? body->object.Get<AiCarContrtoller>() : nullptr;
    if (!driver) return;
    driver->OnMissileHit();
    Lift(*body, driver->vehicleWidth, driver->vehicleLength);
}

// Sets hitPoint first because the impulse acts there; away from the centre of mass it also tilts
// the car. A body of 1000 kg gets 500 N·s. This ends the bullet's flight, so callers do their own
// work before it.
void GunBullet::Lift(RigidBody& body, float width, float length) {
    constexpr float lift = 0.5f; // m/s for the whole car
    hitPoint = GetHitPosition(body.transform, CameFrom(), width, length);
    body.AddForceAt(Vector3::Up() * (body.mass * lift), *hitPoint, ForceMode::Impulse);
    ResetOnCollision();
}

void GunBullet::HitObstacle(Collider& other) {
    hitPoint = PointOn(other);
    if (auto* prop = other.object.GetInParents<InteractableObjectsCollisionController>()) prop->OnMissileHit(other);
    if (RigidBody* body = other.Body()) Push(*body);
    ResetOnCollision();
}

void GunBullet::HitParkedCar(Collider& other) {
    hitPoint = PointOn(other);
    // Must come before the body is read, so that a body which this call adds is pushed too.
    if (auto* parked = other.object.GetInParents<StaticTrafficCar>()) parked->BecomeBody();
    if (RigidBody* body = other.Body()) Push(*body);
    ResetOnCollision();
}

// Callers must set hitPoint first. A body of 20 kg gets 30 N·s, which adds 1.5 m/s.
void GunBullet::Push(RigidBody& body) const {
    constexpr float push = 1.5f; // m/s
    body.AddForceAt(transform.Forward() * (body.mass * push), *hitPoint, ForceMode::Impulse);
}

} // namespace zento
