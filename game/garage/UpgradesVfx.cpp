#include "game/garage/UpgradesVfx.h"

#include "engine/render/MaterialTweens.h"
#include "engine/render/MeshView.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/vehicle/CarMaker.h"

namespace zento {

static const RegisterComponent<UpgradesVfx> upgradesVfx("UpgradesVfx");
static const RegisterComponent<MaterialPropertyChanger> materialPropertyChanger("MaterialPropertyChanger");

static constexpr float intensity = 2;
static const char* const emission = "_EmissionColor";

static Colour Brighter(const Colour& colour, float by) { return {colour.r * by, colour.g * by, colour.b * by, colour.a * by}; }

void UpgradesVfx::Created() {
    instance = this;
    repairEmission = UpdateColor("#6DFA4A");
    tuneEmission = UpdateColor("#FF5451");
}

void UpgradesVfx::Describe(Fields& fields) { Component::Describe(fields); }

Colour UpgradesVfx::UpdateColor(const std::string& html) { return _color = CarMaker::UpdateColor(html); }
void UpgradesVfx::ChangeShaderToDefault(Material& material, const std::string& shader) { material.SetShader(shader); }

// ---- light on a material ----

void UpgradesVfx::Repair(MaterialPointer material, Action onDone) { StartRoutine(Glow(std::move(material), repairEmission, std::move(onDone))); }
void UpgradesVfx::TuneBody(MaterialPointer material, Action onDone) { StartRoutine(Glow(std::move(material), tuneEmission, std::move(onDone))); }
void UpgradesVfx::TuneTire(MaterialPointer material, Action onDone) { StartRoutine(Glow(std::move(material), tuneEmission, std::move(onDone))); }
void UpgradesVfx::RepairWithShaderChanged(MaterialPointer material, Action onDone) {
    StartRoutine(Flash(std::move(material), repairEmission, std::move(onDone)));
}

Routine UpgradesVfx::Glow(MaterialPointer material, Colour colour, Action onDone) {
    if (material) {
        material->SetColour(emission, Colour::Black());
        material->SetKeyword("_EMISSION", true);
        TweenMaterial(*material, emission, Brighter(colour, intensity), 1.8f);
        co_await Seconds(1);
        TweenMaterial(*material, emission, Colour::Black(), 1.4f);
        co_await Seconds(1.5f);
        material->SetKeyword("_EMISSION", false);
    }
    CallOnce(onDone);
}

Routine UpgradesVfx::Flash(MaterialPointer material, Colour colour, Action onDone) {
    if (material) {
        material->SetColour(emission, Colour::Black());
        TweenMaterial(*material, emission, Brighter(colour, intensity), 0.8f);
        material->SetKeyword("_EMISSION", true);
        co_await Seconds(1);
        TweenMaterial(*material, emission, Colour::Black(), 0.4f).Then([material] {
            material->SetKeyword("_EMISSION", false);
            const GameDataManager* data = GameDataManager::instance;
            if (data && data->selectedCarMaker) data->selectedCarMaker->ResetWheelTireMat();
        });
        co_await Seconds(1);
    }
    CallOnce(onDone);
}

// ---- particles ----

ParticleEffect* UpgradesVfx::Effect(Ref<ParticleEffect>& kept, const char* resource) {
    if (kept) return kept;
    const auto source = LoadBuiltIn<Template>(resource);
    const SceneObject* made = source ? source->Instantiate(&object) : nullptr;
    const SceneObject* first = made ? made->Child(0) : nullptr;
    return kept = first ? first->Get<ParticleEffect>() : nullptr;
}

void UpgradesVfx::RepairEffect() {
    ParticleEffect* effect = Effect(vfx_Repair, "GameVFXs/Repair");
    if (effect && !effect->IsPlaying()) effect->Play();
}

void UpgradesVfx::TuneLuck(Action onDone) {
    ParticleEffect* effect = Effect(vfx_Luck, "GameVFXs/Luck");
    if (effect && !effect->IsPlaying()) effect->Play();
    CallOnce(onDone);
}

// ---- the chip that goes under the bonnet ----

void UpgradesVfx::ChipUpgradeEffect(SceneObject& parent, Action onDone) {
    const auto source = LoadBuiltIn<Template>("GameVFXs/AI_Chip");
    if (!Chip && source) Chip = source->Instantiate(&parent);
    auto* view = Chip ? Chip->Get<MeshView>() : nullptr;
    if (!view) return CallOnce(onDone);
    constexpr Vector3 start{0, 0.3f, 1.4f}, upright{0, -140, -90}, flat{0, -90, 0}, strength{0, 0.06f, 0.06f};
    constexpr float high = 1.8f, low = 0.3f; // of the world: clear of the highest bonnet, and below it
    Transform& chip = Chip->transform;
    chip.SetLocalPosition(start);
    Chip->SetActive(true);
    const MaterialPointer material = view->SharedMaterial()->Copy();
    view->SetMaterial(material);
    const Colour colour = material->GetColour("_BaseColor"), hidden{colour.r, colour.g, colour.b, 0};
    material->SetColour("_BaseColor", hidden);
    material->SetKeyword("_EMISSION", true);
    material->SetColour(emission, Colour::Black());
    auto* sparks = Chip->Child(0) ? Chip->Child(0)->Get<ParticleEffect>() : nullptr;

    chipWay = TweenSequence(this);
    chipWay.Append(TweenPosition(chip, Axis::Y, high, 1)).Join(TweenMaterial(*material, "_BaseColor", colour, 1));
    chipWay.Insert(0.2f, TweenRotation(chip, upright, 1)).CallAt(1.2f, [sparks = Ref<ParticleEffect>(sparks)] {
        if (sparks) sparks->Play();
    });
    chipWay.Append(ShakePosition(chip, strength, 3, 100, 50)).Join(TweenMaterial(*material, emission, Brighter(colour, 0.8f), 3));
    chipWay.Wait(1).Append(TweenMaterial(*material, emission, colour, 0.5f)).Wait(0.5f);
    chipWay.Append(TweenPosition(chip, Axis::Y, low, 1)).Join(TweenRotation(chip, flat, 0.4f)).Join(TweenMaterial(*material, "_BaseColor", hidden, 0.5f));
    chipWay.PrependWait(0.5f).Then([this, onDone = std::move(onDone)]() mutable {
        World::Destroy(Chip);
        Chip = nullptr; // the next one is new
        CallOnce(onDone);
    });
}

// ---- everything that was tuned ----

void UpgradesVfx::TuneVfx(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, SceneObject& parent, Action onDone) {
    StartRoutine(TuneAll(counts, std::move(body), std::move(tyre), &parent, std::move(onDone)));
}

Routine UpgradesVfx::TuneAll(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, Ref<SceneObject> parent, Action onDone) {
    const auto running = std::make_shared<int>(0);
    const auto start = [running](int count, const std::function<void(Action)>& effect) {
        if (count <= 0) return;
        ++*running;
        effect([running] { --*running; });
    };
    start(counts[0], [&](Action done) { TuneBody(body, done); });
    start(counts[1], [&](Action done) { TuneLuck(done); });
    start(counts[2], [&](Action done) { ChipUpgradeEffect(*parent, done); });
    start(counts[3], [&](Action done) { TuneTire(tyre, done); });
    const auto isOver = [this, running] { return *running == 0 && !(vfx_Luck && vfx_Luck->IsPlaying()); };
    co_await Until(isOver);
    CallOnce(onDone);
}

// ---- a new level ----

void UpgradesVfx::UpgradeCar(SceneObject& parent, int, Action onDone) { StartRoutine(UpgradeRoutine(&parent, std::move(onDone))); }

Routine UpgradesVfx::UpgradeRoutine(Ref<SceneObject> parent, Action onDone) {
    const auto source = LoadBuiltIn<Template>("GameVFXs/UpgradeVfx");
    const Ref<SceneObject> made = source && parent ? source->Instantiate(parent) : nullptr;
    const Ref<ParticleEffect> effect = made ? made->GetInChildren<ParticleEffect>() : nullptr;
    if (effect) effect->Play();
    const auto isOver = [effect] { return !effect || !effect->IsPlaying(); };
    co_await Until(isOver);
    World::Destroy(made);
    CallOnce(onDone);
}

// ---- finishes ----

void MaterialPropertyChanger::Created() {
    instance = this;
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
    material->SetFloat("_Glossiness", smoothness);
    material->SetFloat("_Metallic", metallic);
}

void MaterialPropertyChanger::SetSecondaryTexture(std::shared_ptr<const Texture> texture) {
    carBodyMat->SetKeyword("_DETAIL_MULX2", true);
    carBodyMat->SetTexture("_DetailAlbedoMap", std::move(texture));
}

} // namespace zento
