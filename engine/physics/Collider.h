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

// The geometry of a collider, before the scale of its object is applied. Each kind uses only some of the fields.
struct ColliderGeometry {
    enum class Kind { Box, Sphere, Capsule, TriangleMesh, ConvexHull };
    Kind kind = Kind::Box;
    Vector3 centre;                       // m, relative to the object
    Vector3 size;                         // m; only for boxes
    float radius = 0;                     // m; only for spheres and capsules
    float height = 0;                     // m, including both caps; only for capsules
    int axis = 0;                         // the axis along a capsule: 0 is x, 1 is y, 2 is z
    std::shared_ptr<const MeshData> mesh; // only for triangle meshes and convex hulls
    bool operator==(const ColliderGeometry&) const = default;
};

// Identifies a collider or wheel, and lists the colliders and wheels that it passes through. The list stays the same while the collider is
// inactive.
struct CollisionIdentity {
    CollisionIdentity();
    const uint32_t id;
    std::vector<uint32_t> ignoredIds;
    bool Ignores(const CollisionIdentity& other) const;
};

// A solid shape that other colliders bump into, or a trigger that only reports which colliders overlap it. A collider belongs to the
// nearest RigidBody on its object or on one of the object's parents, and moves with that body.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool isTrigger = false;
    // Where two colliders touch, the average of their `friction` and the average of their `bounce` count.
    float friction = 0.6f; // wheels ignore this value: they have friction curves
    float bounce = 0;      // 0: doesn't bounce; 1: bounces off at full speed

    // If a collider has no RigidBody, call this after changing its size, centre, mesh or another part of its geometry. Other changes, and
    // all changes of colliders with a RigidBody, are noticed without this call.
    void NotifyShapeChanged();

    RigidBody* Body() const;                   // the body that this collider belongs to, or null
    Bounds WorldBounds() const;                // a box along the world's axes that contains the collider
    Vector3 ClosestPoint(Vector3 point) const; // the point of the collider that is closest to `point`; `point` itself if it is inside

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    virtual ColliderGeometry Geometry() const = 0;

private:
    friend class PhysicsWorld;
    friend class Physics;
    friend class WheelCollider;
    CollisionIdentity identity;
    ColliderState* state = nullptr; // owned by PhysicsWorld; null while the collider isn't running
};

class BoxCollider : public Collider {
public:
    Vector3 centre;
    Vector3 size{1, 1, 1};
    void Describe(Fields& fields) override;
    ColliderGeometry Geometry() const override;
};

class SphereCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;
    void Describe(Fields& fields) override;
    ColliderGeometry Geometry() const override;
};

class CapsuleCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;
    float height = 2; // including both caps
    int axis = 1;     // the axis along the capsule: 0 is x, 1 is y, 2 is z
    void Describe(Fields& fields) override;
    ColliderGeometry Geometry() const override;
};

// Uses the triangles of a mesh if the collider has no RigidBody. Otherwise, uses the mesh's convex hull.
class MeshCollider : public Collider {
public:
    Asset<MeshData> mesh;
    bool isConvex = false; // true: uses the convex hull even without a RigidBody
    void Describe(Fields& fields) override;
    ColliderGeometry Geometry() const override;
};

} // namespace engine
