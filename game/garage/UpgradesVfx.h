#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/vehicle/PartMaterials.h"

#include <array>

namespace engine {
class ParticleEffect;
} // namespace engine

namespace zento {

// What is seen on the car in the garage when it is repaired, tuned or upgraded. Each effect tells its end.
class UpgradesVfx : public Component {
public:
    static inline Ref<UpgradesVfx> instance;
    using MaterialPointer = std::shared_ptr<Material>;

    void RepairEffect();
    void Repair(MaterialPointer material, Action onDone);
    void RepairWithShaderChanged(MaterialPointer material, Action onDone); // shorter; the tyres get their own look back
    void TuneBody(MaterialPointer material, Action onDone);
    void TuneTire(MaterialPointer material, Action onDone);
    void TuneLuck(Action onDone); // done at once; the particles fly on
    void ChipUpgradeEffect(SceneObject& parent, Action onDone);
    // All that got points, in the order of UpgradeData.
    void TuneVfx(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, SceneObject& parent, Action onDone);
    void UpgradeCar(SceneObject& parent, int baseCar, Action onDone);
    static void ChangeShaderToDefault(Material& material, const std::string& shader);
    Colour UpdateColor(const std::string& html);

    void Created() override;
    void Describe(Fields& fields) override;

private:
    Routine Glow(MaterialPointer material, Colour colour, Action onDone);
    Routine Flash(MaterialPointer material, Colour colour, Action onDone);
    Routine TuneAll(std::array<int, 4> counts, MaterialPointer body, MaterialPointer tyre, Ref<SceneObject> parent, Action onDone);
    Routine UpgradeRoutine(Ref<SceneObject> parent, Action onDone);
    ParticleEffect* Effect(Ref<ParticleEffect>& kept, const char* resource);

    Ref<ParticleEffect> vfx_Repair, vfx_Luck; // kept for the next time
    Ref<SceneObject> Chip;
    Sequence chipWay;
    Colour _color, repairEmission, tuneEmission;
};

// The finish of two materials that are set in the scene.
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
    void SetSecondaryTexture(std::shared_ptr<const Texture> texture);

    void Created() override;
    void Describe(Fields& fields) override;

private:
    static void SetFinish(const std::shared_ptr<Material>& material, float smoothness, float metallic);
    Ref<MeshView> body, rim; // whose materials it changes
};

} // namespace zento
