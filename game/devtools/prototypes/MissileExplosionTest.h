#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// A blast that lifts car-sized bodies at the edge which is nearest to it.
class MissileExplosionTest : public Component {
public:
    float expForce = 0; // N for each kg, away from the blast
    float force = 0;    // N·s for each kg, upwards
    float radius = 0;   // m
    LayerMask layer = allLayers;
    Ref<SceneObject> cube, mark; // originals to copy: what stands around, and what shows where a body was lifted

    void Explode();
    void CreateEnemiesAroundPoint(int count, Vector3 centre, float distance);
    // The bearing of the second point seen from the first: 0 to 360 degrees from x towards z.
    static float AngleInRadians_XZ(Vector3 from, Vector3 to);
    // Of a car-sized body: the point of its outline towards the blast.
    static Vector3 OutlinePointTowards(const Transform& body, Vector3 blast);

    void Describe(Fields& fields) override;
    void Created() override;

private:
    void Lift(RigidBody& body);
};

} // namespace zento
