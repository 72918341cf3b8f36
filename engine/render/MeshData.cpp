#include "engine/render/MeshData.h"

#include "engine/data/Log.h"

#include <cstring>

namespace engine {

namespace {
class ByteReader {
public:
    explicit ByteReader(const std::string& bytes) : bytes(bytes) {}
    bool isGood = true;
    size_t Left() const { return bytes.size() - position; }

    template <class T> T Take() {
        T value{};
        if (!Need(sizeof value)) return value;
        std::memcpy(&value, bytes.data() + position, sizeof value);
        position += sizeof value;
        return value;
    }
    std::string TakeText(size_t length) {
        if (!Need(length)) return {};
        position += length;
        return bytes.substr(position - length, length);
    }

private:
    bool Need(size_t length) { return isGood = isGood && length <= Left(); }
    const std::string& bytes;
    size_t position = 0;
};
} // namespace

void MeshData::UpdateBounds() {
    bounds = vertices.empty() ? Bounds{} : Bounds{vertices.front().position, {}};
    for (const Vertex& vertex : vertices) bounds.Include(vertex.position);
}

std::shared_ptr<const MeshData> MeshData::FromAsset(const std::string& path, const std::string& bytes) {
    constexpr size_t vertexBytes = 36;
    const auto fail = [&](const char* why) {
        LogError(path, ": ", why);
        return nullptr;
    };
    ByteReader reader(bytes);
    if (reader.TakeText(4) != "ZMSH") return fail("this is no mesh file");
    if (reader.Take<uint32_t>() != 1) return fail("this mesh file has another version; run the content builder");
    const uint32_t vertexCount = reader.Take<uint32_t>();
    const uint32_t partCount = reader.Take<uint32_t>();
    if (!reader.isGood || vertexCount > reader.Left() / vertexBytes) return fail("the mesh file is cut short");

    auto mesh = std::make_shared<MeshData>();
    mesh->vertices.resize(vertexCount);
    for (Vertex& vertex : mesh->vertices) {
        vertex.position = reader.Take<Vector3>();
        vertex.normal = reader.Take<Vector3>();
        vertex.uv = reader.Take<Vector2>();
        vertex.colour = reader.Take<uint32_t>();
        if (!vertex.position.IsFinite()) return fail("a vertex has no finite position");
    }
    for (uint32_t i = 0; i < partCount && reader.isGood; ++i) {
        Part part;
        part.slot = reader.TakeText(reader.Take<uint32_t>());
        const uint32_t indexCount = reader.Take<uint32_t>();
        if (!reader.isGood || indexCount > reader.Left() / 4 || indexCount % 3) return fail("the mesh file is cut short");
        part.indices.resize(indexCount);
        for (uint32_t& index : part.indices) {
            index = reader.Take<uint32_t>();
            if (index >= vertexCount) return fail("a triangle names a vertex that is not there");
        }
        mesh->parts.push_back(std::move(part));
    }
    if (!reader.isGood) return fail("the mesh file is cut short");
    mesh->UpdateBounds();
    return mesh;
}

std::shared_ptr<MeshData> MeshData::Box(Vector3 size) {
    auto mesh = std::make_shared<MeshData>();
    mesh->parts.emplace_back();
    const Vector3 half = size / 2;
    for (const Vector3 normal : {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
        const Vector3 side = std::abs(normal.y) > 0 ? Vector3{1, 0, 0} : Vector3{0, 1, 0};
        const Vector3 other = Cross(normal, side);
        const uint32_t first = uint32_t(mesh->vertices.size());
        for (const Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
            mesh->vertices.push_back({(normal + side * corner.x + other * corner.y) * half, normal, (corner + Vector2{1, 1}) / 2});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh->parts[0].indices.push_back(first + corner);
    }
    mesh->UpdateBounds();
    return mesh;
}

} // namespace engine
