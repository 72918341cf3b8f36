#pragma once
#include "game/core/audio/BaseGroupMixer.h"

namespace zento {

class SoundEffect;

// A group whose sounds play on the shared pool of sources.
class BaseSFSGroupMixer : public BaseGroupMixer {
public:
    using BaseGroupMixer::BaseGroupMixer;

    virtual SoundEffect* CreateSoundFx();
    // Prepared, for the caller to Play. None when there is no such sound.
    virtual SoundEffect* GetSoundEffectFor(SoundType type, Vector3 position);
    virtual SoundEffect* GetSoundEffectFor(std::shared_ptr<const AudioData> data, Vector3 position);
    virtual SoundEffect* GetSoundEffectFor(SoundType type, SceneObject& parent);
    virtual SoundEffect* GetSoundEffectFor(std::shared_ptr<const AudioData> data, SceneObject& parent);
    virtual SoundEffect* PlaySFX(SoundType type, bool isAutoPlay = true);
    virtual SoundEffect* PlaySFX(std::shared_ptr<const AudioData> data, bool isAutoPlay = true);
    virtual SoundEffect* RepeatSFX(SoundType type); // until it is stopped
    virtual void PlayClipAtPoint(SoundType type, const Transform& place);
    virtual void PauseAllSFX();
    virtual void ResumeAllSFX();
    virtual void StopAllSFX();
    virtual void OnCompleteSource(SoundEffect& effect);
    virtual void SetParentToThis(SoundEffect& effect);
    void OnToggleChanged(bool isOn) override;

protected:
    void DropDestroyed();
    std::vector<Ref<SoundEffect>> audiosActive;
};

} // namespace zento
