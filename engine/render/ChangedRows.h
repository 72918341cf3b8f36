#pragma once
#include <algorithm>

namespace engine {

// The range of pixel rows that have changed since a texture was last uploaded to the GPU. The GPU data of a texture derives from this struct,
// so that Texture::Update can add rows.
struct ChangedRows {
    int top = 0;    // first changed row
    int bottom = 0; // row after the last changed one; 0 if nothing has changed
    void Add(int newTop, int newBottom) {
        const bool isEmpty = bottom <= top;
        top = isEmpty ? newTop : std::min(top, newTop);
        bottom = std::max(bottom, newBottom);
    }
    void Clear() { top = bottom = 0; }
};

} // namespace engine
