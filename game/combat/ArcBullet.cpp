/*
 * Moves a projectile along an arc that it computes itself, and finds what its blast hits.
 * Initialize must come first, since it sets the start that AddImpulse teleports to. AddImpulse
 * then lets FixedStep move the projectile until TriggerEntered passes a hit to the derived class
 * through HitAt.
 */
#include "game/combat/ArcBullet.h"

#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"

#include <algorithm>

namespace zento {

void ArcBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, float itsGravity, float radius) {
    BaseBulletHandler::Initialize(weapon, layers);
    // Equal positions mean no speed, so the first step moves by the impulse and gravity alone.
    startPos = lastPos = start;
    targetPos = target;
    gravity = itsGravity;
    radiusToEffect = radius;
    impulse = {};
    canMove = false;
    if (RigidBody* body = GetRigidbody()) body->Teleport(start, transform.Rotation());
    else transform.SetPosition(start);
}

void ArcBullet::AddImpulse(Vector3 launch) {
    impulse += launch;
    if (RigidBody* body = GetRigidbody()) {
        body->isKinematic = false;
        // FixedStep applies the projectile's own gravity instead.
        body->usesGravity = false;
        if (launch != Vector3{}) body->Teleport(startPos, Quaternion::LookRotation(launch));
    }
    BaseBulletHandler::AddImpulse(launch);
}

void ArcBullet::FixedStep() {
    RigidBody* body = canMove ? GetRigidbody() : nullptr;
    if (!body) return;
    const float step = Time::FixedDelta();
    const Vector3 place = body->Position();
    // The way of the last step stands for the velocity. With steps of 0.02 s, a level launch at 50
    // m/s and gravity 10, the first step goes 1 m forward and 0.004 m down, the second 1 m forward
    // and 0.008 m down.
    const Vector3 way = place - lastPos + impulse * step - Vector3{0, gravity * step * step, 0};
    lastPos = place;
    impulse = {};
    if (way != Vector3{}) body->MoveRotation(Quaternion::LookRotation(way));
    body->MovePosition(place + way);
}

float ArcBullet::Progress() const {
    const auto onGround = [](Vector3 v) { return Vector3{v.x, 0, v.z}; };
    const Vector3 whole = onGround(targetPos - startPos);
    const float length = whole.LengthSquared();
    // Projects the way so far onto the line to the target: 25 m along a 100 m line gives 2500 /
    // 10000 = 0.25, however far to the side. The result can be below 0 or above 1.
    return length > 0 ? Dot(onGround(transform.Position() - startPos), whole) / length : 0;
}

bool ArcBullet::StopsAt(const std::string& tag) const {
    static const char* const tags[] = {"PowerUpRamp", "Ramp",     "Walls",           "Player",  "Opponent",  "Sand",
                                       "Divider",     "RoadRamp", "Static_Vehicles", "Pillers", "AIVehicle", "Shield_Car",
                                       "Arrows",      "Road",     "Arrows-Movable",  "Bot",     "Ground"};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}

void ArcBullet::TriggerEntered(Collider& other) {
    if (!canMove || !StopsAt(other.object.tag) || IsOwnCar(other)) return;
    // Cleared before HitAt, so that a second collider in the same step doesn't count as another
    // hit.
    canMove = false;
    HitAt(other);
}

std::vector<Ref<RigidBody>> ArcBullet::Explode(const BlastSettings& settings, Vector3 centre) {
    const auto meet = [this](Collider& hit, Outline& outline) {
        const std::string& tag = hit.object.tag;
        if (tag == "Shield_Car" || IsOwnCar(hit)) return false;
        if (tag == "Opponent") ReportHit(hit);
        if (tag != "Player" || !hit.Body()) return true;
        if (IsShielded(*hit.Body())) return false;
        if (const auto* car = hit.Body()->object.Get<CarControl>()) outline = {car->vehicleWidth, car->vehicleLength};
        return true;
    };
    return Blast{settings, centre, radiusToEffect, checkTargetRaycastLayer, transform.Position(), radiusToEffect, meet}.Explode();
}

void ArcBullet::ShakeCamera(Vector3 centre) const {
    const CameraControls* camera = CameraControls::instance;
    constexpr float feltTo = 60; // m
    // Falls evenly from 1 at the blast to 0 at 60 m: at 15 m it is 0.75, which gives a strength of
    // 1.875.
    const float nearness = camera ? 1 - Distance(camera->transform.Position(), centre) / feltTo : 0;
    if (nearness > 0 && baseWeaponHandler) baseWeaponHandler->JitterCamera(2.5f * nearness, 0.9f);
}

} // namespace zento
