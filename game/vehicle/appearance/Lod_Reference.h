#pragma once
#include "engine/render/MeshView.h"
#include "game/Game.h"

namespace zento {

// Lists the meshes of a car part for each level of detail.
class Lod_Reference : public Component {
public:
    std::vector<Ref<MeshView>> Lod_0; // shown when the part is close to the camera
    std::vector<Ref<MeshView>> Lod_1; // shown at a medium distance
    std::vector<Ref<MeshView>> Lod_2; // shown when the part is far away

    const std::vector<Ref<MeshView>>& Level(int level) const {
        if (level == 0) return Lod_0;
        return level == 1 ? Lod_1 : Lod_2;
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("Lod_0", Lod_0)("Lod_1", Lod_1)("Lod_2", Lod_2);
    }
};

} // namespace zento
