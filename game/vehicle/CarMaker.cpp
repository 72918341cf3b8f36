/*
 * Builds one car in a routine that runs over many frames: it loads the base model, then the
 * add-ons that hang on it, then the upgrades, shadow and wheels, and in the end tells the
 * listeners. What is loaded through Await is noted twice, in loads for giving it back and in
 * pending for the waits between the stages. A stage that fails goes to OnErrorOccurred, which
 * starts a new attempt from nothing or reports the error and removes the car. The record has to be
 * set before BuildCar, because the routine reads it throughout. SetUpCar has to come before the
 * parts, since it finds the object they are placed under and sets the name their keys begin with.
 */
#include "game/vehicle/CarMaker.h"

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
#include "game/vehicle/PartMaterials.h"
#include "game/world/LEDStripsOffseter.h"
#include "game/world/Lod_Reference.h"

namespace zento {

// The arrays of Views::levels in the header have this size as well; the two must change together.
static constexpr int levelCount = 3;

CarMaker::CarMaker() = default;
CarMaker::~CarMaker() { RemoveCar(); }

// ---- settings ----

CarMaker& CarMaker::SetCarDetails(std::shared_ptr<CarDetails> details) {
    carDetails = std::move(details);
    return *this;
}

// When the text cannot be read, the record set before stays, so a following BuildCar uses that
// one, or reports an error if there is none.
CarMaker& CarMaker::SetCarDetails(const std::string& json) {
    ParsedJson parsed = ParseJson(json);
    if (!parsed || !parsed.value.IsObject()) {
        LogError("CarMaker: the record of a car cannot be read: ", parsed.error);
        return *this;
    }
    parsed.value.Remove("attr"); // in races it holds other values than a CarDetails has there
    // A new record instead of writing into the old one, which a caller may share.
    carDetails = std::make_shared<CarDetails>();
    ReadRecord(parsed.value, *carDetails, "the record of a car");
    return *this;
}

CarMaker& CarMaker::SetPremiumUser(bool isPremium) {
    isPremiumUser = isPremium;
    UpdatePremiumNumberPlate(isPremium); // the car may be there already
    return *this;
}

CarMaker& CarMaker::SetRetry(int attempts, float delay) {
    retryAttempt = attempts;
    retryAttemptDelay = delay;
    return *this;
}

CarMaker& CarMaker::SetActioOnComplete(CarCompleted action) {
    OnCompletedAction = std::move(action);
    return *this;
}

// The key is shared with the error action, which receives it too. With an empty key, Complete does
// not call this action.
CarMaker& CarMaker::SetActioOnComplete(const std::string& key, KeyedCarCompleted action) {
    uniqueNameLocal = key;
    OnCarCompletedAction = std::move(action);
    return *this;
}

CarMaker& CarMaker::SetActioOnError(CarFailed action) {
    OnErrorAction = std::move(action);
    return *this;
}

// Complete raises the static event under this name; with an empty one it raises nothing.
CarMaker& CarMaker::RegisterGlobalAction(const std::string& name) {
    uniqueName = name;
    return *this;
}

// ---- attempts ----

void CarMaker::BuildCar() { StartAttempt(false); }

// Can be reached from inside the running build through OnErrorOccurred; that is why the routine
// does nothing after such a call but return. The old car is taken down before the checks, so an
// attempt that cannot start leaves none of its loads behind.
void CarMaker::StartAttempt(bool isReAttempt) {
    build.Stop();
    TakeDown();
    AddressableManager* content = AddressableManager::Instance();
    if (!content || !carDetails) {
        const std::string missing = Join("A car needs ", carDetails ? "an AddressableManager." : "its record.");
        LogError("CarMaker: ", missing);
        // The member is emptied before the call, so one action is told at most once, and an action
        // that it sets in turn is kept. Nothing is retried here.
        if (OnErrorAction) std::exchange(OnErrorAction, nullptr)(uniqueNameLocal, missing);
        return;
    }
    build = content->StartRoutine(BuildCarCorotuine(isReAttempt));
}

// retryCount goes up when a further attempt has waited out its delay. With SetRetry(2, 3) failures
// at counts 0 and 1 start again, and the one at 2 is final: three attempts in all. The action runs
// before RemoveCar, so it comes before the loads are given back.
void CarMaker::OnErrorOccurred(const std::string& message) {
    if (retryCount < retryAttempt) return StartAttempt(true);
    const auto self = weak_from_this().lock(); // the action may let go of this
    build.Stop();
    if (OnErrorAction) std::exchange(OnErrorAction, nullptr)(uniqueNameLocal, message);
    RemoveCar();
}

void CarMaker::RemoveCar() {
    build.Stop();
    if (carGO) carGO->SetActive(false); // it goes at the end of the frame, in which the next one may stand in its place already
    TakeDown();
}

// The routines stop first, since they work on what is given back next. Each list is swapped for an
// empty one before its handles are released, so a second call finds nothing in it.
void CarMaker::TakeDown() {
    colourCycle.Stop();
    upgrade.Stop();
    for (const ContentOperation& load : std::exchange(loads, {})) load.Release();
    for (const auto& [use, load] : std::exchange(upgradeVisualizationHandles, {})) load.Release();
    for (const ContentOperation& load : std::initializer_list<ContentOperation>{accessory, nextAccessory, weapon, nextWeapon, weaponTable, winshield})
        load.Release();
    // Cleared without a release: what Await put here was in loads as well.
    pending.clear();
    wheelsList.clear();
    rimLights.clear();
    // These lists are appended to during a build, so views left from the last car would end up in
    // the levels of the next.
    configLodsDic.clear();
    weaponCatergoryList.clear();
    focusLightGlowMat.clear();
    rimLightId = 0;
}

// Use this for whatever should live as long as the car. A handle that is missing from loads is not
// released with it, and one missing from pending is not waited for.
template <class Handle> Handle CarMaker::Await(Handle load) {
    loads.push_back(load);
    pending.push_back(load);
    return load;
}
// This and Instantiate rely on the AddressableManager that StartAttempt has checked for.
template <class T> AssetHandle<T> CarMaker::Load(const std::string& key) { return Await(AddressableManager::Instance()->LoadAssetHandler<T>(key)); }
// The new object goes under carBaseCar, so SetUpCar must have found that first.
InstanceHandle CarMaker::Instantiate(const std::string& key) { return Await(AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar)); }

// True for an empty list. Done does not mean loaded, so the build looks at the results after its
// waits.
bool CarMaker::IsAllThere() const {
    return std::all_of(pending.begin(), pending.end(), [](const ContentOperation& load) { return load.IsDone(); });
}

// Gives null, without an entry in the log, when the car itself is gone; callers have to check.
SceneObject* CarMaker::Part(const std::string& path) const {
    SceneObject* part = carGO ? carGO->Find(path) : nullptr;
    if (!part && carGO) LogError("CarMaker: ", carGO->name, " has no \"", path, "\".");
    return part;
}

// ---- the build ----

Routine CarMaker::BuildCarCorotuine(bool isReAttempt) {
    constexpr float delay = 0.1f; // s: whoever asked for the car finishes first
    co_await Seconds(isReAttempt ? retryAttemptDelay : delay);
    if (isReAttempt) ++retryCount;
    const auto isAllThere = [this] { return IsAllThere(); };

    // Started ahead of the car so that both load side by side. The wait after LoadParts covers it
    // too, so it is settled before SetUpBody.
    if (carDetails->body.colorStatus == "NONE" && !IsInvisible()) LoadDecal();
    constexpr Vector3 outOfSight{200, 10, 0};
    const InstanceHandle car =
        Await(AddressableManager::Instance()->InstantiateAsyncHandler(Join("BaseCar_", carDetails->baseCarID), outOfSight, Quaternion()));
    // Waits for the model alone, as the parts cannot be placed without it.
    co_await car;
    if (!car.Result() || !SetUpCar(*car.Result())) co_return OnErrorOccurred("Unable to download car model");
    LoadParts();
    co_await Until(isAllThere);
    // The car can vanish during any wait, so carGO is checked after each one. This way out gives
    // back the loads but calls neither the completion nor the error action.
    if (!carGO) co_return RemoveCar(); // it went with its scene

    // From here on the waits concern the second batch; the handles of the first stay in loads.
    pending.clear();
    SetUpBody();
    LoadUpgradeVisualization(pending);
    if (ManageScenes::CurrentScene != Scenes::Game_Play) LoadShadow();
    AssetHandle<Template> wheel = Load<Template>(Join("Car_Wheel_", carDetails->rim.rimID));
    co_await Until(isAllThere);
    // The plain wheels are a last resort, taken when no retry is left: with two retries, the
    // failures at counts 0 and 1 lead to new attempts and the one at 2 comes here. Without retries
    // it happens in the first attempt. Should the plain ones fail as well, the error below is
    // final.
    if (carGO && !wheel.Result() && retryCount >= retryAttempt) { // without a car no menu opens
        LogError("CarMaker: Car wheels unable to download; ", carGO->name, " gets plain ones.");
        wheel = Load<Template>("Car_Wheel_1");
        co_await Until(isAllThere);
    }
    if (!carGO) co_return RemoveCar();
    if (!wheel.Result()) co_return OnErrorOccurred("Car wheels unable to download");

    const int wheelCount = int(currentCarSettings->wheelPositions.size());
    // One empty slot for each wheel, made before the loop because SetUpWheel writes into them by
    // index.
    for (std::vector<Ref<ParticleEffect>>* effects : {&wheelFlamesParent, &wheelFlames, &roadSmoke}) effects->assign(size_t(wheelCount), nullptr);
    for (int i = 0; i < wheelCount; ++i) {
        // A wheel is made when the frame has a turn for it, which spreads the work over several
        // frames. The car may go in between, hence the check that follows.
        if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn);
        if (!carGO) co_return RemoveCar();
        SetUpWheel(i, *wheel.Result());
    }
    Complete();
}

bool CarMaker::SetUpCar(SceneObject& car) {
    // Set before anything else, since Part searches in it.
    carGO = &car;
    // LoadPart builds its keys from this name, so the add-ons depend on it: car 7 with spoiler 2
    // asks for "BaseCar_7_Spoilers_2".
    car.name = Join("BaseCar_", carDetails->baseCarID);
    carBaseCar = Part("BaseCar");
    currentCarSettings = car.Get<CarSettings>();
    constexpr size_t leastWheels = 4;
    // The check on the size also makes the indices 2 and 3 below valid.
    if (!carBaseCar || !currentCarSettings || currentCarSettings->wheelPositions.size() < leastWheels) {
        LogError("CarMaker: ", car.name, " needs a BaseCar, and CarSettings with four wheel positions.");
        return false;
    }
    // A weak pointer, so the car does not keep its builder alive.
    currentCarSettings->carMaker = weak_from_this();
    currentCarSettings->tempList.clear();
    if (auto* body = car.Get<RigidBody>()) body->isKinematic = true; // without wheels it would fall
    // Done before there are wheels, because SetUpWheel copies the rotation of these places onto
    // them.
    if (ManageScenes::CurrentScene == Scenes::Game_Play) {
        const auto& places = currentCarSettings->wheelPositions;
        if (places[2]) places[2]->transform.SetLocalEuler({0, 180, 0});
        if (places[3]) places[3]->transform.SetLocalEuler({-180, 0, 0});
    }

    // The driver of a car that can hide is switched off and not recorded here, so it gets no "C"
    // lists.
    if (SceneObject* character = Part("BaseCar/Character"); character && IsInvisible()) {
        character->SetActive(false);
    } else if (character) {
        carCharacterTrans = character;
        for (int level = 0; level < std::min(levelCount, character->ChildCount()); ++level)
            if (auto* view = character->Child(level)->Get<MeshView>()) GetLodsListBasedOnKey("C", level, true).push_back(view);
    }
    // AddLODCarParts fills the levels anew from the lists alone. The template's own views have to
    // be in "D", or they would drop out of the group.
    if (const auto* group = car.Get<LodGroup>())
        for (int level = 0; level < std::min(levelCount, int(group->Levels().size())); ++level) {
            auto& views = GetLodsListBasedOnKey("D", level, true);
            const auto& own = group->Levels()[size_t(level)].views;
            views.insert(views.end(), own.begin(), own.end());
        }
    return true;
}

// With car 7, decal 3 and no GameManager, the key is "BaseCar_7_Decals_3", or "NT_Decals_3" for a
// car that cannot be traded.
void CarMaker::LoadDecal() {
    const GameManager* game = GameManager::instance;
    const CarDetails& car = *carDetails;
    const std::string own = Join("BaseCar_", car.baseCarID, "_", game ? game->tradableDecalName : "Decals_");
    const std::string key = car.tradeable_type == AssetType::NonTradableCars ? (game ? game->nonTradableDecalName : "NT_Decals_") : own;
    Load<Texture>(Join(key, car.body.decalID)).WhenDone([this](const AssetHandle<Texture>& done) {
        if (!done.HasSucceeded()) return OnAddOnFailed("Car Decal unable to download");
        _decalTex = done.Result();
    });
}

// In the menus one that can hide has a faint one.
float CarMaker::ShadowFade() const { return IsInvisible() && ManageScenes::CurrentScene != Scenes::Game_Play ? 0.3f : 1; }

// The fade applies at once and the shape follows when it is loaded. The material is copied before
// it gets the texture, so that other users of the same material keep theirs.
void CarMaker::LoadShadow() {
    SceneObject* projector = Part("BlobShadowProjector");
    Decal* shadow = projector ? projector->Get<Decal>() : nullptr;
    if (!shadow) return;
    shadow->fade = ShadowFade();
    const auto shape = Load<Texture>(Join("Projector_Shadow_", carDetails->baseCarID));
    shape.WhenDone([shadow = Ref<Decal>(shadow)](const AssetHandle<Texture>& done) {
        if (!shadow || !done.Result() || !shadow->material) return; // a soft spot does as well
        const auto material = shadow->material->Copy();
        material->SetTexture("_BaseMap", done.Result());
        shadow->material = Asset<Material>(material);
    });
}

// ---- optional parts ----

void CarMaker::LoadPart(const std::string& name, int style, const std::string& error, Ref<SceneObject>& place, std::function<void(SceneObject&)> mount) {
    // A style of 0 or less means that the car has no such part.
    if (style <= 0) return;
    // The callback runs after this method has returned and writes through place, so place must be
    // a member of the builder and not a local of the caller.
    Instantiate(Join(carGO->name, name, style)).WhenDone([this, error, &place, mount = std::move(mount)](const InstanceHandle& done) {
        if (!done.Result()) return OnAddOnFailed(error);
        place = done.Result();
        mount(*place);
    });
}

void CarMaker::LoadParts() {
    const CarDetails& car = *carDetails;
    // Spoiler, roof rails and side skirts share this one material. It is made before they are
    // asked for, because MountKit paints with it as soon as one arrives.
    if (car.spoiler > 0 || car.roofRail > 0 || car.sideSkirt > 0) {
        const auto material = LoadBuiltIn<Material>("Materials/Spoiler");
        spoilerMat = (material ? material : Material::Default())->Copy();
    }
    const auto kit = [this](SceneObject& part) { MountKit(part); };
    LoadPart("_FocusLights_", car.addLight, "Car focus light unable to download", focusLightsGO, [this](SceneObject& lights) { MountFocusLights(lights); });
    LoadPart("_Spoilers_", car.spoiler, "Car spoilers unable to download", spoilersGO, [this](SceneObject& spoiler) {
        MountKit(spoiler);
        if (!IsInvisible()) return;
        // Copied after MountKit, so the duplicate starts with the painted material. Its first two
        // children then get copies with the invisible shader, and its views are not added to the
        // lists of levels.
        SceneObject& duplicate = World::Copy(spoiler, carBaseCar);
        for (int i = 0; i < std::min(2, duplicate.ChildCount()); ++i) {
            const auto material = CopyMaterialOf(duplicate.Child(i));
            material->SetShader(InvisibleShader());
            Paint(duplicate.Child(i), material);
        }
    });
    LoadPart("_RoofRails_", car.roofRail, "Car roof rails unable to download", roofRailsGO, kit);
    LoadPart("_SideSkirts_", car.sideSkirt, "Car side skirts unable to download", sideSkirtsGO, kit);
    LoadPart("_FrontArmour_", car.frontShield, "Front Armour unable to download", frontShieldGO,
             [this](SceneObject& armour) { MountArmour(armour, frontArmourMat); });
    LoadPart("_BackArmour_", car.backShield, "Back Armour unable to download", backShieldGO,
             [this](SceneObject& armour) { MountArmour(armour, backArmourMat); });
    LoadPart("_SideArmour_", car.sideShield, "Side Armour unable to download", sideShieldGO,
             [this](SceneObject& armour) { MountArmour(armour, sideArmourMat); });
    if (car.flames > 0) LoadFlames();

    if (!car.accr.empty()) {
        // One accessory is mounted, the first entry of the record; further entries are not looked
        // at.
        const auto [category, id] = *car.accr.begin();
        // Goes into pending so that the build waits for it, as for the weapon below. TakeDown
        // releases both through their own members.
        pending.push_back(CarAccessoriesEquip(int(category), id, false));
    }
    abilityHandlerTrans = Part("BaseCar/AbilityHandler");
    if (car.wp_id >= 1) pending.push_back(WeaponsEquip(car.wp_id, false, false));
}

// A missing part, or one without a MeshView, adds nothing.
static void AddView(std::vector<Ref<MeshView>>& views, const SceneObject* part) {
    if (auto* view = part ? part->Get<MeshView>() : nullptr) views.push_back(view);
}

// Relies on the order of the children: 0 is the glow, 1 and 2 are seen at level 0, and 3 at level
// 1. Each material slot of the glow gets its own copy, kept in focusLightGlowMat in the order of
// the slots.
void CarMaker::MountFocusLights(SceneObject& lights) {
    focusLightsGlowGO = lights.Child(0);
    if (auto* glow = focusLightsGlowGO ? focusLightsGlowGO->Get<MeshView>() : nullptr)
        for (int i = 0; i < glow->MaterialCount(); ++i) glow->SetMaterial(focusLightGlowMat.emplace_back(glow->CurrentMaterial(i)->Copy()), i);
    focusLightMat = CopyMaterialOf(lights.Child(2));
    PaintChildren(&lights, focusLightMat, 2, 2);
    AddView(GetLodsListBasedOnKey("D", 0, true), lights.Child(1));
    AddView(GetLodsListBasedOnKey("D", 0, true), lights.Child(2));
    AddView(GetLodsListBasedOnKey("D", 1, true), lights.Child(3));
}

// Child 0 belongs to level 0 and child 1 to level 1; nothing is added at level 2. spoilerMat must
// exist by now, which LoadParts sees to.
void CarMaker::MountKit(SceneObject& part) {
    PaintChildren(&part, spoilerMat, 0, 2);
    for (int level : {0, 1}) AddView(GetLodsListBasedOnKey("D", level, true), part.Child(level));
}

void CarMaker::MountArmour(SceneObject& armour, std::shared_ptr<Material>& material) {
    SceneObject* first = armour.Child(0);
    SceneObject* colliders = carGO->Find("BaseCar_Collider");
    const auto* lods = armour.Get<Lod_Reference>();
    // Copied from the first view of the finest level and then given to the views of all levels, so
    // one change to it shows at every distance.
    material = CopyMaterialOf(lods && !lods->Lod_0.empty() && lods->Lod_0.front() ? &lods->Lod_0.front()->object : nullptr);
    for (int level = 0; lods && level < levelCount; ++level)
        for (const Ref<MeshView>& view : lods->Level(level)) {
            if (!view) continue;
            view->SetMaterial(material);
            GetLodsListBasedOnKey("D", level, true).push_back(view);
        }
    // The first child moves to the car's colliders if it has a MeshCollider of its own. Without a
    // place for them it stays where it is.
    if (first && colliders && first->Get<MeshCollider>()) first->SetParent(colliders);
}

void CarMaker::LoadFlames() {
    // Kept as a template, from which SetUpWheel makes one fire for each wheel. If it fails,
    // tyreFlames is null and the wheels go without, with no error reported.
    Load<Template>("VFX_TyreFire").WhenDone([this](const AssetHandle<Template>& done) { tyreFlames = done.Result(); });
    Instantiate("SpecialVFXBlazewheel").WhenDone([this](const InstanceHandle& done) {
        if (!done.Result()) return OnAddOnFailed("Flames unable to download");
        flamesGO = done.Result();
        for (int i = 0; i < std::min(2, flamesGO->ChildCount()); ++i) // bonnet and grille
            if (auto* fire = flamesGO->Child(i)->Get<ParticleEffect>()) fire->Play();
    });
}

// ---- wheels ----

void CarMaker::TakeWheelMaterials(SceneObject& wheel) {
    // Runs for the first wheel made. SetUpWheel gives the same materials to the others, so a later
    // change to one of them shows on all wheels.
    const WheelRim& rim = carDetails->rim;
    const auto copyOf = [&](const char* path) { return CopyMaterialOf(wheel.Find(path)); };
    const auto painted = [&](const char* path, const std::string& colour) {
        const auto material = copyOf(path);
        material->SetColour("_BaseColor", UpdateColor(colour));
        return material;
    };
    wheelTireMat = copyOf("RotatingObjects/Wheel_Tire/Wheel_Tire_LOD0");
    if (IsInvisible()) wheelTireMat->SetShader(PearlescentShader());
    // Read after the possible change above, so for a car that can hide this is the pearlescent
    // shader and not the template's.
    _tyreShader = wheelTireMat->Shader();
    wheelRimMat = painted("RotatingObjects/Wheel_Rim/Wheel_Rim_LOD0", rim.rimColor);
    // Surface 0 gives 0.2 and surface 1 gives 0.8, for smoothness and metallic alike; with any
    // other value this step is left out.
    if (rim.rimSurfaceID == 0 || rim.rimSurfaceID == 1) {
        const float shine = rim.rimSurfaceID == 1 ? 0.8f : 0.2f;
        ChangeWheelMaterialPropertyToMatteOrGlossy(shine, shine);
        SetWheelReflectionsTrue();
    }
    // Null tells SetUpWheel to remove the strip from the wheel altogether.
    wheelstripMat = rim.rimLiningColor == "NONE" ? nullptr : painted("RotatingObjects/Wheel_Rim_Strip/Wheel_Rim_Strip_LOD0", rim.rimLiningColor);
    const char* const brake = "Wheel_BrakePad/Wheel_BrakePad_LOD0";
    // Three cases: with a colour, a painted copy; without one on a car that can hide, an unpainted
    // copy; otherwise null, and SetUpWheel leaves the brake pad as the template has it.
    wheelbrakePadMat = carDetails->brakePadColor != "NONE" ? painted(brake, carDetails->brakePadColor) : IsInvisible() ? copyOf(brake) : nullptr;
    if (!IsInvisible()) return;
    invisibleMesh = Part("BaseCar/Body_Invisible");
    if (invisibleMesh) invisibleMesh->SetActive(true);
    ToggleShaderForInvisibleCar(PearlescentShader());
}

void CarMaker::SetUpWheel(int index, const Template& source) {
    constexpr int fifth = 4;
    const World::ConstructionScope construction;
    SceneObject* holder = Part(Join("WheelModels/Wheel_", index));
    // If the holder is missing, Part logs it and the wheel goes directly under the car.
    SceneObject* made = source.Instantiate(holder ? holder : carGO.Get());
    if (!made) return; // the template has told why
    SceneObject& wheel = *made;
    wheel.name = Join("Car_Wheel_", index);
    if (const SceneObject* place = currentCarSettings->wheelPositions[size_t(index)]) {
        wheel.transform.SetLocalRotation(place->transform.LocalRotation());
        wheel.transform.SetLocalPosition(place->transform.LocalPosition());
        wheel.transform.SetLocalScale(place->transform.LocalScale());
    }
    // Asks for the first wheel made, not for index 0, so the materials are still taken when an
    // earlier wheel could not be made. It has to come before the wheel is added to the list.
    if (wheelsList.empty()) TakeWheelMaterials(wheel);
    wheelsList.push_back(&wheel);
    currentCarSettings->tempList.push_back(&wheel);
    if (index == fifth) { // the spare wheel moves with the body
        if (holder) holder->SetParent(carBaseCar);
        if (const auto* lods = wheel.Get<Lod_Reference>())
            for (int level = 0; level < levelCount; ++level) {
                auto& views = GetLodsListBasedOnKey("W5", level, true);
                views.insert(views.end(), lods->Level(level).begin(), lods->Level(level).end());
            }
        // The group does not follow the lists by itself, so it is set again now that "W5" has
        // views.
        AddLODCarParts();
    }

    if (SceneObject* fire = tyreFlames ? tyreFlames->Instantiate(&wheel) : nullptr) {
        // A wheel turned by -180 degrees about X has its up at (0, -1, 0); on a level car the
        // product is -1 and the fire is turned back. A half turn about Y leaves up as it is, so
        // the product stays 1.
        if (Dot(wheel.transform.Up(), carGO->transform.Up()) < 0) fire->transform.SetLocalEuler({0, 0, 180}); // it stands on its head
        const auto effectOf = [](const SceneObject* object) { return object ? object->Get<ParticleEffect>() : nullptr; };
        const size_t slot = size_t(index);
        // The fire itself is the parent effect, its child 0 the flames and its child 1 the smoke.
        // The slots of wheels without them stay null.
        wheelFlamesParent[slot] = effectOf(fire);
        wheelFlames[slot] = effectOf(fire->Child(0));
        roadSmoke[slot] = effectOf(fire->Child(1));
        if (wheelFlames[slot]) wheelFlames[slot]->Play();
    }

    PaintChildren(wheel.Find("RotatingObjects/Wheel_Rim"), wheelRimMat, 0, levelCount);
    SceneObject* tyre = wheel.Find("RotatingObjects/Wheel_Tire");
    if (tyre && IsInvisible()) {
        // A second tyre in the invisible material, copied from the first. Of its first three
        // children just the middle one stays on.
        SceneObject& shade = World::Copy(*tyre, &wheel);
        PaintChildren(&shade, invisibleMat, 0, levelCount);
        for (int hidden : {0, 2})
            if (SceneObject* level = shade.Child(hidden)) level->SetActive(false);
    }
    PaintChildren(tyre, wheelTireMat, 0, levelCount);
    SceneObject* strip = wheel.Find("RotatingObjects/Wheel_Rim_Strip");
    if (wheelstripMat) PaintChildren(strip, wheelstripMat, 0, levelCount);
    else World::DestroyNow(strip);
    if (wheelbrakePadMat) PaintChildren(wheel.Find("Wheel_BrakePad"), wheelbrakePadMat, 0, levelCount);
}

// ---- completion ----

void CarMaker::Complete() {
    const auto self = weak_from_this().lock(); // a listener may let go of this
    PlaceRimLights();
    // Takes back what SetUpCar set, now that the wheels are there to carry the car.
    if (auto* body = carGO->Get<RigidBody>()) body->isKinematic = false;
    currentCarSettings->AssignWheelColliders();
    carDamage = Part("BaseCar/Body_Damage");
    if (const auto* view = carDamage ? carDamage->Get<MeshView>() : nullptr) bodyDamageColor = view->CurrentMaterial()->GetColour("_BaseColor");
    CheckBodyDamage();
    tailLightEmissionGO = Part("BaseCar/LightGlow/TailLight_Emission");
    headLightEmissionGO = Part("BaseCar/LightGlow/HeadLight_Emission");
    headLightStripGO = Part("BaseCar/Lights");
    lampsGO = Part("BaseCar/Lamps");

    // Set before the listeners are called, so that they find the car marked as built.
    isCarBuilt = true;
    OnErrorAction = nullptr; // it may hold the car before this one
    // Any listener may remove the car, so carGO is checked again before the next one is called.
    // The two actions are used up by their call, while the global event is raised after every
    // build that has a name.
    if (OnCompletedAction) std::exchange(OnCompletedAction, nullptr)(*carGO);
    if (carGO && OnCarCompletedAction && !uniqueNameLocal.empty()) std::exchange(OnCarCompletedAction, nullptr)(uniqueNameLocal, *carGO);
    if (carGO && !uniqueName.empty()) OnCarCompleted.Raise(uniqueName, *carGO);
}

// ---- levels of detail ----

std::vector<Ref<MeshView>>& CarMaker::GetLodsListBasedOnKey(const std::string& key, int level, bool append) {
    // A new key goes to the end, which keeps the order of arrival. In a std::list the entries do
    // not move, so a reference given out stays valid while other keys are added, until its own key
    // is removed. The level is clamped: 5 gives 2, and -1 gives 0. Without append the list is
    // emptied first.
    auto found = std::find_if(configLodsDic.begin(), configLodsDic.end(), [&](const Views& views) { return views.key == key; });
    if (found == configLodsDic.end()) found = configLodsDic.insert(found, Views{key, {}});
    auto& views = found->levels[size_t(std::clamp(level, 0, levelCount - 1))];
    if (!append) views.clear();
    return views;
}

// Fills the first three levels from nothing out of the lists, so it has to be called again
// whenever those change.
void CarMaker::AddLODCarParts() {
    LodGroup* group = carGO ? carGO->Get<LodGroup>() : nullptr;
    if (!group) return;
    constexpr std::array<float, levelCount> heights{0.3f, 0.15f, 0.07f}; // shares of the picture's height
    std::vector<LodGroup::Level> levels = group->Levels();
    // A template with two levels gets a third; one with four keeps its fourth untouched.
    levels.resize(std::max(levels.size(), size_t(levelCount)));
    for (size_t level = 0; level < levelCount; ++level) {
        levels[level] = {heights[level], {}};
        for (const Views& part : configLodsDic)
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

void CarMaker::RemoveCharac() {
    if (!carCharacterTrans) return;
    World::DestroyNow(carCharacterTrans.Get());
    // The group still refers to the driver's views until AddLODCarParts sets it again, so both
    // steps belong together.
    configLodsDic.remove_if([](const Views& views) { return views.key == "C"; });
    AddLODCarParts();
}

} // namespace zento
