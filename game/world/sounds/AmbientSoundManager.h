#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/core/audio/SoundType.h"

namespace zento {

class SoundEffect;

// Plays an ambient sound while the player's car is inside the trigger of this object, for example the songs of birds or the noise of a building site.
class AmbientSoundManager : public Component, public ContactListener {
public:
    std::vector<SoundType> sound; // one of these sounds is chosen at random each time the car enters

    void Describe(Fields& fields) override;
    void Destroyed() override { Stop(); }
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    void Stop();
    Ref<SoundEffect> fx; // the sound that is playing; null if there is none
};

} // namespace zento
