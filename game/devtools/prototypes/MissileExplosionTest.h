#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// Tests an explosion that throws cars into the air. Each car is pushed up at the side that faces the explosion, so that it tips over.
class MissileExplosionTest : public Component {
public:
    float expForce = 0;          // newtons per kg of the body; pushes it away from the explosion
    float force = 0;             // newton seconds per kg of the body; pushes it up
    float radius = 0;            // metres
    LayerMask layer = allLayers; // only bodies in these layers are thrown
    Ref<SceneObject> cube;       // original of the bodies that are placed around the explosion
    Ref<SceneObject> mark;       // original of the marker that shows where a body was pushed up; optional

    void Explode();
    void CreateEnemiesAroundPoint(int count, Vector3 centre, float distance); // creates copies of `cube` in a circle
    // Returns the direction from one point to another in degrees, despite the name. 0 is the x axis, 90 the z axis.
    static float AngleInRadians_XZ(Vector3 from, Vector3 to);
    // Returns the point on the outline of a car that faces the explosion.
    static Vector3 OutlinePointTowards(const Transform& car, Vector3 explosion);

    void Describe(Fields& fields) override;
    void Created() override;

private:
    void ThrowIntoAir(RigidBody& body);
};

} // namespace zento
