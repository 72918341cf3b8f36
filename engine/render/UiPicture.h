#pragma once
#include "engine/math/Vector.h"
#include "engine/render/Texture.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// What the user interface hands to the renderer each time it changes: triangles in window pixels, drawn in order,
// over the scene and its effects.
struct UiPicture {
    struct Vertex {
        Vector2 position; // from the lower left corner, y up
        Vector2 uv;       // v runs down
        uint32_t colour = 0xFFFFFFFF;
    };
    enum class Mask : uint8_t { None, Draw, Clear, Inside, Outside }; // Draw and Clear write the mask only
    struct Batch {
        std::shared_ptr<const Texture> texture; // none: plain colour
        Mask mask = Mask::None;
        uint32_t firstIndex = 0, indexCount = 0;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Batch> batches;
};

} // namespace engine
