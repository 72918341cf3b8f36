#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/MeshData.h"
#include "engine/render/Roster.h"

namespace engine {

// Triangles that change while playing: skid marks, trails. Vertices are in the object's axes; their colour's alpha
// counts when the material is transparent.
class DynamicMesh : public Component {
public:
    Asset<Material> material;
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;    // three a triangle
    void MarkChanged() { ++version; } // after writing vertices or indices

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("material", material);
    }
    void Activated() override { running.Add(*this); }
    void Deactivated() override {
        running.Remove(*this);
        gpuResource.reset();
    }

    int Version() const { return version; }
    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterPlace = 0;
    static Roster<DynamicMesh> running;

private:
    int version = 0;
};

} // namespace engine
