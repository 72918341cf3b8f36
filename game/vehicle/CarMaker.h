#pragma once
#include "engine/object/Event.h"
#include "engine/render/Material.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/CarDetails.h"

#include <array>
#include <map>

namespace engine {
class Decal;
class LodGroup;
class MeshView;
class ParticleEffect;
class WorldText;
}

namespace zento {

class CarSettings;
class CarWeaponryNew;
class LEDStripsOffseter;

// Puts a car together from its record, changes it, and takes it down again. One builder, one car: set it up, call
// BuildCar, keep it as long as the car. Its sources: CarMaker (building), CarPaint (paint and damage), CarAddOns
// (accessory and weapon), CarVisuals (lights of upgrades, invisibility, tyres).
class CarMaker : public std::enable_shared_from_this<CarMaker> {
public:
    using CarCompleted = std::function<void(SceneObject& car)>;
    using KeyedCarCompleted = std::function<void(const std::string& key, SceneObject& car)>;
    using CarFailed = std::function<void(const std::string& key, const std::string& message)>;
    static inline Event<const std::string&, SceneObject&> OnCarCompleted; // name given to RegisterGlobalAction

    CarMaker();
    ~CarMaker();

    // ---- before building; each returns the builder ----
    CarMaker& SetCarDetails(std::shared_ptr<CarDetails> details); // the caller's own: add-ons are written back into it
    CarMaker& SetCarDetails(const std::string& json);
    CarMaker& SetPremiumUser(bool isPremium);
    CarMaker& SetRetry(int attempts, float delay); // further ones after the first, s
    CarMaker& SetActioOnComplete(CarCompleted action);
    CarMaker& SetActioOnComplete(const std::string& key, KeyedCarCompleted action);
    CarMaker& SetActioOnError(CarFailed action);
    CarMaker& RegisterGlobalAction(const std::string& name);

    void BuildCar();
    void RemoveCar(); // at any time, also more than once

    // ---- a built car ----
    std::shared_ptr<CarDetails> carDetails;
    bool isCarBuilt = false;
    Ref<SceneObject> carGO, carBaseCar;
    Ref<CarSettings> currentCarSettings;
    Ref<SceneObject> focusLightsGO, focusLightsGlowGO, spoilersGO, roofRailsGO, sideSkirtsGO, frontShieldGO, backShieldGO, sideShieldGO, flamesGO;
    Ref<SceneObject> accessoryGO, abilityHandlerTrans, carCharacterTrans, carDamage;
    Ref<SceneObject> tailLightEmissionGO, headLightEmissionGO, headLightStripGO, lampsGO, headLampGO;
    Colour bodyDamageColor;
    std::shared_ptr<Material> bodyMat, wheelRimMat, wheelTireMat;
    std::vector<Ref<ParticleEffect>> wheelFlamesParent, wheelFlames, roadSmoke; // by wheel; none without flames
    const std::vector<Ref<SceneObject>>& WheelsList() const { return wheelsList; }

    // ---- lights; only recorded ----
    void SetHandBrakeTailLightActive(bool isActive) { isHandBrakeTailLightActive = isActive; }
    void SetTailLightActive(bool isActive) { isTailLightActive = isActive; }
    void setHeadLightActive(bool isActive) { isHeadLightActive = isActive; }

    // ---- paint and damage ----
    void UpdateCarName(const std::string& text); // on the number plate
    void UpdatePremiumNumberPlate(bool isPremium);
    static Colour UpdateColor(const std::string& html);
    static Colour UpdateBrakePadColors(int index);
    static Colour SetDefaultWinshieldColor();
    void ChangeMaterialPropertyToMatteOrGlossy(float smoothness, float metallic);
    void SetReflectionsTrue();
    void SetReflectionsFalse();
    void ChangeWheelMaterialPropertyToMatteOrGlossy(float smoothness, float metallic);
    void SetWheelReflectionsTrue();
    void SetWheelReflectionsFalse();
    void CheckBodyDamage();
    void ApplyBodyDamage(float percent);
    void ApplyWinshieldDamage(float percent);
    void ApplyWinshieldTexture();
    void CleanBodyDamage();
    void CleanWinshieldDamage();

    // ---- levels of detail: by key, then level 0 to 2 ----
    std::vector<Ref<MeshView>>& GetLodsListBasedOnKey(const std::string& key, int level, bool append);
    void AddLODCarParts();
    void ToggleCharacVisiblity(bool isVisible);
    void RemoveCharac();

    // ---- add-ons ----
    InstanceHandle CarAccessoriesEquip(int category, int id, bool unEquipWeapon);
    void CarAccessories_UnEquip();
    InstanceHandle WeaponsEquip(int id, bool unEquipAccessory, bool isFromGarage);
    void CarWeapons_UnEquip();
    AssetHandle<CarWeaponryNew> LoadWeaponrySO(const std::string& weapon);
    bool isNeedToUnEquipAccessoryForWeaponLoading(Car_Accessory_Or_Weapon_Categories category) const; // after LoadWeaponrySO
    const std::vector<Car_Accessory_Or_Weapon_Categories>& GetEquippedWeaponCatergory() const { return weaponCatergoryList; }

    // ---- lights that come with upgrades ----
    void UpgradeVisualization();
    void AdjustRimLightIntensity();
    void WheelRimLightChanges(SceneObject& rimLightObject) const;
    void SetUnderGlowIntensity() {} // the template's stays
    Ref<SceneObject> ledLightGlow;
    std::shared_ptr<Material> ledLightMat;
    Ref<LEDStripsOffseter> ledOffseter;
    Ref<ParticleEffect> CarTrails;
    int ug_id = 0;
    Ref<Decal> glowLight;

    // ---- invisibility, ghosts and tyres ----
    Ref<SceneObject> invisibleMesh;
    void ToggleShaderForInvisibleCar(const std::string& shader);
    void AnimateTransitionForInvisibleCar(int value); // 1 hidden, 0 seen
    void GetGhostObjectsAndMat(const std::function<void(Material&, int kind)>& callback);
    std::shared_ptr<Material> ChangeShader(const std::string& shader);
    std::shared_ptr<Material> ChangeWheelMat();
    void ResetWheelTireMat();
    std::shared_ptr<Material> GetTireMat() const { return wheelTireMat; }
    const std::string& GetTireShader() const { return _tyreShader; }

private:
    bool isHandBrakeTailLightActive = false, isTailLightActive = false, isHeadLightActive = false;
    std::vector<Ref<SceneObject>> wheelsList;
    std::vector<Car_Accessory_Or_Weapon_Categories> weaponCatergoryList;
    std::string _tyreShader;
};

} // namespace zento
