/*
 * Gives a car its materials while it is built, and later changes its plate, finish and visible
 * damage through them. SetUpBody comes first: it fills the material members that the other methods
 * work on, then lets PaintBody choose texture and colour and FinishBody set the gloss. Many of the
 * later methods do nothing if their material or part is absent, since not all cars have the same
 * parts. CheckBodyDamage turns the repair record into dents and cracked glass, or removes both.
 */
#include "engine/data/Log.h"
#include "engine/render/MaterialTweens.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/PartMaterials.h"

// Paint, plate and damage of a car.
namespace zento {

static bool IsOneOf(int value, std::initializer_list<int> values) { return std::find(values.begin(), values.end(), value) != values.end(); }

// ---- while the car is built ----

std::shared_ptr<Material> CarMaker::PaintGroup(const std::string& path) {
    // The group's first child supplies the material for all its children. On an invisible car the
    // children get matteInvisibilityMat, but the copy is still returned, so later changes to it
    // don't show on them.
    const SceneObject* group = Part(path);
    const auto material = CopyMaterialOf(group ? group->Child(0) : nullptr);
    PaintChildren(group, IsInvisible() ? matteInvisibilityMat : material);
    return material;
}

void CarMaker::SetUpBody() {
    // PaintGroup hands out this material on an invisible car, so it must exist before the first
    // group is painted.
    matteInvisibilityMat = Material::Make();
    matteInvisibilityMat->SetShader(PearlescentShader());
    invisibleMat = Material::Make();
    invisibleMat->SetShader(InvisibleShader());
    glassDarkMat = PaintGroup("BaseCar/GlassDark");
    // Clear glass is optional. Without this group, glassClearMat stays as it was.
    if (carGO->Find("BaseCar/GlassClear")) glassClearMat = PaintGroup("BaseCar/GlassClear");
    matteMat = PaintGroup("BaseCar/Matte");
    interiorMat = PaintGroup("BaseCar/Interior");

    if (const SceneObject* plate = Part("BaseCar/NumberPlate")) {
        const SceneObject* text = Part("BaseCar/NumberPlate/NumberPlateText");
        numplate = text ? text->Get<WorldText>() : nullptr;
        numberPlateMat = CopyMaterialOf(plate->Child(1));
        // This changes both the text and the plate material, so it has to follow the two
        // assignments above.
        UpdatePremiumNumberPlate(isPremiumUser);
        PaintChildren(plate, IsInvisible() ? matteInvisibilityMat : numberPlateMat, 1);
    }
    if (!carDetails->n_plate.num_Value.empty()) UpdateCarName(carDetails->n_plate.num_Value);

    SceneObject* lights = Part("BaseCar/Lights");
    if (lights && lights->ChildCount() >= 2) lights->SetActive(!IsInvisible());
    for (const char* path : {"BaseCar/Zento_Logo", "BaseCar/LightGlow"})
        if (SceneObject* part = Part(path)) part->SetActive(!IsInvisible());
    if (SceneObject* frame = carGO->Find("BaseCar/Glossy_Frame")) {
        // The frame gets this material on visible cars too.
        Paint(frame->Child(0), matteInvisibilityMat);
        frame->SetActive(true);
    }
    AddLODCarParts();

    constexpr int bodyParts = 5;
    bodyMat = CopyMaterialOf(Part("BaseCar/Body/Body_LOD0"));
    PaintChildren(Part("BaseCar/Body"), bodyMat, 0, bodyParts);
    if (IsOneOf(carDetails->baseCarID, {3, 10, 11, 12})) {
        const SceneObject* metal = Part("BaseCar/Metal");
        metalMat = CopyMaterialOf(metal ? metal->Child(0) : nullptr);
        PaintChildren(metal, metalMat);
    }
    // PaintBody uses bodyMat without a check, so the copy must be made before. FinishBody comes
    // last because it reads the texture and colour that PaintBody has set.
    PaintBody();
    FinishBody();
}

void CarMaker::PaintBody() {
    const CarBody& paint = carDetails->body;
    // A decal keeps the material's own base colour. The other cases remove the texture, and a
    // status that isn't listed leaves the material as it was copied.
    if (paint.colorStatus == "NONE") {
        bodyMat->SetTexture("_BaseMap", IsInvisible() ? nullptr : _decalTex);
    } else if (paint.colorStatus == "COLORED") {
        bodyMat->SetTexture("_BaseMap", nullptr);
        bodyMat->SetColour("_BaseColor", UpdateColor(paint.bodyColor));
    } else if (paint.colorStatus == "DYNAMIC") {
        bodyMat->SetTexture("_BaseMap", nullptr);
        // ChangeColor takes the index modulo the number of colours, so an empty list must not get
        // there.
        if (!paint.dynamic.colors.empty()) colourCycle = AddressableManager::Instance()->StartRoutine(ChangeColor(0));
    } else if (paint.colorStatus == "INVISIBLE") {
        bodyMat->SetTexture("_BaseMap", nullptr);
    }
}

void CarMaker::FinishBody() {
    const int decal = carDetails->body.decalID;
    const auto finish = [this](float smoothness, float metallic, Colour colour) {
        ChangeMaterialPropertyToMatteOrGlossy(smoothness, metallic);
        bodyMat->SetColour("_BaseColor", colour);
    };
    // Later steps override earlier ones: first the finish for the surface, then that of a livery,
    // then the one for the desert at night.
    if (carDetails->body.surfaceID == 0) ChangeMaterialPropertyToMatteOrGlossy(0.4f, 0.25f);
    else ChangeMaterialPropertyToMatteOrGlossy(1, 0.1f);
    SetReflectionsTrue();
    // Two liveries are made for finishes of their own.
    if (carDetails->baseCarID == 6 && decal == 44) finish(0.42f, 0.5f, Colour::White());
    if (carDetails->baseCarID == 6 && decal == 33) finish(1, 0.65f, Colour::White());
    const GameManager* game = GameManager::instance;
    if (game && ManageScenes::CurrentScene == Scenes::Game_Play && game->isNightMap && game->map_name == "DESERT") {
        // A texture is dimmed from white, so a colour left in the material doesn't tint it. A
        // plain paint is dimmed from its own colour: red 1 becomes 0.6, and the alpha stays.
        const Colour own = bodyMat->GetTexture("_BaseMap") ? Colour::White() : bodyMat->GetColour("_BaseColor");
        finish(0.8f, 0.1f, {own.r * 0.6f, own.g * 0.6f, own.b * 0.6f, own.a});
    }
}

Routine CarMaker::ChangeColor(int index) {
    const Dynamic_CarBodyColor cycle = carDetails->body.dynamic; // the record may be replaced meanwhile
    // The routine ends once the car object is gone. With three colours, a transition of 2 seconds
    // and a stay of 3, a new colour begins every 5 seconds in the order 0, 1, 2, 0.
    while (carGO) {
        index %= int(cycle.colors.size());
        // Whether it is seen through is for others to say.
        const auto show = [material = bodyMat](Colour shown) { material->SetColour("_BaseColor", shown.WithAlpha(material->GetColour("_BaseColor").a)); };
        TweenBetween(bodyMat->GetColour("_BaseColor"), UpdateColor(cycle.colors[size_t(index)]), float(cycle.colorTransistionDelay), show, carGO.Get());
        co_await Seconds(float(cycle.colorTransistionDelay + cycle.colorStayTime));
        ++index;
    }
}

// ---- plate and finish ----

void CarMaker::UpdateCarName(const std::string& text) {
    if (!numplate) return;
    numplate->SetMarkupEnabled(false); // players write it
    numplate->SetText(text);
}

void CarMaker::UpdatePremiumNumberPlate(bool isPremium) {
    // This works in one direction: false leaves the plate as it is and doesn't bring back the
    // standard look.
    if (!isPremium) return;
    if (numberPlateMat) numberPlateMat->SetTexture("_BaseMap", LoadBuiltIn<Texture>("NumberPlatePremium/NumberPlatePremium"));
    if (numplate) numplate->SetColour(UpdateColor("#BA6615"));
}

Colour CarMaker::UpdateColor(const std::string& html) {
    Colour colour;
    // Text that can't be parsed is logged, and the caller still gets a colour.
    if (!Colour::Parse(html, colour)) LogWarning("CarMaker: \"", html, "\" is no colour.");
    return colour;
}

Colour CarMaker::UpdateBrakePadColors(int) { return UpdateColor("#FF0001"); }
// This only returns the colour. CleanWinshieldDamage applies it with an alpha of its own.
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
    constexpr int unseen = 20; // percent
    const int damage = carDetails->repair.body_repair.v;
    // Damage of 20 counts as clean and also removes dents shown earlier. At 21, the dents appear
    // with an alpha of 0.21 and the glass gets a grey of 0.42.
    if (damage <= unseen) return CleanBodyDamage();
    ApplyBodyDamage(float(damage));
    ApplyWinshieldDamage(float(damage));
}

void CarMaker::ApplyBodyDamage(float percent) {
    MeshView* dents = carDamage ? carDamage->Get<MeshView>() : nullptr;
    if (!dents) return;
    carDamage->SetActive(true);
    const Colour shown = bodyDamageColor.WithAlpha(percent * 0.01f);
    if (isCarBuilt) TweenMaterial(dents->OwnMaterial(), "_BaseColor", shown, 0.4f, carDamage.Get());
    else dents->OwnMaterial().SetColour("_BaseColor", shown); // whoever takes the car over may copy its materials at once
}

void CarMaker::ApplyWinshieldDamage(float percent) {
    if (!glassDarkMat) return;
    ApplyWinshieldTexture();
    // The grey tints the crack texture and grows brighter with the damage: 25 percent gives 0.5,
    // 50 percent gives 1. The alpha is kept, so the glass stays as transparent as before.
    const float grey = percent * 0.02f;
    glassDarkMat->SetColour("_BaseColor", {grey, grey, grey, glassDarkMat->GetColour("_BaseColor").a});
}

void CarMaker::ApplyWinshieldTexture() {
    if (!glassDarkMat) return;
    // The handle of an earlier load is given up before the new one takes its place. The texture
    // arrives later than the tint, and if the load fails, the tint stays without cracks.
    winshield.Release();
    winshield = AddressableManager::Instance()->LoadAssetHandler<Texture>("winshieldDamage");
    winshield.WhenDone([this](const AssetHandle<Texture>& done) {
        if (!done.Result()) return OnAddOnFailed("Winshield Texture unable to download");
        glassDarkMat->SetTexture("_BaseMap", done.Result());
    });
}

void CarMaker::CleanBodyDamage() {
    if (carDamage) carDamage->SetActive(false);
    CleanWinshieldDamage();
}

void CarMaker::CleanWinshieldDamage() {
    winshield.Release(); // one that is still on its way would crack the glass again
    if (!glassDarkMat) return;
    glassDarkMat->SetTexture("_BaseMap", nullptr);
    // The texture is removed in any case, but on an invisible car the glass keeps its colour and
    // alpha, which the default below would replace with a dark tint.
    if (carDetails && carDetails->invisibility == 1) return;
    constexpr float seenThrough = 0.6f;
    glassDarkMat->SetColour("_BaseColor", SetDefaultWinshieldColor().WithAlpha(seenThrough));
}

} // namespace zento
