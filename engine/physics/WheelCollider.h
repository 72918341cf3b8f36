#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Component.h"
#include "engine/physics/Collider.h"

#include <optional>
#include <vector>

namespace engine {

class RigidBody;

// How much a tyre holds, as a part of its load, over its slip: rising to the extremum, then going over to the asymptote.
// Any numbers will do. The two points are taken in the order of their slips, and no tyre holds more than `maximumGrip`.
struct FrictionCurve {
    float extremumSlip = 0.12f, extremumValue = 1;
    float asymptoteSlip = 0.5f, asymptoteValue = 0.8f;
    float stiffness = 1; // scales both values; 0: no friction

    static constexpr float maximumGrip = 2.5f;
    float At(float slip) const;
    float Peak() const;
    void Describe(Fields& fields);
    bool operator==(const FrictionCurve&) const = default;
};

struct Suspension {
    float spring = 40000;        // N/m
    float damper = 4000;         // N·s/m
    float targetPosition = 0.5f; // where the car's weight holds it: 0 fully extended, 1 fully pressed in
    void Describe(Fields& fields);
};

struct WheelContact {
    Ref<Collider> collider;
    Vector3 point, normal;
    float forwardSlip = 0;  // how much faster the tyre turns than the ground passes, as a part of the speed
    float sidewaysSlip = 0; // the angle between where the wheel rolls and where it goes, in radians; positive: to the right
};

// A tyre on a sprung strut that reaches down from its object; belongs to the RigidBody above it.
// Its fields may change in every step.
class WheelCollider : public Component {
public:
    float radius = 0.35f;            // m
    float mass = 20;                 // kg
    float suspensionDistance = 0.2f; // m of travel; the object's place is the hub when fully pressed in
    Suspension suspension;
    float forceApplicationPoint = 0; // m above the wheel's base where tyre forces grip the body; higher: less leaning
    FrictionCurve forwardFriction, sidewaysFriction;
    float sidewaysGripLoss = 0.9f; // to spinning or braking: at 0 a spinning tyre holds sideways as ever, at 1 not at all

    float motorTorque = 0; // N·m
    float brakeTorque = 0; // N·m
    float steerAngle = 0;  // degrees, positive to the right

    float Rpm() const;
    bool IsGrounded() const { return contact.has_value(); }
    const std::optional<WheelContact>& GroundContact() const { return contact; } // of the last step
    RigidBody* Body() const { return body; }
    void WorldPose(Vector3& position, Quaternion& rotation) const; // of the visual wheel

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    friend class Physics;
    friend struct WheelSet;

    static void StepWheels(RigidBody& body, float seconds);

    RigidBody* body = nullptr; // kept up to date by the physics world
    CollisionIdentity identity;
    std::optional<WheelContact> contact;
    float extension = -1; // m of the strut; below 0: not yet known
    float spinSpeed = 0;  // radians a second
    float spinAngle = 0;  // degrees
};

} // namespace engine
