#pragma once
#include "game/Game.h"

namespace zento {

struct AmmoSlots {
    std::vector<Vector3> ammoPos; // positions of three crates side by side, relative to the AmmoHandler
    void Describe(Fields& fields) { fields("ammoPos", ammoPos); }
};

struct AmmoVariation {
    std::vector<AmmoSlots> ammoSlots;
    void Describe(Fields& fields) { fields("ammoSlots", ammoSlots); }
};

// The positions of the ammunition crates on a track. Each variation is a different layout. Loaded from the built-in asset "AmmoPosition".
struct AmmoSO : DataAsset<AmmoSO> {
    std::vector<AmmoVariation> ammoVariation;
    // Moves the crates to the positions of a variation. If there are more crates than positions, the remaining crates don't move.
    void SetAmmoPosition(const std::vector<Ref<SceneObject>>& crates, int variation) const;
    void Describe(Fields& fields) { fields("ammoVariation", ammoVariation); }
};

} // namespace zento
