/*
 * Gives a car its own copies of the template's materials and writes the record's paint, finish,
 * plate and damage into them. SetUpBody makes the copies during the build, then ApplyPaint picks
 * decal or colour and ApplyFinish adjusts the result. The remaining functions change the same
 * shared copies, so a new value shows on every mesh that uses the copy. Two things outlast the
 * call that starts them: the colour cycle, which runs as a routine, and the windscreen texture,
 * which arrives through an asynchronous load.
 */
#include "engine/data/Log.h"
#include "engine/render/MaterialTweens.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/appearance/PartMaterials.h"

#include <algorithm>

// The paint, the number plate and the visible damage of a car.
namespace zento {

// ---- while the car is being built ----

// Copies the group's material, so that changes only affect this car, and returns the copy. The meshes of the group use the copy, unless the car is
// invisible.
std::shared_ptr<Material> CarMaker::SetUpGroupMaterial(const std::string& path) {
    // The first child supplies the material for the whole group. An invisible car still gets its
    // copy returned, so fields such as glassDarkMat are set although the meshes show
    // darkInvisibilityMat.
    const SceneObject* group = FindPart(path);
    const auto material = CopyMaterialOf(group ? group->Child(0) : nullptr);
    PaintChildren(group, IsInvisible() ? darkInvisibilityMat : material);
    return material;
}

// Decides whether SetUpBody looks for "BaseCar/Metal": 10 gives true, 4 gives false. FindPart logs
// an error for a missing part, so the group is only requested for cars listed here.
static bool HasMetalParts(int baseCarId) {
    const auto carsWithMetalParts = {3, 10, 11, 12};
    return std::find(carsWithMetalParts.begin(), carsWithMetalParts.end(), baseCarId) != carsWithMetalParts.end();
}

// The invisibility materials must exist before the first call of SetUpGroupMaterial or
// SetUpNumberPlate, because both paint an invisible car's meshes with them.
void CarMaker::SetUpBody() {
    matteInvisibilityMat = Material::Make();
    matteInvisibilityMat->SetShader(PearlescentShader());
    // Copied after the shader is set, so both materials share it, and before the dark colour is
    // set, so only this copy is dark.
    darkInvisibilityMat = matteInvisibilityMat->Copy();
    darkInvisibilityMat->SetColour("_BaseColor", SetDefaultWinshieldColor());
    invisibleMat = Material::Make();
    invisibleMat->SetShader(InvisibleShader());
    glassDarkMat = SetUpGroupMaterial("BaseCar/GlassDark");
    // Clear glass is optional. Find is used for the test because FindPart would log an error for
    // each car without it.
    if (carGO->Find("BaseCar/GlassClear")) glassClearMat = SetUpGroupMaterial("BaseCar/GlassClear");
    matteMat = SetUpGroupMaterial("BaseCar/Matte");
    interiorMat = SetUpGroupMaterial("BaseCar/Interior");
    SetUpNumberPlate();

    SceneObject* lights = FindPart("BaseCar/Lights");
    // A group with fewer than two children keeps the active state it has in the template.
    if (lights && lights->ChildCount() >= 2) lights->SetActive(!IsInvisible());
    for (const char* path : {"BaseCar/Zento_Logo", "BaseCar/LightGlow"})
        if (SceneObject* part = FindPart(path)) part->SetActive(!IsInvisible());
    if (SceneObject* frame = carGO->Find("BaseCar/Glossy_Frame")) {
        Paint(frame->Child(0), matteInvisibilityMat);
        frame->SetActive(true);
    }
    AddLODCarParts();

    constexpr int bodyMeshCount = 5;
    bodyMat = CopyMaterialOf(FindPart("BaseCar/Body/Body_LOD0"));
    // Only the first five children take the body paint; later ones keep their own material.
    PaintChildren(FindPart("BaseCar/Body"), bodyMat, 0, bodyMeshCount);
    if (HasMetalParts(carDetails->baseCarID)) {
        const SceneObject* metal = FindPart("BaseCar/Metal");
        metalMat = CopyMaterialOf(metal ? metal->Child(0) : nullptr);
        PaintChildren(metal, metalMat);
    }
    ApplyPaint();
    ApplyFinish();
}

void CarMaker::SetUpNumberPlate() {
    if (const SceneObject* plate = FindPart("BaseCar/NumberPlate")) {
        const SceneObject* text = FindPart("BaseCar/NumberPlate/NumberPlateText");
        numplate = text ? text->Get<WorldText>() : nullptr;
        numberPlateMat = CopyMaterialOf(plate->Child(1));
        UpdatePremiumNumberPlate(isPremiumUser);
        PaintChildren(plate, IsInvisible() ? matteInvisibilityMat : numberPlateMat, 1); // child 0 is the text
    }
    // Without a number in the record, the plate keeps the template's text.
    if (!carDetails->n_plate.num_Value.empty()) UpdateCarName(carDetails->n_plate.num_Value);
}

void CarMaker::ApplyPaint() {
    const CarBody& paint = carDetails->body;
    if (paint.colorStatus == "NONE") {
        // "NONE" means no colour of its own: the decal texture covers the body and the base colour
        // stays as copied.
        bodyMat->SetTexture("_BaseMap", IsInvisible() ? nullptr : _decalTex);
    } else if (paint.colorStatus == "COLORED") {
        bodyMat->SetTexture("_BaseMap", nullptr);
        bodyMat->SetColour("_BaseColor", UpdateColor(paint.bodyColor));
    } else if (paint.colorStatus == "DYNAMIC") {
        bodyMat->SetTexture("_BaseMap", nullptr);
        // ChangeColor takes the index modulo the number of colours, so an empty list must not
        // reach it.
        if (!paint.dynamic.colors.empty()) colourCycle = AddressableManager::Instance()->StartRoutine(ChangeColor(0));
    } else if (paint.colorStatus == "INVISIBLE") {
        bodyMat->SetTexture("_BaseMap", nullptr);
    }
}

// Makes the paint matte or glossy.
void CarMaker::ApplyFinish() {
    const auto setFinish = [this](float smoothness, float metallic, Colour colour) {
        ChangeMaterialPropertyToMatteOrGlossy(smoothness, metallic);
        bodyMat->SetColour("_BaseColor", colour);
    };
    constexpr int matte = 0;
    // Surface 0 is matte; any other value counts as glossy.
    if (carDetails->body.surfaceID == matte) ChangeMaterialPropertyToMatteOrGlossy(0.4f, 0.25f);
    else ChangeMaterialPropertyToMatteOrGlossy(1, 0.1f);
    SetReflectionsTrue();

    // Two decals of car 6 have their own finish.
    const int decal = carDetails->body.decalID;
    // These must follow the general finish above, since they replace its values.
    if (carDetails->baseCarID == 6 && decal == 44) setFinish(0.42f, 0.5f, Colour::White());
    if (carDetails->baseCarID == 6 && decal == 33) setFinish(1, 0.65f, Colour::White());

    const GameManager* game = GameManager::instance;
    const bool isDesertAtNight = game && ManageScenes::CurrentScene == Scenes::Game_Play && game->isNightMap && game->map_name == "DESERT";
    if (isDesertAtNight) { // darken the car
        // Comes last, so it also replaces the special finishes of car 6. A textured body starts
        // from white and ends at 0.6 grey; a plain colour of (1, 0.5, 0) becomes (0.6, 0.3, 0).
        // Alpha is kept.
        const Colour colour = bodyMat->GetTexture("_BaseMap") ? Colour::White() : bodyMat->GetColour("_BaseColor");
        setFinish(0.8f, 0.1f, {colour.r * 0.6f, colour.g * 0.6f, colour.b * 0.6f, colour.a});
    }
}

Routine CarMaker::ChangeColor(int index) {
    const Dynamic_CarBodyColor cycle = carDetails->body.dynamic; // a copy, because carDetails may be replaced while the routine runs
    while (carGO) {
        // Wraps around at the end of the list: with three colours, index 3 becomes 0 again.
        index %= int(cycle.colors.size());
        // Keeps the alpha, which AnimateTransitionForInvisibleCar may change at the same time.
        const auto setColour = [material = bodyMat](Colour colour) {
            const float alpha = material->GetColour("_BaseColor").a;
            material->SetColour("_BaseColor", colour.WithAlpha(alpha));
        };
        const Colour nextColour = UpdateColor(cycle.colors[size_t(index)]);
        TweenBetween(bodyMat->GetColour("_BaseColor"), nextColour, float(cycle.colorTransistionDelay), setColour, carGO.Get());
        // The wait covers the fade as well as the pause, so a fade ends before the next one
        // starts. A transition of 2 and a stay of 3 give 5 seconds. The loop then checks whether
        // the car still exists.
        co_await Seconds(float(cycle.colorTransistionDelay + cycle.colorStayTime));
        ++index;
    }
}

// ---- number plate and finish ----

void CarMaker::UpdateCarName(const std::string& text) {
    // Stays null if the plate has no text object or hasn't been set up yet.
    if (!numplate) return;
    numplate->SetMarkupEnabled(false); // the player wrote this text, so tags in it must not take effect
    numplate->SetText(text);
}

void CarMaker::UpdatePremiumNumberPlate(bool isPremium) {
    // False leaves the plate as it is; it doesn't bring back the standard look.
    if (!isPremium) return;
    if (numberPlateMat) numberPlateMat->SetTexture("_BaseMap", LoadBuiltIn<Texture>("NumberPlatePremium/NumberPlatePremium"));
    if (numplate) numplate->SetColour(UpdateColor("#BA6615"));
}

// Changes no material. Text that can't be parsed only logs a warning, and the caller still gets a
// colour back.
Colour CarMaker::UpdateColor(const std::string& html) {
    Colour colour;
    if (!Colour::Parse(html, colour)) LogWarning("CarMaker: \"", html, "\" is no colour.");
    return colour;
}

// The index is ignored, so each value gives the same red.
Colour CarMaker::UpdateBrakePadColors(int) { return UpdateColor("#FF0001"); }
// A dark grey: hexadecimal 1A is 26, and 26 / 255 is about 0.1 per channel.
Colour CarMaker::SetDefaultWinshieldColor() { return UpdateColor("#1A1A1A"); }

static void SetFinish(const std::shared_ptr<Material>& material, float smoothness, float metallic) {
    if (!material) return;
    material->SetFloat("_Smoothness", smoothness);
    material->SetFloat("_Metallic", metallic);
}

void CarMaker::ChangeMaterialPropertyToMatteOrGlossy(float smoothness, float metallic) { SetFinish(bodyMat, smoothness, metallic); }
void CarMaker::SetReflectionsTrue() { SetReflections(bodyMat, true); }
void CarMaker::SetReflectionsFalse() { SetReflections(bodyMat, false); }
void CarMaker::ChangeWheelMaterialPropertyToMatteOrGlossy(float smoothness, float metallic) { SetFinish(wheelRimMat, smoothness, metallic); }
void CarMaker::SetWheelReflectionsTrue() { SetReflections(wheelRimMat, true); }
void CarMaker::SetWheelReflectionsFalse() { SetReflections(wheelRimMat, false); }

// ---- damage ----

void CarMaker::CheckBodyDamage() {
    // The limit itself still counts as hidden: 20 cleans the body and the windscreen, while 21
    // shows dents with alpha 0.21 and a windscreen grey of 0.42.
    constexpr int maxHiddenDamage = 20; // percent
    const int damage = carDetails->repair.body_repair.v;
    if (damage <= maxHiddenDamage) return CleanBodyDamage();
    ApplyBodyDamage(float(damage));
    ApplyWinshieldDamage(float(damage));
}

void CarMaker::ApplyBodyDamage(float percent) {
    // The dents are a separate mesh over the body, and the percentage becomes its opacity: 45
    // gives alpha 0.45. Cars without this mesh are skipped.
    MeshView* dents = carDamage ? carDamage->Get<MeshView>() : nullptr;
    if (!dents) return;
    carDamage->SetActive(true);
    const Colour colour = bodyDamageColor.WithAlpha(percent * 0.01f);
    if (isCarBuilt) TweenMaterial(dents->OwnMaterial(), "_BaseColor", colour, 0.4f, carDamage.Get());
    else dents->OwnMaterial().SetColour("_BaseColor", colour); // without a fade, because the materials may be copied as soon as the car is complete
}

void CarMaker::ApplyWinshieldDamage(float percent) {
    if (!glassDarkMat) return;
    ApplyWinshieldTexture();
    // The glass gets lighter with the damage: 25 percent gives 0.5, and 50 percent already reaches
    // 1. The colour changes at once, while the crack texture follows when its load finishes.
    const float grey = percent * 0.02f;
    const float alpha = glassDarkMat->GetColour("_BaseColor").a;
    glassDarkMat->SetColour("_BaseColor", {grey, grey, grey, alpha});
}

void CarMaker::ApplyWinshieldTexture() {
    if (!glassDarkMat) return;
    // Drops the texture of an earlier call first, so repeated damage never holds two loads. The
    // handle has its own field so that CleanWinshieldDamage can release it without touching the
    // car's other content.
    winshield.Release();
    winshield = AddressableManager::Instance()->LoadAssetHandler<Texture>("winshieldDamage");
    winshield.WhenDone([this](const AssetHandle<Texture>& finishedLoad) {
        // A failure counts like that of an add-on: it can start another build attempt, and after
        // the last one the car goes without cracks.
        if (!finishedLoad.Result()) return OnAddOnFailed("Winshield Texture unable to download");
        glassDarkMat->SetTexture("_BaseMap", finishedLoad.Result());
    });
}

void CarMaker::CleanBodyDamage() {
    // Only hides the dents; their colour stays until ApplyBodyDamage sets a new one and shows the
    // mesh again.
    if (carDamage) carDamage->SetActive(false);
    CleanWinshieldDamage();
}

void CarMaker::CleanWinshieldDamage() {
    winshield.Release(); // also cancels a texture that is still loading; otherwise the cracks would come back
    if (!glassDarkMat) return;
    glassDarkMat->SetTexture("_BaseMap", nullptr);
    // Leaves the colour and alpha of the glass alone here, so that a repair doesn't give a hidden
    // car the 0.6 alpha of normal glass. The cracks are already gone at this point.
    if (carDetails && carDetails->invisibility == 1) return;
    constexpr float glassAlpha = 0.6f;
    glassDarkMat->SetColour("_BaseColor", SetDefaultWinshieldColor().WithAlpha(glassAlpha));
}

} // namespace zento
