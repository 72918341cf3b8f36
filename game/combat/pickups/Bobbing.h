#pragma once
#include "game/Game.h"

#include <optional>

namespace zento {

// Moves a part of a pickup up and down. The part's height in the template is the middle of this movement.
class Bobbing {
public:
    // Call this in each frame. amplitude is in metres, angularFrequency in radians per second.
    void Animate(Transform& part, float amplitude, float angularFrequency);

private:
    std::optional<float> middleHeight; // metres; not set before the first call of Animate
};

} // namespace zento
