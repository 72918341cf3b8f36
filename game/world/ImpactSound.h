#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

namespace zento {

class SoundEffect;

// One of several sounds of the world, chosen by chance: first what it will be, then the source that plays it.
struct ImpactSound {
    std::vector<SoundType> sounds;
    std::shared_ptr<const AudioData> data; // the next one
    Ref<SoundEffect> fx;                   // prepared for it, or playing it

    void Choose(); // unless it is chosen
    void Stop();
    void Forget();
};

} // namespace zento
