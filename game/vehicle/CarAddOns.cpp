/*
 * Loads a car's accessory and weapon asynchronously, mounts them and keeps carDetails in step with
 * what is on the car. A request in flight sits in nextAccessory or nextWeapon; when it succeeds,
 * its handle moves to accessory or weapon, and the part mounted before is taken off only then. A
 * weapon also needs a table with its placement and categories, so MountWeapon runs once both model
 * and table are there. Failed loads end in OnAddOnFailed.
 */
#include "engine/data/Log.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarMaker.h"
#include "game/world/Lod_Reference.h"

#include <algorithm>

// The accessory and the weapon of a car.
namespace zento {

using Category = Car_Accessory_Or_Weapon_Categories;

// A failure is passed to OnErrorOccurred only while the car is still being built and retryCount is
// below retryAttempt. After that it is just logged, and the car stays without the part.
void CarMaker::OnAddOnFailed(const std::string& message) {
    // What is only mounted or painted on never costs the player the car, without which no menu opens.
    if (!isCarBuilt && retryCount < retryAttempt) return OnErrorOccurred(message);
    LogError("CarMaker: ", message, "; ", carGO ? carGO->name : "the car", " goes without.");
}

// ---- accessory ----

InstanceHandle CarMaker::CarAccessoriesEquip(int category, int id, bool unEquipWeapon) {
    const auto table = LoadBuiltIn<CarAccessories>("CarAccessoriesTransform");
    // Ids start at 1 but the table is indexed from 0: car 1 with accessory 3 reads car 0, entry 2.
    const int car = carDetails->baseCarID - 1, entry = id - 1;
    std::string key = Join("accessory ", id, " of category ", category); // for the log, when the table has none
    if (table) table->GetAddressableKey(key, car, Category(category), entry);
    nextAccessory.Release(); // asked for before, and no longer wanted
    nextAccessory = AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar);
    nextAccessory.WhenDone([=, this](const InstanceHandle& done) {
        if (!done.Result()) return OnAddOnFailed("Unable to download accessories");
        // This clears carDetails->accr, so it has to run before the new accessory is recorded
        // there.
        CarAccessories_UnEquip();
        if (unEquipWeapon) CarWeapons_UnEquip();
        carDetails->accr = {{Category(category), id}}; // one at a time
        // Emptying nextAccessory matters: the next request starts by releasing it, which must not
        // hit the accessory that is now mounted.
        accessory = std::exchange(nextAccessory, {});
        accessoryGO = accessory.Result();
        table->UpdateTransformValues(*accessoryGO, car, Category(category), entry);
    });
    return nextAccessory;
}

void CarMaker::CarAccessories_UnEquip() {
    if (!accessoryGO) return;
    accessoryGO->SetActive(false); // it goes at the end of the frame
    accessoryGO = nullptr;
    accessory.Release();
    carDetails->accr.clear();
}

// ---- weapon ----

InstanceHandle CarMaker::WeaponsEquip(int id, bool unEquipAccessory, bool) {
    const std::string key = Join("Weapon_", id);
    nextWeapon.Release();
    nextWeapon = AddressableManager::Instance()->InstantiateAsyncHandler(key, abilityHandlerTrans);
    nextWeapon.WhenDone([=, this](const InstanceHandle& done) {
        if (!done.Result()) return OnAddOnFailed("Unable to download accessories");
        done.Result()->SetActive(false); // until it is in its place
        // If LoadWeaponrySO was already called for this weapon and has finished, its table is used
        // and the weapon is mounted at once.
        if (weaponTable.Result() && weaponTableKey == key) return MountWeapon(id, unEquipAccessory);
        const auto table = LoadWeaponrySO(key);
        if (!isCarBuilt) pending.push_back(table);
        // The callback in LoadWeaponrySO reports a missing table, so this one only gives up the
        // model, which can't be placed without it.
        table.WhenDone([=, this](const AssetHandle<CarWeaponryNew>& loaded) {
            if (loaded.Result()) MountWeapon(id, unEquipAccessory);
            else nextWeapon.Release();
        });
    });
    return nextWeapon;
}

AssetHandle<CarWeaponryNew> CarMaker::LoadWeaponrySO(const std::string& weaponKey) {
    weaponTable.Release();
    // There is one table at a time; the key tells WeaponsEquip which weapon it belongs to.
    weaponTableKey = weaponKey;
    weaponTable = AddressableManager::Instance()->LoadAssetHandler<CarWeaponryNew>(weaponKey + "_SO");
    weaponTable.WhenDone([this](const AssetHandle<CarWeaponryNew>& done) {
        if (!done.Result()) OnAddOnFailed("Unable to download accessories");
    });
    return weaponTable;
}

void CarMaker::MountWeapon(int id, bool unEquipAccessory) {
    const InstanceHandle mounted = std::exchange(nextWeapon, {});
    const auto table = weaponTable.Result();
    SceneObject* object = mounted.Result();
    if (!object || !table) return; // gone meanwhile, with the car
    // Must come before the members below are set, because it works on weapon and weaponObj and
    // resets wp_id to 0. Called later, it would take off the new weapon.
    CarWeapons_UnEquip();
    weapon = mounted;
    weaponObj = object;
    carDetails->wp_id = id;

    auto* handler = object->GetInChildren<BaseWeaponHandler>();
    const auto shared = handler ? handler->WeaponMat() : nullptr;
    // The weapon gets its own copy, so that changes to weaponMat don't show on other objects with
    // the shared material.
    weaponMat = shared ? shared->Copy() : nullptr;
    if (weaponMat) handler->SetWeaponMat(weaponMat);
    if (const auto* lods = object->GetInChildren<Lod_Reference>())
        for (int level = 0; level < 3; ++level) GetLodsListBasedOnKey("W", level, false) = lods->Level(level);
    AddLODCarParts();
    if (unEquipAccessory) CarAccessories_UnEquip();

    const int car = carDetails->baseCarID - 1;
    table->UpdateTransformValues(*object, car);
    weaponCatergoryList.clear();
    // With c5 the categories differ from car to car and come from the parts listed for this one,
    // each category once: parts of categories A, A and B give A and B.
    if (table->mainCategory != Category::c5) {
        weaponCatergoryList = {table->mainCategory};
    } else if (car >= 0 && car < int(table->basecarList.size())) {
        for (const WeaponryCount& part : table->basecarList[size_t(car)].weaponryCount)
            if (std::find(weaponCatergoryList.begin(), weaponCatergoryList.end(), part.subCatergoryType) == weaponCatergoryList.end())
                weaponCatergoryList.push_back(part.subCatergoryType);
    }
    object->SetActive(true);
    weaponTable.Release(); // the next weapon brings its own
}

void CarMaker::CarWeapons_UnEquip() {
    if (!weaponObj) return;
    weaponObj->SetActive(false);
    weaponObj = nullptr;
    weapon.Release();
    weaponMat = nullptr;
    weaponCatergoryList.clear();
    carDetails->wp_id = 0;
    // Drops the views that MountWeapon filed under "W"; the parts are then registered again
    // without them.
    configLodsDic.remove_if([](const Views& views) { return views.key == "W"; });
    AddLODCarParts();
}

// Tells whether the weapon in weaponTable occupies this category on the current car. Without a
// loaded table the answer is false, and MountWeapon releases the table at its end, so ask before
// the weapon is mounted.
bool CarMaker::isNeedToUnEquipAccessoryForWeaponLoading(Category category) const {
    const auto table = weaponTable.Result();
    if (!table) return false;
    if (table->mainCategory != Category::c5) return table->mainCategory == category;
    const int car = carDetails->baseCarID - 1;
    if (car < 0 || car >= int(table->basecarList.size())) return false;
    const auto& parts = table->basecarList[size_t(car)].weaponryCount;
    return std::any_of(parts.begin(), parts.end(), [&](const WeaponryCount& part) { return part.subCatergoryType == category; });
}

} // namespace zento
