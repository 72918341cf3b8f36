#include "engine/input/Input.h"
#include "game/combat/BaseWeaponController.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/GameManager.h"

namespace zento::weaponsdemo {

// Fires the weapons of a car that nobody races with: the first with F, the second with G. They never run out. H
// fires a launcher that answers the shoot control by itself.
class WeaponsDemo : public Component {
public:
    std::vector<Ref<BaseWeaponHandler>> weapons;
    Ref<BaseWeaponController> launcher;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("weapons", weapons)("launcher", launcher);
    }

    void Created() override {
        if (!GameManager::instance) {
            GameManager& game = World::CreateObject("Game").Add<GameManager>();
            game.SetEnabled(false);
        }
    }

    void FirstFrame() override {
        GameManager::_gameStatus = GameStatus::Race;
        for (const Ref<BaseWeaponHandler>& weapon : weapons) {
            weapon->InitWeapon(
                {.maxAmmoCapacity = 4, .availableAmmo = 4, .availableBulletsInMag = 1, .magReloadTime = 1, .bulletCoolDownTime = 1, .radiusToEffect = 5});
            weapon->SetEnabled(true);
            weapon->Init();
            weapon->currentCooldown = 0;
        }
    }

    void Frame() override {
        if (launcher && Input::WasKeyPressed("h")) launcher->OnClickShoot();
        static const char* const keys[] = {"f", "g"};
        for (size_t i = 0; i < weapons.size() && i < std::size(keys); ++i) {
            BaseWeaponHandler& weapon = *weapons[i];
            if (weapon.weaponState != WeaponState::Aiming) continue;
            weapon.AutoAimTarget();
            if (!Input::WasKeyPressed(keys[i])) continue;
            weapon.FireBullet();
            weapon.weaponProperties.availableAmmo = weapon.temp_AvlAmmo > 1 ? weapon.temp_AvlAmmo - 1 : 4;
        }
    }
};
const RegisterComponent<WeaponsDemo> weaponsDemo("WeaponsDemo");

} // namespace zento::weaponsdemo
