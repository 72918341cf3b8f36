/*
 * Deals the places of one variation out to the crates in order, slot by slot, until either runs
 * out.
 */
#include "game/combat/AmmoSO.h"

namespace zento {

void AmmoSO::SetAmmoPosition(const std::vector<Ref<SceneObject>>& crates, int variation) const {
    if (variation < 0 || size_t(variation) >= ammoVariation.size()) return LogError("AmmoPosition: there is no variation ", variation);
    auto crate = crates.begin();
    for (const AmmoSlots& slot : ammoVariation[size_t(variation)].ammoSlots)
        for (const Vector3 place : slot.ammoPos) {
            if (crate == crates.end()) return;
            // A null crate still uses up its place, so the others keep theirs.
            if (*crate) (*crate)->transform.SetLocalPosition(place);
            ++crate;
        }
}

} // namespace zento
