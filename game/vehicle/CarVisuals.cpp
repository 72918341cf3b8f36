/*
 * Loads, colours and swaps the parts and materials that change a car's appearance. For upgrades,
 * UpgradeVisualization starts a routine that requests the lights, waits until everything has
 * arrived and then puts the rim lights on the wheels; LED strips and under-glow finish in their
 * own load callbacks. The remaining methods work on the materials the car already holds: they
 * change shaders, fade values, hand materials to a callback or repaint the tyres. Most of them
 * skip materials that are null, so a car need not have every part.
 */
#include "engine/render/Decal.h"
#include "engine/render/MaterialTweens.h"
#include "engine/render/ParticleEffect.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/PartMaterials.h"
#include "game/world/LEDStripsOffseter.h"

#include <algorithm>

// How a car changes its looks: lights that come with upgrades, invisibility, ghosts and tyres.
namespace zento {

// ---- lights that come with upgrades ----

template <class Handle> Handle CarMaker::KeepUpgrade(const char* use, Handle load, Loads& pendingLoads) {
    // Each use has one slot. The previous load in it is released before the new one takes its
    // place, so repeated upgrades do not pile up content. The load also joins pendingLoads, which
    // lets the caller wait for it.
    ContentOperation& kept = upgradeVisualizationHandles[use];
    kept.Release();
    kept = load;
    pendingLoads.push_back(load);
    return load;
}

void CarMaker::LoadUpgradeVisualization(Loads& pendingLoads) {
    constexpr int carWithoutLights = 2;
    if (!carDetails->upgr_visualization || carDetails->baseCarID == carWithoutLights) return;
    const UpgrVisualization& lights = *carDetails->upgr_visualization;
    // An id of 0 means that the car lacks this light. Trails are requested only while CarTrails is
    // empty, as they take no colour that could change later.
    if (lights.led.id > 0) LoadLed(lights.led, pendingLoads);
    if (lights.trails > 0 && !CarTrails)
        KeepUpgrade("trails", AddressableManager::Instance()->InstantiateAsyncHandler("CarTrails", carBaseCar), pendingLoads)
            .WhenDone([this](const InstanceHandle& done) { CarTrails = done.Result() ? done.Result()->Get<ParticleEffect>() : nullptr; });
    if (lights.ug.id > 0) LoadUnderGlow(lights.ug, pendingLoads);
    if (lights.rim_lights.id > 0) LoadRimLights(lights.rim_lights, pendingLoads);
}

void CarMaker::LoadLed(const UpgradeStats& led, Loads& pendingLoads) {
    const Colour colour = UpdateColor(led.color);
    // Once the strips exist, a new colour needs no load: the material made in the callback below
    // is simply recoloured.
    if (ledLightGlow && ledLightMat) return ledLightMat->SetColour("_BaseColor", colour);
    const std::string key = Join("BaseCar_LED_", carDetails->baseCarID);
    KeepUpgrade("led", AddressableManager::Instance()->InstantiateAsyncHandler(key, carBaseCar), pendingLoads)
        .WhenDone([this, colour](const InstanceHandle& done) {
            ledLightGlow = done.Result();
            if (!ledLightGlow) return;
            // The strips get a material of their own, so that recolouring them leaves other users
            // of the original unchanged.
            ledLightMat = CopyMaterialOf(ledLightGlow);
            ledLightMat->SetColour("_BaseColor", colour);
            Paint(ledLightGlow, ledLightMat);
            ledOffseter = ledLightGlow->Get<LEDStripsOffseter>();
        });
}

void CarMaker::LoadUnderGlow(const UpgradeStats& glow, Loads& pendingLoads) {
    ug_id = glow.id;
    // An existing light is only recoloured; neither the light nor its shape is requested again.
    if (glowLight) return FinishUnderGlow();
    AddressableManager& content = *AddressableManager::Instance();
    KeepUpgrade("under-glow", content.InstantiateAsyncHandler("UnderGlowLight", carBaseCar), pendingLoads).WhenDone([this](const InstanceHandle& done) {
        glowLight = done.Result() ? done.Result()->Get<Decal>() : nullptr;
        FinishUnderGlow();
    });
    const std::string shape = Join("Projector_", carDetails->baseCarID);
    KeepUpgrade("under-glow shape", content.LoadAssetHandler<Texture>(shape), pendingLoads).WhenDone([this](const AssetHandle<Texture>& done) {
        underGlowShape = done.Result();
        FinishUnderGlow();
    });
}

// The light and its shape may come in either order.
void CarMaker::FinishUnderGlow() {
    // If the shape arrives first, this returns and the light's callback does all the work. If the
    // light arrives first, it shines with its own shape until the second call adds the picture.
    if (!glowLight || !carDetails->upgr_visualization) return;
    const Colour colour = UpdateColor(carDetails->upgr_visualization->ug.color);
    if (!glowLight->material) {
        glowLight->colour = colour;
        return;
    }
    // The material is copied before it is changed, because the decal holds it as a shared constant
    // asset. A later call copies the current material again and replaces it.
    const auto material = glowLight->material->Copy();
    material->SetColour("_Color", colour);
    if (underGlowShape) material->SetTexture("_BaseMap", underGlowShape);
    glowLight->material = Asset<Material>(std::shared_ptr<const Material>(material));
}

static const char* RimLightKey(int rim) {
    static const struct {
        std::initializer_list<int> rims;
        const char* key;
    } keys[] = {
        {{26, 27}, "Wheel_Neon_26,27"},
        {{31, 32, 33, 57, 58, 59}, "Wheel_Neon_31,32,33,57,58,59"},
        {{34, 35, 36}, "Wheel_Neon_34,35,36"},
        {{37}, "Wheel_Neon_37"},
        {{40}, "Wheel_Neon_40"},
        {{41}, "Wheel_Neon_41"},
    };
    // Some rims share one model: rim 58 finds the entry that starts with 31. A rim that is not in
    // the table, such as 5, gets the general "RimLight".
    for (const auto& [rims, key] : keys)
        if (std::find(rims.begin(), rims.end(), rim) != rims.end()) return key;
    return "RimLight";
}

void CarMaker::LoadRimLights(const UpgradeStats& lights, Loads& pendingLoads) {
    AddressableManager& content = *AddressableManager::Instance();
    if (!rimLightModel)
        KeepUpgrade("rim light", content.LoadAssetHandler<Template>(RimLightKey(carDetails->rim.rimID)), pendingLoads)
            .WhenDone([this](const AssetHandle<Template>& done) { rimLightModel = done.Result(); });
    if (rimLightId == lights.id) return;
    // The id is stored before the picture arrives, so another pass in the meantime does not
    // request it twice. A failed load resets it to 0, which never equals a requested id because
    // those are above 0.
    rimLightId = lights.id;
    KeepUpgrade("rim light picture", content.LoadAssetHandler<Texture>(Join("RimLight_", lights.id)), pendingLoads)
        .WhenDone([this](const AssetHandle<Texture>& done) {
            rimLightPicture = done.Result();
            if (!rimLightPicture) rimLightId = 0; // the next pass tries again
        });
}

void CarMaker::PlaceRimLights() {
    if (!rimLightModel || !rimLightPicture || !carDetails->upgr_visualization) return;
    // The list is emptied and its old lights are destroyed before new ones are made, so calling
    // this again does not stack lights on a wheel.
    for (const Ref<SceneObject>& old : std::exchange(rimLights, {})) World::DestroyNow(old.Get());
    // Clearing this makes the first new light create a fresh material. The lights on the other
    // wheels then share it, so one colour change reaches all of them.
    rimLight = nullptr;
    for (const Ref<SceneObject>& wheel : wheelsList) {
        SceneObject* light = wheel ? rimLightModel->Instantiate(wheel) : nullptr;
        if (!light) continue;
        WheelRimLightChanges(*light);
        if (!rimLight) {
            rimLight = CopyMaterialOf(light);
            for (const char* name : {"_BaseMap", "_EmissionMap"}) rimLight->SetTexture(name, rimLightPicture);
            rimLight->SetKeyword("_EMISSION", true);
            rimLight->SetColour("_EmissionColor", UpdateColor(carDetails->upgr_visualization->rim_lights.color) * 2);
            AdjustRimLightIntensity();
        }
        Paint(light, rimLight);
        rimLights.push_back(light);
    }
}

void CarMaker::AdjustRimLightIntensity() {
    GameManager* game = GameManager::instance;
    if (!game) return;
    constexpr float brighterAtNight = 1.4f;
    game->isNightMap = game->base_map.find("NIGHT") != std::string::npos;
    // The factor applies to the colour the material has now, so a second call on the same material
    // would give 1.4 * 1.4 = 1.96. PlaceRimLights therefore calls this once for each new copy,
    // after setting the base colour.
    if (rimLight && game->isNightMap && ManageScenes::CurrentScene == Scenes::Game_Play)
        rimLight->SetColour("_EmissionColor", rimLight->GetColour("_EmissionColor") * brighterAtNight);
}

void CarMaker::WheelRimLightChanges(SceneObject& rimLightObject) const {
    struct Fit {
        std::optional<float> x; // m
        float scale;
    };
    static const std::map<int, Fit> fits{{28, {-0.005f, 1.27f}}, {29, {-0.005f, 1.27f}}, {30, {0.035f, 0.9f}},
                                         {36, {0.006f, 0.75f}},  {38, {{}, 0.92f}},      {39, {{}, 1.1f}}};
    const auto fit = fits.find(carDetails->rim.rimID);
    if (fit == fits.end()) return;
    Vector3 place = rimLightObject.transform.LocalPosition();
    // An empty x keeps the place the model came with. Rim 28 moves to x = -0.005 and is scaled by
    // 1.27, while rim 38 is only scaled by 0.92.
    place.x = fit->second.x.value_or(place.x);
    rimLightObject.transform.SetLocalPosition(place);
    rimLightObject.transform.SetLocalScale(fit->second.scale);
}

void CarMaker::UpgradeVisualization() {
    if (!carGO || !isCarBuilt) return; // a car that is being built gets its lights anyway
    // The earlier routine is stopped first, so that two of them do not share `pending` or place
    // lights at the same time.
    upgrade.Stop();
    upgrade = AddressableManager::Instance()->StartRoutine(UpgradeRoutine());
}

Routine CarMaker::UpgradeRoutine() {
    // Old entries must go before the new requests are added, or the list would still hold the
    // loads of the previous pass.
    pending.clear();
    LoadUpgradeVisualization(pending);
    const auto isAllThere = [this] { return IsAllThere(); };
    co_await Until(isAllThere);
    // The car may have been removed during the wait, so it is checked again here.
    if (carGO) PlaceRimLights();
}

// ---- invisibility ----

std::string CarMaker::PearlescentShader() {
    const GameManager* game = GameManager::instance;
    return game && !game->pearlescentShader.empty() ? game->pearlescentShader : "Shader Graphs/PearlescentShader";
}
std::string CarMaker::InvisibleShader() {
    const GameManager* game = GameManager::instance;
    return game && !game->invisibleShader.empty() ? game->invisibleShader : "Shader Graphs/InvisibleShader";
}

void CarMaker::ToggleShaderForInvisibleCar(const std::string& shader) {
    for (const auto& material :
         {bodyMat, wheelRimMat, wheelTireMat, glassDarkMat, interiorMat, matteMat, wheelbrakePadMat, wheelstripMat, spoilerMat, focusLightMat, metalMat})
        if (material) material->SetShader(shader);
}

// A value of 1 hides the car and any other value shows it again. The materials move their "_Value"
// towards the given number, while the number plate, dents and shadow fade separately over the same
// two seconds.
void CarMaker::AnimateTransitionForInvisibleCar(int value) {
    constexpr float duration = 2; // s
    for (const auto& material : {bodyMat, matteInvisibilityMat, wheelbrakePadMat, wheelRimMat, wheelTireMat, spoilerMat, focusLightMat})
        if (material) TweenMaterial(*material, "_Value", float(value), duration, carGO.Get());

    // What has no such shader becomes see-through.
    const bool isHidden = value == 1;
    if (numplate) TweenTo(*numplate, &WorldText::GetAlpha, &WorldText::SetAlpha, isHidden ? 0 : 1, duration);
    // When the car reappears, the dents return to the strength of the body damage: a repair value
    // of 35 gives an alpha of 0.35.
    if (MeshView* dents = carDamage ? carDamage->Get<MeshView>() : nullptr)
        TweenMaterial(dents->OwnMaterial(), "_BaseColor", bodyDamageColor.WithAlpha(isHidden ? 0 : float(carDetails->repair.body_repair.v) * 0.01f), duration,
                      dents);
    SceneObject* projector = carGO ? carGO->Find("BlobShadowProjector") : nullptr;
    if (Decal* shadow = projector ? projector->Get<Decal>() : nullptr)
        TweenBetween(
            shadow->fade, isHidden ? 0 : ShadowFade(), duration, [shadow](float fade) { shadow->fade = fade; }, shadow);
}

// ---- ghosts ----

void CarMaker::GetGhostObjectsAndMat(const std::function<void(Material&, int kind)>& callback) {
    const auto tell = [&](const std::shared_ptr<Material>& material, int kind) {
        if (material) callback(*material, kind);
    };
    tell(bodyMat, 0);
    tell(wheelRimMat, 0);
    for (const auto& material : {wheelTireMat, wheelbrakePadMat, wheelstripMat, spoilerMat}) tell(material, 1);
    tell(glassDarkMat, 0);
    tell(interiorMat, 1);
    tell(matteMat, 0);
    tell(focusLightMat, 0);
    for (const auto& material : focusLightGlowMat) tell(material, 0);
    tell(metalMat, 1);
    tell(weaponMat, 0);
    for (const auto& material : {frontArmourMat, backArmourMat, sideArmourMat}) tell(material, 1);
}

// ---- tyres ----

std::shared_ptr<Material> CarMaker::ChangeShader(const std::string& shader) {
    // The shader is changed in place and the same material is returned, or null if the car has
    // none.
    if (wheelTireMat) wheelTireMat->SetShader(shader);
    return wheelTireMat;
}

void CarMaker::PaintTyres(const std::shared_ptr<Material>& material) {
    for (const Ref<SceneObject>& wheel : wheelsList)
        if (wheel) PaintChildren(wheel->Find("RotatingObjects/Wheel_Tire"), material, 0, 3);
}

// Paints the tyres with a copy of the standard material and leaves wheelTireMat as it is, which is
// what lets ResetWheelTireMat bring the old look back. The copy is handed to the caller; if the
// standard material cannot be loaded, the result is null and the tyres stay unchanged.
std::shared_ptr<Material> CarMaker::ChangeWheelMat() {
    const auto standard = LoadBuiltIn<Material>("Materials/WheelTireStandard");
    if (!standard) return nullptr;
    const auto material = standard->Copy();
    PaintTyres(material);
    return material;
}

void CarMaker::ResetWheelTireMat() {
    if (wheelTireMat) PaintTyres(wheelTireMat);
}

} // namespace zento
