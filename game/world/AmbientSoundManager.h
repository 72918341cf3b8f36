#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/core/audio/SoundType.h"

namespace zento {

class SoundEffect;

// A zone in which something is heard while the player's car is there.
class AmbientSoundManager : public Component, public ContactListener {
public:
    std::vector<SoundType> sound; // one of them, another each time

    void Describe(Fields& fields) override;
    void Destroyed() override { Stop(); }
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    void Stop();
    Ref<SoundEffect> fx; // now playing
};

} // namespace zento
