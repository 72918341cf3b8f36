#pragma once
#include "game/core/audio/SoundEffect.h"

namespace zento {

// Plays music: waits while music is off, and tells nobody when it is stopped.
class SoundEffectBGM : public SoundEffect {
public:
    void StopSource() override;

protected:
    Routine StartPlaying() override;
};

} // namespace zento
