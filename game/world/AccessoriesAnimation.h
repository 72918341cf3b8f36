#pragma once
#include "game/Game.h"

namespace zento {

// Lets what is mounted on a car float to and fro over it.
class AccessoriesAnimation : public Component {
public:
    Ref<SceneObject> accessoriesGO_Transform;
    float floatingFrequency = 1, floatingSpeedMultiplier = 2;     // up and down
    float floatingFrequency_Z = 1, floatingSpeedMultiplier_Z = 2; // ahead and back
    float moveXpos = 0.3f, multiplier = 1;                        // m to the side that it goes to, and which
    Vector3 SmoothDampVelocity;
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
