#pragma once
#include <algorithm>

namespace engine {

// The rows of a texture that were updated since the card took it. The renderer's side of a texture has them.
struct ChangedRows {
    int top = 0, bottom = 0;
    void Add(int from, int to) {
        top = bottom > top ? std::min(top, from) : from;
        bottom = std::max(bottom, to);
    }
};

} // namespace engine
