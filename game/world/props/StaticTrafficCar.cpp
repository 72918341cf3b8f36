#include "game/world/props/StaticTrafficCar.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/world/props/PushAside.h"

namespace zento {

static const RegisterComponent<StaticTrafficCar> staticTrafficCar("StaticTrafficCar");

void StaticTrafficCar::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("wheels", wheels)("weight", weight)("minSpeedToRotate", minSpeedToRotate);
    fields("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength)("vehicleHeight", vehicleHeight);
}

void StaticTrafficCar::FirstFrame() {
    boxCollider = object.Get<Collider>();
    if (!boxCollider) {
        LogError(object.Path(), ": a parked car needs a collider");
        return;
    }
    AddTemporaryBody(); // the car drops to the ground
}

void StaticTrafficCar::Frame() {
    if (!rb) return;
    const Vector3 velocity = rb->Velocity();
    if (velocity.Length() <= minSpeedToRotate) return;
    constexpr float wheelRadius = 0.34f; // metres
    const float degrees = Dot(velocity, transform.Forward()) * Time::Delta() / wheelRadius * radiansToDegrees;
    for (SceneObject* wheel : wheels)
        if (wheel) wheel->transform.SetLocalRotation(wheel->transform.LocalRotation() * Quaternion::AngleAxis(degrees, moveDir));
}

// ---- hits ----

// Returns the strength of a hit: 2.2 times the speed of the other object. The speed is in km/h for opponents and in m/s for everything else.
static float HitStrength(const Collider& other) {
    constexpr float factor = 2.2f;
    if (other.object.tag == "Opponent") return MultiplayerPlayersController::OpponentCarSpeed(other) * factor;
    return other.Body() ? other.Body()->Velocity().Length() * factor : 0;
}

void StaticTrafficCar::TriggerEntered(Collider& other) {
    static const std::set<std::string> tagsThatAddBody{"Player", "Opponent", "Bullet", "Bot", "AIVehicle", "Static_Vehicles"};
    const std::string& tag = other.object.tag;
    if (hasRigidbody || !boxCollider || !tagsThatAddBody.contains(tag)) return;
    if (tag != "Bullet") {
        carDirection = (other.transform.Position() - transform.Position()).Normalized();
        constexpr float minPushDistance = 0.3f;       // metres
        constexpr float pushDistanceFromStrength = 2; // metres; added at `strengthOfLongestPush`, and proportionally less for weaker hits
        constexpr float strengthOfLongestPush = 150;
        const float pushDistance = Clamp01(HitStrength(other) / strengthOfLongestPush) * pushDistanceFromStrength + minPushDistance;
        PushAside(*boxCollider, -carDirection, pushDistance);
    }
    AddBody();
}

void StaticTrafficCar::TriggerLeft(Collider&) { RemoveBodySoon(); }

// ---- the temporary rigid body ----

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
    if (!hasRigidbody || isRemovingRigidbody) return;
    isRemovingRigidbody = true;
    StartRoutine(RemoveBody());
}

Routine StaticTrafficCar::RemoveBody() {
    constexpr float maxRestSpeed = 0.5f; // m/s; a faster car may still be in the air and would stay there without its body
    constexpr int maxExtraWaits = 10;
    co_await Seconds(3);
    for (int i = 0; i < maxExtraWaits && rb && rb->Velocity().Length() > maxRestSpeed; ++i) co_await Seconds(0.5f);
    if (rb) World::DestroyNow(rb);
    rb = nullptr;
    boxCollider->isTrigger = true;
    hasRigidbody = false;
    isRemovingRigidbody = false;
}

} // namespace zento
