#pragma once
#include "game/core/audio/BaseSFSGroupMixer.h"

namespace zento {

// Sounds of the interface and of races.
class SFXGroupMixer : public BaseSFSGroupMixer {
public:
    SFXGroupMixer() : BaseSFSGroupMixer("SFX") {}
    void Init() override;
    void PauseAllSFX() override;
    void ResumeAllSFX() override;
    virtual void PlayOneShot(SoundType type, float volumeScale = 1); // 1: as the entry says

private:
    Ref<SoundEffect> playOneShotSfx;
};

} // namespace zento
