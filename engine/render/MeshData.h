#pragma once
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A mesh in main memory. MeshView draws it, and MeshCollider uses it for collisions. The corners of a triangle are clockwise as seen from
// its front.
//
// Format of a mesh file (little-endian):
//   header:      "ZMSH", uint32 version (1), uint32 number of vertices, uint32 number of parts
//   each vertex: position (3 floats), normal (3 floats), uv (2 floats), colour (4 bytes, red first)
//   each part:   uint32 length of the slot's name, name in UTF-8, uint32 number of indices, indices (uint32)
struct MeshData {
    struct Vertex {
        Vector3 position, normal;
        Vector2 uv;
        uint32_t colour = 0xFFFFFFFF; // red in the lowest byte
    };
    struct Part {
        std::string slot; // name that MeshView uses to find the material of this part
        std::vector<uint32_t> indices;
    };
    std::vector<Vertex> vertices;
    std::vector<Part> parts;
    Bounds bounds;

    void UpdateBounds(); // call this after the vertices have changed
    static std::shared_ptr<const MeshData> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<MeshData> Box(Vector3 size);
};

} // namespace engine
