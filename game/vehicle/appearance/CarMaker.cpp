/*
 * Builds one car from its record in a routine that loads content in stages, and takes the car down
 * again. The settings come first, then BuildCar: the routine loads the car itself, then its
 * add-ons, then the wheels, and each stage needs what the one before has put in place. Callbacks
 * mount the add-ons as they arrive and enter their meshes in configLodsDic, from which
 * AddLODCarParts fills the car's LodGroup. A failed load can restart the whole build until the
 * retries are used up. FinishBuild sets isCarBuilt and then reports the car.
 */
#include "game/vehicle/appearance/CarMaker.h"

#include "engine/data/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Decal.h"
#include "engine/render/LodGroup.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/FrameTurns.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/LEDStripsOffseter.h"
#include "game/vehicle/appearance/Lod_Reference.h"
#include "game/vehicle/appearance/PartMaterials.h"

namespace zento {

CarMaker::CarMaker() = default;
CarMaker::~CarMaker() { RemoveCar(); }

// ---- settings ----

CarMaker& CarMaker::SetCarDetails(std::shared_ptr<CarDetails> details) {
    // The builder shares this record with the caller and also writes to it: mounting or removing
    // an accessory or a weapon changes accr and wp_id.
    carDetails = std::move(details);
    return *this;
}

// Text that cannot be read leaves the previous record in place. Otherwise a new CarDetails is
// filled, so no value of an earlier car remains.
CarMaker& CarMaker::SetCarDetails(const std::string& json) {
    ParsedJson parsed = ParseJson(json);
    if (!parsed || !parsed.value.IsObject()) {
        LogError("CarMaker: the record of a car cannot be read: ", parsed.error);
        return *this;
    }
    parsed.value.Remove("attr"); // records for races have other values there than CarDetails expects
    carDetails = std::make_shared<CarDetails>();
    ReadRecord(parsed.value, *carDetails, "the record of a car");
    return *this;
}

CarMaker& CarMaker::SetPremiumUser(bool isPremium) {
    isPremiumUser = isPremium;
    UpdatePremiumNumberPlate(isPremium);
    return *this;
}

// attempts counts the tries after the first one. With 2, a car is built up to three times, and
// delay passes before the second and the third try; the first one has its own short delay.
CarMaker& CarMaker::SetRetry(int attempts, float delay) {
    retryAttempt = attempts;
    retryAttemptDelay = delay;
    return *this;
}

CarMaker& CarMaker::SetActioOnComplete(CarCompleted action) {
    OnCompletedAction = std::move(action);
    return *this;
}

CarMaker& CarMaker::SetActioOnComplete(const std::string& key, KeyedCarCompleted action) {
    uniqueNameLocal = key;
    OnCarCompletedAction = std::move(action);
    return *this;
}

CarMaker& CarMaker::SetActioOnError(CarFailed action) {
    OnErrorAction = std::move(action);
    return *this;
}

CarMaker& CarMaker::RegisterGlobalAction(const std::string& name) {
    uniqueName = name;
    return *this;
}

// ---- attempts ----

void CarMaker::BuildCar() { StartAttempt(Attempt::First); }

// The old routine is stopped before its content is released, so it cannot wake up and use released
// handles. A missing manager or record is reported at once, without a retry. The manager runs the
// routine, because no car exists yet that could do so.
void CarMaker::StartAttempt(Attempt attempt) {
    build.Stop();
    ReleaseContent();
    AddressableManager* content = AddressableManager::Instance();
    if (!content || !carDetails) {
        const std::string message = Join("A car needs ", carDetails ? "an AddressableManager." : "its record.");
        LogError("CarMaker: ", message);
        ReportFailure(message);
        return;
    }
    build = content->StartRoutine(BuildCarCorotuine(attempt));
}

void CarMaker::OnErrorOccurred(const std::string& message) {
    if (retryCount < retryAttempt) return StartAttempt(Attempt::Retry);
    const auto keepAlive = weak_from_this().lock(); // OnErrorAction may release the last reference to this builder
    build.Stop();
    ReportFailure(message);
    RemoveCar();
}

void CarMaker::ReportFailure(const std::string& message) {
    if (!OnErrorAction) return;
    const CarFailed action = std::exchange(OnErrorAction, nullptr);
    action(uniqueNameLocal, message);
}

void CarMaker::RemoveCar() {
    build.Stop();
    if (carGO) carGO->SetActive(false); // hide it now: it is only destroyed at the end of the frame, when the next car may already be in its place
    ReleaseContent();
}

void CarMaker::ReleaseContent() {
    colourCycle.Stop();
    upgrade.Stop();
    // Each list is emptied before its handles are released, so code that runs during a release no
    // longer finds them there. The car itself is one of these loads.
    for (const ContentOperation& load : std::exchange(loads, {})) load.Release();
    for (const auto& [purpose, load] : std::exchange(upgradeVisualizationHandles, {})) load.Release();
    // The accessory and the weapon can be exchanged on a finished car, so they have handles of
    // their own and aren't in loads.
    for (const ContentOperation& load : std::initializer_list<ContentOperation>{accessory, loadingAccessory, weapon, loadingWeapon, weaponTable, winshield})
        load.Release();
    pendingLoads.clear();
    wheelsList.clear();
    rimLights.clear();
    configLodsDic.clear();
    weaponCatergoryList.clear();
    focusLightGlowMat.clear();
    rimLightId = 0;
}

// A load goes into two lists. loads holds it until the car is removed or a new attempt starts,
// because the car uses the content all that time. pendingLoads only serves the waits of the build
// and is cleared in between.
template <class Handle> Handle CarMaker::TrackLoad(Handle load) {
    loads.push_back(load);
    pendingLoads.push_back(load);
    return load;
}
template <class T> AssetHandle<T> CarMaker::LoadAsset(const std::string& key) { return TrackLoad(AddressableManager::Instance()->LoadAssetHandler<T>(key)); }
InstanceHandle CarMaker::InstantiatePart(const std::string& key) { return TrackLoad(AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar)); }

// True for an empty list. A failed load counts as done too, so the results must be checked after
// the wait. The list can grow during a wait: when the weapon has arrived, the load of its table
// may be added.
bool CarMaker::AreLoadsDone() const {
    return std::all_of(pendingLoads.begin(), pendingLoads.end(), [](const ContentOperation& load) { return load.IsDone(); });
}

SceneObject* CarMaker::FindPart(const std::string& path) const {
    SceneObject* part = carGO ? carGO->Find(path) : nullptr;
    if (!part && carGO) LogError("CarMaker: ", carGO->name, " has no \"", path, "\".");
    return part;
}

// ---- the build ----

// During each wait, the car's scene may be closed, which destroys the car. Then carGO is null, and the build ends.
Routine CarMaker::BuildCarCorotuine(Attempt attempt) {
    constexpr float firstDelay = 0.1f; // seconds; lets the caller finish its own work first
    co_await Seconds(attempt == Attempt::First ? firstDelay : retryAttemptDelay);
    // The attempt is counted when it starts, not when the previous one fails. A failure that
    // arrives during the delay restarts the delay without using up a retry.
    if (attempt == Attempt::Retry) ++retryCount;
    const auto areLoadsDone = [this] { return AreLoadsDone(); };

    if (carDetails->body.colorStatus == "NONE" && !IsInvisible()) LoadDecal();
    constexpr Vector3 outOfSight{200, 10, 0};
    const std::string carKey = Join("BaseCar_", carDetails->baseCarID);
    const InstanceHandle car = TrackLoad(AddressableManager::Instance()->InstantiateAsyncHandler(carKey, outOfSight, Quaternion()));
    co_await car;
    if (!car.Result() || !SetUpCar(*car.Result())) co_return OnErrorOccurred("Unable to download car model");
    // The parts are instantiated below carBaseCar and their keys contain the car's name, so this
    // has to come after SetUpCar.
    LoadParts();
    co_await Until(areLoadsDone);
    if (!carGO) co_return RemoveCar();

    pendingLoads.clear();
    SetUpBody();
    LoadUpgradeVisualization();
    if (ManageScenes::CurrentScene != Scenes::Game_Play) LoadShadow();
    AssetHandle<Template> wheel = LoadAsset<Template>(Join("Car_Wheel_", carDetails->rim.rimID));
    co_await Until(areLoadsDone);
    // With retryAttempt 2, a missing wheel restarts the build at the counts 0 and 1. At count 2 it
    // is replaced by wheel 1, and the build fails only if that is missing too.
    const bool isLastAttempt = retryCount >= retryAttempt;
    if (carGO && !wheel.Result() && isLastAttempt) { // the menus only open with a car, so any wheels are better than none
        LogError("CarMaker: Car wheels unable to download; ", carGO->name, " gets plain ones.");
        wheel = LoadAsset<Template>("Car_Wheel_1");
        co_await Until(areLoadsDone);
    }
    if (!carGO) co_return RemoveCar();
    if (!wheel.Result()) co_return OnErrorOccurred("Car wheels unable to download");

    const int wheelCount = int(currentCarSettings->wheelPositions.size());
    // Every wheel gets an empty slot first, so that AddFlamesToWheel can write by index even if an
    // earlier wheel was skipped. Slots without flames stay null.
    for (std::vector<Ref<ParticleEffect>>* effects : {&wheelFlamesParent, &wheelFlames, &roadSmoke}) effects->assign(size_t(wheelCount), nullptr);
    for (int i = 0; i < wheelCount; ++i) {
        if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn); // spreads the work over several frames
        if (!carGO) co_return RemoveCar();
        SetUpWheel(i, *wheel.Result());
    }
    // This must stay the last step: the callbacks in it may remove the car or let go of the
    // builder, so neither may be used afterwards.
    FinishBuild();
}

// Returns false for a template that cannot be built, which the caller treats like a failed
// download. Four wheel positions are the minimum because the entries 2 and 3 are read below
// without another check of the size.
bool CarMaker::SetUpCar(SceneObject& car) {
    carGO = &car;
    car.name = Join("BaseCar_", carDetails->baseCarID);
    carBaseCar = FindPart("BaseCar");
    currentCarSettings = car.Get<CarSettings>();
    constexpr size_t minWheels = 4;
    if (!carBaseCar || !currentCarSettings || currentCarSettings->wheelPositions.size() < minWheels) {
        LogError("CarMaker: ", car.name, " needs a BaseCar, and CarSettings with four wheel positions.");
        return false;
    }
    // A weak pointer, so the car doesn't keep its builder alive. AddLod gets the builder from here
    // and waits until isCarBuilt is set. This only works if a shared_ptr owns the builder.
    currentCarSettings->carMaker = weak_from_this();
    currentCarSettings->tempList.clear();
    if (auto* body = car.Get<RigidBody>()) body->isKinematic = true; // the car has no wheels yet and would fall
    if (ManageScenes::CurrentScene == Scenes::Game_Play) {
        // SetUpWheel copies the rotation of these placeholders to the wheels, so they are turned
        // before any wheel exists.
        const Ref<SceneObject>&frontRight = currentCarSettings->wheelPositions[2], &frontLeft = currentCarSettings->wheelPositions[3];
        if (frontRight) frontRight->transform.SetLocalEuler({0, 180, 0});
        if (frontLeft) frontLeft->transform.SetLocalEuler({-180, 0, 0});
    }
    SetUpDriver();
    CollectLodMeshes();
    return true;
}

void CarMaker::SetUpDriver() {
    SceneObject* character = FindPart("BaseCar/Character");
    if (!character) return;
    if (IsInvisible()) {
        character->SetActive(false);
        return;
    }
    carCharacterTrans = character;
    // Child 0 of the character is its mesh for level 0, child 1 the one for level 1, and so on.
    // They are filed under a key of their own, "C", so that RemoveCharac can take them out again.
    for (int level = 0; level < std::min(lodCount, character->ChildCount()); ++level)
        if (auto* view = character->Child(level)->Get<MeshView>()) GetLodsListBasedOnKey("C", level, true).push_back(view);
}

// Saves the template's own meshes under "D" before AddLODCarParts replaces the levels of the
// LodGroup. It has to run before LoadParts, because mounting a weapon already causes that
// replacement, and the meshes of the body would be lost. Add-ons later join the same key.
void CarMaker::CollectLodMeshes() {
    const auto* group = carGO->Get<LodGroup>();
    if (!group) return;
    for (int level = 0; level < std::min(lodCount, int(group->Levels().size())); ++level) {
        std::vector<Ref<MeshView>>& carMeshes = GetLodsListBasedOnKey("D", level, true);
        const std::vector<Ref<MeshView>>& templateMeshes = group->Levels()[size_t(level)].views;
        carMeshes.insert(carMeshes.end(), templateMeshes.begin(), templateMeshes.end());
    }
}

void CarMaker::LoadDecal() {
    const GameManager* game = GameManager::instance;
    const CarDetails& car = *carDetails;
    // With the default names, decal 7 of a car that cannot be traded is "NT_Decals_7", whatever
    // its base car. Otherwise base car 3 asks for "BaseCar_3_Decals_7". GameManager can supply
    // other names for the middle part.
    std::string keyStart;
    if (car.tradeable_type == AssetType::NonTradableCars) keyStart = game ? game->nonTradableDecalName : "NT_Decals_";
    else keyStart = Join("BaseCar_", car.baseCarID, "_", game ? game->tradableDecalName : "Decals_");
    LoadAsset<Texture>(Join(keyStart, car.body.decalID)).WhenDone([this](const AssetHandle<Texture>& finishedLoad) {
        if (!finishedLoad.HasSucceeded()) return OnAddOnFailed("Car Decal unable to download");
        _decalTex = finishedLoad.Result();
    });
}

float CarMaker::ShadowOpacity() const {
    const bool isInMenu = ManageScenes::CurrentScene != Scenes::Game_Play;
    return IsInvisible() && isInMenu ? 0.3f : 1;
}

void CarMaker::LoadShadow() {
    SceneObject* projector = FindPart("BlobShadowProjector");
    Decal* shadow = projector ? projector->Get<Decal>() : nullptr;
    if (!shadow) return;
    shadow->fade = ShadowOpacity();
    const auto texture = LoadAsset<Texture>(Join("Projector_Shadow_", carDetails->baseCarID));
    // The car may be gone when the texture arrives, so the callback holds a Ref and checks it. The
    // material is copied before the change, so that anything else using it keeps its look. Without
    // a texture, the shadow stays as the template has it, and the build goes on.
    texture.WhenDone([shadow = Ref<Decal>(shadow)](const AssetHandle<Texture>& finishedLoad) {
        if (!shadow || !finishedLoad.Result() || !shadow->material) return;
        const auto material = shadow->material->Copy();
        material->SetTexture("_BaseMap", finishedLoad.Result());
        shadow->material = Asset<Material>(material);
    });
}

// ---- optional parts ----

void CarMaker::LoadPart(OptionalPart part) {
    if (part.variant <= 0) return;
    // SetUpCar has set the name, so base car 3 with spoiler 2 asks for "BaseCar_3_Spoilers_2".
    const std::string key = Join(carGO->name, part.name, part.variant);
    InstantiatePart(key).WhenDone([this, part = std::move(part)](const InstanceHandle& finishedLoad) {
        if (!finishedLoad.Result()) return OnAddOnFailed(part.errorMessage);
        part.destination = finishedLoad.Result();
        part.mount(*part.destination);
    });
}

void CarMaker::LoadParts() {
    const CarDetails& car = *carDetails;
    // The spoiler, the roof rails and the side skirts share this one copy, so a change of
    // spoilerMat shows on all three. It must exist before their loads are started, because
    // MountBodyKitPart paints with it.
    if (car.spoiler > 0 || car.roofRail > 0 || car.sideSkirt > 0) {
        const auto material = LoadBuiltIn<Material>("Materials/Spoiler");
        spoilerMat = (material ? material : Material::Default())->Copy();
    }
    LoadPart({.name = "_FocusLights_",
              .variant = car.addLight,
              .errorMessage = "Car focus light unable to download",
              .destination = focusLightsGO,
              .mount = [this](SceneObject& lights) { MountFocusLights(lights); }});
    LoadPart({.name = "_Spoilers_",
              .variant = car.spoiler,
              .errorMessage = "Car spoilers unable to download",
              .destination = spoilersGO,
              .mount = [this](SceneObject& spoiler) { MountSpoiler(spoiler); }});
    LoadPart({.name = "_RoofRails_",
              .variant = car.roofRail,
              .errorMessage = "Car roof rails unable to download",
              .destination = roofRailsGO,
              .mount = [this](SceneObject& rails) { MountBodyKitPart(rails); }});
    LoadPart({.name = "_SideSkirts_",
              .variant = car.sideSkirt,
              .errorMessage = "Car side skirts unable to download",
              .destination = sideSkirtsGO,
              .mount = [this](SceneObject& skirts) { MountBodyKitPart(skirts); }});
    LoadPart({.name = "_FrontArmour_",
              .variant = car.frontShield,
              .errorMessage = "Front Armour unable to download",
              .destination = frontShieldGO,
              .mount = [this](SceneObject& armour) { frontArmourMat = MountArmour(armour); }});
    LoadPart({.name = "_BackArmour_",
              .variant = car.backShield,
              .errorMessage = "Back Armour unable to download",
              .destination = backShieldGO,
              .mount = [this](SceneObject& armour) { backArmourMat = MountArmour(armour); }});
    LoadPart({.name = "_SideArmour_",
              .variant = car.sideShield,
              .errorMessage = "Side Armour unable to download",
              .destination = sideShieldGO,
              .mount = [this](SceneObject& armour) { sideArmourMat = MountArmour(armour); }});
    if (car.flames > 0) LoadFlames();

    if (!car.accr.empty()) {
        const auto [category, id] = *car.accr.begin(); // a car has only one accessory
        // false keeps the weapon, since the record may contain both. The build waits for this
        // handle, but it isn't put into loads, as it is released through its own field.
        pendingLoads.push_back(CarAccessoriesEquip(int(category), id, false));
    }
    // WeaponsEquip instantiates the weapon below this part, so it has to be looked up first.
    abilityHandlerTrans = FindPart("BaseCar/AbilityHandler");
    if (car.wp_id >= 1) pendingLoads.push_back(WeaponsEquip(car.wp_id, false, false));
}

static void AddMeshOf(const SceneObject* part, std::vector<Ref<MeshView>>& meshes) {
    if (auto* view = part ? part->Get<MeshView>() : nullptr) meshes.push_back(view);
}

// The children are: the glow, the left and the right light for level 0, and both lights for level 1.
void CarMaker::MountFocusLights(SceneObject& lights) {
    focusLightsGlowGO = lights.Child(0);
    if (auto* glow = focusLightsGlowGO ? focusLightsGlowGO->Get<MeshView>() : nullptr)
        for (int i = 0; i < glow->MaterialCount(); ++i) {
            const auto material = glow->CurrentMaterial(i)->Copy();
            focusLightGlowMat.push_back(material);
            glow->SetMaterial(material, i);
        }
    focusLightMat = CopyMaterialOf(lights.Child(2));
    PaintChildren(&lights, focusLightMat, 2, 2);
    AddMeshOf(lights.Child(1), GetLodsListBasedOnKey("D", 0, true));
    AddMeshOf(lights.Child(2), GetLodsListBasedOnKey("D", 0, true));
    AddMeshOf(lights.Child(3), GetLodsListBasedOnKey("D", 1, true));
}

void CarMaker::MountBodyKitPart(SceneObject& part) {
    PaintChildren(&part, spoilerMat, 0, 2);
    SceneObject* nearMesh = part.Child(0);
    SceneObject* distantMesh = part.Child(1); // for the other levels
    AddMeshOf(nearMesh, GetLodsListBasedOnKey("D", 0, true));
    // Level 1 and level 2 use the same simpler mesh, so a kit part needs only two children for
    // three levels.
    for (const int level : {1, 2}) AddMeshOf(distantMesh, GetLodsListBasedOnKey("D", level, true));
}

void CarMaker::MountSpoiler(SceneObject& spoiler) {
    MountBodyKitPart(spoiler);
    if (!IsInvisible()) return;
    SceneObject& invisibleCopy = World::Copy(spoiler, carBaseCar); // a faint outline that stays while the car is hidden
    // The meshes of the copy aren't entered in configLodsDic, so the car's LodGroup doesn't switch
    // them. Each gets a material of its own, because the shader of the shared spoilerMat must stay
    // as it is.
    for (int i = 0; i < std::min(2, invisibleCopy.ChildCount()); ++i) {
        const auto material = CopyMaterialOf(invisibleCopy.Child(i));
        material->SetShader(InvisibleShader());
        Paint(invisibleCopy.Child(i), material);
    }
}

std::shared_ptr<Material> CarMaker::MountArmour(SceneObject& armour) {
    const auto* lods = armour.Get<Lod_Reference>();
    const bool hasMesh = lods && !lods->Lod_0.empty() && lods->Lod_0.front();
    const std::shared_ptr<Material> material = CopyMaterialOf(hasMesh ? &lods->Lod_0.front()->object : nullptr);
    for (int level = 0; lods && level < lodCount; ++level)
        for (const Ref<MeshView>& view : lods->Level(level)) {
            if (!view) continue;
            view->SetMaterial(material);
            GetLodsListBasedOnKey("D", level, true).push_back(view);
        }
    // The collider moves from the armour to the car's own colliders. After that, child 0 of the
    // armour is another object or none, so code that counts on the order of the children must run
    // before this.
    SceneObject* armourCollider = armour.Child(0);
    SceneObject* carColliders = carGO->Find("BaseCar_Collider");
    if (armourCollider && carColliders && armourCollider->Get<MeshCollider>()) armourCollider->SetParent(carColliders);
    return material;
}

void CarMaker::LoadFlames() {
    // Both loads belong to the first wait of the build, so tyreFlames is set before SetUpWheel
    // looks at it. If this one fails, the wheels go without flames and no retry follows.
    LoadAsset<Template>("VFX_TyreFire").WhenDone([this](const AssetHandle<Template>& finishedLoad) { tyreFlames = finishedLoad.Result(); });
    InstantiatePart("SpecialVFXBlazewheel").WhenDone([this](const InstanceHandle& finishedLoad) {
        if (!finishedLoad.Result()) return OnAddOnFailed("Flames unable to download");
        flamesGO = finishedLoad.Result();
        for (int i = 0; i < std::min(2, flamesGO->ChildCount()); ++i) // the flames on the bonnet and the grille
            if (auto* fire = flamesGO->Child(i)->Get<ParticleEffect>()) fire->Play();
    });
}

// ---- wheels ----

// Copies the materials of the first wheel. All wheels of the car share these copies.
void CarMaker::SetUpWheelMaterials(SceneObject& wheel) {
    const char* const tyrePath = "RotatingObjects/Wheel_Tire/Wheel_Tire_LOD0";
    const char* const rimPath = "RotatingObjects/Wheel_Rim/Wheel_Rim_LOD0";
    const char* const rimStripPath = "RotatingObjects/Wheel_Rim_Strip/Wheel_Rim_Strip_LOD0";
    const char* const brakePadPath = "Wheel_BrakePad/Wheel_BrakePad_LOD0";
    const auto copyPainted = [&wheel](const char* path, const std::string& colour) {
        const auto material = CopyMaterialOf(wheel.Find(path));
        material->SetColour("_BaseColor", UpdateColor(colour));
        return material;
    };
    const WheelRim& rim = carDetails->rim;
    wheelTireMat = CopyMaterialOf(wheel.Find(tyrePath));
    if (IsInvisible()) wheelTireMat->SetShader(PearlescentShader());
    _tyreShader = wheelTireMat->Shader();

    wheelRimMat = copyPainted(rimPath, rim.rimColor);
    constexpr int matte = 0, glossy = 1;
    // Surface 0 passes 0.2 for both values and surface 1 passes 0.8. Any other number keeps the
    // finish of the template's rim.
    if (rim.rimSurfaceID == matte || rim.rimSurfaceID == glossy) {
        const float shine = rim.rimSurfaceID == glossy ? 0.8f : 0.2f;
        ChangeWheelMaterialPropertyToMatteOrGlossy(shine, shine);
        SetWheelReflectionsTrue();
    }
    // Null is a signal to PaintWheel, which then destroys the strip. A null brake pad material
    // only leaves the pad as the template has it.
    wheelstripMat = rim.rimLiningColor == "NONE" ? nullptr : copyPainted(rimStripPath, rim.rimLiningColor);

    if (carDetails->brakePadColor != "NONE") wheelbrakePadMat = copyPainted(brakePadPath, carDetails->brakePadColor);
    else wheelbrakePadMat = IsInvisible() ? CopyMaterialOf(wheel.Find(brakePadPath)) : nullptr;
    if (IsInvisible()) SetUpInvisibleCar();
}

void CarMaker::SetUpInvisibleCar() {
    invisibleMesh = FindPart("BaseCar/Body_Invisible");
    if (invisibleMesh) invisibleMesh->SetActive(true);
    ToggleShaderForInvisibleCar(PearlescentShader());
}

void CarMaker::SetUpWheel(int index, const Template& wheelTemplate) {
    constexpr int spareWheelIndex = 4;
    const World::ConstructionScope construction;
    SceneObject* holder = FindPart(Join("WheelModels/Wheel_", index));
    SceneObject* instance = wheelTemplate.Instantiate(holder ? holder : carGO.Get());
    if (!instance) return;
    SceneObject& wheel = *instance;
    wheel.name = Join("Car_Wheel_", index);
    if (const SceneObject* placeholder = currentCarSettings->wheelPositions[size_t(index)]) {
        wheel.transform.SetLocalRotation(placeholder->transform.LocalRotation());
        wheel.transform.SetLocalPosition(placeholder->transform.LocalPosition());
        wheel.transform.SetLocalScale(placeholder->transform.LocalScale());
    }
    // This depends on the list and not on index 0, so the next wheel supplies the materials if
    // wheel 0 couldn't be created. PaintWheel below needs them.
    if (wheelsList.empty()) SetUpWheelMaterials(wheel);
    wheelsList.push_back(&wheel);
    currentCarSettings->tempList.push_back(&wheel);
    if (index == spareWheelIndex) SetUpSpareWheel(wheel, holder);
    if (tyreFlames) AddFlamesToWheel(wheel, size_t(index));
    PaintWheel(wheel);
}

// The spare wheel moves with the car's body.
void CarMaker::SetUpSpareWheel(SceneObject& wheel, SceneObject* holder) {
    if (holder) holder->SetParent(carBaseCar);
    if (const auto* lods = wheel.Get<Lod_Reference>())
        for (int level = 0; level < lodCount; ++level) {
            // "W5" differs from the weapon's key "W", so CarWeapons_UnEquip doesn't drop the
            // meshes of the spare wheel.
            std::vector<Ref<MeshView>>& meshes = GetLodsListBasedOnKey("W5", level, true);
            meshes.insert(meshes.end(), lods->Level(level).begin(), lods->Level(level).end());
        }
    AddLODCarParts();
}

void CarMaker::AddFlamesToWheel(SceneObject& wheel, size_t index) {
    SceneObject* fire = tyreFlames->Instantiate(&wheel);
    if (!fire) return;
    // A wheel turned by 180 degrees about its x axis has its up axis opposite to the car's, which
    // makes the dot product about -1. The fire is then turned over as well, or it would point
    // downwards.
    const bool isWheelUpsideDown = Dot(wheel.transform.Up(), carGO->transform.Up()) < 0;
    if (isWheelUpsideDown) fire->transform.SetLocalEuler({0, 0, 180});
    const auto effectOf = [](const SceneObject* object) { return object ? object->Get<ParticleEffect>() : nullptr; };
    wheelFlamesParent[index] = effectOf(fire);
    wheelFlames[index] = effectOf(fire->Child(0));
    roadSmoke[index] = effectOf(fire->Child(1));
    if (wheelFlames[index]) wheelFlames[index]->Play();
}

void CarMaker::PaintWheel(SceneObject& wheel) {
    PaintChildren(wheel.Find("RotatingObjects/Wheel_Rim"), wheelRimMat, 0, lodCount);
    SceneObject* tyre = wheel.Find("RotatingObjects/Wheel_Tire");
    if (tyre && IsInvisible()) {
        SceneObject& invisibleTyre = World::Copy(*tyre, &wheel); // a faint outline that stays while the car is hidden
        PaintChildren(&invisibleTyre, invisibleMat, 0, lodCount);
        for (const int unusedLevel : {0, 2})
            if (SceneObject* mesh = invisibleTyre.Child(unusedLevel)) mesh->SetActive(false);
    }
    PaintChildren(tyre, wheelTireMat, 0, lodCount);
    SceneObject* rimStrip = wheel.Find("RotatingObjects/Wheel_Rim_Strip");
    if (wheelstripMat) PaintChildren(rimStrip, wheelstripMat, 0, lodCount);
    else World::DestroyNow(rimStrip);
    if (wheelbrakePadMat) PaintChildren(wheel.Find("Wheel_BrakePad"), wheelbrakePadMat, 0, lodCount);
}

// ---- completion ----

void CarMaker::FinishBuild() {
    const auto keepAlive = weak_from_this().lock(); // one of the callbacks may release the last reference to this builder
    PlaceRimLights();
    if (auto* body = carGO->Get<RigidBody>()) body->isKinematic = false;
    currentCarSettings->AssignWheelColliders();
    carDamage = FindPart("BaseCar/Body_Damage");
    if (const auto* view = carDamage ? carDamage->Get<MeshView>() : nullptr) bodyDamageColor = view->CurrentMaterial()->GetColour("_BaseColor");
    CheckBodyDamage();
    tailLightEmissionGO = FindPart("BaseCar/LightGlow/TailLight_Emission");
    headLightEmissionGO = FindPart("BaseCar/LightGlow/HeadLight_Emission");
    headLightStripGO = FindPart("BaseCar/Lights");
    lampsGO = FindPart("BaseCar/Lamps");

    // From here on, AddLod stops waiting, and a failed add-on is only logged instead of restarting
    // the build. This has to be set before the callbacks, which may already exchange the accessory
    // or the weapon.
    isCarBuilt = true;
    // In the garage, this callback refers to the previous car's builder. Release it, or that builder stays in memory.
    OnErrorAction = nullptr;
    ReportCompletion();
}

// A callback may remove the car. Then the callbacks after it aren't called.
void CarMaker::ReportCompletion() {
    // Each action is taken out of its field before the call, so it runs once and may set a new one
    // for the next build. uniqueName stays, so the event is raised for later builds as well.
    if (OnCompletedAction) {
        const CarCompleted action = std::exchange(OnCompletedAction, nullptr);
        action(*carGO);
    }
    if (carGO && OnCarCompletedAction && !uniqueNameLocal.empty()) {
        const KeyedCarCompleted action = std::exchange(OnCarCompletedAction, nullptr);
        action(uniqueNameLocal, *carGO);
    }
    if (carGO && !uniqueName.empty()) OnCarCompleted.Raise(uniqueName, *carGO);
}

// ---- levels of detail ----

std::vector<Ref<MeshView>>& CarMaker::GetLodsListBasedOnKey(const std::string& key, int level, bool append) {
    // A key that isn't known yet gets an empty entry at the end. The level is limited to the valid
    // range: with three levels, 5 gives 2. Passing false for append empties the list first, which
    // is how a new weapon replaces old meshes. The returned reference must not be used after its
    // entry is removed.
    auto found = std::find_if(configLodsDic.begin(), configLodsDic.end(), [&](const LodMeshes& part) { return part.key == key; });
    if (found == configLodsDic.end()) found = configLodsDic.insert(found, LodMeshes{key, {}});
    std::vector<Ref<MeshView>>& meshes = found->levels[size_t(std::clamp(level, 0, lodCount - 1))];
    if (!append) meshes.clear();
    return meshes;
}

// Must be called after a change of configLodsDic, or the LodGroup keeps the old meshes. The levels
// up to lodCount are filled anew and not extended, so repeated calls add no duplicates. Further
// levels of the template stay as they are, and views that no longer exist are skipped.
void CarMaker::AddLODCarParts() {
    LodGroup* group = carGO ? carGO->Get<LodGroup>() : nullptr;
    if (!group) return;
    constexpr std::array<float, lodCount> minHeights{0.3f, 0.15f, 0.07f}; // minimum height of the car for each level, as a fraction of the screen's height
    std::vector<LodGroup::Level> levels = group->Levels();
    levels.resize(std::max(levels.size(), size_t(lodCount)));
    for (size_t level = 0; level < lodCount; ++level) {
        levels[level] = {minHeights[level], {}};
        for (const LodMeshes& part : configLodsDic)
            for (const Ref<MeshView>& view : part.levels[level])
                if (view) levels[level].views.push_back(view);
    }
    group->SetLevels(std::move(levels));
    group->reach = lodDistanceFactor;
    group->RecalculateBounds();
}

void CarMaker::ToggleCharacVisiblity(bool isVisible) {
    if (carCharacterTrans) carCharacterTrans->SetActive(isVisible);
}

// The driver is destroyed at once, so the meshes under "C" have to leave the list and the LodGroup
// in the same step. Unlike ToggleCharacVisiblity, this cannot be undone.
void CarMaker::RemoveCharac() {
    if (!carCharacterTrans) return;
    World::DestroyNow(carCharacterTrans.Get());
    configLodsDic.remove_if([](const LodMeshes& part) { return part.key == "C"; });
    AddLODCarParts();
}

} // namespace zento
