#pragma once
#include "engine/physics/ContactListener.h"
#include "game/world/sounds/ImpactSound.h"

namespace zento {

enum class AIcarType : int { None = 0, policeCar = 1, obstacle = 2, trafficCar = 3 };
std::span<const EnumName> NamesOf(AIcarType);

// Plays sounds when the player's car hits this object. During a race, the sounds are prepared as soon as the object comes into view.
class HitSoundManager : public Component, public ContactListener {
public:
    ImpactSound primary;
    ImpactSound secondary;                 // played together with `primary`, but not at the lowest graphics quality
    Ref<SceneObject> customTrans;          // the sounds come from this object; if null, from where this prop was when they were prepared
    bool SetParentToCollider = false;      // true: the sounds come from the car that hit this object
    AIcarType aicarType = AIcarType::None; // some hits of police cars and traffic cars make no sound

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;
    void TriggerEntered(Collider& other) override;

private:
    void OnVisibilityChanged(bool isVisible);
    void Prepare(ImpactSound& sound);
    static void ReleaseUnlessPlaying(ImpactSound& sound);
    void PlayAll(SceneObject& car);
    void Play(ImpactSound& sound, SceneObject& car);
    bool _isVisible = false; // true while the object is in view; stays false if it came into view before the race
};

} // namespace zento
