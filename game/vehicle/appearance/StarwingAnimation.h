#pragma once
#include "game/Game.h"

namespace zento {

// Slides the wings of a car accessory out to both sides. Each wing consists of two parts.
class StarwingAnimation : public Component {
public:
    Ref<SceneObject> StarwingLeft0_Transform, StarwingLeft1_Transform;
    Ref<SceneObject> StarwingRight0_Transform, StarwingRight1_Transform; // these mirror the left parts

    // Local x positions where the left parts stop. Both are negative. The first one is also the speed of all parts in m/s.
    float StarwingLeft0_TargetPos = 0, StarwingLeft1_TargetPos = 0;

    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
