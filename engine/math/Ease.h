#pragma once
#include "engine/data/Fields.h"

#include <span>

namespace engine {

// How the speed of an animation changes from its start to its end.
//
// In...      starts slowly
// Out...     ends slowly
// InOut...   does both
// ...Back    first moves a little backwards (In), or goes a little past the end and returns (Out)
// ...Elastic swings back and forth, at the start (In) or around the end (Out)
//
// Sine is the gentlest, followed by Quad, Cubic and Expo. Circ follows a quarter of a circle.
enum class Ease {
    Default, // the same as OutQuad
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
};
std::span<const EnumName> NamesOf(Ease); // returns the names that templates use, such as "outBack"

// Returns how far an animation has moved when this fraction of its duration has passed. Both are 0 at the start and 1 at the end. In between,
// Back and Elastic also return values below 0 or above 1.
float ApplyEase(Ease ease, float timeFraction);

} // namespace engine
