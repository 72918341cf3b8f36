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

// Builds a car from its CarDetails record, changes its parts and paint later, and removes it. Each car has its own builder, which must live
// as long as the car: call the Set... functions, then BuildCar.
//
// The code is split over CarMaker.cpp (building), CarPaint.cpp (paint and damage), CarAddOns.cpp (accessory and weapon) and CarVisuals.cpp
// (lights from upgrades, invisible cars, tyres).
class CarMaker : public std::enable_shared_from_this<CarMaker> {
public:
    using CarCompleted = std::function<void(SceneObject& car)>;
    using KeyedCarCompleted = std::function<void(const std::string& key, SceneObject& car)>;
    using CarFailed = std::function<void(const std::string& key, const std::string& message)>;
    // Raised with the builder's name and the car when a car is complete. Only builders whose name was set by RegisterGlobalAction raise this.
    static inline Event<const std::string&, SceneObject&> OnCarCompleted;

    CarMaker();
    ~CarMaker();

    // ---- settings; each function returns the builder ----
    CarMaker& SetCarDetails(std::shared_ptr<CarDetails> details); // the builder changes this record when add-ons are mounted or removed
    CarMaker& SetCarDetails(const std::string& json);
    CarMaker& SetPremiumUser(bool isPremium);
    CarMaker& SetRetry(int attempts, float delay); // number of attempts after the first one fails, and the seconds between them
    CarMaker& SetActioOnComplete(CarCompleted action);
    CarMaker& SetActioOnComplete(const std::string& key, KeyedCarCompleted action);
    CarMaker& SetActioOnError(CarFailed action);
    CarMaker& RegisterGlobalAction(const std::string& name);

    void BuildCar();
    void RemoveCar(); // can be called at any time, even if there is no car

    // ---- the car and its parts ----
    std::shared_ptr<CarDetails> carDetails;
    bool isCarBuilt = false;
    Ref<SceneObject> carGO, carBaseCar; // the car's object, and its child "BaseCar" with the body
    Ref<CarSettings> currentCarSettings;
    Ref<SceneObject> focusLightsGO, focusLightsGlowGO, spoilersGO, roofRailsGO, sideSkirtsGO, frontShieldGO, backShieldGO, sideShieldGO, flamesGO;
    Ref<SceneObject> accessoryGO, abilityHandlerTrans, carCharacterTrans, carDamage;
    Ref<SceneObject> tailLightEmissionGO, headLightEmissionGO, headLightStripGO, lampsGO, headLampGO;
    Colour bodyDamageColor;
    std::shared_ptr<Material> bodyMat, wheelRimMat, wheelTireMat;
    std::vector<Ref<ParticleEffect>> wheelFlamesParent, wheelFlames, roadSmoke; // one entry for each wheel; null if the wheels don't burn
    const std::vector<Ref<SceneObject>>& WheelsList() const { return wheelsList; }

    // ---- lights: the builder only stores whether they are on ----
    void SetHandBrakeTailLightActive(bool isActive) { isHandBrakeTailLightActive = isActive; }
    void SetTailLightActive(bool isActive) { isTailLightActive = isActive; }
    void setHeadLightActive(bool isActive) { isHeadLightActive = isActive; }

    // ---- paint and damage ----
    void UpdateCarName(const std::string& text); // sets the text on the number plate
    void UpdatePremiumNumberPlate(bool isPremium);
    static Colour UpdateColor(const std::string& html); // converts an HTML colour such as "#FF0000"
    static Colour UpdateBrakePadColors(int index);
    static Colour SetDefaultWinshieldColor(); // only returns the colour
    void ChangeMaterialPropertyToMatteOrGlossy(float smoothness, float metallic);
    void SetReflectionsTrue();
    void SetReflectionsFalse();
    void ChangeWheelMaterialPropertyToMatteOrGlossy(float smoothness, float metallic);
    void SetWheelReflectionsTrue();
    void SetWheelReflectionsFalse();
    void CheckBodyDamage(); // shows the damage from the car's record
    void ApplyBodyDamage(float percent);
    void ApplyWinshieldDamage(float percent);
    void ApplyWinshieldTexture(); // loads the texture of the cracked windscreen
    void CleanBodyDamage();
    void CleanWinshieldDamage();

    // ---- levels of detail (LOD) ----
    static constexpr int lodCount = 3;
    // Returns the list of a part's meshes at a level from 0 (near) to 2 (far), for changes. The list is cleared first unless `append` is true.
    // The keys are explained at configLodsDic.
    std::vector<Ref<MeshView>>& GetLodsListBasedOnKey(const std::string& key, int level, bool append);
    static constexpr float lodDistanceFactor = 3; // cars stay visible over three times the usual distance
    void AddLODCarParts();                        // passes the meshes of all parts on to the car's LodGroup
    void ToggleCharacVisiblity(bool isVisible);   // the driver in the car
    void RemoveCharac();

    // ---- accessory and weapon ----
    InstanceHandle CarAccessoriesEquip(int category, int id, bool unEquipWeapon);
    void CarAccessories_UnEquip();
    InstanceHandle WeaponsEquip(int id, bool unEquipAccessory, bool isFromGarage);
    void CarWeapons_UnEquip();
    AssetHandle<CarWeaponryNew> LoadWeaponrySO(const std::string& weapon); // loads the table with the weapon's position on each car
    // Returns true if the weapon needs the place of an accessory in this category. LoadWeaponrySO must have finished.
    bool isNeedToUnEquipAccessoryForWeaponLoading(Car_Accessory_Or_Weapon_Categories category) const;
    const std::vector<Car_Accessory_Or_Weapon_Categories>& GetEquippedWeaponCatergory() const { return weaponCatergoryList; }

    // ---- lights from upgrades ----
    void UpgradeVisualization(); // updates the lights of a car that is already built
    void AdjustRimLightIntensity();
    void WheelRimLightChanges(SceneObject& rimLightObject) const; // fits a rim light to the car's rims
    void SetUnderGlowIntensity() {}                               // does nothing: the template's value is used
    Ref<SceneObject> ledLightGlow;
    std::shared_ptr<Material> ledLightMat;
    Ref<LEDStripsOffseter> ledOffseter;
    Ref<ParticleEffect> CarTrails;
    int ug_id = 0; // variant of the underglow
    Ref<Decal> glowLight;

    // ---- invisible cars, ghosts and tyres ----
    Ref<SceneObject> invisibleMesh;
    void ToggleShaderForInvisibleCar(const std::string& shader);
    void AnimateTransitionForInvisibleCar(int value); // 1: hides the car; 0: shows it
    // Calls `callback` for each material that changes when the car becomes a ghost. No caller needs the `kind`.
    void GetGhostObjectsAndMat(const std::function<void(Material&, int kind)>& callback);
    std::shared_ptr<Material> ChangeShader(const std::string& shader); // changes the shader of the tyres
    std::shared_ptr<Material> ChangeWheelMat();                        // gives the tyres a new standard material
    void ResetWheelTireMat();
    std::shared_ptr<Material> GetTireMat() const { return wheelTireMat; }
    const std::string& GetTireShader() const { return _tyreShader; }

private:
    // ---- building ----
    enum class Attempt { First, Retry };
    void StartAttempt(Attempt attempt);
    Routine BuildCarCorotuine(Attempt attempt);
    void OnErrorOccurred(const std::string& message); // starts the next attempt, or removes the car after the last one
    void ReportFailure(const std::string& message);
    void ReleaseContent();           // releases all content of the car and cancels loads that are still running
    bool SetUpCar(SceneObject& car); // returns false if the car's template lacks an essential part
    void SetUpDriver();
    void CollectLodMeshes();
    struct OptionalPart {
        std::string name; // middle part of the content key
        int variant = 0;  // end of the content key; 0 if the car doesn't have this part
        std::string errorMessage;
        Ref<SceneObject>& destination; // gets the loaded part
        std::function<void(SceneObject&)> mount;
    };
    void LoadPart(OptionalPart part);
    void LoadParts();
    void MountFocusLights(SceneObject& lights);
    void MountSpoiler(SceneObject& spoiler);
    void MountBodyKitPart(SceneObject& part);                   // for spoiler, roof rails and side skirts
    std::shared_ptr<Material> MountArmour(SceneObject& armour); // returns the armour's material
    void LoadFlames();
    void LoadDecal();
    void LoadShadow();
    float ShadowOpacity() const;
    void SetUpWheel(int index, const Template& wheelTemplate);
    void SetUpSpareWheel(SceneObject& wheel, SceneObject* holder);
    void AddFlamesToWheel(SceneObject& wheel, size_t index);
    void PaintWheel(SceneObject& wheel);
    void SetUpWheelMaterials(SceneObject& wheel);
    void SetUpInvisibleCar();
    void FinishBuild();
    void ReportCompletion();
    // These two load content for the car. The build waits for it, and it is released together with the car.
    template <class T> AssetHandle<T> LoadAsset(const std::string& key);
    InstanceHandle InstantiatePart(const std::string& key);
    template <class Handle> Handle TrackLoad(Handle load); // adds a load to `loads` and `pendingLoads`
    bool AreLoadsDone() const;
    SceneObject* FindPart(const std::string& path) const; // logs an error if the car has no such part
    bool IsInvisible() const { return carDetails->invisibility > 0; }

    // ---- CarPaint.cpp ----
    void SetUpBody();
    void SetUpNumberPlate();
    void ApplyPaint();
    void ApplyFinish();
    Routine ChangeColor(int index); // fades through the paint's colours without end, starting with this one
    std::shared_ptr<Material> SetUpGroupMaterial(const std::string& path);

    // ---- CarAddOns.cpp ----
    void MountWeapon(int id, bool unEquipAccessory);
    void MountWeaponWhenTableIsLoaded(const std::string& key, int id, bool unEquipAccessory);
    void OnAddOnFailed(const std::string& message); // starts the next attempt; after the last one, the car is built without this part

    // ---- CarVisuals.cpp ----
    void LoadUpgradeVisualization();
    void LoadLed(const UpgradeStats& led);
    void LoadUnderGlow(const UpgradeStats& glow);
    void LoadRimLights(const UpgradeStats& lights);
    // Adds a load that the lights need. Releases the previous load for the same purpose.
    template <class Handle> Handle TrackUpgradeLoad(const char* purpose, Handle load);
    void ApplyUnderGlowLook();
    void PlaceRimLights(); // replaces the lights at all wheels
    void SetUpRimLightMaterial(const SceneObject& light);
    Routine UpgradeRoutine();
    void PaintTyres(const std::shared_ptr<Material>& material);
    static std::string PearlescentShader();
    static std::string InvisibleShader();

    // ---- settings ----
    bool isPremiumUser = false;
    int retryAttempt = 0;        // number of attempts after the first one
    float retryAttemptDelay = 2; // seconds
    CarCompleted OnCompletedAction;
    KeyedCarCompleted OnCarCompletedAction;
    CarFailed OnErrorAction;
    std::string uniqueNameLocal; // key for OnCarCompletedAction and OnErrorAction
    std::string uniqueName;      // name for OnCarCompleted

    // ---- content ----
    int retryCount = 0;
    RoutineHandle build, colourCycle, upgrade;
    std::vector<ContentOperation> loads;        // everything that is released together with the car
    std::vector<ContentOperation> pendingLoads; // the build waits for these
    InstanceHandle accessory, loadingAccessory;
    InstanceHandle weapon, loadingWeapon;
    AssetHandle<CarWeaponryNew> weaponTable;
    std::string weaponTableKey; // the weapon that weaponTable belongs to
    Ref<SceneObject> weaponObj;
    AssetHandle<Texture> winshield;                                      // texture of the cracked windscreen
    std::map<std::string, ContentOperation> upgradeVisualizationHandles; // the key is the purpose

    // ---- the car ----
    std::vector<Ref<SceneObject>> wheelsList, rimLights;
    struct LodMeshes {
        std::string key;
        std::array<std::vector<Ref<MeshView>>, lodCount> levels;
    };
    // Meshes by part. "D": the car, "C": its driver, "W": its weapon, "W5": its spare wheel.
    std::list<LodMeshes> configLodsDic;
    std::shared_ptr<const Texture> _decalTex, underGlowShape, rimLightTexture;
    std::shared_ptr<const Template> tyreFlames, rimLightTemplate;
    Ref<WorldText> numplate;

    // Copies of materials that only this car uses.
    std::shared_ptr<Material> wheelstripMat, wheelbrakePadMat, spoilerMat, focusLightMat, glassDarkMat, glassClearMat, interiorMat, matteMat, metalMat;
    std::shared_ptr<Material> numberPlateMat, frontArmourMat, backArmourMat, sideArmourMat, matteInvisibilityMat, invisibleMat, weaponMat;
    std::shared_ptr<Material> darkInvisibilityMat; // for the windows, the interior and matte parts of an invisible car
    std::shared_ptr<Material> rimLight;
    std::vector<std::shared_ptr<Material>> focusLightGlowMat;
    std::string _tyreShader;

    std::vector<Car_Accessory_Or_Weapon_Categories> weaponCatergoryList;
    int rimLightId = 0; // variant of rimLightTexture; 0 if it isn't loaded or loading
    bool isHandBrakeTailLightActive = false, isTailLightActive = false, isHeadLightActive = false;
};

} // namespace zento
