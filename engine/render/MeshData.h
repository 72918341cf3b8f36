#pragma once
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// Triangles in the game's frame; the front of a triangle is clockwise. Drawn by MeshView, collided with by MeshCollider.
//
// As a file, little-endian: "ZMSH", uint32 version 1, uint32 vertex count, uint32 part count; per vertex position 3 and
// normal 3 floats, uv 2 floats, colour 4 bytes (red first); per part uint32 length and UTF-8 text of its material slot,
// uint32 index count and the uint32 indices.
struct MeshData {
    struct Vertex {
        Vector3 position, normal;
        Vector2 uv;
        uint32_t colour = 0xFFFFFFFF; // red in the lowest byte
    };
    struct Part {
        std::string slot; // which material of the view it takes
        std::vector<uint32_t> indices;
    };
    std::vector<Vertex> vertices;
    std::vector<Part> parts;
    Bounds bounds;

    void UpdateBounds();
    static std::shared_ptr<const MeshData> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<MeshData> Box(Vector3 size);
};

} // namespace engine
