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
struct WheelSet;

enum class ForceMode {
    Force,          // N, over the next step
    Impulse,        // N·s, at once
    Acceleration,   // m/s², over the next step, whatever the mass
    VelocityChange, // m/s, at once, whatever the mass
};

// An object that physics moves, together with all colliders on it and below it. Its fields may change at any time.
// Setting the transform places the body there; it keeps its velocity.
class RigidBody : public Component {
public:
    float mass = 1; // kg
    float drag = 0; // part of the velocity lost in a second
    float angularDrag = 0.05f;
    bool usesGravity = true;
    bool isKinematic = false;       // moved by the game; pushes others and is not pushed
    Vector3 carriedVelocity;        // m/s, at which a kinematic one hits others while the game moves its transform
    bool isInterpolated = false;    // the transform shown in frames is smooth between steps
    bool isContinuous = false;      // fast: does not pass through thin things
    Vector3 movableAxes{1, 1, 1};   // 0 holds the position along a world axis
    Vector3 turnableAxes{1, 1, 1};  // 0 holds the turning about a world axis
    float maximumAngularSpeed = 10; // radians a second

    Vector3 Velocity() const { return velocity; }               // of the centre of mass, m/s
    Vector3 AngularVelocity() const { return angularVelocity; } // radians a second; positive y turns right
    void SetVelocity(Vector3 metresPerSecond);
    void SetAngularVelocity(Vector3 radiansPerSecond);
    Vector3 VelocityAt(Vector3 worldPoint) const;

    Vector3 WorldCentreOfMass() const { return position + rotation * centreOfMass; }
    void SetCentreOfMass(Vector3 local); // instead of the middle of the colliders

    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
    void AddRelativeForce(Vector3 localForce, ForceMode mode = ForceMode::Force);
    void AddForceAt(Vector3 force, Vector3 worldPoint, ForceMode mode = ForceMode::Force);
    void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
    void AddRelativeTorque(Vector3 localTorque, ForceMode mode = ForceMode::Force);
    // Full at the centre, nothing at the radius, measured to the nearest point of the body and pushing there.
    // `upwards` puts the source that many metres below the centre.
    void AddExplosionForce(float force, Vector3 centre, float radius, float upwards = 0, ForceMode mode = ForceMode::Force);

    // Where physics has the body; the transform may lag behind when it is interpolated.
    Vector3 Position() const { return position; }
    Quaternion Rotation() const { return rotation; }
    // Goes there in the next step, touching and pushing what is on the way.
    void MovePosition(Vector3 worldPosition);
    void MoveRotation(const Quaternion& worldRotation);
    void Teleport(Vector3 worldPosition, const Quaternion& worldRotation); // at once, touching nothing on the way
    void Stop();                                                           // no velocities

    bool IsSleeping() const { return isAsleep; }
    void WakeUp();
    const std::vector<Collider*>& Colliders() const { return colliders; }

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    friend class WheelCollider;
    friend struct WheelSet;

    void Push(Vector3 force, Vector3 torque, ForceMode mode);
    void IntegrateForces(float seconds);
    void LimitVelocities();
    float InverseMass() const;
    Vector3 InverseInertia(Vector3 torque) const;

    Vector3 position, velocity, angularVelocity;
    Quaternion rotation;
    Vector3 centreOfMass;
    std::optional<Vector3> chosenCentreOfMass;
    Vector3 extents{0.5f, 0.5f, 0.5f}; // half the size of all colliders together: decides how hard it is to turn
    Vector3 force, torque, acceleration, angularAcceleration;
    std::optional<Vector3> nextPosition;
    std::optional<Quaternion> nextRotation;
    bool isAsleep = false;
    std::vector<Collider*> colliders; // running ones, kept up to date by the physics world
    std::vector<WheelCollider*> wheels;
    BodyState* state = nullptr; // owned by the physics world while this is running
};

} // namespace engine
