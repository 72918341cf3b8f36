/*
 * Starts the loading of a car's light upgrades, applies their colours and textures, and changes
 * the car's materials for invisibility, ghosts and tyres. UpgradeVisualization starts
 * UpgradeRoutine, which requests content, waits until the loads are done and then places the rim
 * lights. The LED strips, the trails and the under-glow don't wait for that: their callbacks apply
 * them as each one arrives. The rest of the code works directly on the materials that CarMaker
 * holds, and it skips those that a car doesn't have.
 */
#include "engine/render/Decal.h"
#include "engine/render/MaterialTweens.h"
#include "engine/render/ParticleEffect.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/appearance/LEDStripsOffseter.h"
#include "game/vehicle/appearance/PartMaterials.h"

#include <algorithm>

// Changes the look of a car: lights from upgrades, invisibility, ghosts and tyres.
namespace zento {

// ---- lights from upgrades ----

template <class Handle> Handle CarMaker::TrackUpgradeLoad(const char* purpose, Handle load) {
    // One handle is kept per purpose. The earlier handle is released before the assignment,
    // because the assignment overwrites it. The load also goes into pendingLoads, where
    // UpgradeRoutine waits for it, and back to the caller, which attaches its callback.
    ContentOperation& trackedLoad = upgradeVisualizationHandles[purpose];
    trackedLoad.Release();
    trackedLoad = load;
    pendingLoads.push_back(load);
    return load;
}

// Only starts the loads and returns at once. An id of 0 or less means that there is nothing to
// load for that kind of light.
void CarMaker::LoadUpgradeVisualization() {
    constexpr int carWithoutLights = 2;
    if (!carDetails->upgr_visualization || carDetails->baseCarID == carWithoutLights) return;
    const UpgrVisualization& lights = *carDetails->upgr_visualization;
    if (lights.led.id > 0) LoadLed(lights.led);
    // Trails that already exist are kept, so repeated calls don't attach a second set to the car.
    if (lights.trails > 0 && !CarTrails)
        TrackUpgradeLoad("trails", AddressableManager::Instance()->InstantiateAsyncHandler("CarTrails", carBaseCar))
            .WhenDone(
                [this](const InstanceHandle& finishedLoad) { CarTrails = finishedLoad.Result() ? finishedLoad.Result()->Get<ParticleEffect>() : nullptr; });
    if (lights.ug.id > 0) LoadUnderGlow(lights.ug);
    if (lights.rim_lights.id > 0) LoadRimLights(lights.rim_lights);
}

// The first call loads the strip. Later calls only change the colour of the material that the
// first one made.
void CarMaker::LoadLed(const UpgradeStats& led) {
    const Colour colour = UpdateColor(led.color);
    const bool isLoaded = ledLightGlow && ledLightMat;
    if (isLoaded) {
        ledLightMat->SetColour("_BaseColor", colour);
        return;
    }
    const std::string key = Join("BaseCar_LED_", carDetails->baseCarID);
    // The callback can run after this method has returned, so it captures the colour by value and
    // not by reference.
    TrackUpgradeLoad("led", AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar))
        .WhenDone([this, colour](const InstanceHandle& finishedLoad) {
            ledLightGlow = finishedLoad.Result();
            if (!ledLightGlow) return;
            // The strip gets its own copy of the material. Colouring the original would also
            // colour everything else that uses it.
            ledLightMat = CopyMaterialOf(ledLightGlow);
            ledLightMat->SetColour("_BaseColor", colour);
            Paint(ledLightGlow, ledLightMat);
            ledOffseter = ledLightGlow->Get<LEDStripsOffseter>();
        });
}

// The light and the texture with its shape can arrive in either order. ApplyUnderGlowLook runs after each of them.
void CarMaker::LoadUnderGlow(const UpgradeStats& glow) {
    ug_id = glow.id;
    // The light is already there, so only its look is refreshed, and nothing is loaded again.
    if (glowLight) return ApplyUnderGlowLook();
    AddressableManager& content = *AddressableManager::Instance();
    TrackUpgradeLoad("under-glow", content.InstantiateAsyncHandler("UnderGlowLight", carBaseCar)).WhenDone([this](const InstanceHandle& finishedLoad) {
        glowLight = finishedLoad.Result() ? finishedLoad.Result()->Get<Decal>() : nullptr;
        ApplyUnderGlowLook();
    });
    const std::string shapeKey = Join("Projector_", carDetails->baseCarID);
    TrackUpgradeLoad("under-glow shape", content.LoadAssetHandler<Texture>(shapeKey)).WhenDone([this](const AssetHandle<Texture>& finishedLoad) {
        underGlowShape = finishedLoad.Result();
        ApplyUnderGlowLook();
    });
}

void CarMaker::ApplyUnderGlowLook() {
    if (!glowLight || !carDetails->upgr_visualization) return;
    // The colour is read here and not when the load starts. A colour that changes during the load
    // is therefore still applied.
    const Colour colour = UpdateColor(carDetails->upgr_visualization->ug.color);
    // A decal without a material of its own can only be tinted, so the shape texture isn't used
    // for it.
    if (!glowLight->material) {
        glowLight->colour = colour;
        return;
    }
    // The decal holds its material as const, so a changed copy replaces it. Because this copies
    // the current material, a later call without a new shape keeps the texture that is already
    // set.
    const auto material = glowLight->material->Copy();
    material->SetColour("_Color", colour);
    if (underGlowShape) material->SetTexture("_BaseMap", underGlowShape);
    glowLight->material = Asset<Material>(std::shared_ptr<const Material>(material));
}

// Returns the content key of the lights that fit a rim. Most rims share the same lights.
static const char* RimLightKey(int rimId) {
    // The first entry that contains the rim wins. Rim 32, for example, gets
    // "Wheel_Neon_31,32,33,57,58,59", while rim 38 is in no entry and gets "RimLight".
    static const struct {
        std::initializer_list<int> rimIds;
        const char* key;
    } specialLights[] = {
        {{26, 27}, "Wheel_Neon_26,27"},
        {{31, 32, 33, 57, 58, 59}, "Wheel_Neon_31,32,33,57,58,59"},
        {{34, 35, 36}, "Wheel_Neon_34,35,36"},
        {{37}, "Wheel_Neon_37"},
        {{40}, "Wheel_Neon_40"},
        {{41}, "Wheel_Neon_41"},
    };
    for (const auto& [rimIds, key] : specialLights)
        if (std::find(rimIds.begin(), rimIds.end(), rimId) != rimIds.end()) return key;
    return "RimLight";
}

// Rim lights need two assets: a template, whose key depends on the rim, and a picture, whose key
// depends on the upgrade. PlaceRimLights does nothing until both are there.
void CarMaker::LoadRimLights(const UpgradeStats& lights) {
    AddressableManager& content = *AddressableManager::Instance();
    if (!rimLightTemplate)
        TrackUpgradeLoad("rim light", content.LoadAssetHandler<Template>(RimLightKey(carDetails->rim.rimID)))
            .WhenDone([this](const AssetHandle<Template>& finishedLoad) { rimLightTemplate = finishedLoad.Result(); });
    // The id is stored when the load starts and not when it ends, so a second call during the load
    // doesn't request the same picture again.
    if (rimLightId == lights.id) return;
    rimLightId = lights.id;
    TrackUpgradeLoad("rim light picture", content.LoadAssetHandler<Texture>(Join("RimLight_", lights.id)))
        .WhenDone([this](const AssetHandle<Texture>& finishedLoad) {
            rimLightTexture = finishedLoad.Result();
            if (!rimLightTexture) rimLightId = 0; // lets the next call load it again
        });
}

// Rebuilds the lights of all wheels instead of updating them, so it can run again after an upgrade
// has changed.
void CarMaker::PlaceRimLights() {
    if (!rimLightTemplate || !rimLightTexture || !carDetails->upgr_visualization) return;
    // The exchange empties the list before the old lights are destroyed, so rimLights holds no
    // destroyed objects.
    for (const Ref<SceneObject>& oldLight : std::exchange(rimLights, {})) World::DestroyNow(oldLight.Get());
    // Without this reset, the new lights would keep the old material with the previous picture and
    // colour.
    rimLight = nullptr;
    for (const Ref<SceneObject>& wheel : wheelsList) {
        SceneObject* light = wheel ? rimLightTemplate->Instantiate(wheel) : nullptr;
        if (!light) continue;
        WheelRimLightChanges(*light);
        if (!rimLight) SetUpRimLightMaterial(*light); // all wheels share this material
        Paint(light, rimLight);
        rimLights.push_back(light);
    }
}

// Expects the picture to be loaded. The colour has to be set before AdjustRimLightIntensity, which
// multiplies the colour that it finds in the material.
void CarMaker::SetUpRimLightMaterial(const SceneObject& light) {
    rimLight = CopyMaterialOf(&light);
    for (const char* name : {"_BaseMap", "_EmissionMap"}) rimLight->SetTexture(name, rimLightTexture);
    rimLight->SetKeyword("_EMISSION", true);
    // Doubles the colour for a stronger glow. In a race at night, the next step raises the factor
    // to 2 * 1.4 = 2.8.
    rimLight->SetColour("_EmissionColor", UpdateColor(carDetails->upgr_visualization->rim_lights.color) * 2);
    AdjustRimLightIntensity();
}

// Makes the rim lights brighter in races at night. Also updates GameManager::isNightMap.
void CarMaker::AdjustRimLightIntensity() {
    GameManager* game = GameManager::instance;
    if (!game) return;
    constexpr float nightMultiplier = 1.4f;
    // Runs even if the car has no rim lights, because the flag belongs to the game and not to this
    // car.
    game->isNightMap = game->base_map.find("NIGHT") != std::string::npos;
    // The factor applies to the current colour, so it adds up: two calls for the same material
    // give 1.4 * 1.4 = 1.96. SetUpRimLightMaterial calls this once for each new material.
    if (rimLight && game->isNightMap && ManageScenes::CurrentScene == Scenes::Game_Play)
        rimLight->SetColour("_EmissionColor", rimLight->GetColour("_EmissionColor") * nightMultiplier);
}

// Fits the light to rims whose shape differs from the template. Rims that aren't in the table keep
// the template's position and scale.
void CarMaker::WheelRimLightChanges(SceneObject& rimLightObject) const {
    struct Fit {
        std::optional<float> x; // m; empty to keep the template's position
        float scale;
    };
    // Rim 30, for example, moves the light to x = 0.035 and scales it to 0.9. Rim 38 only scales
    // it to 0.92 and keeps x.
    static const std::map<int, Fit> fitByRimId{{28, {-0.005f, 1.27f}}, {29, {-0.005f, 1.27f}}, {30, {0.035f, 0.9f}},
                                               {36, {0.006f, 0.75f}},  {38, {{}, 0.92f}},      {39, {{}, 1.1f}}};
    const auto found = fitByRimId.find(carDetails->rim.rimID);
    if (found == fitByRimId.end()) return;
    const Fit& fit = found->second;
    Vector3 position = rimLightObject.transform.LocalPosition();
    position.x = fit.x.value_or(position.x);
    rimLightObject.transform.SetLocalPosition(position);
    rimLightObject.transform.SetLocalScale(fit.scale);
}

void CarMaker::UpgradeVisualization() {
    if (!carGO || !isCarBuilt) return; // a car that is still being built gets its lights anyway
    // Stops a routine that is still waiting. Otherwise both routines would place rim lights, the
    // first one perhaps with outdated content.
    upgrade.Stop();
    upgrade = AddressableManager::Instance()->StartRoutine(UpgradeRoutine());
}

Routine CarMaker::UpgradeRoutine() {
    // Has to come before the loads start, because they add themselves to this list. Loads from an
    // earlier run would otherwise prolong the wait.
    pendingLoads.clear();
    LoadUpgradeVisualization();
    const auto areLoadsDone = [this] { return AreLoadsDone(); };
    co_await Until(areLoadsDone);
    // The car may have been removed during the wait, so it is checked again here.
    if (carGO) PlaceRimLights();
}

// ---- invisible cars ----

std::string CarMaker::PearlescentShader() {
    // The name from GameManager has priority. The fixed name is used if there is no GameManager or
    // if its name is empty.
    const GameManager* game = GameManager::instance;
    return game && !game->pearlescentShader.empty() ? game->pearlescentShader : "Shader Graphs/PearlescentShader";
}
std::string CarMaker::InvisibleShader() {
    const GameManager* game = GameManager::instance;
    return game && !game->invisibleShader.empty() ? game->invisibleShader : "Shader Graphs/InvisibleShader";
}

// The caller passes the shader for both directions, since the previous one isn't remembered here.
// The list differs from that in AnimateTransitionForInvisibleCar: glassDarkMat, interiorMat,
// matteMat, wheelstripMat and metalMat change their shader here but aren't animated there.
void CarMaker::ToggleShaderForInvisibleCar(const std::string& shader) {
    for (const auto& material :
         {bodyMat, wheelRimMat, wheelTireMat, glassDarkMat, interiorMat, matteMat, wheelbrakePadMat, wheelstripMat, spoilerMat, focusLightMat, metalMat})
        if (material) material->SetShader(shader);
}

// A value of 1 hides the car, and any other value shows it again.
void CarMaker::AnimateTransitionForInvisibleCar(int value) {
    constexpr float duration = 2; // seconds
    for (const auto& material : {bodyMat, matteInvisibilityMat, darkInvisibilityMat, wheelbrakePadMat, wheelRimMat, wheelTireMat, spoilerMat, focusLightMat})
        if (material) TweenMaterial(*material, "_Value", float(value), duration, carGO.Get());

    // The number plate, the dents and the shadow have other shaders, without "_Value". They fade instead.
    const bool isHiding = value == 1;
    if (numplate) TweenTo(*numplate, &WorldText::GetAlpha, &WorldText::SetAlpha, isHiding ? 0 : 1, duration);
    if (MeshView* dents = carDamage ? carDamage->Get<MeshView>() : nullptr) {
        // Dents come back only as strongly as the body is damaged: a repair value of 40 gives an
        // alpha of 0.4.
        const float damageAlpha = float(carDetails->repair.body_repair.v) * 0.01f;
        TweenMaterial(dents->OwnMaterial(), "_BaseColor", bodyDamageColor.WithAlpha(isHiding ? 0 : damageAlpha), duration, dents);
    }
    SceneObject* projector = carGO ? carGO->Find("BlobShadowProjector") : nullptr;
    if (Decal* shadow = projector ? projector->Get<Decal>() : nullptr) {
        const auto setFade = [shadow](float fade) { shadow->fade = fade; };
        // The fade starts from the current value, so a change of direction halfway doesn't make
        // the shadow jump. It returns to ShadowOpacity(), which need not be 1.
        TweenBetween(shadow->fade, isHiding ? 0 : ShadowOpacity(), duration, setFade, shadow);
    }
}

// ---- ghosts ----

void CarMaker::GetGhostObjectsAndMat(const std::function<void(Material&, int kind)>& callback) {
    // The callback receives the car's own material and not a copy, so its changes show on the car
    // at once. The kind, 0 or 1, lets the callback treat two groups of materials differently.
    // Missing materials are skipped.
    const auto report = [&callback](const std::shared_ptr<Material>& material, int kind) {
        if (material) callback(*material, kind);
    };
    report(bodyMat, 0);
    report(wheelRimMat, 0);
    for (const auto& material : {wheelTireMat, wheelbrakePadMat, wheelstripMat, spoilerMat}) report(material, 1);
    report(glassDarkMat, 0);
    report(interiorMat, 1);
    report(matteMat, 0);
    report(focusLightMat, 0);
    for (const auto& material : focusLightGlowMat) report(material, 0);
    report(metalMat, 1);
    report(weaponMat, 0);
    for (const auto& material : {frontArmourMat, backArmourMat, sideArmourMat}) report(material, 1);
}

// ---- tyres ----

std::shared_ptr<Material> CarMaker::ChangeShader(const std::string& shader) {
    // Changes the shared material in place, so no wheel has to be repainted. The result is null if
    // the car has no tyre material.
    if (wheelTireMat) wheelTireMat->SetShader(shader);
    return wheelTireMat;
}

// The children of Wheel_Tire are its levels of detail. Only the first lodCount of them are
// painted.
void CarMaker::PaintTyres(const std::shared_ptr<Material>& material) {
    for (const Ref<SceneObject>& wheel : wheelsList)
        if (wheel) PaintChildren(wheel->Find("RotatingObjects/Wheel_Tire"), material, 0, lodCount);
}

// Puts a fresh copy of the standard material on the tyres and returns it for further changes. It
// leaves wheelTireMat alone, so ResetWheelTireMat can undo the change.
std::shared_ptr<Material> CarMaker::ChangeWheelMat() {
    const auto standardMaterial = LoadBuiltIn<Material>("Materials/WheelTireStandard");
    if (!standardMaterial) return nullptr;
    const auto material = standardMaterial->Copy();
    PaintTyres(material);
    return material;
}

void CarMaker::ResetWheelTireMat() {
    if (wheelTireMat) PaintTyres(wheelTireMat);
}

} // namespace zento
