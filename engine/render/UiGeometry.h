#pragma once
#include "engine/math/Vector.h"
#include "engine/render/Texture.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// The triangles of one layer of the user interface. When a canvas changes, the user interface creates these triangles again and gives them to the
// renderer. The batches are drawn in their order, on top of the 3D scene.
struct UiGeometry {
    struct Vertex {
        Vector2 position; // pixels from the lower left corner of the window
        Vector2 uv;       // (0, 0) is the upper left corner of the texture
        uint32_t colour = 0xFFFFFFFF;
    };
    // A mask limits where later batches are drawn. Masks can be nested: a mask within another one only covers the area that both share.
    enum class Mask : uint8_t {
        None,    // ignores masks
        Draw,    // begins a mask in the shape of this batch; the batch itself stays invisible
        Clear,   // ends the mask; needs the same triangles as the batch that began it
        Inside,  // only drawn inside the current mask
        Outside, // only drawn outside the current mask
    };
    struct Batch {
        std::shared_ptr<const Texture> texture; // null: plain colour
        Mask mask = Mask::None;
        uint32_t firstIndex = 0, indexCount = 0; // range in `indices`
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices; // three for each triangle
    std::vector<Batch> batches;
};

} // namespace engine
