#pragma once
#include "engine/object/Event.h"
#include "engine/render/Material.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/CarDetails.h"

#include <array>
#include <list>
#include <map>

namespace engine {
class Decal;
class MeshView;
class ParticleEffect;
class WorldText;
} // namespace engine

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
    static constexpr float lodDistanceFactor = 3; // of a car and its wheels' levels of detail: who is far ahead stays in view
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
    using Loads = std::vector<ContentOperation>;

    // ---- building ----
    void StartAttempt(bool isReAttempt);
    Routine BuildCarCorotuine(bool isReAttempt);
    void OnErrorOccurred(const std::string& message);
    void TakeDown();                 // gives back all that was loaded; what still loads is given up and tells nobody
    bool SetUpCar(SceneObject& car); // false: its template lacks what no car can do without
    void LoadParts();
    void LoadPart(const std::string& name, int style, const std::string& error, Ref<SceneObject>& place, std::function<void(SceneObject&)> mount);
    void MountFocusLights(SceneObject& lights);
    void MountKit(SceneObject& part); // spoiler, roof rails, side skirts
    void MountArmour(SceneObject& armour, std::shared_ptr<Material>& material);
    void LoadFlames();
    void LoadDecal();
    void LoadShadow();
    float ShadowFade() const;
    void SetUpWheel(int index, const Template& wheel);
    void TakeWheelMaterials(SceneObject& wheel);
    void Complete();
    template <class T> AssetHandle<T> Load(const std::string& key);
    InstanceHandle Instantiate(const std::string& key);
    template <class Handle> Handle Await(Handle load); // goes with the car, and the build waits for it
    bool IsAllThere() const;
    SceneObject* Part(const std::string& path) const; // of the car; an error in the log when its template has none
    bool IsInvisible() const { return carDetails->invisibility > 0; }

    // ---- paint, in CarPaint ----
    void SetUpBody();
    void PaintBody();
    void FinishBody();
    Routine ChangeColor(int index); // from this one on, without end
    std::shared_ptr<Material> PaintGroup(const std::string& path);

    // ---- add-ons, in CarAddOns ----
    void MountWeapon(int id, bool unEquipAccessory);
    void OnAddOnFailed(const std::string& message); // tries again; in the end the car goes without

    // ---- lights that come with upgrades, in CarVisuals ----
    void LoadUpgradeVisualization(Loads& pendingLoads);
    void LoadLed(const UpgradeStats& led, Loads& pendingLoads);
    void LoadUnderGlow(const UpgradeStats& glow, Loads& pendingLoads);
    void LoadRimLights(const UpgradeStats& lights, Loads& pendingLoads);
    template <class Handle> Handle KeepUpgrade(const char* use, Handle load, Loads& pendingLoads); // in place of the last for this use
    void FinishUnderGlow();
    void PlaceRimLights(); // under every wheel, in place of those there
    Routine UpgradeRoutine();
    void PaintTyres(const std::shared_ptr<Material>& material);
    static std::string PearlescentShader();
    static std::string InvisibleShader();

    // ---- settings ----
    bool isPremiumUser = false;
    int retryAttempt = 0;
    float retryAttemptDelay = 2; // s
    CarCompleted OnCompletedAction;
    KeyedCarCompleted OnCarCompletedAction;
    CarFailed OnErrorAction;
    std::string uniqueNameLocal, uniqueName;

    // ---- what is under way, and what was loaded ----
    int retryCount = 0;
    RoutineHandle build, colourCycle, upgrade;
    Loads loads;                                                 // all that goes with the car
    Loads pending;                                               // of these, the ones that the build waits for
    InstanceHandle accessory, nextAccessory, weapon, nextWeapon; // mounted, and on its way
    AssetHandle<CarWeaponryNew> weaponTable;
    std::string weaponTableKey;
    Ref<SceneObject> weaponObj;
    AssetHandle<Texture> winshield;                                      // cracked
    std::map<std::string, ContentOperation> upgradeVisualizationHandles; // by use

    // ---- the car ----
    std::vector<Ref<SceneObject>> wheelsList, rimLights;
    struct Views {
        std::string key;
        std::array<std::vector<Ref<MeshView>>, 3> levels;
    };
    std::list<Views> configLodsDic; // "D" the car, "C" its driver, "W" the weapon, "W5" a fifth wheel; in the order in which they came
    std::shared_ptr<const Texture> _decalTex, underGlowShape, rimLightPicture;
    std::shared_ptr<const Template> tyreFlames, rimLightModel;
    Ref<WorldText> numplate;

    // Each is this car's own.
    std::shared_ptr<Material> wheelstripMat, wheelbrakePadMat, spoilerMat, focusLightMat, glassDarkMat, glassClearMat, interiorMat, matteMat, metalMat;
    std::shared_ptr<Material> numberPlateMat, frontArmourMat, backArmourMat, sideArmourMat, matteInvisibilityMat, invisibleMat, weaponMat;
    std::shared_ptr<Material> rimLight;
    std::vector<std::shared_ptr<Material>> focusLightGlowMat;
    std::string _tyreShader;

    std::vector<Car_Accessory_Or_Weapon_Categories> weaponCatergoryList;
    int rimLightId = 0; // whose texture was last asked for
    bool isHandBrakeTailLightActive = false, isTailLightActive = false, isHeadLightActive = false;
};

} // namespace zento
