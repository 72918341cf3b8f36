#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"

namespace engine {

class RigidBody;
struct JointState;

// Hangs the body of its object on another one, as a shoulder holds an arm: at the object's own place, turning within
// limits. How the two stand when this is created counts as no turn. It holds while both bodies run.
class Joint : public Component {
public:
    Ref<RigidBody> connected;         // none: the next body above
    Vector3 axis = -Vector3::Up();    // which way the limb points, in the object's frame
    Vector3 hinge = Vector3::Right(); // about which it bends, across the axis
    Vector2 bend{-45, 45};            // degrees, least and most
    float sway = 45;                  // degrees to either side, across the bend
    float twist = 20;                 // degrees to either side, about the axis

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    Vector3 restPlace; // in the connected body's frame, m
    Quaternion restTurn;
    JointState* state = nullptr; // owned by the physics world while this is running
};

} // namespace engine
