#pragma once
#include "game/Game.h"
#include "game/core/RaceState.h"

// What the vehicles call of weapons and power-ups. While the manager is missing, its `instance` is none.
namespace zento {

class PowerupManager : public Component {
public:
    static inline Ref<PowerupManager> instance;
    bool boostOrDragStarted = false, rampBoostStarted = false; // one acts on the local car
    Vector3 teleportExitPosition, teleportExitRotation; // of the last teleport; degrees
    virtual void BoostOrDragAndRampFunctionality() = 0;        // pushes it, in every physics step
};

// On every pick-up of a track.
class Powerups : public Component {
public:
    PowerUpType powerupType = PowerUpType::None;
    bool isBoost = false;        // of a changer: it boosts just now
    Ref<SceneObject> frontPoint; // where to drive for it
};

// On every weapon.
class BaseWeaponHandler : public Component {
public:
    std::vector<Ref<SceneObject>> weaponMaterial; // objects that show the weapon's material
    std::shared_ptr<const Material> WeaponMat() const;
    void SetWeaponMat(const std::shared_ptr<const Material>& material);
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("weaponMaterial", weaponMaterial);
    }
};

} // namespace zento
