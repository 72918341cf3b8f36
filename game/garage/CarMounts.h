#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Vector.h"
#include "game/online/records/CarDetails.h"

#include <array>

namespace engine {
class SceneObject;
}

// Data assets that say where accessories and weapons are mounted on each car model. CarMaker uses them when it builds a car.
//
// A parameter `baseCar` is the index of the car model in a table. It is the model's number (CarDetails::baseCarID) minus 1. All positions and
// rotations are relative to the parent object. Rotations are in degrees.
namespace zento {

// ---- accessories ----

struct AccessoriesTransformData {
    std::string key; // content key of the accessory's 3D model
    engine::Vector3 position, rotation;
    float scale = 1;
    void Describe(engine::Fields& fields) { fields("key", key)("position", position)("rotation", rotation)("scale", scale); }
};

// The accessories of one car model.
struct BaseCarAccessories {
    std::array<std::vector<AccessoriesTransformData>, 5> categories; // indexed by category number minus 1
    void Describe(engine::Fields& fields);
};

class CarAccessories : public engine::DataAsset<CarAccessories> {
public:
    std::vector<BaseCarAccessories> baseCar_AccessoryTransformData; // indexed by car model
    void Describe(engine::Fields& fields) { fields("baseCar_AccessoryTransformData", baseCar_AccessoryTransformData); }

    // `entry` is the accessory's number minus 1. If the table has no such accessory, these functions change nothing.
    void GetAddressableKey(std::string& key, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
    void UpdateTransformValues(engine::SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
    // Places the accessory a little higher than UpdateTransformValues does.
    void UpdateTransformWithOffsetValues(engine::SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;

private:
    const AccessoriesTransformData* Find(int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
};

// ---- weapons ----

// One part of a weapon. The parts are in the order of the weapon's child objects.
struct WeaponryCount {
    Car_Accessory_Or_Weapon_Categories subCatergoryType{}; // the place that this part takes up on the car
    engine::Vector3 position, rotation;
    float scale = 1;
    void Describe(engine::Fields& fields) { fields("subCatergoryType", subCatergoryType)("position", position)("rotation", rotation)("scale", scale); }
};

// The parts of a weapon on one car model.
struct BaseCarTranformList {
    std::vector<WeaponryCount> weaponryCount;
    void Describe(engine::Fields& fields) { fields("weaponryCount", weaponryCount); }
};

// The table of one weapon.
class CarWeaponryNew : public engine::DataAsset<CarWeaponryNew> {
public:
    Car_Accessory_Or_Weapon_Categories mainCategory{}; // the place that the weapon takes up on the car; c5: each part has its own place
    std::vector<BaseCarTranformList> basecarList;      // indexed by car model
    void Describe(engine::Fields& fields) { fields("mainCategory", mainCategory)("basecarList", basecarList); }
    void UpdateTransformValues(engine::SceneObject& weapon, int baseCar) const;
};

// ---- an older format, with all weapons in one table ----

// The parts of one weapon on one car model.
struct WeaponryTranformData {
    std::vector<WeaponryCount> weaponryCount;
    void Describe(engine::Fields& fields) { fields("weaponryCount", weaponryCount); }
};

// All weapons on one car model.
struct WeaponryTranformList {
    std::vector<WeaponryTranformData> weaponryTranformData;
    void Describe(engine::Fields& fields) { fields("weaponryTranformData", weaponryTranformData); }
};

class CarWeaponry : public engine::DataAsset<CarWeaponry> {
public:
    std::vector<WeaponryTranformList> basecarWeaponryTranformLists; // indexed by car model
    void Describe(engine::Fields& fields) { fields("basecarWeaponryTranformLists", basecarWeaponryTranformLists); }
    void UpdateTransformValues(engine::SceneObject& weapon, int baseCar, int weaponIndex) const;
};

} // namespace zento
