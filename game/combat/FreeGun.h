/*
 * A GunWeapon with a single muzzle, whose replayed burst is as long as its full fire capacity.
 */
#pragma once
#include "game/combat/GunWeapon.h"

namespace zento {

class FreeGun : public GunWeapon {
public:
    FreeGun();
    void Describe(Fields& fields) override;

protected:
    std::vector<SceneObject*> Muzzles() const override;
    int ReplayedShots() const override { return maxFireCapacity; }
};

} // namespace zento
