/*
 * Holds the motion of a body between steps: it takes forces, velocities and target poses from
 * callers and turns them into a new velocity. Continuous forces and accelerations are summed up in
 * members until IntegrateForces applies them over the time step and clears the sums, while
 * impulses and velocity changes act at once. The AddForce variants and AddExplosionForce all end
 * in AddForceAndTorque, which works in world space and ignores kinematic bodies. Vectors that
 * aren't finite are logged and dropped, so that they can't spread into the stored motion.
 */
#include "engine/physics/RigidBody.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

#include <algorithm>

namespace engine {

constexpr float maxSpeed = 500; // m/s; a higher speed can only come from a wrong calculation

static bool CheckIsFinite(const RigidBody& body, Vector3 value, const char* valueName) {
    if (value.IsFinite()) return true;
    LogError(body.object.Path(), ": RigidBody: ", valueName, " is no number; ignored");
    return false;
}

// Keeps the direction and shortens only vectors that are too long. With a limit of 500, a length
// of 1000 is scaled by 0.5. A zero vector is returned before any division.
static Vector3 LimitLength(Vector3 value, float maxLength) {
    const float length = value.Length();
    return length > maxLength ? value * (maxLength / length) : value;
}

void RigidBody::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mass", mass)("drag", drag)("angularDrag", angularDrag)("usesGravity", usesGravity)("isKinematic", isKinematic);
    fields("isInterpolated", isInterpolated)("isContinuous", isContinuous)("movableAxes", movableAxes)("turnableAxes", turnableAxes);
    fields("maximumAngularSpeed", maximumAngularSpeed)("centreOfMass", chosenCentreOfMass);
}

// Without a chosen centre, `centreOfMass` keeps the value it already has.
void RigidBody::Created() {
    if (chosenCentreOfMass) centreOfMass = *chosenCentreOfMass;
}

// A kinematic body acts as if its mass were infinite, so forces and torques contribute nothing.
// The clamp prevents a division by zero: a mass of 0 counts as 0.001 and gives 1000.
float RigidBody::InverseMass() const { return isKinematic ? 0 : 1 / std::clamp(mass, 1e-3f, 1e9f); }

// The moment of inertia is that of a box that contains all solid colliders.
Vector3 RigidBody::MultiplyByInverseInertia(Vector3 value) const {
    // `extents` are half the side lengths, hence the factor 3 below. With a mass of 3 and extents
    // of (1, 1, 2), the inverse inertia around x is 3 / 3 / (1 + 4) = 0.2.
    const Vector3 squaredExtents = extents * extents;
    const float factor = 3 * InverseMass();
    const Vector3 inverseInertia{factor / (squaredExtents.y + squaredExtents.z), factor / (squaredExtents.x + squaredExtents.z),
                                 factor / (squaredExtents.x + squaredExtents.y)};
    // The inertia is known along the axes of the body, so the value is turned into local space and
    // back. `turnableAxes` is applied last because it refers to world axes.
    const Vector3 localValue = rotation.Inverse() * value;
    return rotation * (inverseInertia * localValue) * turnableAxes;
}

void RigidBody::WakeUp() { isAsleep = false; }

// ---- velocity ----

void RigidBody::SetVelocity(Vector3 metresPerSecond) {
    if (!CheckIsFinite(*this, metresPerSecond, "the velocity")) return;
    velocity = LimitLength(metresPerSecond, maxSpeed);
    WakeUp();
}

void RigidBody::SetAngularVelocity(Vector3 radiansPerSecond) {
    if (!CheckIsFinite(*this, radiansPerSecond, "the angular velocity")) return;
    angularVelocity = LimitLength(radiansPerSecond, maximumAngularSpeed);
    WakeUp();
}

// `velocity` belongs to the centre of mass; the cross product adds what the rotation contributes
// at the point.
Vector3 RigidBody::VelocityAt(Vector3 worldPoint) const { return velocity + Cross(angularVelocity, worldPoint - WorldCentreOfMass()); }

void RigidBody::SetCentreOfMass(Vector3 localPoint) {
    if (!CheckIsFinite(*this, localPoint, "the centre of mass")) return;
    // `velocity` is the velocity of the centre of mass. If the body is turning, the new centre moves at a different velocity.
    velocity += Cross(angularVelocity, rotation * (localPoint - centreOfMass));
    // Must stay after the correction above, which needs the old centre.
    centreOfMass = localPoint;
    chosenCentreOfMass = localPoint;
}

void RigidBody::LimitVelocities() {
    // This has to come before LimitLength, which can't repair such values: a comparison with NaN
    // is false, and scaling an infinite vector yields NaN.
    if (!velocity.IsFinite()) velocity = {};
    if (!angularVelocity.IsFinite()) angularVelocity = {};
    velocity = LimitLength(velocity, maxSpeed) * movableAxes;
    angularVelocity = LimitLength(angularVelocity, maximumAngularSpeed) * turnableAxes;
}

// ---- forces ----

void RigidBody::AddForceAndTorque(Vector3 addedForce, Vector3 addedTorque, ForceMode mode) {
    if (!CheckIsFinite(*this, addedForce, "a force") || !CheckIsFinite(*this, addedTorque, "a torque") || isKinematic) return;
    switch (mode) {
    case ForceMode::Force:
        force += addedForce;
        torque += addedTorque;
        break;
    case ForceMode::Impulse:
        velocity += addedForce * InverseMass();
        angularVelocity += MultiplyByInverseInertia(addedTorque);
        break;
    // Unlike a force, this doesn't depend on the mass or the inertia.
    case ForceMode::Acceleration:
        acceleration += addedForce;
        angularAcceleration += addedTorque;
        break;
    case ForceMode::VelocityChange:
        velocity += addedForce;
        angularVelocity += addedTorque;
        break;
    }
    LimitVelocities();
    WakeUp();
}

void RigidBody::AddForce(Vector3 addedForce, ForceMode mode) { AddForceAndTorque(addedForce, {}, mode); }
void RigidBody::AddRelativeForce(Vector3 localForce, ForceMode mode) { AddForceAndTorque(rotation * localForce, {}, mode); }
void RigidBody::AddTorque(Vector3 addedTorque, ForceMode mode) { AddForceAndTorque({}, addedTorque, mode); }
void RigidBody::AddRelativeTorque(Vector3 localTorque, ForceMode mode) { AddForceAndTorque({}, rotation * localTorque, mode); }

void RigidBody::AddForceAt(Vector3 addedForce, Vector3 worldPoint, ForceMode mode) {
    // How fast the body turns depends on its mass, so these two modes are converted to forces.
    if (mode == ForceMode::Acceleration) return AddForceAt(addedForce * mass, worldPoint, ForceMode::Force);
    // The mass cancels out again for the linear part: a change of 3 m/s at a mass of 2 becomes an
    // impulse of 6, which AddForceAndTorque divides by 2.
    if (mode == ForceMode::VelocityChange) return AddForceAt(addedForce * mass, worldPoint, ForceMode::Impulse);
    // A force whose line passes through the centre of mass gives no torque.
    AddForceAndTorque(addedForce, Cross(worldPoint - WorldCentreOfMass(), addedForce), mode);
}

void RigidBody::AddExplosionForce(float maxForce, Vector3 centre, float radius, float upwards, ForceMode mode) {
    // Starts with the centre of mass, so a body without solid colliders is still pushed. A
    // collider point replaces it only if it is nearer to the explosion.
    Vector3 nearestPoint = WorldCentreOfMass();
    float nearestDistance = Distance(nearestPoint, centre);
    for (const Collider* collider : colliders) {
        if (collider->isTrigger) continue;
        const Vector3 point = collider->ClosestPoint(centre);
        if (Distance(point, centre) >= nearestDistance) continue;
        nearestDistance = Distance(point, centre);
        nearestPoint = point;
    }
    const bool isOutOfReach = radius > 0 && nearestDistance >= radius;
    if (isOutOfReach) return;

    constexpr float minOffset = 1e-3f; // m; a shorter offset has no useful direction
    // `upwards` lowers the point from which the push seems to come, so the body is thrown up more.
    // Reach and strength still use the real centre.
    const Vector3 source = centre - Vector3::Up() * upwards;
    Vector3 offset = nearestPoint - source;
    if (offset.Length() < minOffset) offset = WorldCentreOfMass() - source; // the explosion is inside the body
    const Vector3 direction = offset.Length() < minOffset ? Vector3::Up() : offset.Normalized();
    // Falls linearly to 0 at the radius: a force of 100 with a radius of 10 is 60 at a distance of
    // 4. A radius of 0 or less means full force at any distance.
    const float forceAtDistance = radius > 0 ? maxForce * (1 - nearestDistance / radius) : maxForce;
    AddForceAt(direction * forceAtDistance, nearestPoint, mode);
}

void RigidBody::IntegrateForces(float seconds) {
    // Added to the acceleration, so it is independent of mass and is cleared with the other sums
    // below.
    if (usesGravity) acceleration += Physics::gravity;
    velocity += (force * InverseMass() + acceleration) * seconds;
    angularVelocity += (MultiplyByInverseInertia(torque) + angularAcceleration) * seconds;
    force = torque = acceleration = angularAcceleration = {};
    // With a drag of 2 and a step of 0.02 s, 96% of the velocity remains. The clamp keeps a large
    // drag from reversing the motion.
    velocity *= Clamp01(1 - drag * seconds);
    angularVelocity *= Clamp01(1 - angularDrag * seconds);
    LimitVelocities();
}

// ---- moving the body ----

void RigidBody::MovePosition(Vector3 worldPosition) {
    if (!CheckIsFinite(*this, worldPosition, "a position")) return;
    // Only the target is stored here; unlike in Teleport, the current pose stays as it is.
    nextPosition = worldPosition;
    WakeUp();
}

void RigidBody::MoveRotation(const Quaternion& worldRotation) {
    nextRotation = worldRotation.Normalized();
    WakeUp();
}

void RigidBody::Teleport(Vector3 worldPosition, const Quaternion& worldRotation) {
    if (!CheckIsFinite(*this, worldPosition, "a position")) return;
    transform.SetPose(worldPosition, worldRotation);
    position = worldPosition;
    rotation = worldRotation.Normalized();
    // Has to follow the changes above, because it expects the new pose to be set already.
    Physics::ApplyTeleport(*this);
    WakeUp();
}

void RigidBody::Stop() {
    velocity = angularVelocity = {};
    // Pending forces are dropped too, otherwise the next IntegrateForces would set the body moving
    // again.
    force = torque = acceleration = angularAcceleration = {};
}

static const RegisterComponent<RigidBody> rigidBody("RigidBody");

} // namespace engine
