#pragma once
#include "game/core/audio/BaseSFSGroupMixer.h"

namespace zento {

// Plays the sounds of the screens, for example clicks and the countdown before a race.
class SFXGroupMixer : public BaseSFSGroupMixer {
public:
    SFXGroupMixer() : BaseSFSGroupMixer("SFX") {}
    void Init() override;
    void PauseAllSFX() override;
    void ResumeAllSFX() override;
    // Plays a sound that can't be paused or stopped. If volumeScale is 1, the sound has the volume that is set in the collection.
    virtual void PlayOneShot(SoundType type, float volumeScale = 1);

private:
    Ref<SoundEffect> playOneShotSfx;
};

} // namespace zento
