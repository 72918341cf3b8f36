#pragma once
#include "engine/physics/ContactListener.h"
#include "game/world/ImpactSound.h"

namespace zento {

enum class AIcarType : int { None = 0, policeCar = 1, obstacle = 2, trafficCar = 3 };
std::span<const EnumName> NamesOf(AIcarType);

// What is heard when the player's car hits something. The sources are prepared while it is in the picture.
class HitSoundManager : public Component, public ContactListener {
public:
    ImpactSound primary, secondary;   // the second one only from medium quality on
    Ref<SceneObject> customTrans;     // where it sounds; none: where this was when it was prepared
    bool SetParentToCollider = false; // it sounds from the car that hit
    AIcarType aicarType = AIcarType::None;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;
    void TriggerEntered(Collider& other) override;

private:
    void OnVisibilityChanged(bool isVisible);
    void Prepare(ImpactSound& sound);
    void PlayAll(SceneObject& car);
    void Play(ImpactSound& sound, SceneObject& car);
    bool _isVisible = false;
};

} // namespace zento
