#pragma once
#include "game/Game.h"

#include <optional>

namespace zento {

// A part of a pickup that goes up and down about the height at which it was authored, whenever it is first seen.
class Bobbing {
public:
    void Step(Transform& part, float speed, float pace); // m/s at the middle, radians a second

private:
    std::optional<float> middle; // m
};

} // namespace zento
