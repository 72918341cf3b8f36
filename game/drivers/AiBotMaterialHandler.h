#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// Paints a bot's car.
class AiBotMaterialHandler : public Component {
public:
    std::vector<Ref<MeshView>> lodMeshes;         // the painted parts of the car, for all levels of detail
    Asset<Material> solidMaterial, decalMaterial; // SpawnVehicles copies decalMaterial for each livery; solidMaterial is unused
    void ChangeMaterials(Colour colour);
    void ChangeMaterials(const std::shared_ptr<const Material>& material);
    void Describe(Fields& fields) override;
};

} // namespace zento
