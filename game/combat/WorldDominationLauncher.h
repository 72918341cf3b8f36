#pragma once
#include "game/combat/BaseWeaponController.h"

namespace zento {

// A sphere that rolls ahead over the road and grows, and draws in whatever is around when it ends.
class WorldDominationLauncher : public BaseWeaponController {
public:
    float launchSpeed = 16; // m/s more than the car's

    void Describe(Fields& fields) override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
};

} // namespace zento
