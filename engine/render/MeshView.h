#pragma once
#include "engine/content/Assets.h"
#include "engine/object/Event.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/MeshData.h"
#include "engine/render/Roster.h"

#include <map>
#include <string>
#include <vector>

namespace engine {

// By slot. A copied view gets copies of them.
struct OwnMaterials {
    std::map<std::string, std::shared_ptr<Material>> bySlot;
};
template <> struct FieldCodec<OwnMaterials> {
    static void Read(const Value&, OwnMaterials&, FieldReader& reader) { reader.Fail("own materials are made while playing"); }
    static Value Write(const OwnMaterials&) { return {}; }
    static void Remap(OwnMaterials& value, const ObjectCopies&) {
        for (auto& [slot, material] : value.bySlot) material = material->Copy();
    }
};

// Shows a mesh at its object's place. Each part of the mesh takes the material of its slot, or `material`.
class MeshView : public Component {
public:
    bool castsShadows = true;
    bool receivesShadows = true;
    bool isStatic = false;         // scenery that never moves: drawn together with its neighbours
    Event<bool> visibilityChanged; // it came into, or left, what some camera sees

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    const std::shared_ptr<const MeshData>& Mesh() const { return mesh.value; }
    void SetMesh(std::shared_ptr<const MeshData> newMesh);

    // By the number of the mesh's part, or by its slot's name. Shared with everyone who uses the same.
    int MaterialCount() const;
    std::shared_ptr<const Material> SharedMaterial(int index = 0) const;
    void SetMaterial(std::shared_ptr<const Material> material, int index = 0);
    void SetMaterial(std::shared_ptr<const Material> material, const std::string& slot);
    void SetAllMaterials(std::shared_ptr<const Material> material);
    // This view's own copy, made at the first call: a change shows here only.
    Material& OwnMaterial(int index = 0);

    Bounds WorldBounds() const;
    bool IsVisible() const; // running, and inside what some camera sees

    // Which heights on the screen it is meant for; set by a LodGroup.
    struct Detail {
        Vector3 centre;
        float size = 0;               // m
        float least = 0, most = 1e9f; // shares of the picture's height
        float end = 0;                // the least of its group's last level
    };
    std::shared_ptr<const Detail> detail;

    static void RaiseVisibility();          // once a frame
    int Version() const { return version; } // grows when the mesh or a material is replaced
    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterPlace = 0;
    static Roster<MeshView> running;

private:
    std::string SlotName(int index) const;
    Asset<MeshData> mesh;
    Asset<Material> material;
    std::map<std::string, Asset<Material>> materials; // by slot
    OwnMaterials own;
    int version = 0;
    bool wasVisible = false;
};

} // namespace engine
