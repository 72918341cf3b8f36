/*
 * Plays the effects for repairs, tune-ups and new levels: glowing materials, particles and a
 * microchip that sinks into the car. Methods that take onDone call it even if a material or
 * template is missing, so that callers waiting for it can go on. TuneVfx starts an effect for each
 * property that got points, counts the running ones and waits for the last. The repair and luck
 * particles are created on first use and kept, whereas the chip and the level effect are destroyed
 * when they end. MaterialPropertyChanger works separately on the materials of a car's body and
 * rims.
 */
#include "game/garage/UpgradesVfx.h"

#include "engine/render/MaterialTweens.h"
#include "engine/render/MeshView.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/vehicle/appearance/CarMaker.h"

namespace zento {

static const RegisterComponent<UpgradesVfx> upgradesVfx("UpgradesVfx");
static const RegisterComponent<MaterialPropertyChanger> materialPropertyChanger("MaterialPropertyChanger");

// Factor for the glow colours. A channel of 0.8 becomes 1.6, which makes the glow brighter than
// the plain colour.
static constexpr float glowIntensity = 2;
static const char* const emission = "_EmissionColor";

static Colour Scale(const Colour& colour, float factor) { return {colour.r * factor, colour.g * factor, colour.b * factor, colour.a * factor}; }

static void PlayIfStopped(ParticleEffect* effect) {
    // An effect that is still playing isn't started again.
    if (effect && !effect->IsPlaying()) effect->Play();
}

void UpgradesVfx::Created() {
    instance = this;
    repairEmission = UpdateColor("#6DFA4A");
    tuneEmission = UpdateColor("#FF5451");
}

void UpgradesVfx::Describe(Fields& fields) { Component::Describe(fields); }

Colour UpgradesVfx::UpdateColor(const std::string& html) {
    _color = CarMaker::UpdateColor(html);
    return _color;
}

void UpgradesVfx::ChangeShaderToDefault(Material& material, const std::string& shader) { material.SetShader(shader); }

// ---- glowing materials ----

void UpgradesVfx::Repair(MaterialPointer material, Action onDone) { StartRoutine(GlowSlowly(std::move(material), repairEmission, std::move(onDone))); }
void UpgradesVfx::TuneBody(MaterialPointer material, Action onDone) { StartRoutine(GlowSlowly(std::move(material), tuneEmission, std::move(onDone))); }
void UpgradesVfx::TuneTire(MaterialPointer material, Action onDone) { StartRoutine(GlowSlowly(std::move(material), tuneEmission, std::move(onDone))); }
void UpgradesVfx::RepairWithShaderChanged(MaterialPointer material, Action onDone) {
    StartRoutine(GlowBriefly(std::move(material), repairEmission, std::move(onDone)));
}

Routine UpgradesVfx::GlowSlowly(MaterialPointer material, Colour colour, Action onDone) {
    if (material) {
        // Starts from black, so that switching emission on doesn't show an earlier colour for a
        // moment.
        material->SetColour(emission, Colour::Black());
        material->SetKeyword("_EMISSION", true);
        TweenMaterial(*material, emission, Scale(colour, glowIntensity), 1.8f);
        co_await Seconds(1);
        // The fade begins after 1 second, although the rise is set to take 1.8. It takes 1.4
        // seconds and the wait below 1.5, so emission is switched off only when the glow is gone.
        // In all, onDone is called about 2.5 seconds after the start.
        TweenMaterial(*material, emission, Colour::Black(), 1.4f);
        co_await Seconds(1.5f);
        material->SetKeyword("_EMISSION", false);
    }
    // Also reached without a material. Otherwise, PlayTuneEffects would wait forever for this
    // effect.
    CallOnce(onDone);
}

Routine UpgradesVfx::GlowBriefly(MaterialPointer material, Colour colour, Action onDone) {
    if (material) {
        // Holds its own pointer to the material, which therefore lives until the fade has ended.
        // The tyre material is reset only then, so that the glow doesn't break off.
        const auto onFadedOut = [material] {
            material->SetKeyword("_EMISSION", false);
            const GameDataManager* data = GameDataManager::instance;
            if (data && data->selectedCarMaker) data->selectedCarMaker->ResetWheelTireMat();
        };
        material->SetColour(emission, Colour::Black());
        TweenMaterial(*material, emission, Scale(colour, glowIntensity), 0.8f);
        material->SetKeyword("_EMISSION", true);
        co_await Seconds(1);
        // The rise of 0.8 seconds is over by now. The fade ends about 1.4 seconds after the start,
        // and onDone follows at about 2 seconds, after the material has been reset.
        TweenMaterial(*material, emission, Colour::Black(), 0.4f).Then(onFadedOut);
        co_await Seconds(1);
    }
    CallOnce(onDone);
}

// ---- particles ----

// Creates the particle effect of a built-in template as a child of this object. Returns null if the template has none.
ParticleEffect* UpgradesVfx::CreateEffect(const char* resource) {
    const auto effectTemplate = LoadBuiltIn<Template>(resource);
    const SceneObject* effectObject = effectTemplate ? effectTemplate->Instantiate(&object) : nullptr;
    // The particle effect is expected on the first child of the template, not on its root.
    const SceneObject* firstChild = effectObject ? effectObject->Child(0) : nullptr;
    return firstChild ? firstChild->Get<ParticleEffect>() : nullptr;
}

void UpgradesVfx::RepairEffect() {
    // If the effect couldn't be created, the pointer stays null and the next call tries again.
    if (!vfx_Repair) vfx_Repair = CreateEffect("GameVFXs/Repair");
    PlayIfStopped(vfx_Repair);
}

void UpgradesVfx::TuneLuck(Action onDone) {
    if (!vfx_Luck) vfx_Luck = CreateEffect("GameVFXs/Luck");
    PlayIfStopped(vfx_Luck);
    // Called at once, while the particles are still playing. PlayTuneEffects therefore checks the
    // luck effect itself.
    CallOnce(onDone);
}

// ---- the microchip ----

void UpgradesVfx::ChipUpgradeEffect(SceneObject& parent, Action onDone) {
    const auto chipTemplate = LoadBuiltIn<Template>("GameVFXs/AI_Chip");
    if (!Chip && chipTemplate) Chip = chipTemplate->Instantiate(&parent);
    auto* meshView = Chip ? Chip->Get<MeshView>() : nullptr;
    if (!meshView) {
        CallOnce(onDone);
        return;
    }
    constexpr Vector3 startPosition{0, 0.3f, 1.4f}; // below the bonnet
    // This position is relative to the parent, unlike the heights in AnimateChip.
    Chip->transform.SetLocalPosition(startPosition);
    Chip->SetActive(true);
    // The animation changes the colour and emission of the material. With a copy, other objects
    // that use the same material keep their look.
    const MaterialPointer material = meshView->CurrentMaterial()->Copy();
    meshView->SetMaterial(material);
    AnimateChip(material, std::move(onDone));
}

// The chip rises above the bonnet, turns upright, shakes and glows. Then it sinks into the car and is destroyed.
void UpgradesVfx::AnimateChip(const MaterialPointer& material, Action onDone) {
    constexpr Vector3 uprightRotation{0, -140, -90};
    constexpr Vector3 flatRotation{0, -90, 0};
    constexpr Vector3 shakeStrength{0, 0.06f, 0.06f};
    constexpr float topHeight = 1.8f;    // height in the world; above the highest bonnet
    constexpr float bottomHeight = 0.3f; // height in the world; below every bonnet

    // Read before the chip is made transparent, because this is the colour that it fades in to.
    const Colour colour = material->GetColour("_BaseColor");
    const Colour transparent{colour.r, colour.g, colour.b, 0};
    material->SetColour("_BaseColor", transparent);
    material->SetKeyword("_EMISSION", true);
    material->SetColour(emission, Colour::Black());

    Transform& chip = Chip->transform;
    const SceneObject* sparksObject = Chip->Child(0);
    const Ref<ParticleEffect> sparks = sparksObject ? sparksObject->Get<ParticleEffect>() : nullptr;
    const auto playSparks = [sparks] {
        if (sparks) sparks->Play();
    };

    chipAnimation = TweenSequence(this);
    chipAnimation.Append(TweenPosition(chip, Axis::Y, topHeight, 1));
    chipAnimation.Join(TweenMaterial(*material, "_BaseColor", colour, 1));
    // The turn runs from 0.2 to 1.2 seconds, a little behind the rise, which ends at 1. The sparks
    // start when the turn is over.
    chipAnimation.Insert(0.2f, TweenRotation(chip, uprightRotation, 1));
    chipAnimation.CallAt(1.2f, playSparks);

    // The shaking and the first stage of the glow both take 3 seconds. The glow reaches 0.8 of the
    // chip's colour, rests for a second and then goes up to the full colour.
    chipAnimation.Append(ShakePosition(chip, shakeStrength, 3, 100, 50));
    chipAnimation.Join(TweenMaterial(*material, emission, Scale(colour, 0.8f), 3));
    chipAnimation.Wait(1);
    chipAnimation.Append(TweenMaterial(*material, emission, colour, 0.5f));
    chipAnimation.Wait(0.5f);

    // Sinking takes 1 second, but the chip lies flat after 0.4 and is invisible after 0.5, so it
    // disappears on its way down.
    chipAnimation.Append(TweenPosition(chip, Axis::Y, bottomHeight, 1));
    chipAnimation.Join(TweenRotation(chip, flatRotation, 0.4f));
    chipAnimation.Join(TweenMaterial(*material, "_BaseColor", transparent, 0.5f));
    // This wait goes in front of the whole sequence. The times above, such as 0.2 and 1.2, count
    // from its end.
    chipAnimation.PrependWait(0.5f);
    chipAnimation.Then([this, onDone = std::move(onDone)]() mutable {
        World::Destroy(Chip);
        // Lets the next ChipUpgradeEffect create a new chip.
        Chip = nullptr;
        CallOnce(onDone);
    });
}

// ---- tuning ----

void UpgradesVfx::TuneVfx(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, SceneObject& parent, Action onDone) {
    StartRoutine(PlayTuneEffects(counts, std::move(body), std::move(tyre), &parent, std::move(onDone)));
}

// The routine goes on after TuneVfx has returned, so it takes its parameters by value and the
// parent as a Ref.
Routine UpgradesVfx::PlayTuneEffects(std::array<int, 4> pointsByProperty, MaterialPointer body, MaterialPointer tyre, Ref<SceneObject> parent, Action onDone) {
    // The array is indexed by the value of UpgradeData. Counts of {0, 3, 0, 1} play the luck and
    // tyre effects.
    const auto hasPoints = [&pointsByProperty](UpgradeData property) { return pointsByProperty[size_t(property)] > 0; };
    // Shared with the callbacks of the effects, which can come at any time and so must not depend
    // on a local variable of this routine.
    const auto runningEffects = std::make_shared<int>(0);
    const auto onEffectDone = [runningEffects] { --*runningEffects; };
    if (hasPoints(UpgradeData::body_durability)) {
        // Raised before the effect starts, because an effect can report its end before the call
        // returns, as TuneLuck does. This way, the count never falls below 0.
        ++*runningEffects;
        TuneBody(body, onEffectDone);
    }
    if (hasPoints(UpgradeData::luck_factor)) {
        ++*runningEffects;
        TuneLuck(onEffectDone);
    }
    if (hasPoints(UpgradeData::ai_learning)) {
        ++*runningEffects;
        ChipUpgradeEffect(*parent, onEffectDone);
    }
    if (hasPoints(UpgradeData::tyre_durability)) {
        ++*runningEffects;
        TuneTire(tyre, onEffectDone);
    }
    const auto haveAllEnded = [this, runningEffects] {
        const bool isLuckPlaying = vfx_Luck && vfx_Luck->IsPlaying();
        return *runningEffects == 0 && !isLuckPlaying;
    };
    // With no points at all, the count is 0 from the start, and only luck particles that are still
    // playing can delay onDone.
    co_await Until(haveAllEnded);
    CallOnce(onDone);
}

// ---- a new level ----

void UpgradesVfx::UpgradeCar(SceneObject& parent, int, Action onDone) { StartRoutine(PlayUpgradeEffect(&parent, std::move(onDone))); }

Routine UpgradesVfx::PlayUpgradeEffect(Ref<SceneObject> parent, Action onDone) {
    const auto effectTemplate = LoadBuiltIn<Template>("GameVFXs/UpgradeVfx");
    const Ref<SceneObject> effectObject = effectTemplate && parent ? effectTemplate->Instantiate(parent) : nullptr;
    const Ref<ParticleEffect> particles = effectObject ? effectObject->GetInChildren<ParticleEffect>() : nullptr;
    if (particles) particles->Play();
    // A missing effect counts as ended, so that onDone is still called.
    const auto hasEnded = [particles] { return !particles || !particles->IsPlaying(); };
    co_await Until(hasEnded);
    World::Destroy(effectObject);
    CallOnce(onDone);
}

// ---- MaterialPropertyChanger ----

void MaterialPropertyChanger::Created() {
    instance = this;
    // The setters change these materials directly. They are the mesh's own, so that other cars
    // don't change too.
    if (body) carBodyMat = body->OwnMaterial().shared_from_this();
    if (rim) rimMat = rim->OwnMaterial().shared_from_this();
}

void MaterialPropertyChanger::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("body", body)("rim", rim);
    using Changer = MaterialPropertyChanger;
    fields.Operation("SetReflectionsFalse", &Changer::SetReflectionsFalse, this).Operation("SetReflectionsTrue", &Changer::SetReflectionsTrue, this);
    fields.Operation("SetWheelReflectionsFalse", &Changer::SetWheelReflectionsFalse, this);
    fields.Operation("SetWheelReflectionsTrue", &Changer::SetWheelReflectionsTrue, this);
}

void MaterialPropertyChanger::SetFinish(const std::shared_ptr<Material>& material, float smoothness, float metallic) {
    // The material must not be null. Both values are properties of the material's shader and are
    // found by these names.
    material->SetFloat("_Glossiness", smoothness);
    material->SetFloat("_Metallic", metallic);
}

void MaterialPropertyChanger::SetSecondaryTexture(std::shared_ptr<const Texture> texture) {
    // The shader ignores the detail texture unless this keyword is on. A body must have been set,
    // because carBodyMat comes from it in Created.
    carBodyMat->SetKeyword("_DETAIL_MULX2", true);
    carBodyMat->SetTexture("_DetailAlbedoMap", std::move(texture));
}

} // namespace zento
