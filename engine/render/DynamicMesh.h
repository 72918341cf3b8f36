#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/MeshData.h"
#include "engine/render/Roster.h"

namespace engine {

// A mesh that code changes while the game runs, such as skid marks or a trail. Call MarkChanged after each change.
class DynamicMesh : public Component {
public:
    Asset<Material> material;
    std::vector<MeshData::Vertex> vertices; // relative to the object
    std::vector<uint32_t> indices;          // three for each triangle
    void MarkChanged() { ++version; }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("material", material);
    }
    void Activated() override { running.Add(*this); }
    void Deactivated() override {
        running.Remove(*this);
        gpuResource.reset();
    }

    int Version() const { return version; } // increases with each change
    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterIndex = 0;
    static Roster<DynamicMesh> running;

private:
    int version = 0;
};

} // namespace engine
