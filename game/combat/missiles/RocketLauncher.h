#pragma once
#include "game/combat/missiles/BaseWeaponController.h"

namespace zento {

// Fires a single rocket straight ahead.
class RocketLauncher : public BaseWeaponController {
public:
    Ref<SceneObject> launcherGun;
    bool launcherShotAlready = false; // true while a rocket is flying

    void ShootOpponentsLauncherBullet(); // marks the rocket as launched; from now on, it can hit objects
    void LauncherBulletHit();            // ends the rocket's flight with a flash, but without a blast
    void OnBulletFlightEnded() override { launcherShotAlready = false; }

    void Describe(Fields& fields) override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
};

} // namespace zento
