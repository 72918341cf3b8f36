#pragma once
#include "game/Game.h"

namespace zento {

// Spins a planet one way, and its ring the other.
class SaturnAnimation : public Component {
public:
    Ref<SceneObject> saturn_Transform, saturnRing_Transform;
    float saturnRotationSpeed = 2; // degrees a frame
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
