#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Vector.h"
#include "game/online/records/CarDetails.h"

#include <array>

// Where add-ons sit on each base car. Lists are by base car id - 1.
namespace engine {
class SceneObject;
}

namespace zento {

struct AccessoriesTransformData {
    std::string key; // of the accessory's content
    engine::Vector3 position, rotation;
    float scale = 1;
    void Describe(engine::Fields& fields) { fields("key", key)("position", position)("rotation", rotation)("scale", scale); }
};
struct BaseCarAccessories {
    std::array<std::vector<AccessoriesTransformData>, 5> categories;
    void Describe(engine::Fields& fields);
};

class CarAccessories : public engine::DataAsset<CarAccessories> {
public:
    std::vector<BaseCarAccessories> baseCar_AccessoryTransformData;
    void Describe(engine::Fields& fields) { fields("baseCar_AccessoryTransformData", baseCar_AccessoryTransformData); }

    // Both leave things as they are when there is no such entry.
    void GetAddressableKey(std::string& key, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
    void UpdateTransformValues(engine::SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
    void UpdateTransformWithOffsetValues(engine::SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category,
                                         int entry) const; // a little higher

private:
    const AccessoriesTransformData* Find(int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const;
};

struct WeaponryCount { // one child of the weapon
    Car_Accessory_Or_Weapon_Categories subCatergoryType{};
    engine::Vector3 position, rotation;
    float scale = 1;
    void Describe(engine::Fields& fields) { fields("subCatergoryType", subCatergoryType)("position", position)("rotation", rotation)("scale", scale); }
};
struct BaseCarTranformList {
    std::vector<WeaponryCount> weaponryCount;
    void Describe(engine::Fields& fields) { fields("weaponryCount", weaponryCount); }
};

class CarWeaponryNew : public engine::DataAsset<CarWeaponryNew> {
public:
    Car_Accessory_Or_Weapon_Categories mainCategory{}; // c5: the sub-categories count
    std::vector<BaseCarTranformList> basecarList;
    void Describe(engine::Fields& fields) { fields("mainCategory", mainCategory)("basecarList", basecarList); }
    void UpdateTransformValues(engine::SceneObject& weapon, int baseCar) const;
};

// The earlier table: all weapons in one, each by its index.
struct WeaponryTranformData {
    std::vector<WeaponryCount> weaponryCount;
    void Describe(engine::Fields& fields) { fields("weaponryCount", weaponryCount); }
};
struct WeaponryTranformList {
    std::vector<WeaponryTranformData> weaponryTranformData;
    void Describe(engine::Fields& fields) { fields("weaponryTranformData", weaponryTranformData); }
};
class CarWeaponry : public engine::DataAsset<CarWeaponry> {
public:
    std::vector<WeaponryTranformList> basecarWeaponryTranformLists;
    void Describe(engine::Fields& fields) { fields("basecarWeaponryTranformLists", basecarWeaponryTranformLists); }
    void UpdateTransformValues(engine::SceneObject& weapon, int baseCar, int weaponIndex) const;
};

} // namespace zento
