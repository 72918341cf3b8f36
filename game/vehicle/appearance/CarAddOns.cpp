#include "engine/data/Log.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/appearance/Lod_Reference.h"

#include <algorithm>

// Mounts and removes the accessory and the weapon of a car. A car can have one of each.
namespace zento {

using Category = Car_Accessory_Or_Weapon_Categories;

void CarMaker::OnAddOnFailed(const std::string& message) {
    if (!isCarBuilt && retryCount < retryAttempt) return OnErrorOccurred(message);
    // The menus only open with a car, so a missing add-on must not prevent the car from being built.
    LogError("CarMaker: ", message, "; ", carGO ? carGO->name : "the car", " goes without.");
}

// ---- accessory ----

InstanceHandle CarMaker::CarAccessoriesEquip(int category, int id, bool unEquipWeapon) {
    const auto table = LoadBuiltIn<CarAccessories>("CarAccessoriesTransform");
    const int carIndex = carDetails->baseCarID - 1, entryIndex = id - 1;
    std::string key = Join("accessory ", id, " of category ", category); // an unknown accessory keeps this text, which then appears in the log
    if (table) table->GetAddressableKey(key, carIndex, Category(category), entryIndex);
    loadingAccessory.Release(); // cancels the previous accessory if it is still loading
    loadingAccessory = AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar);
    loadingAccessory.WhenDone([=, this](const InstanceHandle& finishedLoad) {
        if (!finishedLoad.Result()) return OnAddOnFailed("Unable to download accessories");
        CarAccessories_UnEquip();
        if (unEquipWeapon) CarWeapons_UnEquip();
        carDetails->accr = {{Category(category), id}};
        accessory = std::exchange(loadingAccessory, {});
        accessoryGO = accessory.Result();
        table->UpdateTransformValues(*accessoryGO, carIndex, Category(category), entryIndex);
    });
    return loadingAccessory;
}

void CarMaker::CarAccessories_UnEquip() {
    if (!accessoryGO) return;
    accessoryGO->SetActive(false); // hide it now: it is only destroyed at the end of the frame
    accessoryGO = nullptr;
    accessory.Release();
    carDetails->accr.clear();
}

// ---- weapon ----

// Loads the weapon and then, if necessary, its table with the weapon's position on each car.
InstanceHandle CarMaker::WeaponsEquip(int id, bool unEquipAccessory, bool) {
    const std::string key = Join("Weapon_", id);
    loadingWeapon.Release(); // cancels the previous weapon if it is still loading
    loadingWeapon = AddressableManager::Instance()->InstantiateAsyncHandler(key, abilityHandlerTrans);
    loadingWeapon.WhenDone([=, this](const InstanceHandle& finishedLoad) {
        if (!finishedLoad.Result()) return OnAddOnFailed("Unable to download accessories");
        finishedLoad.Result()->SetActive(false); // until MountWeapon has moved it into position
        const bool isTableLoaded = weaponTable.Result() && weaponTableKey == key;
        if (isTableLoaded) MountWeapon(id, unEquipAccessory);
        else MountWeaponWhenTableIsLoaded(key, id, unEquipAccessory);
    });
    return loadingWeapon;
}

void CarMaker::MountWeaponWhenTableIsLoaded(const std::string& key, int id, bool unEquipAccessory) {
    const auto table = LoadWeaponrySO(key);
    if (!isCarBuilt) pendingLoads.push_back(table);
    table.WhenDone([=, this](const AssetHandle<CarWeaponryNew>& finishedLoad) {
        if (finishedLoad.Result()) MountWeapon(id, unEquipAccessory);
        else loadingWeapon.Release();
    });
}

AssetHandle<CarWeaponryNew> CarMaker::LoadWeaponrySO(const std::string& weaponKey) {
    weaponTable.Release();
    weaponTableKey = weaponKey;
    weaponTable = AddressableManager::Instance()->LoadAssetHandler<CarWeaponryNew>(weaponKey + "_SO");
    weaponTable.WhenDone([this](const AssetHandle<CarWeaponryNew>& finishedLoad) {
        if (!finishedLoad.Result()) OnAddOnFailed("Unable to download accessories");
    });
    return weaponTable;
}

// If the main category is c5, the weapon has several parts, and each part has a category of its own.
static std::vector<Category> CategoriesOfWeapon(const CarWeaponryNew& table, int baseCarId) {
    if (table.mainCategory != Category::c5) return {table.mainCategory};
    const int carIndex = baseCarId - 1;
    std::vector<Category> categories;
    if (carIndex < 0 || carIndex >= int(table.basecarList.size())) return categories;
    for (const WeaponryCount& part : table.basecarList[size_t(carIndex)].weaponryCount) {
        const bool isListed = std::find(categories.begin(), categories.end(), part.subCatergoryType) != categories.end();
        if (!isListed) categories.push_back(part.subCatergoryType);
    }
    return categories;
}

void CarMaker::MountWeapon(int id, bool unEquipAccessory) {
    const InstanceHandle loadedWeapon = std::exchange(loadingWeapon, {});
    const auto table = weaponTable.Result();
    SceneObject* object = loadedWeapon.Result();
    if (!object || !table) return; // the car may have been removed in the meantime
    CarWeapons_UnEquip();
    weapon = loadedWeapon;
    weaponObj = object;
    carDetails->wp_id = id;

    auto* handler = object->GetInChildren<BaseWeaponHandler>();
    const auto templateMaterial = handler ? handler->WeaponMat() : nullptr;
    weaponMat = templateMaterial ? templateMaterial->Copy() : nullptr;
    if (weaponMat) handler->SetWeaponMat(weaponMat);
    if (const auto* lods = object->GetInChildren<Lod_Reference>())
        for (int level = 0; level < lodCount; ++level) GetLodsListBasedOnKey("W", level, false) = lods->Level(level);
    AddLODCarParts();
    if (unEquipAccessory) CarAccessories_UnEquip();

    table->UpdateTransformValues(*object, carDetails->baseCarID - 1);
    weaponCatergoryList = CategoriesOfWeapon(*table, carDetails->baseCarID);
    object->SetActive(true);
    weaponTable.Release();
}

void CarMaker::CarWeapons_UnEquip() {
    if (!weaponObj) return;
    weaponObj->SetActive(false);
    weaponObj = nullptr;
    weapon.Release();
    weaponMat = nullptr;
    weaponCatergoryList.clear();
    carDetails->wp_id = 0;
    configLodsDic.remove_if([](const LodMeshes& part) { return part.key == "W"; });
    AddLODCarParts();
}

bool CarMaker::isNeedToUnEquipAccessoryForWeaponLoading(Category category) const {
    const auto table = weaponTable.Result();
    if (!table) return false;
    const std::vector<Category> weaponCategories = CategoriesOfWeapon(*table, carDetails->baseCarID);
    return std::find(weaponCategories.begin(), weaponCategories.end(), category) != weaponCategories.end();
}

} // namespace zento
