#pragma once
#include "game/Game.h"
#include "game/multiplayer/RaceRecords.h"

// What the vehicles and the race call of weapons.
namespace zento {

class CarControl;

enum class WeaponState : int { None = 0, InitialCoolDown = 1, Aiming = 2, PreFiring = 3, Firing = 4, Waiting = 5, BulletCoolDown = 6, MagReloading = 7 };

// On every weapon.
class BaseWeaponHandler : public Component {
public:
    std::vector<Ref<SceneObject>> weaponMaterial; // objects that show the weapon's material
    int playerJoinOrder = -1;
    bool isShieldActive = false;
    Ref<CarControl> carControl; // the local car
    float CurrentPlayerHealth = 0, MaxPlayerHealth = 0;
    WeaponState weaponState = WeaponState::None;
    WeaponPropertiesStruct weaponProperties;
    virtual void Init(const std::vector<SceneObject*>& /*opponents*/) {}
    virtual void InitWeapon(const WeaponPropertiesStruct& properties) { weaponProperties = properties; }
    virtual void InitHealth(float health, float maximum) { CurrentPlayerHealth = health, MaxPlayerHealth = maximum; }
    virtual void FireBullet() {}
    virtual void ValidataWeaponData(int /*roundsInMagazine*/, int /*ammunitionLeft*/) {}
    virtual Routine ReceiveProjectileStringData(std::vector<std::string> /*data*/) { co_return; } // another racer's shot
    virtual void ReceivePlayerHealthData(int /*joinOrder*/, float health) { CurrentPlayerHealth = health; }
    std::shared_ptr<const Material> WeaponMat() const;
    void SetWeaponMat(const std::shared_ptr<const Material>& material);
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("weaponMaterial", weaponMaterial);
    }
};

// The health over an opponent's car.
class HealthBarHandler : public Component {
public:
    int playerJoinOrder = -1;
    Ref<SceneObject> healthBarGO;
    virtual void SetPlayerHealth(float /*health*/, float /*maximum*/) {}
    virtual void ReceiveOpponentImpactData(int /*joinOrder*/, float /*health*/, float /*maximum*/) {}
};

} // namespace zento
