#pragma once
#include "game/Game.h"

namespace zento {

class BaseWeaponController;

enum class Weapons : int { None = 0, MissileLauncher = 1, RocketLauncher = 2, WorldDomination = 3 };

// Stores which launcher the local car has, and whether its last shot is still in the air. The launcher must be a child of this object.
// Launcher shots aren't sent to the race server, so other players don't see them.
class WeaponHandler : public Component {
public:
    Weapons equippedWeapon = Weapons::None;
    Ref<BaseWeaponController> weapon;
    bool isPlayer = true;    // true if the launcher belongs to the local player
    bool weaponUsed = false; // true after the E key was pressed during a race
    bool weaponShot = false; // true while a projectile is in the air

    // These functions replay another player's shot. They aren't used, because launcher shots aren't sent to the race server.
    void ShootMissilelauncher();
    void RocketMissileBulletHit();
    void ShootRocketlauncher();
    void RocketLauncherBulletHit();

    bool IsShootingAllowed() const;  // true only during a race
    void SuspendDownForceOfAiCars(); // turns off the down force of AI-driven cars for 3 seconds, so that a car can fly after a hit

    void Describe(Fields& fields) override;
    void Frame() override;
    void Destroyed() override;

private:
    RoutineHandle downForceTimer; // timer that turns the down force on again
};

} // namespace zento
