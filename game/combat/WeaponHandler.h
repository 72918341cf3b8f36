#pragma once
#include "game/Game.h"

namespace zento {

class BaseWeaponController;

enum class Weapons : int { None = 0, MissileLauncher = 1, RocketLauncher = 2, WorldDomination = 3 };

// Above a launcher of the local car: which one it is, and what became of its last shot. Launchers act on this device
// only; the race server knows nothing of them.
class WeaponHandler : public Component {
public:
    Weapons equippedWeapon = Weapons::None;
    Ref<BaseWeaponController> weapon;
    bool isPlayer = true;
    bool weaponUsed = false;
    bool weaponShot = false; // its bullet flies

    // Another's shot, and where it ended.
    void ShootMissilelauncher();
    void RocketMissileBulletHit();
    void ShootRocketlauncher();
    void RocketLauncherBulletHit();

    bool CanShoot() const; // in a race
    void FreeCarsInAir();  // a hit car falls by itself; a while later down force holds them again

    void Describe(Fields& fields) override;
    void Frame() override;
    void Destroyed() override;

private:
    RoutineHandle downForceReturns;
};

} // namespace zento
