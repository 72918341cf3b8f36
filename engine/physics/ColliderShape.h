#pragma once
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionShapes/btCollisionShape.h>

#include <memory>

namespace engine {

// Bullet's shape for a form, and what it refers to. Triangles of the same mesh and scale are prepared once.
struct ColliderShape {
    struct Triangles;
    std::shared_ptr<Triangles> triangles;
    std::unique_ptr<btCollisionShape> shape; // none when the form has no extent

    btVector3 FaceNormal(int triangle) const; // as Bullet numbers them, in the shape's frame
};
ColliderShape MakeShape(const ColliderForm& form, Vector3 scale);

} // namespace engine
