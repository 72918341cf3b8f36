#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

void SFXGroupMixer::Init() {
    if (AudioManager* manager = AudioManager::Instance()) {
        playOneShotSfx = manager->CreateNewAudioSource();
        SetSouceToThis(*playOneShotSfx->audioSource);
        SetParentToThis(*playOneShotSfx);
    }
    BaseSFSGroupMixer::Init();
    audiosActive.clear();
}

// The effects are not told that they are paused: a short sound that was interrupted ends there.
void SFXGroupMixer::PauseAllSFX() {
    DropDestroyed();
    for (const Ref<SoundEffect>& effect : audiosActive)
        if (effect->audioSource->IsPlaying()) effect->audioSource->Pause();
}

void SFXGroupMixer::ResumeAllSFX() {
    DropDestroyed();
    for (const Ref<SoundEffect>& effect : audiosActive)
        if (!effect->audioSource->IsPlaying()) effect->audioSource->Unpause();
}

void SFXGroupMixer::PlayOneShot(SoundType type, float volumeScale) {
    const auto data = GetAudioDataFor(type);
    if (!data || !data->audioClip || !playOneShotSfx) return;
    playOneShotSfx->audioSource->PlayOnce(data->audioClip.value, volumeScale == 1 ? data->volumeScale : volumeScale);
}

} // namespace zento
