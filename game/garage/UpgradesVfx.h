#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/vehicle/appearance/PartMaterials.h"

#include <array>

namespace engine {
class ParticleEffect;
} // namespace engine

namespace zento {

// Plays the effects on the car in the garage when it is repaired, tuned or upgraded. `onDone` is called when an effect has ended.
class UpgradesVfx : public Component {
public:
    static inline Ref<UpgradesVfx> instance;
    using MaterialPointer = std::shared_ptr<Material>;

    // ---- repairs ----
    void RepairEffect(); // particles
    void Repair(MaterialPointer material, Action onDone);
    void RepairWithShaderChanged(MaterialPointer material, Action onDone); // shorter than Repair; also resets the tyres' material

    // ---- tuning ----
    // Plays the effects for all properties that got race points. counts: the points for each property, indexed by UpgradeData.
    void TuneVfx(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, SceneObject& parent, Action onDone);
    void TuneBody(MaterialPointer material, Action onDone);
    void TuneTire(MaterialPointer material, Action onDone);
    void TuneLuck(Action onDone); // calls onDone at once, while the particles are still flying
    void ChipUpgradeEffect(SceneObject& parent, Action onDone);

    // ---- a new level ----
    void UpgradeCar(SceneObject& parent, int baseCar, Action onDone);

    static void ChangeShaderToDefault(Material& material, const std::string& shader);
    Colour UpdateColor(const std::string& html);

    void Created() override;
    void Describe(Fields& fields) override;

private:
    Routine GlowSlowly(MaterialPointer material, Colour colour, Action onDone);
    Routine GlowBriefly(MaterialPointer material, Colour colour, Action onDone);
    Routine PlayTuneEffects(std::array<int, 4> pointsByProperty, MaterialPointer body, MaterialPointer tyre, Ref<SceneObject> parent, Action onDone);
    Routine PlayUpgradeEffect(Ref<SceneObject> parent, Action onDone);
    ParticleEffect* CreateEffect(const char* resource);
    void AnimateChip(const MaterialPointer& material, Action onDone);

    Ref<ParticleEffect> vfx_Repair, vfx_Luck; // created when they are first needed
    Ref<SceneObject> Chip;                    // a microchip that flies into the car when its AI learning is tuned; null at other times
    Sequence chipAnimation;
    Colour _color; // the last result of UpdateColor
    Colour repairEmission, tuneEmission;
};

// Changes how shiny the body and the rims of a car are. The two meshes are set in the template.
class MaterialPropertyChanger : public Component {
public:
    static inline Ref<MaterialPropertyChanger> instance;
    std::shared_ptr<Material> carBodyMat, rimMat;

    void ChangeMaterialPropertyToMatteOrGlossy(float smoothness, float matte) { SetFinish(carBodyMat, smoothness, matte); }
    void ChangeWheelMaterialPropertyToMatteOrGlossy(float smoothness, float matte) { SetFinish(rimMat, smoothness, matte); }
    void SetReflectionsFalse() { SetReflections(carBodyMat, false); }
    void SetReflectionsTrue() { SetReflections(carBodyMat, true); }
    void SetWheelReflectionsFalse() { SetReflections(rimMat, false); }
    void SetWheelReflectionsTrue() { SetReflections(rimMat, true); }
    void SetSecondaryTexture(std::shared_ptr<const Texture> texture); // adds a detail texture to the body

    void Created() override;
    void Describe(Fields& fields) override;

private:
    static void SetFinish(const std::shared_ptr<Material>& material, float smoothness, float metallic);
    Ref<MeshView> body, rim;
};

} // namespace zento
