/*
 * Copies mount poses from the data tables onto scene objects. Each public method first checks its
 * indices against the table, then passes the stored position, rotation and scale to Place, which
 * writes them as local values. Accessories are found through Find, while both weapon formats share
 * PlaceParts. The methods are const and only read the tables, so the result depends only on the
 * arguments and the loaded asset.
 */
#include "game/garage/CarMounts.h"

#include "engine/object/SceneObject.h"

namespace zento {

using namespace engine;

static void Place(SceneObject& object, Vector3 position, Vector3 rotation, float scale) {
    object.transform.SetLocalPosition(position);
    object.transform.SetLocalEuler(rotation);
    object.transform.SetLocalScale(scale);
}

// ---- accessories ----

void BaseCarAccessories::Describe(Fields& fields) {
    fields("category1", categories[0])("category2", categories[1])("category3", categories[2])("category4", categories[3])("category5", categories[4]);
}

// The pointer refers to an element inside the table, so it is valid only until those vectors
// change. An index outside its range gives null.
const AccessoriesTransformData* CarAccessories::Find(int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    if (baseCar < 0 || baseCar >= int(baseCar_AccessoryTransformData.size())) return nullptr;
    const BaseCarAccessories& accessories = baseCar_AccessoryTransformData[size_t(baseCar)];
    // Category number 1 uses slot 0 and number 5 uses slot 4. Number 0 becomes -1, which the next
    // check rejects.
    const int categoryIndex = int(category) - 1;
    if (categoryIndex < 0 || categoryIndex >= int(accessories.categories.size())) return nullptr;
    const std::vector<AccessoriesTransformData>& entries = accessories.categories[size_t(categoryIndex)];
    return entry >= 0 && entry < int(entries.size()) ? &entries[size_t(entry)] : nullptr;
}

// Without a matching entry, `key` keeps the text that the caller passed in.
void CarAccessories::GetAddressableKey(std::string& key, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    if (const auto* mount = Find(baseCar, category, entry)) key = mount->key;
}

void CarAccessories::UpdateTransformValues(SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    if (const auto* mount = Find(baseCar, category, entry)) Place(accessory, mount->position, mount->rotation, mount->scale);
}

void CarAccessories::UpdateTransformWithOffsetValues(SceneObject& accessory, int baseCar, Car_Accessory_Or_Weapon_Categories category, int entry) const {
    constexpr Vector3 offset{0, 0.025f, 0}; // metres
    // The offset is added to the position in the parent's space, so the mount's own rotation
    // doesn't tilt it.
    if (const auto* mount = Find(baseCar, category, entry)) Place(accessory, mount->position + offset, mount->rotation, mount->scale);
}

// ---- weapons ----

static void PlaceParts(const SceneObject& weapon, const std::vector<WeaponryCount>& parts) {
    // Pairs children and parts by index and stops at the shorter of the two. With three children
    // and two parts, the third child keeps its pose.
    for (int i = 0; i < weapon.ChildCount() && i < int(parts.size()); ++i) {
        const WeaponryCount& part = parts[size_t(i)];
        Place(*weapon.Child(i), part.position, part.rotation, part.scale);
    }
}

void CarWeaponryNew::UpdateTransformValues(SceneObject& weapon, int baseCar) const {
    if (baseCar >= 0 && baseCar < int(basecarList.size())) PlaceParts(weapon, basecarList[size_t(baseCar)].weaponryCount);
}

void CarWeaponry::UpdateTransformValues(SceneObject& weapon, int baseCar, int weaponIndex) const {
    if (baseCar < 0 || baseCar >= int(basecarWeaponryTranformLists.size())) return;
    const std::vector<WeaponryTranformData>& weapons = basecarWeaponryTranformLists[size_t(baseCar)].weaponryTranformData;
    // Unlike a category, `weaponIndex` is used directly, so 0 is the first weapon.
    if (weaponIndex >= 0 && weaponIndex < int(weapons.size())) PlaceParts(weapon, weapons[size_t(weaponIndex)].weaponryCount);
}

} // namespace zento
