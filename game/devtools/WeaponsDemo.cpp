#include "engine/input/Input.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/missiles/BaseWeaponController.h"
#include "game/core/GameManager.h"

namespace zento::weaponsdemo {

// Fires the weapons of a car outside a race. The F key fires the first weapon, and the G key the second. Their ammunition never runs out. The H
// key fires the launcher.
class WeaponsDemo : public Component {
public:
    static constexpr int fullAmmo = 4;
    std::vector<Ref<BaseWeaponHandler>> weapons;
    Ref<BaseWeaponController> launcher; // optional

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("weapons", weapons)("launcher", launcher);
    }

    void Created() override {
        // The weapons need a GameManager, but not its frame updates.
        if (!GameManager::instance) World::CreateObject("Game").Add<GameManager>().SetEnabled(false);
    }

    void FirstFrame() override {
        GameManager::_gameStatus = GameStatus::Race;
        for (const Ref<BaseWeaponHandler>& weapon : weapons) {
            weapon->InitWeapon({.maxAmmoCapacity = fullAmmo,
                                .availableAmmo = fullAmmo,
                                .availableBulletsInMag = 1,
                                .magReloadTime = 1,
                                .bulletCoolDownTime = 1,
                                .radiusToEffect = 5});
            weapon->SetEnabled(true);
            weapon->Init();
            weapon->currentCooldown = 0;
        }
    }

    void Frame() override {
        if (launcher && Input::WasKeyPressed("h")) launcher->OnClickShoot();
        static const char* const weaponKeys[] = {"f", "g"};
        for (size_t i = 0; i < weapons.size() && i < std::size(weaponKeys); ++i) {
            BaseWeaponHandler& weapon = *weapons[i];
            if (weapon.weaponState != WeaponState::Aiming) continue;
            weapon.AutoAimTarget();
            if (!Input::WasKeyPressed(weaponKeys[i])) continue;
            weapon.FireBullet();
            // Refill the weapon after its last round.
            const int ammoLeft = weapon.temp_AvlAmmo - 1;
            weapon.weaponProperties.availableAmmo = ammoLeft > 0 ? ammoLeft : fullAmmo;
        }
    }
};
const RegisterComponent<WeaponsDemo> weaponsDemo("WeaponsDemo");

} // namespace zento::weaponsdemo
