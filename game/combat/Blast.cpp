/*
 * Applies an explosion to the vehicles and props around it and then tames the motion of what was
 * thrown. Blast::Explode() goes through the colliders in a sphere, prepares each object according
 * to its tag and throws each rigid body once, with an upward impulse and a push away from the
 * source. ThrownBodies takes a list of bodies such as the one that Explode() returns, reduces
 * their high speeds and gives each one a single extra push when it starts to fall.
 */
#include "game/combat/Blast.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/vehicle/CarControl.h"
#include "game/world/props/InteractableObjectsCollisionController.h"
#include "game/world/props/StaticTrafficCar.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace zento {

float BlastSettings::ForceOnBody(float mass, float distance) const {
    constexpr float maxLightMass = 1000; // kg
    // The force falls in a straight line with distance. With 10 per kilogram and a loss of 2 per
    // metre, 4 per kilogram remain at 3 m, so a body of 500 kg gets 2000 times forceFactor.
    const float forceAtDistance = forcePerKilogram - forceLossPerMetre * distance;
    const bool isLight = mass < maxLightMass;
    if (isLight) return mass * forceAtDistance * forceFactor; // the acceleration of a light body doesn't depend on its mass
    const bool isMovable = mass < immovableMass;
    if (isMovable) return ((immovableMass - mass) * 100 - forceAtDistance) * forceFactor; // the heavier the body, the smaller the force
    return mass * forceFactor;
}

// ---- before an object is thrown ----

static void ReportHitToProp(Collider& collider) {
    if (auto* prop = collider.object.GetInParents<InteractableObjectsCollisionController>()) prop->OnMissileHit(collider);
}

// A parked car gets a body only when a blast hits it. If it still has one, for example from an
// earlier blast, that body and its mass stay unchanged.
static void AddRigidBodyToParkedCar(Collider& collider, float mass) {
    auto* car = collider.object.GetInParents<StaticTrafficCar>();
    const bool hasRigidBody = collider.Body() != nullptr;
    if (!car || hasRigidBody) return;
    car->AddTemporaryBody();
    if (collider.Body()) collider.Body()->mass = mass;
}

static void StopAiCarAndNotifyDriver(Collider& collider) {
    // The car loses its driving speed, so the throw starts from rest.
    if (collider.Body()) collider.Body()->SetVelocity({});
    if (auto* driver = collider.object.GetInParents<AiCarContrtoller>()) driver->OnMissileHit();
}

void PrepareForBlast(Collider& collider, float parkedCarMass) {
    const std::string& tag = collider.object.tag;
    if (tag == "Obstacle") ReportHitToProp(collider);
    else if (tag == "Static_Vehicles") AddRigidBodyToParkedCar(collider, parkedCarMass);
    else if (tag == "AIVehicle" || tag == "Bot") StopAiCarAndNotifyDriver(collider);
}

// Returns the HalfSize of a prop or vehicle. Returns nothing if the size isn't known.
static std::optional<HalfSize> FindHalfSize(const Collider& collider) {
    const auto halfSizeOf = [](const auto* vehicle) { return vehicle ? std::optional(HalfSize{vehicle->vehicleWidth, vehicle->vehicleLength}) : std::nullopt; };
    const std::string& tag = collider.object.tag;
    const RigidBody* body = collider.Body();
    if (tag == "Obstacle") return halfSizeOf(collider.object.GetInParents<InteractableObjectsCollisionController>());
    // This works only while the parked car has no body, so the size has to be looked up before
    // PrepareForBlast() adds one.
    if (tag == "Static_Vehicles" && !body) return halfSizeOf(collider.object.GetInParents<StaticTrafficCar>());
    if (tag == "AIVehicle" || tag == "Bot") return halfSizeOf(collider.object.GetInParents<AiCarContrtoller>());
    if (tag == "Player" && body) return halfSizeOf(body->object.Get<CarControl>());
    return std::nullopt;
}

// ---- the blast ----

std::vector<Ref<RigidBody>> Blast::Explode() const {
    std::vector<Ref<RigidBody>> thrownBodies;
    const auto isThrown = [&](const RigidBody* body) { return std::find(thrownBodies.begin(), thrownBodies.end(), body) != thrownBodies.end(); };
    HalfSize halfSize; // declared outside the loop on purpose: an object of unknown size gets the last known size
    for (Collider* collider : Physics::OverlapSphere(centre, radius, layers, Triggers::Report)) {
        // A trigger without a tag is ignored, but a trigger with a tag can be hit like a solid
        // collider.
        const bool isSensor = collider->isTrigger && collider->object.tag.empty();
        const bool belongsToThrownBody = collider->Body() && isThrown(collider->Body()); // a body can have several colliders
        if (isSensor || belongsToThrownBody) continue;
        if (isProtected && isProtected(*collider)) continue;
        // This also runs for objects without a body, which are hit but not thrown. Such an object
        // is reported once for each of its colliders in the sphere.
        if (onHit) onHit(*collider);

        // The order matters: after PrepareForBlast(), a parked car has a body and FindHalfSize()
        // would no longer return its size.
        if (const auto knownHalfSize = FindHalfSize(*collider)) halfSize = *knownHalfSize;
        PrepareForBlast(*collider, settings.parkedCarMass);
        RigidBody* body = collider->Body(); // PrepareForBlast may have created this body
        if (!body || isThrown(body)) continue;
        thrownBodies.push_back(body);
        Throw(*body, collider->transform, halfSize);
    }
    return thrownBodies;
}

void Blast::Throw(RigidBody& body, const Transform& objectTransform, const HalfSize& halfSize) const {
    // Multiplying by the mass gives light and heavy bodies the same lift. With a liftSpeed of 5, a
    // body of 1200 kg gets an impulse of 6000, which is 5 m/s upwards. The impulse acts at the
    // side facing the source, so it can also make the body spin.
    const Vector3 liftImpulse{0, body.mass * settings.liftSpeed, 0};
    const Vector3 pointFacingSource = BaseBulletHandler::GetHitPosition(objectTransform, source, halfSize.width, halfSize.length);
    body.AddForceAt(liftImpulse, pointFacingSource, ForceMode::Impulse);
    // A large object can touch the sphere while its own position lies farther away. With a
    // pushRadius of 8 m, an object at 10 m is treated as if it were at 8 m.
    const float distance = std::min(Distance(source, objectTransform.Position()), pushRadius);
    body.AddExplosionForce(settings.ForceOnBody(body.mass, distance), source, pushRadius);
}

// ---- control of the thrown bodies ----

void ThrownBodies::SetBodies(std::vector<Ref<RigidBody>> newBodies) {
    bodies.clear();
    for (const Ref<RigidBody>& body : newBodies) bodies.push_back({body});
}

// These functions reduce a speed that is higher than dampenedAbove. The result can still be higher than that.

static float DampenSidewaysSpeed(float speed) {
    constexpr float dampenedAbove = 25; // m/s
    // 30 becomes 10 + 3 = 13 and -30 becomes -13, while exactly 25 stays 25. A speed of 200
    // becomes 30, which a second call reduces to 13.
    return std::abs(speed) > dampenedAbove ? std::copysign(10.0f, speed) + speed / 10 : speed;
}

static float DampenUpwardSpeed(float speed) {
    constexpr float dampenedAbove = 15; // m/s
    // 30 becomes 2 + 10 = 12. Falling speeds are negative, so they are never reduced here.
    return speed > dampenedAbove ? speed / 15 + 10 : speed;
}

Vector3 ThrownBodies::DampenHighVelocity(Vector3 velocity) {
    return {DampenSidewaysSpeed(velocity.x), DampenUpwardSpeed(velocity.y), DampenSidewaysSpeed(velocity.z)};
}

void ThrownBodies::DampenHighSpeeds() {
    for (const ThrownBody& thrownBody : bodies) {
        if (!thrownBody.body) continue;
        const Vector3 velocity = thrownBody.body->Velocity();
        const Vector3 dampenedVelocity = DampenHighVelocity(velocity);
        // Bodies below the limits are left alone, so their velocity isn't overwritten without
        // need.
        if (dampenedVelocity != velocity) thrownBody.body->SetVelocity(dampenedVelocity);
    }
}

void ThrownBodies::PushFallingBodiesDown() {
    for (ThrownBody& thrownBody : bodies) {
        if (!thrownBody.body) {
            bodies.clear(); // when one body has been destroyed, stop controlling the others, too
            // The loop can't continue here, because clear() has invalidated its iterators.
            return;
        }
        const bool isFalling = thrownBody.body->Velocity().y < 0;
        if (!isFalling || !thrownBody.canApplyDownForce) continue;
        // Each body gets the push once after SetBodies(). A body that is still rising keeps its
        // flag and is pushed in a later call, when it falls.
        thrownBody.canApplyDownForce = false;
        thrownBody.body->AddForce({0, -1, 0}, ForceMode::Acceleration);
    }
}

} // namespace zento
