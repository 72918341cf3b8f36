#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"

namespace engine {

class RigidBody;
struct JointState;

// Connects the RigidBody of its object to another body, like a shoulder connects an arm to the chest. The limb turns about the position of
// its object. All angles are relative to the limb's rotation when the joint was created. The joint only works while both bodies are
// running.
class Joint : public Component {
public:
    Ref<RigidBody> connected;         // the other body; if not set, the nearest body on a parent
    Vector3 axis = -Vector3::Up();    // direction in which the limb points, relative to its object
    Vector3 hinge = Vector3::Right(); // axis about which the limb bends, relative to its object; perpendicular to `axis`
    Vector2 bend{-45, 45};            // degrees about `hinge`, minimum and maximum
    float sway = 45;                  // degrees to either side, perpendicular to the bend
    float twist = 20;                 // degrees about `axis`, in both directions

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class PhysicsWorld;
    // The limb's pose when the joint was created, relative to the connected body.
    Vector3 initialPosition;
    Quaternion initialRotation;

    JointState* state = nullptr; // owned by PhysicsWorld; null while the joint isn't running
};

} // namespace engine
