#pragma once
#include "game/core/audio/BaseGroupMixer.h"

namespace zento {

class SoundEffect;

// Base class of the groups that play many sounds at the same time. The sounds are played by SoundEffects from AudioManager::audioPool.
class BaseSFSGroupMixer : public BaseGroupMixer {
public:
    using BaseGroupMixer::BaseGroupMixer;

    virtual SoundEffect* CreateSoundFx(); // takes a sound effect from the pool, or creates a new one
    // These functions prepare a sound at a position, or attach it to an object. Call Play() on the result to start the sound. They return null if the group
    // has no such sound.
    virtual SoundEffect* GetSoundEffectFor(SoundType type, Vector3 position);
    virtual SoundEffect* GetSoundEffectFor(std::shared_ptr<const AudioData> data, Vector3 position);
    virtual SoundEffect* GetSoundEffectFor(SoundType type, SceneObject& parent);
    virtual SoundEffect* GetSoundEffectFor(std::shared_ptr<const AudioData> data, SceneObject& parent);
    // Plays a sound. If isAutoPlay is false, the sound is only prepared.
    virtual SoundEffect* PlaySFX(SoundType type, bool isAutoPlay = true);
    virtual SoundEffect* PlaySFX(std::shared_ptr<const AudioData> data, bool isAutoPlay = true);
    virtual SoundEffect* RepeatSFX(SoundType type);                         // repeats the sound until StopSource() is called on the result
    virtual void PlayClipAtPoint(SoundType type, const Transform& emitter); // plays the sound at the position of `emitter`
    virtual void PauseAllSFX();
    virtual void ResumeAllSFX();
    virtual void StopAllSFX();
    virtual void OnCompleteSource(SoundEffect& effect); // called when a sound has ended; returns its source to the pool
    virtual void SetParentToThis(SoundEffect& effect);
    void OnToggleChanged(bool isOn) override;

protected:
    void RemoveDestroyedEffects();
    std::vector<Ref<SoundEffect>> audiosActive; // sounds that are playing, prepared or paused
};

} // namespace zento
