#pragma once
#include "game/combat/guns/GunWeapon.h"

namespace zento {

// A gun that fires from several barrels at once.
class DoubleBarrelWeapon : public GunWeapon {
public:
    std::vector<Ref<SceneObject>> doubleBarrelTurretPos; // the muzzles
    int spawnBullet = 2;                                 // number of muzzles that fire

    DoubleBarrelWeapon();
    void Describe(Fields& fields) override;

protected:
    std::vector<SceneObject*> FiringMuzzles() const override;
    int ReplayedShotCount() const override { return actualFireCapacity; }
};

} // namespace zento
