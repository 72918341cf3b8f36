#pragma once
#include "game/combat/missiles/BaseWeaponController.h"

namespace zento {

// Launches a sphere that rolls ahead over the road and grows. When the sphere explodes, it pulls in everything around it.
class WorldDominationLauncher : public BaseWeaponController {
public:
    float launchSpeed = 16; // m/s, added to the car's speed

    void Describe(Fields& fields) override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
};

} // namespace zento
