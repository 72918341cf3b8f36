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

// Pauses the sources directly, without ToggleAudioPause(). The effects then treat the pause as the end of the sound, so that short sounds don't continue
// later.
void SFXGroupMixer::PauseAllSFX() {
    RemoveDestroyedEffects();
    for (const Ref<SoundEffect>& effect : audiosActive)
        if (effect->audioSource->IsPlaying()) effect->audioSource->Pause();
}

void SFXGroupMixer::ResumeAllSFX() {
    RemoveDestroyedEffects();
    for (const Ref<SoundEffect>& effect : audiosActive)
        if (!effect->audioSource->IsPlaying()) effect->audioSource->Unpause();
}

void SFXGroupMixer::PlayOneShot(SoundType type, float volumeScale) {
    const auto data = GetAudioDataFor(type);
    if (!data || !data->audioClip || !playOneShotSfx) return;
    const float volume = volumeScale == 1 ? data->volumeScale : volumeScale;
    playOneShotSfx->audioSource->PlayOnce(data->audioClip.value, volume);
}

} // namespace zento
