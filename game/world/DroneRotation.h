#pragma once
#include "game/Game.h"

namespace zento {

// Lets drones circle a place, now a little faster and now slower.
class DroneRotation : public Component {
public:
    Ref<SceneObject> _movingObjs, _pivotObject;
    float _rotationSpeed = 0; // degrees a second
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
