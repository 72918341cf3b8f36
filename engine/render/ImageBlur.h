#pragma once
#include "engine/math/Vector.h"

namespace engine {

// Softens the picture of the window's first camera. The user interface stays sharp.
struct ImageBlur {
    enum class Kernel { Box, Gauss };
    Kernel kernel = Kernel::Gauss;
    float radius = 1;           // pixels of the smaller picture that is softened
    int downSample = 2;         // how often its size is halved
    int iterations = 1;         // 0: only made smaller
    Vector2 sharpFrom, sharpTo; // corners of an area that stays as it is, in fractions of the picture; equal: none
};

} // namespace engine
