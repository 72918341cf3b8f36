#include "engine/physics/Collider.h"

#include "engine/physics/RigidBody.h"

#include <algorithm>

namespace engine {

CollisionIdentity::CollisionIdentity()
    : number([] {
          static uint32_t last = 0;
          return ++last;
      }()) {}

bool CollisionIdentity::Ignores(const CollisionIdentity& other) const {
    return !ignored.empty() && std::find(ignored.begin(), ignored.end(), other.number) != ignored.end();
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

void SphereCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("centre", centre)("radius", radius);
}

void CapsuleCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("centre", centre)("radius", radius)("height", height)("axis", axis);
}

void MeshCollider::Describe(Fields& fields) {
    Collider::Describe(fields);
    fields("mesh", mesh)("isConvex", isConvex);
}

ColliderForm MeshCollider::Form() const {
    const bool isHull = isConvex || Body();
    return {isHull ? ColliderForm::Kind::Hull : ColliderForm::Kind::Triangles, {}, {}, mesh.value};
}

static const RegisterComponent<BoxCollider> boxCollider("BoxCollider");
static const RegisterComponent<SphereCollider> sphereCollider("SphereCollider");
static const RegisterComponent<CapsuleCollider> capsuleCollider("CapsuleCollider");
static const RegisterComponent<MeshCollider> meshCollider("MeshCollider");

} // namespace engine
