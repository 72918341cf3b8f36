#pragma once
#include "game/combat/guns/GunWeapon.h"

namespace zento {

// A light gun with a single barrel. Its muzzle is turretTransParent.
class FreeGun : public GunWeapon {
public:
    FreeGun();
    void Describe(Fields& fields) override;

protected:
    std::vector<SceneObject*> FiringMuzzles() const override;
    int ReplayedShotCount() const override { return maxFireCapacity; }
};

} // namespace zento
