/*
 * Deals the positions of one variation out to the crates, slot by slot, until either runs out.
 */
#include "game/devtools/pickupfield/AmmoSO.h"

namespace zento {

void AmmoSO::SetAmmoPosition(const std::vector<Ref<SceneObject>>& crates, int variation) const {
    if (variation < 0 || size_t(variation) >= ammoVariation.size()) {
        LogError("AmmoPosition: there is no variation ", variation);
        return;
    }
    size_t crateIndex = 0;
    for (const AmmoSlots& slot : ammoVariation[size_t(variation)].ammoSlots) {
        for (const Vector3 position : slot.ammoPos) {
            if (crateIndex == crates.size()) return;
            if (crates[crateIndex]) crates[crateIndex]->transform.SetLocalPosition(position);
            // Also counts a missing crate, so its position stays empty and the others keep theirs.
            ++crateIndex;
        }
    }
}

} // namespace zento
