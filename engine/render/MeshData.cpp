/*
 * Builds meshes from the bytes of a mesh file or as a box. FromAsset reads in a fixed order: mark,
 * version, two counts, all vertices, then each part with its name and indices. ByteReader
 * remembers a read past the end, so one check can cover several reads. If a check fails, the
 * reason is logged and the caller gets null instead of half a mesh.
 */
#include "engine/render/MeshData.h"

#include "engine/data/Log.h"

#include <cstring>

namespace engine {

namespace {
// Reads numbers and texts from a file's content. After the end of the file, it returns zeros and empty texts.
class ByteReader {
public:
    // Keeps only a reference, so the content must outlive the reader.
    explicit ByteReader(const std::string& bytes) : bytes(bytes) {}
    bool HasReadPastEnd() const { return hasReadPastEnd; }
    size_t RemainingBytes() const { return bytes.size() - position; }

    template <class T> T Read() {
        T value{};
        if (!CanRead(sizeof value)) return value;
        // Copied because a number may start at an address that isn't aligned for its type, for
        // example after a slot name of 5 bytes.
        std::memcpy(&value, bytes.data() + position, sizeof value);
        position += sizeof value;
        return value;
    }
    std::string ReadText(size_t length) {
        if (!CanRead(length)) return {};
        const std::string text = bytes.substr(position, length);
        position += length;
        return text;
    }

private:
    bool CanRead(size_t length) {
        // Comparing with the remaining bytes can't overflow, as position + length could. Once set,
        // the flag stays, so later reads fail even if they would fit.
        if (length > RemainingBytes()) hasReadPastEnd = true;
        return !hasReadPastEnd;
    }
    const std::string& bytes;
    size_t position = 0;
    bool hasReadPastEnd = false;
};
} // namespace

void MeshData::UpdateBounds() {
    // Starts at the first vertex; otherwise, the bounds of a mesh far from the origin would also
    // include the origin.
    bounds = vertices.empty() ? Bounds{} : Bounds{vertices.front().position, {}};
    for (const Vertex& vertex : vertices) bounds.Include(vertex.position);
}

std::shared_ptr<const MeshData> MeshData::FromAsset(const std::string& path, const std::string& bytes) {
    // Position 12, normal 12, uv 8 and colour 4 bytes. Must match the reads in the loop below.
    constexpr size_t bytesPerVertex = 36;
    const auto fail = [&path](const char* reason) {
        LogError(path, ": ", reason);
        return nullptr;
    };
    ByteReader reader(bytes);
    if (reader.ReadText(4) != "ZMSH") return fail("this is no mesh file");
    if (reader.Read<uint32_t>() != 1) return fail("this mesh file has another version; run the content builder");
    const uint32_t vertexCount = reader.Read<uint32_t>();
    const uint32_t partCount = reader.Read<uint32_t>();
    // Check the sizes in the file before memory is reserved for them: the file may be damaged.
    if (reader.HasReadPastEnd() || vertexCount > reader.RemainingBytes() / bytesPerVertex) return fail("the mesh file is cut short");

    auto mesh = std::make_shared<MeshData>();
    mesh->vertices.resize(vertexCount);
    for (Vertex& vertex : mesh->vertices) {
        vertex.position = reader.Read<Vector3>();
        vertex.normal = reader.Read<Vector3>();
        vertex.uv = reader.Read<Vector2>();
        vertex.colour = reader.Read<uint32_t>();
        if (!vertex.position.IsFinite()) return fail("a vertex has no finite position");
    }
    // partCount is not checked in advance, but a count that is too high ends in a failed read.
    for (uint32_t i = 0; i < partCount && !reader.HasReadPastEnd(); ++i) {
        Part part;
        const uint32_t slotLength = reader.Read<uint32_t>();
        part.slot = reader.ReadText(slotLength);
        const uint32_t indexCount = reader.Read<uint32_t>();
        const bool hasAllIndices = !reader.HasReadPastEnd() && indexCount <= reader.RemainingBytes() / sizeof(uint32_t);
        const bool hasWholeTriangles = indexCount % 3 == 0;
        if (!hasAllIndices || !hasWholeTriangles) return fail("the mesh file is cut short");
        part.indices.resize(indexCount);
        for (uint32_t& index : part.indices) {
            index = reader.Read<uint32_t>();
            // Indices count from 0 across all vertices of the mesh, so with 24 vertices, 23 is the
            // highest.
            if (index >= vertexCount) return fail("a triangle names a vertex that is not there");
        }
        mesh->parts.push_back(std::move(part));
    }
    if (reader.HasReadPastEnd()) return fail("the mesh file is cut short");
    mesh->UpdateBounds();
    return mesh;
}

std::shared_ptr<MeshData> MeshData::Box(Vector3 size) {
    auto mesh = std::make_shared<MeshData>();
    mesh->parts.emplace_back();
    const Vector3 halfSize = size / 2;
    // Each side gets four vertices of its own, 24 in total, because corners that share a position
    // need different normals.
    for (const Vector3 normal : {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
        // Two directions along the edges of this side.
        const Vector3 edge = std::abs(normal.y) > 0 ? Vector3{1, 0, 0} : Vector3{0, 1, 0};
        // The order of the arguments gives all sides the same winding, seen from outside.
        const Vector3 otherEdge = Cross(normal, edge);
        const uint32_t firstVertex = uint32_t(mesh->vertices.size());
        for (const Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
            // For the size 2, 4, 6, the side facing +x has the corner (1, 1, -1) * (1, 2, 3) = (1,
            // 2, -3).
            const Vector3 position = (normal + edge * corner.x + otherEdge * corner.y) * halfSize;
            const Vector2 uv = (corner + Vector2{1, 1}) / 2;
            mesh->vertices.push_back({position, normal, uv});
        }
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh->parts[0].indices.push_back(firstVertex + corner);
    }
    mesh->UpdateBounds();
    return mesh;
}

} // namespace engine
