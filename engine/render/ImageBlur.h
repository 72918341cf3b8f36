#pragma once
#include "engine/math/Vector.h"

namespace engine {

// Settings for blurring the 3D image behind a menu. The user interface stays sharp.
struct ImageBlur {
    enum class Kernel { Box, Gauss };
    Kernel kernel = Kernel::Gauss;
    float radius = 1;   // in pixels of the reduced image
    int downSample = 2; // how often the width and height are halved before the blur
    int iterations = 1; // how often the blur is applied; 0: the image is only reduced
    // Lower left and upper right corner of an area that stays sharp, from 0 to 1. If both are equal, the whole image is blurred.
    Vector2 sharpFrom, sharpTo;
};

} // namespace engine
