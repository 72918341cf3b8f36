#pragma once
#include "game/Game.h"

namespace zento {

// Slides the wings of a car out, two parts a side; the right ones follow the left.
class StarwingAnimation : public Component {
public:
    Ref<SceneObject> StarwingLeft0_Transform, StarwingLeft1_Transform, StarwingRight0_Transform, StarwingRight1_Transform;
    float StarwingLeft0_TargetPos = 0, StarwingLeft1_TargetPos = 0; // where they stop; the first is also the speed, m/s
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
