/*
 * Switches a parked car between a trigger without a body and a solid collider with one. AddBody
 * makes it solid on the first frame, after a blast, or when something with a listed tag enters;
 * RemoveBodySoon starts the routine that turns it back. The flag hasRigidbody keeps a car that is
 * already solid from being pushed aside again, and Frame turns the wheels only while rb is set.
 */
#include "game/world/StaticTrafficCar.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/world/PushAside.h"

namespace zento {

static const RegisterComponent<StaticTrafficCar> staticTrafficCar("StaticTrafficCar");

void StaticTrafficCar::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("wheels", wheels)("weight", weight)("minSpeedToRotate", minSpeedToRotate);
    fields("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength)("vehicleHeight", vehicleHeight);
}

void StaticTrafficCar::FirstFrame() {
    boxCollider = object.Get<Collider>();
    if (!boxCollider) return LogError(object.Path(), ": a parked car needs a collider");
    AddTemporaryBody(); // it settles on the ground
}

void StaticTrafficCar::Frame() {
    if (!rb) return;
    const Vector3 velocity = rb->Velocity();
    if (velocity.Length() <= minSpeedToRotate) return;
    constexpr float radius = 0.34f; // m
    // Distance over radius is the angle in radians: 10 m/s straight ahead for 0.02 s is 0.2 m, or
    // about 34 degrees. Sliding sideways turns nothing.
    const float degrees = Dot(velocity, transform.Forward()) * Time::Delta() / radius * radiansToDegrees;
    for (SceneObject* wheel : wheels)
        if (wheel) wheel->transform.SetLocalRotation(wheel->transform.LocalRotation() * Quaternion::AngleAxis(degrees, moveDir));
}

// ---- pushed ----

// Of what runs into it, in units of its own: 2.2 for each m/s of a body, and for each km/h of another racer.
static float Impact(const Collider& other) {
    constexpr float scale = 2.2f;
    if (other.object.tag == "Opponent") return MultiplayerPlayersController::OpponentCarSpeed(other) * scale;
    return other.Body() ? other.Body()->Velocity().Length() * scale : 0;
}

void StaticTrafficCar::TriggerEntered(Collider& other) {
    static const std::set<std::string> pushing{"Player", "Opponent", "Bullet", "Bot", "AIVehicle", "Static_Vehicles"};
    const std::string& tag = other.object.tag;
    if (hasRigidbody || !boxCollider || !pushing.contains(tag)) return;
    if (tag != "Bullet") {
        carDirection = (other.transform.Position() - transform.Position()).Normalized();
        // A body at 15 m/s has an impact of 33, which moves the car 0.74 m. From 150 on the
        // distance stays at 2.3 m.
        PushAside(*boxCollider, -carDirection, Clamp01(Impact(other) / 150) * 2 + 0.3f);
    }
    AddBody();
}

void StaticTrafficCar::TriggerLeft(Collider&) { RemoveBodySoon(); }

void StaticTrafficCar::AddTemporaryBody() {
    AddBody();
    RemoveBodySoon();
}

void StaticTrafficCar::AddBody() {
    if (!boxCollider) return;
    rb = object.Get<RigidBody>();
    if (!rb) rb = &object.Add<RigidBody>();
    rb->mass = weight;
    rb->isInterpolated = true;
    boxCollider->isTrigger = false;
    hasRigidbody = true;
}

void StaticTrafficCar::RemoveBodySoon() {
    // The exchange sets the flag and returns its old value, so calls during a running removal
    // start no second routine.
    if (hasRigidbody && !std::exchange(isRemovingRigidbody, true)) StartRoutine(RemoveBody());
}

Routine StaticTrafficCar::RemoveBody() {
    constexpr float settled = 0.5f; // m/s; one that still flies or rolls would stop in the air
    constexpr int mostTries = 10;
    co_await Seconds(3);
    // Ten waits of half a second after the first three seconds: the body goes after about 8 s at
    // the latest, even if it still moves.
    for (int i = 0; i < mostTries && rb && rb->Velocity().Length() > settled; ++i) co_await Seconds(0.5f);
    if (rb) World::DestroyNow(rb);
    rb = nullptr;
    boxCollider->isTrigger = true;
    hasRigidbody = isRemovingRigidbody = false;
}

} // namespace zento
