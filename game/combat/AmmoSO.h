#pragma once
#include "game/Game.h"

namespace zento {

struct AmmoSlots {
    std::vector<Vector3> ammoPos; // three crates beside one another, from the handler
    void Describe(Fields& fields) { fields("ammoPos", ammoPos); }
};

struct AmmoVariation {
    std::vector<AmmoSlots> ammoSlots;
    void Describe(Fields& fields) { fields("ammoSlots", ammoSlots); }
};

// Where crates of ammunition stand. The built-in "AmmoPosition".
struct AmmoSO : DataAsset<AmmoSO> {
    std::vector<AmmoVariation> ammoVariation;
    void SetAmmoPosition(const std::vector<Ref<SceneObject>>& crates, int variation) const;
    void Describe(Fields& fields) { fields("ammoVariation", ammoVariation); }
};

} // namespace zento
