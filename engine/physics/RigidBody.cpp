#include "engine/physics/RigidBody.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

#include <algorithm>

namespace engine {

constexpr float fastest = 500; // m/s; beyond it only numbers gone wrong

static bool IsUsable(const RigidBody& body, Vector3 value, const char* what) {
    if (value.IsFinite()) return true;
    LogError(body.object.Path(), ": RigidBody: ", what, " is no number; ignored");
    return false;
}

static Vector3 Limited(Vector3 value, float length) {
    const float size = value.Length();
    return size > length ? value * (length / size) : value;
}

void RigidBody::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mass", mass)("drag", drag)("angularDrag", angularDrag)("usesGravity", usesGravity)("isKinematic", isKinematic)("isInterpolated", isInterpolated)(
        "isContinuous", isContinuous)("movableAxes", movableAxes)("turnableAxes", turnableAxes)("maximumAngularSpeed", maximumAngularSpeed)("centreOfMass",
                                                                                                                                            chosenCentreOfMass);
}

void RigidBody::Created() {
    if (chosenCentreOfMass) centreOfMass = *chosenCentreOfMass;
}

float RigidBody::InverseMass() const { return isKinematic ? 0 : 1 / std::clamp(mass, 1e-3f, 1e9f); }

Vector3 RigidBody::InverseInertia(Vector3 value) const {
    // That of a box as large as all colliders.
    const Vector3 square = extents * extents;
    const float third = 3 * InverseMass();
    const Vector3 inverse{third / (square.y + square.z), third / (square.x + square.z), third / (square.x + square.y)};
    return rotation * (inverse * (rotation.Inverse() * value)) * turnableAxes;
}

void RigidBody::WakeUp() { isAsleep = false; }

void RigidBody::SetVelocity(Vector3 value) {
    if (!IsUsable(*this, value, "the velocity")) return;
    velocity = Limited(value, fastest);
    WakeUp();
}

void RigidBody::SetAngularVelocity(Vector3 value) {
    if (!IsUsable(*this, value, "the angular velocity")) return;
    angularVelocity = Limited(value, maximumAngularSpeed);
    WakeUp();
}

Vector3 RigidBody::VelocityAt(Vector3 worldPoint) const { return velocity + Cross(angularVelocity, worldPoint - WorldCentreOfMass()); }

void RigidBody::SetCentreOfMass(Vector3 local) {
    if (!IsUsable(*this, local, "the centre of mass")) return;
    velocity += Cross(angularVelocity, rotation * (local - centreOfMass)); // the body itself moves on as it did
    chosenCentreOfMass = centreOfMass = local;
}

void RigidBody::Push(Vector3 push, Vector3 turn, ForceMode mode) {
    if (!IsUsable(*this, push, "a force") || !IsUsable(*this, turn, "a torque") || isKinematic) return;
    switch (mode) {
    case ForceMode::Force:
        force += push;
        torque += turn;
        break;
    case ForceMode::Impulse:
        velocity += push * InverseMass();
        angularVelocity += InverseInertia(turn);
        break;
    case ForceMode::Acceleration:
        acceleration += push;
        angularAcceleration += turn;
        break;
    case ForceMode::VelocityChange:
        velocity += push;
        angularVelocity += turn;
        break;
    }
    LimitVelocities();
    WakeUp();
}

void RigidBody::AddForce(Vector3 value, ForceMode mode) { Push(value, {}, mode); }
void RigidBody::AddRelativeForce(Vector3 value, ForceMode mode) { Push(rotation * value, {}, mode); }
void RigidBody::AddTorque(Vector3 value, ForceMode mode) { Push({}, value, mode); }
void RigidBody::AddRelativeTorque(Vector3 value, ForceMode mode) { Push({}, rotation * value, mode); }

void RigidBody::AddForceAt(Vector3 value, Vector3 worldPoint, ForceMode mode) {
    // What ignores the mass still turns the body as a force of that size would.
    if (mode == ForceMode::Acceleration) return AddForceAt(value * mass, worldPoint, ForceMode::Force);
    if (mode == ForceMode::VelocityChange) return AddForceAt(value * mass, worldPoint, ForceMode::Impulse);
    Push(value, Cross(worldPoint - WorldCentreOfMass(), value), mode);
}

void RigidBody::AddExplosionForce(float strength, Vector3 centre, float radius, float upwards, ForceMode mode) {
    Vector3 nearest = WorldCentreOfMass();
    float distance = Distance(nearest, centre);
    for (const Collider* collider : colliders) {
        if (collider->isTrigger) continue;
        const Vector3 point = collider->ClosestPoint(centre);
        if (Distance(point, centre) >= distance) continue;
        distance = Distance(point, centre);
        nearest = point;
    }
    if (radius > 0 && distance >= radius) return;
    const Vector3 source = centre - Vector3::Up() * upwards;
    // From inside the body the blast pushes it as a whole.
    Vector3 direction = nearest - source;
    if (direction.Length() < 1e-3f) direction = WorldCentreOfMass() - source;
    direction = direction.Length() < 1e-3f ? Vector3::Up() : direction.Normalized();
    AddForceAt(direction * (radius > 0 ? strength * (1 - distance / radius) : strength), nearest, mode);
}

void RigidBody::MovePosition(Vector3 worldPosition) {
    if (!IsUsable(*this, worldPosition, "a position")) return;
    nextPosition = worldPosition;
    WakeUp();
}

void RigidBody::MoveRotation(const Quaternion& worldRotation) {
    nextRotation = worldRotation.Normalized();
    WakeUp();
}

void RigidBody::Teleport(Vector3 worldPosition, const Quaternion& worldRotation) {
    if (!IsUsable(*this, worldPosition, "a position")) return;
    transform.SetPose(worldPosition, worldRotation);
    position = worldPosition;
    rotation = worldRotation.Normalized();
    Physics::Place(*this);
    WakeUp();
}

void RigidBody::Stop() {
    velocity = angularVelocity = {};
    force = torque = acceleration = angularAcceleration = {};
}

void RigidBody::LimitVelocities() {
    if (!velocity.IsFinite()) velocity = {};
    if (!angularVelocity.IsFinite()) angularVelocity = {};
    velocity = Limited(velocity, fastest) * movableAxes;
    angularVelocity = Limited(angularVelocity, maximumAngularSpeed) * turnableAxes;
}

void RigidBody::IntegrateForces(float seconds) {
    if (usesGravity) acceleration += Physics::gravity;
    velocity += (force * InverseMass() + acceleration) * seconds;
    angularVelocity += (InverseInertia(torque) + angularAcceleration) * seconds;
    force = torque = acceleration = angularAcceleration = {};
    velocity *= Clamp01(1 - drag * seconds);
    angularVelocity *= Clamp01(1 - angularDrag * seconds);
    LimitVelocities();
}

static const RegisterComponent<RigidBody> rigidBody("RigidBody");

} // namespace engine
