#pragma once
#include "game/core/audio/SoundEffect.h"

namespace zento {

// Plays a track of the music. While the music is switched off, waits before it starts the track. Doesn't call the completion actions when it is stopped, so
// that no further track starts.
class SoundEffectBGM : public SoundEffect {
public:
    void StopSource() override;

protected:
    Routine StartPlaying() override;
};

} // namespace zento
