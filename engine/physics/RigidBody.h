#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"

#include <optional>
#include <vector>

namespace engine {

class Collider;
class WheelCollider;
struct BodyState;
struct WheelSolver;

// The unit of the value that AddForce and similar functions take, and what it does.
enum class ForceMode {
    Force,          // N; acts during the next step
    Impulse,        // N·s; changes the velocity immediately
    Acceleration,   // m/s²; acts during the next step; the mass doesn't matter
    VelocityChange, // m/s; changes the velocity immediately; the mass doesn't matter
};

// Lets physics move an object, together with all colliders on the object and its children. If the game changes the object's transform, the
// body continues from there at the same velocity.
class RigidBody : public Component {
public:
    float mass = 1;            // kg
    float drag = 0;            // fraction of the velocity that is lost per second
    float angularDrag = 0.05f; // fraction of the angular velocity that is lost per second
    bool usesGravity = true;
    bool isKinematic = false;       // true: only the game moves this body; it pushes other bodies, but they don't push it
    Vector3 kinematicVelocity;      // m/s; velocity of a kinematic body for collisions, if the game moves it by its transform
    bool isInterpolated = false;    // true: the transform moves smoothly in each frame, not only in each physics step
    bool isContinuous = false;      // true: doesn't pass through thin obstacles at high speed
    Vector3 movableAxes{1, 1, 1};   // 0: can't move along this axis of the world; 1: can
    Vector3 turnableAxes{1, 1, 1};  // 0: can't turn about this axis of the world; 1: can
    float maximumAngularSpeed = 10; // radians per second

    Vector3 Velocity() const { return velocity; }               // m/s; velocity of the centre of mass
    Vector3 AngularVelocity() const { return angularVelocity; } // radians per second; a positive y turns to the right
    void SetVelocity(Vector3 metresPerSecond);
    void SetAngularVelocity(Vector3 radiansPerSecond);
    Vector3 VelocityAt(Vector3 worldPoint) const; // m/s; velocity of the point of the body that is at `worldPoint`

    // The centre of mass is in the middle of all colliders, unless SetCentreOfMass chooses another point.
    Vector3 WorldCentreOfMass() const { return position + rotation * centreOfMass; }
    void SetCentreOfMass(Vector3 localPoint);

    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
    void AddRelativeForce(Vector3 localForce, ForceMode mode = ForceMode::Force);
    void AddForceAt(Vector3 force, Vector3 worldPoint, ForceMode mode = ForceMode::Force);
    void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
    void AddRelativeTorque(Vector3 localTorque, ForceMode mode = ForceMode::Force);
    // Pushes the body away from an explosion. The force decreases from `maxForce` at the centre to 0 at the radius. A radius of 0 means
    // that the force doesn't decrease. `upwards` lifts the body: the force then comes from a point that many metres below the centre.
    void AddExplosionForce(float maxForce, Vector3 centre, float radius, float upwards = 0, ForceMode mode = ForceMode::Force);

    // The pose after the last physics step. The transform of an interpolated body is behind this pose.
    Vector3 Position() const { return position; }
    Quaternion Rotation() const { return rotation; }

    // These functions move the body in the next step. It pushes other bodies that are in its path.
    void MovePosition(Vector3 worldPosition);
    void MoveRotation(const Quaternion& worldRotation);

    void Teleport(Vector3 worldPosition, const Quaternion& worldRotation); // moves the body immediately; it touches nothing on the way
    void Stop();                                                           // sets all velocities and forces to 0

    bool IsSleeping() const { return isAsleep; } // true while the body is at rest and physics doesn't calculate it
    void WakeUp();
    const std::vector<Collider*>& Colliders() const { return colliders; } // the running colliders that belong to this body

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    friend class WheelCollider;
    friend struct WheelSolver;

    void AddForceAndTorque(Vector3 addedForce, Vector3 addedTorque, ForceMode mode);
    void IntegrateForces(float seconds);
    void LimitVelocities();
    float InverseMass() const;                              // 1/kg; 0 for a kinematic body
    Vector3 MultiplyByInverseInertia(Vector3 torque) const; // returns the angular acceleration that the torque causes

    Vector3 position, velocity, angularVelocity;
    Quaternion rotation;
    Vector3 centreOfMass;                      // relative to the object, without its scale
    std::optional<Vector3> chosenCentreOfMass; // set by the template or by SetCentreOfMass
    Vector3 extents{0.5f, 0.5f, 0.5f};         // half the size of all solid colliders together; determines the moment of inertia

    // These values act during the next step. After that, they are 0 again.
    Vector3 force, torque, acceleration, angularAcceleration;

    // The pose for the next step, from MovePosition and MoveRotation.
    std::optional<Vector3> nextPosition;
    std::optional<Quaternion> nextRotation;

    bool isAsleep = false;
    // Maintained by PhysicsWorld.
    std::vector<Collider*> colliders;
    std::vector<WheelCollider*> wheels;
    BodyState* state = nullptr; // null while the body isn't running
};

} // namespace engine
