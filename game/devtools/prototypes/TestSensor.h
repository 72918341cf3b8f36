#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class Collider;
}

namespace zento {

// Tests a sensor that sweeps a box forwards and finds what the box touches. The space key places a cube at each point that was found.
class TestSensor : public Component {
public:
    static constexpr size_t maxHits = 20;
    std::vector<Vector3> hit;                // the points that the box touched in the last step
    std::vector<Ref<Collider>> hitColliders; // the colliders at these points
    float sensorLength = 20;                 // metres
    Vector3 size{2, 2, 1};                   // half of the box's size in metres
    LayerMask layerBlockers = 0;             // despite the name, the sensor ignores objects in these layers
    Ref<SceneObject> cubeToSpawn;            // original of the cubes
    Ref<Transform> line;                     // optional; shows the rotation of the box

    void Describe(Fields& fields) override;
    void FixedStep() override;
    void Frame() override;

private:
    std::vector<Ref<SceneObject>> spawnedCubes;
};

} // namespace zento
