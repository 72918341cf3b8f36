/*
 * Copies mesh and user interface geometry into OGRE's buffers and shares one copy among all users
 * of the same MeshData. On a miss GetGpuMesh joins the indices of all parts, mirrors the geometry
 * into OGRE's coordinates, writes it to static buffers and keeps a copy of each small part in main
 * memory. The cache holds the GPU copies strongly but their sources weakly, and entries of dead
 * sources leave at the next miss.
 */
#include "engine/render/ogre/GpuMesh.h"

#include <unordered_map>

namespace engine::ogre {

// Describes the vertices without making buffers yet; the first Write that has triangles does that.
// All elements lie interleaved in source 0, the binding WriteBuffers fills.
GpuMesh::GpuMesh(VertexLayout layout, Usage usage) : usage(usage) {
    const auto declare = [this](size_t offset, Ogre::VertexElementType type, Ogre::VertexElementSemantic semantic) {
        vertexData.vertexDeclaration->addElement(0, offset, type, semantic, 0);
    };
    if (layout == VertexLayout::Mesh) {
        bytesPerVertex = sizeof(MeshData::Vertex);
        declare(offsetof(MeshData::Vertex, position), Ogre::VET_FLOAT3, Ogre::VES_POSITION);
        declare(offsetof(MeshData::Vertex, normal), Ogre::VET_FLOAT3, Ogre::VES_NORMAL);
        declare(offsetof(MeshData::Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
        declare(offsetof(MeshData::Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
    } else {
        bytesPerVertex = sizeof(UiGeometry::Vertex);
        declare(offsetof(UiGeometry::Vertex, position), Ogre::VET_FLOAT2, Ogre::VES_POSITION);
        declare(offsetof(UiGeometry::Vertex, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
        declare(offsetof(UiGeometry::Vertex, colour), Ogre::VET_UBYTE4_NORM, Ogre::VES_DIFFUSE);
    }
}

void GpuMesh::Write(std::span<const MeshData::Vertex> vertices, std::span<const uint32_t> indices) { WriteBuffers(vertices.data(), vertices.size(), indices); }

void GpuMesh::Write(std::span<const UiGeometry::Vertex> vertices, std::span<const uint32_t> indices) {
    WriteBuffers(vertices.data(), vertices.size(), indices);
}

// The bytes are measured with the size chosen in the constructor, so the vertices must be of that
// layout. Empty input changes the vertex count and leaves the buffers as they were.
void GpuMesh::WriteBuffers(const void* vertices, size_t vertexCount, std::span<const uint32_t> indices) {
    vertexData.vertexCount = vertexCount;
    if (vertexCount == 0 || indices.empty()) return;

    // Dynamic buffers get some spare room, so that they don't have to be replaced each time the mesh grows.
    const bool isDynamic = usage == Usage::Dynamic;
    // A dynamic mesh of 1000 vertices gets room for 1500, so it is next replaced at 1501. The
    // capacities never shrink.
    const auto withSpareRoom = [isDynamic](size_t count) { return isDynamic ? count + count / 2 : count; };
    const auto ogreUsage = isDynamic ? Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE : Ogre::HardwareBuffer::HBU_STATIC_WRITE_ONLY;
    auto& manager = Ogre::HardwareBufferManager::getSingleton();
    if (vertexCount > vertexCapacity) {
        vertexCapacity = withSpareRoom(vertexCount);
        vertexData.vertexBufferBinding->setBinding(0, manager.createVertexBuffer(bytesPerVertex, vertexCapacity, ogreUsage));
    }
    if (indices.size() > indexCapacity) {
        indexCapacity = withSpareRoom(indices.size());
        indexBuffer = manager.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_32BIT, indexCapacity, ogreUsage);
    }
    // The old content may be thrown away, as everything that will be drawn is written anew. This
    // spares waiting for a GPU that still reads the last picture's data.
    const bool discardsOldContent = isDynamic;
    vertexData.vertexBufferBinding->getBuffer(0)->writeData(0, vertexCount * bytesPerVertex, vertices, discardsOldContent);
    indexBuffer->writeData(0, indices.size_bytes(), indices.data(), discardsOldContent);
}

// Works in place on groups of three: corners 0, 1, 2 become 0, 2, 1. With several parts joined in
// one list, each part needs a multiple of three indices, or the groups would straddle two parts.
void ConvertToOgreCoordinates(std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices) {
    for (MeshData::Vertex& vertex : vertices) {
        vertex.position.z = -vertex.position.z;
        vertex.normal.z = -vertex.normal.z;
    }
    // Mirroring turned the triangles inside out. Swapping two corners turns them back.
    for (size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i + 1], indices[i + 2]);
}

// ---- shared meshes ----

namespace {
struct CachedMesh {
    std::weak_ptr<const MeshData> source;
    std::shared_ptr<GpuMesh> gpuMesh;
};
std::unordered_map<const MeshData*, CachedMesh> cachedMeshes;
} // namespace

// `indices` belong to a single part, but `vertices` to the whole mesh.
static BatchGeometry CreateBatchGeometry(const std::vector<MeshData::Vertex>& vertices, std::span<const uint32_t> indices) {
    // The 3001st distinct vertex makes the result empty, which marks the part as too large to
    // merge.
    constexpr size_t maxVertices = 3000;
    BatchGeometry geometry;
    std::unordered_map<uint32_t, uint32_t> newIndices; // maps indices of the whole mesh to indices of this part
    for (const uint32_t index : indices) {
        // The number offered is the next free place and is taken only on first use: indices 7, 9,
        // 7 become 0, 1, 0 with two vertices copied.
        const auto [newIndex, isFirstUse] = newIndices.emplace(index, uint32_t(geometry.vertices.size()));
        if (isFirstUse) geometry.vertices.push_back(vertices[index]);
        if (geometry.vertices.size() > maxVertices) return {};
        geometry.indices.push_back(newIndex->second);
    }
    for (size_t i = 0; i < geometry.indices.size(); i += 3) {
        const Vector3 a = geometry.vertices[geometry.indices[i]].position;
        const Vector3 b = geometry.vertices[geometry.indices[i + 1]].position;
        const Vector3 c = geometry.vertices[geometry.indices[i + 2]].position;
        const Vector3 normal = Cross(b - a, c - a).Normalized();
        // The last number makes the dot product zero on the plane itself. A triangle at z = 2
        // facing along z gives (0, 0, 1, -2), and a point at z = 5 then yields 3.
        geometry.trianglePlanes.emplace_back(normal.x, normal.y, normal.z, -Dot(normal, a));
    }
    return geometry;
}

static std::shared_ptr<GpuMesh> CreateGpuMesh(const MeshData& mesh) {
    std::vector<MeshData::Vertex> vertices = mesh.vertices;
    std::vector<uint32_t> indices; // of all parts, one after the other
    for (const MeshData::Part& part : mesh.parts) indices.insert(indices.end(), part.indices.begin(), part.indices.end());
    ConvertToOgreCoordinates(vertices, indices);

    const auto gpuMesh = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Static);
    gpuMesh->Write(vertices, indices);
    // Moves along in step with the parts: with parts of 6 and 3 indices, the first takes 0 to 5
    // and the second 6 to 8. It reads the converted lists, so the copies match the buffers.
    std::span<const uint32_t> remainingIndices = indices;
    for (const MeshData::Part& part : mesh.parts) {
        gpuMesh->batchGeometry.push_back(CreateBatchGeometry(vertices, remainingIndices.first(part.indices.size())));
        remainingIndices = remainingIndices.subspan(part.indices.size());
    }
    return gpuMesh;
}

// The mesh must not be null, since a miss reads it.
std::shared_ptr<GpuMesh> GetGpuMesh(const std::shared_ptr<const MeshData>& mesh) {
    // A new mesh can have the same address as a destroyed one, so the address alone isn't enough.
    const auto cached = cachedMeshes.find(mesh.get());
    if (cached != cachedMeshes.end() && cached->second.source.lock() == mesh) return cached->second.gpuMesh;

    const std::shared_ptr<GpuMesh> gpuMesh = CreateGpuMesh(*mesh);
    // This also overwrites a stale entry left by a dead mesh at the same address. The clean-up
    // below can't remove the new entry, as the caller still holds its source.
    cachedMeshes[mesh.get()] = {mesh, gpuMesh};
    std::erase_if(cachedMeshes, [](const auto& entry) { return entry.second.source.expired(); });
    return gpuMesh;
}

// Whoever still holds a GPU mesh keeps it alive; the next request for the same data makes a new
// one.
void ClearGpuMeshes() { cachedMeshes.clear(); }

} // namespace engine::ogre
