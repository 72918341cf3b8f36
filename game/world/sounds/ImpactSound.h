#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

namespace zento {

class SoundEffect;

// Chooses one of several sounds at random and holds the sound effect that plays it.
struct ImpactSound {
    std::vector<SoundType> sounds;              // one of these is chosen
    std::shared_ptr<const AudioData> nextSound; // the chosen sound
    Ref<SoundEffect> effect;                    // prepared for the chosen sound or already playing it; null otherwise

    void ChooseNext(); // does nothing if a sound is already chosen
    void Stop();
    void Reset(); // clears the chosen sound and the effect, but doesn't stop the effect
};

} // namespace zento
