#pragma once
#include "game/Game.h"

namespace zento {

// Rotates a planet on a car's roof, and the planet's ring in the opposite direction.
class SaturnAnimation : public Component {
public:
    Ref<SceneObject> saturn_Transform, saturnRing_Transform;
    float saturnRotationSpeed = 2; // degrees per 1/60 second; 2 means 120 degrees per second

    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
