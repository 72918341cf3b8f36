#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace engine {
class Collider;
}

namespace zento {

// A box that looks ahead and sways from side to side. Space: shows what it touches.
class TestSensor : public Component {
public:
    static constexpr size_t mostHits = 20;
    std::vector<Vector3> hit; // where
    std::vector<Ref<Collider>> hitColliders;
    float sensorLength = 20;     // m
    Vector3 size{2, 2, 1};       // m, half of each side
    LayerMask layerBlockers = 0; // that it looks through
    Ref<SceneObject> cubeToSpawn;
    Ref<Transform> line; // turns with the box

    void Describe(Fields& fields) override;
    void FixedStep() override;
    void Frame() override;

private:
    std::vector<Ref<SceneObject>> spawnedCubes;
};

} // namespace zento
