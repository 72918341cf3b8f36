/*
 * Reads and replaces a weapon's material through the objects that show it.
 */
#include "game/combat/CombatServices.h"

#include "engine/render/MeshView.h"

namespace zento {

static const RegisterComponent<BaseWeaponHandler> baseWeaponHandler("BaseWeaponHandler");

// The first object stands for all. The result is null if the list is empty or that object has no
// MeshView.
std::shared_ptr<const Material> BaseWeaponHandler::WeaponMat() const {
    const MeshView* view = weaponMaterial.empty() || !weaponMaterial.front() ? nullptr : weaponMaterial.front()->Get<MeshView>();
    return view ? view->SharedMaterial() : nullptr;
}

// Objects without a MeshView are skipped.
void BaseWeaponHandler::SetWeaponMat(const std::shared_ptr<const Material>& material) {
    for (const Ref<SceneObject>& part : weaponMaterial)
        if (MeshView* view = part ? part->Get<MeshView>() : nullptr) view->SetAllMaterials(material);
}

} // namespace zento
