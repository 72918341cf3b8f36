#pragma once

namespace zento {

struct ExtensionMethods {
    // Converts a value from the range (from1, to1) to the range (from2, to2). Values outside the range aren't clamped.
    static constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
        return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
    }
};

} // namespace zento
