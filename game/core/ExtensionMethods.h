#pragma once

namespace zento {

struct ExtensionMethods {
    // From one range to another, beyond their ends too.
    static constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
        return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
    }
};

} // namespace zento
