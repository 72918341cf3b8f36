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

// The materials that belong to a single MeshView. If the view is copied, the copy gets its own copies of them.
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

// Draws a mesh at the position of its object. A mesh consists of parts, and each part has a named slot for a material. Parts whose
// slot has no material use `material`.
class MeshView : public Component {
public:
    bool castsShadows = true;
    bool receivesShadows = true;
    bool isStatic = false;         // true for scenery: the mesh is merged with its neighbours to save draw calls, so moving it is slow
    Event<bool> visibilityChanged; // raised with true when a camera begins to see the mesh, and with false when no camera sees it any more

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    const std::shared_ptr<const MeshData>& Mesh() const { return mesh.value; }
    void SetMesh(std::shared_ptr<const MeshData> newMesh);

    // `index` is the index of a part of the mesh. CurrentMaterial returns the material that the part is drawn with. Don't change that material: other
    // objects may use it, too.
    int MaterialCount() const;
    std::shared_ptr<const Material> CurrentMaterial(int index = 0) const;
    void SetMaterial(std::shared_ptr<const Material> material, int index = 0);
    void SetMaterial(std::shared_ptr<const Material> material, const std::string& slot);
    void SetAllMaterials(std::shared_ptr<const Material> material);
    // Returns a material that only this view uses, so that it can be changed. The first call copies the shared material.
    Material& OwnMaterial(int index = 0);

    Bounds WorldBounds() const;
    bool IsVisible() const; // returns true if the mesh is in view of a camera; other objects can still hide it

    // Limits for drawing the mesh as a level of detail. A LodGroup sets them. The mesh is drawn while the height of the object in the image is between
    // `minHeight` and `maxHeight`. All heights are fractions of the image's height.
    struct LodRange {
        Vector3 centre; // world position of the whole object
        float size = 0; // size of the whole object in metres
        float minHeight = 0;
        float maxHeight = 1e9f;
        float hiddenBelow = 0; // below this height, no level of the object is drawn
    };
    std::shared_ptr<const LodRange> lodRange; // null: always drawn

    static void RaiseVisibilityEvents();    // called once a frame
    int Version() const { return version; } // increases when the mesh or a material is replaced
    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterIndex = 0;
    static Roster<MeshView> running;

private:
    std::string SlotName(int index) const;
    Asset<MeshData> mesh;
    Asset<Material> material;
    std::map<std::string, Asset<Material>> materials; // the keys are names of slots
    OwnMaterials ownMaterials;
    int version = 0;
    bool wasVisible = false; // in the previous frame
};

} // namespace engine
