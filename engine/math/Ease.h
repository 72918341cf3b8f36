#pragma once
#include "engine/data/Fields.h"

#include <span>

namespace engine {

// How a change is spread over its time. "In" starts slowly, "out" ends slowly; "back" swings past its end,
// "elastic" swings about it.
enum class Ease {
    Default, // as OutQuad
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
std::span<const EnumName> NamesOf(Ease); // as written in templates: "outBack"

// The eased fraction, 0 at 0 and 1 at 1.
float ApplyEase(Ease ease, float fraction);

} // namespace engine
