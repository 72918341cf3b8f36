#pragma once
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionShapes/btCollisionShape.h>

#include <memory>

namespace engine {

// Bullet's shape of a collider, and the triangles that the shape refers to.
struct ColliderShape {
    struct Triangles;
    std::shared_ptr<Triangles> triangles;          // only set for triangle meshes; shared by all colliders with the same mesh and scale
    std::unique_ptr<btCollisionShape> bulletShape; // null if the collider has no mesh, or a mesh without any area

    btVector3 TriangleNormal(int triangleIndex) const; // returns the normal in the shape's own Bullet coordinates
};

ColliderShape CreateShape(const ColliderGeometry& geometry, Vector3 scale);

} // namespace engine
