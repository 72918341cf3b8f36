#pragma once
#include "game/Game.h"

namespace zento {

// Lets a group of drones circle around a point. The speed changes at random in each frame.
class DroneRotation : public Component {
public:
    Ref<SceneObject> _movingObjs;  // parent of the drones
    Ref<SceneObject> _pivotObject; // centre of the circle
    float _rotationSpeed = 0;      // degrees per second

    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
