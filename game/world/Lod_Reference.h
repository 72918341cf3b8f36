#pragma once
#include "engine/render/MeshView.h"
#include "game/Game.h"

namespace zento {

// Tells which meshes of a part are seen from near, from further away, and from far; the same number in each list.
class Lod_Reference : public Component {
public:
    std::vector<Ref<MeshView>> Lod_0, Lod_1, Lod_2;
    const std::vector<Ref<MeshView>>& Level(int level) const { return level == 0 ? Lod_0 : level == 1 ? Lod_1 : Lod_2; }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("Lod_0", Lod_0)("Lod_1", Lod_1)("Lod_2", Lod_2);
    }
};

} // namespace zento
