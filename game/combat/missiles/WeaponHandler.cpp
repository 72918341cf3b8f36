/*
 * Keeps the state of the local car's launcher and decides when it may shoot. Frame records the E
 * key in weaponUsed, and the launchers ask IsShootingAllowed before they release a projectile. The
 * replay functions pass a call on only if the equipped launcher has the matching type. A timer
 * limits how long AI cars go without down force.
 */
#include "game/combat/missiles/WeaponHandler.h"

#include "engine/input/Input.h"
#include "game/combat/missiles/MissileLauncher.h"
#include "game/combat/missiles/RocketLauncher.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<WeaponHandler> weaponHandler("WeaponHandler");

std::span<const EnumName> NamesOf(Weapons) {
    // The numbers must match the values of the Weapons enum.
    static const EnumName names[] = {{0, "None"}, {1, "MissileLauncher"}, {2, "RocketLauncher"}, {3, "WorldDomination"}};
    return names;
}

void WeaponHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("equippedWeapon", equippedWeapon)("weapon", weapon);
}

bool WeaponHandler::IsShootingAllowed() const { return isPlayer && GameManager::_gameStatus == GameStatus::Race; }

void WeaponHandler::Frame() {
    const bool isEquipped = equippedWeapon != Weapons::None;
    // Frame only sets weaponUsed and never clears it, so a key press stays recorded after this
    // frame.
    if (IsShootingAllowed() && isEquipped && Input::WasKeyPressed("e")) weaponUsed = true;
}

void WeaponHandler::ShootMissilelauncher() {
    // The cast gives null if weapon is empty or is another kind of launcher, and the call is then
    // ignored.
    if (auto* launcher = dynamic_cast<MissileLauncher*>(weapon.Get())) launcher->ShootOpponentsMissileBullet();
}
void WeaponHandler::RocketMissileBulletHit() {
    if (auto* launcher = dynamic_cast<MissileLauncher*>(weapon.Get())) launcher->MissileBulletHit();
}
void WeaponHandler::ShootRocketlauncher() {
    if (auto* launcher = dynamic_cast<RocketLauncher*>(weapon.Get())) launcher->ShootOpponentsLauncherBullet();
}
void WeaponHandler::RocketLauncherBulletHit() {
    if (auto* launcher = dynamic_cast<RocketLauncher*>(weapon.Get())) launcher->LauncherBulletHit();
}

void WeaponHandler::SuspendDownForceOfAiCars() {
    GameManager::instance->isAttackedRemoveDownForce = true;
    constexpr float duration = 3; // s
    // A new hit restarts the full duration. With hits at 0 s and 2 s, the down force returns at 5
    // s; if the first timer kept running, it would return at 3 s.
    downForceTimer.Stop();
    downForceTimer = CallAfter(duration, [] { GameManager::instance->isAttackedRemoveDownForce = false; });
}

void WeaponHandler::Destroyed() {
    // Destroying this component cancels the timer, so turn the down force on again here.
    if (downForceTimer.IsRunning() && GameManager::instance) GameManager::instance->isAttackedRemoveDownForce = false;
}

} // namespace zento
