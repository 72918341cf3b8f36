#pragma once
#include "engine/render/MeshData.h"
#include "engine/render/UiGeometry.h"
#include "engine/render/ogre/Stage.h"

#include <memory>
#include <span>
#include <vector>

namespace engine::ogre {

// A copy of a small mesh part in main memory. DynamicBatcher merges such copies into larger meshes.
struct BatchGeometry {
    std::vector<MeshData::Vertex> vertices; // empty if the part is too large to be merged
    std::vector<uint32_t> indices;
    // The plane of each triangle as (normal, distance). The dot product with (x, y, z, 1) is positive for a point in front of the triangle.
    std::vector<Ogre::Vector4> trianglePlanes;
};

// A vertex buffer and an index buffer on the GPU. The vertices are in OGRE's coordinates.
class GpuMesh {
public:
    enum class VertexLayout { Mesh, Ui }; // for MeshData::Vertex or UiGeometry::Vertex
    enum class Usage { Static, Dynamic }; // Dynamic: the content changes often
    GpuMesh(VertexLayout layout, Usage usage);

    // These functions replace the content. Use the one for the mesh's vertex layout.
    void Write(std::span<const MeshData::Vertex> vertices, std::span<const uint32_t> indices);
    void Write(std::span<const UiGeometry::Vertex> vertices, std::span<const uint32_t> indices);

    Ogre::VertexData vertexData;
    Ogre::HardwareIndexBufferSharedPtr indexBuffer; // null until there are triangles
    std::vector<BatchGeometry> batchGeometry;       // one for each part of the mesh; only for meshes from GetGpuMesh

private:
    void WriteBuffers(const void* vertices, size_t vertexCount, std::span<const uint32_t> indices);
    const Usage usage;
    size_t bytesPerVertex = 0;
    size_t vertexCapacity = 0, indexCapacity = 0; // number of vertices and indices that fit into the buffers
};

void ConvertToOgreCoordinates(std::vector<MeshData::Vertex>& vertices, std::vector<uint32_t>& indices);

// Returns the GPU copy of a mesh. All objects with the same mesh share it.
std::shared_ptr<GpuMesh> GetGpuMesh(const std::shared_ptr<const MeshData>& mesh);
void ClearGpuMeshes();

} // namespace engine::ogre
