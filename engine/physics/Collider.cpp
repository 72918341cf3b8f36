/*
 * Translates the fields of each collider component into one common ColliderGeometry and leaves the
 * object's scale out; CreateShape applies it later. Each Describe calls its base class first, so
 * the shared fields come before those of the shape. Every CollisionIdentity also takes a number
 * here, by which ignore lists refer to it instead of by pointer.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/RigidBody.h"

#include <algorithm>

namespace engine {

// Ids start at 1 and aren't reused after a collider is destroyed, so an old entry in an ignore
// list doesn't match a newer collider.
static uint32_t CreateCollisionId() {
    static uint32_t lastId = 0;
    ++lastId;
    return lastId;
}

CollisionIdentity::CollisionIdentity() : id(CreateCollisionId()) {}

// Searches only this side's list, so a.Ignores(b) can differ from b.Ignores(a).
bool CollisionIdentity::Ignores(const CollisionIdentity& other) const {
    return !ignoredIds.empty() && std::find(ignoredIds.begin(), ignoredIds.end(), other.id) != ignoredIds.end();
}

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("isTrigger", isTrigger)("friction", friction)("bounce", bounce);
}

void BoxCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("centre", centre)("size", size);
}

ColliderGeometry BoxCollider::Geometry() const { return {.kind = ColliderGeometry::Kind::Box, .centre = centre, .size = size}; }

void SphereCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("centre", centre)("radius", radius);
}

ColliderGeometry SphereCollider::Geometry() const { return {.kind = ColliderGeometry::Kind::Sphere, .centre = centre, .radius = radius}; }

void CapsuleCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("centre", centre)("radius", radius)("height", height)("axis", axis);
}

ColliderGeometry CapsuleCollider::Geometry() const {
    return {.kind = ColliderGeometry::Kind::Capsule, .centre = centre, .radius = radius, .height = height, .axis = axis};
}

void MeshCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("mesh", mesh)("isConvex", isConvex);
}

ColliderGeometry MeshCollider::Geometry() const {
    // Bullet's triangle mesh shape is meant for things that don't move, so a body forces the hull
    // even if isConvex is false.
    const bool usesHull = isConvex || Body();
    return {.kind = usesHull ? ColliderGeometry::Kind::ConvexHull : ColliderGeometry::Kind::TriangleMesh, .mesh = mesh.value};
}

static const RegisterComponent<BoxCollider> boxCollider("BoxCollider");
static const RegisterComponent<SphereCollider> sphereCollider("SphereCollider");
static const RegisterComponent<CapsuleCollider> capsuleCollider("CapsuleCollider");
static const RegisterComponent<MeshCollider> meshCollider("MeshCollider");

} // namespace engine
