#pragma once
#include "game/Game.h"

namespace zento {

// Lets an accessory of a car hover, for example a flying saucer above the roof. The accessory moves from side to side and bobs a little.
class AccessoriesAnimation : public Component {
public:
    Ref<SceneObject> accessoriesGO_Transform; // the part that hovers
    float floatingFrequency = 1;              // strength of the movement up and down
    float floatingSpeedMultiplier = 2;        // frequency of the movement up and down, in radians per second
    float floatingFrequency_Z = 1;            // strength of the movement forwards and backwards
    float floatingSpeedMultiplier_Z = 2;      // frequency of the movement forwards and backwards, in radians per second
    float moveXpos = 0.3f;                    // metres; the part moves this far to each side
    float multiplier = 1;                     // 1 while the part moves to the right, -1 while it moves to the left
    Vector3 SmoothDampVelocity;               // m/s; updated by SmoothDamp

    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
