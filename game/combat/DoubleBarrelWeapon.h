#pragma once
#include "game/combat/GunWeapon.h"

namespace zento {

class DoubleBarrelWeapon : public GunWeapon {
public:
    std::vector<Ref<SceneObject>> doubleBarrelTurretPos; // the muzzles
    int spawnBullet = 2;                                 // a shot, from the first muzzles

    DoubleBarrelWeapon();
    void Describe(Fields& fields) override;

protected:
    std::vector<SceneObject*> Muzzles() const override;
    int ReplayedShots() const override { return actualFireCapacity; }
};

} // namespace zento
