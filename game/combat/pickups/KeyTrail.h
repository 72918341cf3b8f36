#pragma once
#include "game/Game.h"

namespace zento {

// A glowing trail that flies from a collected key to the mystery box that the key has opened. The mystery box is the parent of this object.
class KeyTrail : public Component {
public:
    Ref<SceneObject> rotator1, rotator2; // two lights that circle around the flying object and leave trails
    float rotatorSpeed = 2;              // multiplier for the angle that the lights move in a frame; the angle itself is random
    float moveSpeed = 20;                // m/s

    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
