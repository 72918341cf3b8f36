#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// The paint of a bot, on all its levels of detail.
class AiBotMaterialHandler : public Component {
public:
    std::vector<Ref<MeshView>> lodMeshes;
    Asset<Material> solidMaterial, decalMaterial; // decalMaterial: copied for each livery
    void ChangeMaterials(Colour colour);
    void ChangeMaterials(const std::shared_ptr<const Material>& material);
    void Describe(Fields& fields) override;
};

} // namespace zento
