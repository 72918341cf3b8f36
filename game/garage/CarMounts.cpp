#include "game/garage/CarMounts.h"

#include "engine/object/SceneObject.h"

namespace zento {

using namespace engine;

void BaseCarAccessories::Describe(Fields& fields) {
    fields("category1", categories[0])("category2", categories[1])("category3", categories[2])("category4", categories[3])("category5", categories[4]);
}

const AccessoriesTransformData* CarAccessories::Find(int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    const int list = int(category) - 1;
    if (baseCar < 0 || baseCar >= int(baseCar_AccessoryTransformData.size()) || list < 0 || list >= 5) return nullptr;
    const auto& entries = baseCar_AccessoryTransformData[size_t(baseCar)].categories[size_t(list)];
    return entry >= 0 && entry < int(entries.size()) ? &entries[size_t(entry)] : nullptr;
}

void CarAccessories::GetAddressableKey(std::string& key, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    if (const auto* found = Find(baseCar, category, entry)) key = found->key;
}

static void Place(SceneObject& object, Vector3 position, Vector3 rotation, float scale) {
    object.transform.SetLocalPosition(position);
    object.transform.SetLocalEuler(rotation);
    object.transform.SetLocalScale(scale);
}

void CarAccessories::UpdateTransformValues(SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    if (const auto* found = Find(baseCar, category, entry)) Place(accessory, found->position, found->rotation, found->scale);
}

void CarAccessories::UpdateTransformWithOffsetValues(SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    constexpr Vector3 higher{0, 0.025f, 0}; // m
    if (const auto* found = Find(baseCar, category, entry)) Place(accessory, found->position + higher, found->rotation, found->scale);
}

static void PlaceParts(const SceneObject& weapon, const std::vector<WeaponryCount>& places) {
    for (int i = 0; i < weapon.ChildCount() && i < int(places.size()); ++i)
        Place(*weapon.Child(i), places[size_t(i)].position, places[size_t(i)].rotation, places[size_t(i)].scale);
}

void CarWeaponryNew::UpdateTransformValues(SceneObject& weapon, int baseCar) const {
    if (baseCar >= 0 && baseCar < int(basecarList.size())) PlaceParts(weapon, basecarList[size_t(baseCar)].weaponryCount);
}

void CarWeaponry::UpdateTransformValues(SceneObject& weapon, int baseCar, int weaponIndex) const {
    if (baseCar < 0 || baseCar >= int(basecarWeaponryTranformLists.size())) return;
    const auto& weapons = basecarWeaponryTranformLists[size_t(baseCar)].weaponryTranformData;
    if (weaponIndex >= 0 && weaponIndex < int(weapons.size())) PlaceParts(weapon, weapons[size_t(weaponIndex)].weaponryCount);
}

} // namespace zento
