/*
 * Flies a projectile along an arc from a start to a target and supplies the blast for its end.
 * Initialize has to come first, because it sets the start position that AddImpulse and FixedStep
 * work from. AddImpulse stores the launch velocity, and FixedStep turns it into movement while
 * canMove is true. When a suitable object is touched, canMove is cleared and OnHit of the derived
 * class takes over.
 */
#include "game/combat/missiles/ArcBullet.h"

#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/vehicle/camera/CameraControls.h"

#include <algorithm>

namespace zento {

void ArcBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, float arcGravity, float radius) {
    BaseBulletHandler::Initialize(weapon, layers);
    // Equal positions mean that the first FixedStep finds no earlier movement, so the impulse
    // alone sets the launch speed.
    startPos = lastPos = start;
    targetPos = target;
    gravity = arcGravity;
    radiusToEffect = radius;
    impulse = {};
    canMove = false;
    if (RigidBody* body = GetRigidbody()) body->Teleport(start, transform.Rotation());
    else transform.SetPosition(start);
}

void ArcBullet::AddImpulse(Vector3 launchVelocity) {
    impulse += launchVelocity;
    if (RigidBody* body = GetRigidbody()) {
        body->isKinematic = false;
        body->usesGravity = false; // FixedStep applies the arc's own gravity
        // A zero vector has no direction to look along.
        if (launchVelocity != Vector3{}) body->Teleport(startPos, Quaternion::LookRotation(launchVelocity));
    }
    BaseBulletHandler::AddImpulse(launchVelocity);
}

// Moves the projectile with Verlet integration. Each step repeats the movement of the previous step and adds the effect of gravity.
void ArcBullet::FixedStep() {
    RigidBody* body = canMove ? GetRigidbody() : nullptr;
    if (!body) return;
    const float timeStep = Time::FixedDelta();
    const Vector3 position = body->Position();
    // Speed exists only as the distance between two positions, so moving the body by other means
    // would change its speed. Example with 0.02 s steps, gravity 10 and an upward launch at 20
    // m/s: the first step climbs 0.4 - 0.004 = 0.396 m, the second 0.396 - 0.004 = 0.392 m.
    const Vector3 movement = position - lastPos + impulse * timeStep - Vector3{0, gravity * timeStep * timeStep, 0};
    lastPos = position;
    impulse = {};
    if (movement != Vector3{}) body->MoveRotation(Quaternion::LookRotation(movement));
    body->MovePosition(position + movement);
}

// Projects the path flown so far onto the line from start to target: 25 m along a 100 m line gives
// 2500 / 10000 = 0.25. The result isn't clamped, so it exceeds 1 beyond the target.
float ArcBullet::FlightProgress() const {
    const auto horizontal = [](Vector3 v) { return Vector3{v.x, 0, v.z}; };
    const Vector3 startToTarget = horizontal(targetPos - startPos);
    const Vector3 startToProjectile = horizontal(transform.Position() - startPos);
    const float squaredLength = startToTarget.LengthSquared();
    return squaredLength > 0 ? Dot(startToProjectile, startToTarget) / squaredLength : 0;
}

bool ArcBullet::IsStoppedBy(const std::string& tag) const {
    static const char* const tags[] = {"PowerUpRamp", "Ramp",     "Walls",           "Player",  "Opponent",  "Sand",
                                       "Divider",     "RoadRamp", "Static_Vehicles", "Pillers", "AIVehicle", "Shield_Car",
                                       "Arrows",      "Road",     "Arrows-Movable",  "Bot",     "Ground"};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}

void ArcBullet::TriggerEntered(Collider& other) {
    if (!canMove || !IsStoppedBy(other.object.tag) || IsShootersCar(other)) return;
    // Cleared before OnHit, so that a second trigger can't report another hit.
    canMove = false;
    OnHit(other);
}

std::vector<Ref<RigidBody>> ArcBullet::Explode(const BlastSettings& settings, Vector3 centre) {
    const auto isProtected = [this](const Collider& collider) {
        const bool isShieldedPlayer = collider.object.tag == "Player" && collider.Body() && IsShielded(*collider.Body());
        return collider.object.tag == "Shield_Car" || IsShootersCar(collider) || isShieldedPlayer;
    };
    const auto reportHitOpponent = [this](const Collider& collider) {
        if (collider.object.tag == "Opponent") ReportHitToServer(collider);
    };
    const Blast blast{
        .settings = settings,
        .centre = centre,
        .radius = radiusToEffect,
        .layers = checkTargetRaycastLayer,
        .source = transform.Position(),
        .pushRadius = radiusToEffect,
        .isProtected = isProtected,
        .onHit = reportHitOpponent,
    };
    return blast.Explode();
}

void ArcBullet::JitterCameraIfNear(Vector3 explosionPosition) const {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !baseWeaponHandler) return;
    constexpr float maxDistance = 60; // m
    // Falls linearly to 0 at 60 m. At 15 m it is 0.75, which gives a jitter of 1.875.
    const float strength = 1 - Distance(camera->transform.Position(), explosionPosition) / maxDistance;
    if (strength > 0) baseWeaponHandler->JitterCamera(2.5f * strength, 0.9f);
}

} // namespace zento
