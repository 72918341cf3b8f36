/*
 * Declares a weapon that adds a gun and a launch mark to the base controller's bullet handling.
 */
#pragma once
#include "game/combat/BaseWeaponController.h"

namespace zento {

// One rocket, straight ahead from its gun.
class RocketLauncher : public BaseWeaponController {
public:
    Ref<SceneObject> launcherGun;
    // True from a launch until the bullet has ended.
    bool launcherShotAlready = false;

    void ShootOpponentsLauncherBullet();
    void LauncherBulletHit();
    void OnBulletEnded() override { launcherShotAlready = false; }

    void Describe(Fields& fields) override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
};

} // namespace zento
