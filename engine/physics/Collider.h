#pragma once
#include "engine/content/Assets.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"
#include "engine/render/MeshData.h"

#include <cstdint>
#include <vector>

namespace engine {

class RigidBody;
class WheelCollider;
struct ColliderState;

// What a collider asks the physics world to build, in the frame of its object.
struct ColliderForm {
    enum class Kind { Box, Sphere, Capsule, Triangles, Hull } kind = Kind::Box;
    Vector3 centre;
    Vector3 size; // box: full size; sphere: x is the radius; capsule: radius, height with both caps, axis 0 to 2
    std::shared_ptr<const MeshData> mesh;
    bool operator==(const ColliderForm&) const = default;
};

// Who ignores whom. Lasts as long as the two live, whether they are active or not.
struct CollisionIdentity {
    CollisionIdentity();
    const uint32_t number;
    std::vector<uint32_t> ignored;
    bool Ignores(const CollisionIdentity& other) const;
};

// A solid, or a trigger that only reports who is inside. It belongs to the nearest RigidBody on its object or above,
// and moves with it; without one it stands where its transform is. Its fields may change at any time.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool isTrigger = false;
    float friction = 0.6f; // of a pair: the mean of both; tyres have their own curves
    float bounce = 0;      // 0 to 1

    // To be called after size, centre, mesh and the like of one without a RigidBody were changed while it stands there:
    // there are too many of them to ask each in every step.
    void NotifyShapeChanged();

    RigidBody* Body() const;
    Bounds WorldBounds() const;
    Vector3 ClosestPoint(Vector3 point) const; // the point itself when it is inside

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    virtual ColliderForm Form() const = 0;

private:
    friend class PhysicsWorld;
    friend class Physics;
    friend class WheelCollider;
    CollisionIdentity identity;
    ColliderState* state = nullptr; // owned by the physics world while this is running
};

class BoxCollider : public Collider {
public:
    Vector3 centre, size{1, 1, 1};
    void Describe(Fields& fields) override;
    ColliderForm Form() const override { return {ColliderForm::Kind::Box, centre, size, nullptr}; }
};

class SphereCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;
    void Describe(Fields& fields) override;
    ColliderForm Form() const override { return {ColliderForm::Kind::Sphere, centre, {radius, 0, 0}, nullptr}; }
};

class CapsuleCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;
    float height = 2; // with both caps
    int axis = 1;     // 0 x, 1 y, 2 z
    void Describe(Fields& fields) override;
    ColliderForm Form() const override { return {ColliderForm::Kind::Capsule, centre, {radius, height, float(axis)}, nullptr}; }
};

// The triangles themselves where it stands still; their convex hull on a body.
class MeshCollider : public Collider {
public:
    Asset<MeshData> mesh;
    bool isConvex = false; // the hull also without a body
    void Describe(Fields& fields) override;
    ColliderForm Form() const override;
};

} // namespace engine
