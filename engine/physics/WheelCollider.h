#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Component.h"
#include "engine/physics/Collider.h"

#include <optional>
#include <vector>

namespace engine {

class RigidBody;

// The grip of a tyre, depending on how much it slips. Grip is the friction force as a fraction of the force that presses the tyre on the
// road.
//
// A tyre that doesn't slip has no grip. As the slip grows, the grip first rises to the extremum and then changes to the value of the
// asymptote, where it stays. The curve accepts any numbers: if the two points are in the wrong order, they are swapped.
struct FrictionCurve {
    float extremumSlip = 0.12f, extremumValue = 1;
    float asymptoteSlip = 0.5f, asymptoteValue = 0.8f;
    float stiffness = 1; // factor for both values; 0: no friction

    static constexpr float maximumGrip = 2.5f; // no tyre has more grip than this, whatever the curve says
    float At(float slip) const;                // returns the grip
    float Peak() const;                        // returns the highest grip
    void Describe(Fields& fields);
    bool operator==(const FrictionCurve&) const = default;
};

struct Suspension {
    float spring = 40000;        // N/m
    float damper = 4000;         // N·s/m
    float targetPosition = 0.5f; // how far the parked car compresses the suspension; 0: not at all; 1: completely
    void Describe(Fields& fields);
};

struct WheelContact {
    Ref<Collider> collider; // the ground
    Vector3 point, normal;
    // How much faster the tyre's surface moves than the car, as a fraction of the car's speed. When driving forwards, the slip is positive
    // while the wheel spins, and negative while it is braked.
    float forwardSlip = 0;
    // Angle in radians between the direction in which the wheel points and the direction in which it moves. Positive if it slides to the
    // right.
    float sidewaysSlip = 0;
};

// A car's wheel, with its suspension and tyre. It belongs to the nearest RigidBody on its object or on one of the object's parents. The
// game drives and steers the car by changing the fields, which it can do in every step.
class WheelCollider : public Component {
public:
    // The object's position is the position of the hub when the suspension is completely compressed.
    float radius = 0.35f;            // m
    float mass = 20;                 // kg
    float suspensionDistance = 0.2f; // m; how far the wheel can move down from its object
    Suspension suspension;
    float forceApplicationPoint = 0; // m above the ground where the tyre's forces act on the body; the higher, the less the car leans in bends
    FrictionCurve forwardFriction, sidewaysFriction;
    float sidewaysGripLoss = 0.9f; // how much sideways grip a tyre loses while it brakes or accelerates with all its grip; 0: none; 1: all

    float motorTorque = 0; // N·m
    float brakeTorque = 0; // N·m
    float steerAngle = 0;  // degrees, positive to the right

    float Rpm() const;
    bool IsGrounded() const { return contact.has_value(); }
    const std::optional<WheelContact>& GroundContact() const { return contact; } // contact in the last physics step; not set if the wheel is in the air
    RigidBody* Body() const { return body; }
    void WorldPose(Vector3& position, Quaternion& rotation) const; // sets both to the pose in which the wheel should be drawn

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    friend class Physics;
    friend struct WheelSolver;

    static void StepWheels(RigidBody& body, float seconds); // simulates all wheels of a body

    RigidBody* body = nullptr; // maintained by PhysicsWorld
    CollisionIdentity identity;
    std::optional<WheelContact> contact;
    // m between the wheel and its highest position. -1 before the first step. A negative value on the ground means that the ground pushes
    // the wheel up further than the suspension allows.
    float extension = -1;
    float spinSpeed = 0; // radians per second
    float spinAngle = 0; // degrees
};

} // namespace engine
