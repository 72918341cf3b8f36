#include "game/core/audio/SoundEffect.h"

#include "engine/audio/Audio.h"
#include "engine/audio/AudioListener.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<SoundEffect> soundEffect("SoundEffect");

static bool IsLowestQuality() {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSettings && data->userSettings->graphicsQuality == 0;
}

static bool IsSpatialLoop(const AudioData& data) { return data.loop && data.spatialBlend > 0; }

void SoundEffect::FirstFrame() {
    if (GameManager* game = GameManager::instance) game->OnGraphicsChange.Add(this, &SoundEffect::OnGraphicsQualityChange);
}

void SoundEffect::SetAudioSource(AudioSource* source) { audioSource = source; }

// ---- playing ----

void SoundEffect::PlaySource(std::shared_ptr<const AudioData> data, Done OnLocalAction, bool autoPlay) {
    currentData = std::move(data);
    if (OnLocalAction) mOnLocalAction = std::move(OnLocalAction);
    audioSourceState = AudioSourceState::Waiting;
    if (autoPlay) Play();
}

void SoundEffect::Play(Done OnGlobalAction) {
    if (OnGlobalAction) mOnGlobalAction = std::move(OnGlobalAction);
    audioSourceState = AudioSourceState::Waiting;
    Play();
}

void SoundEffect::Play() {
    if (!audioSource) return; // the sound was already stopped
    playRoutine.Stop();
    playRoutine = StartRoutine(StartPlaying());
}

Routine SoundEffect::StartPlaying() {
    audioSource->SetEnabled(true);
    const auto data = currentData;
    bool canPlay = data && !musicPaused;

    // At the lowest quality, a looping sound with a position waits until the quality is raised. Other sounds are only played if their data allows it.
    if (canPlay && IsLowestQuality()) {
        if (IsSpatialLoop(*data)) {
            audioSourceState = AudioSourceState::PausedByLowSettings;
            co_await Until([] { return !IsLowestQuality(); });
        } else {
            canPlay = data->playInLowSettings;
        }
    }

    if (canPlay) co_await PlayToEnd(data->transitionDelay);
    ResetSource();
    co_await Seconds(1);
    CallCompletionActions();
}

Routine SoundEffect::PlayToEnd(float silenceAfterwards) {
    SetUpSource();
    co_await FetchClip();
    audioSource->clip = newAudioClip;
    co_await OnBetweenPlaying();
    if (musicPaused) co_await Until([this] { return !musicPaused; }); // the sound was paused before it could start

    audioSourceState = AudioSourceState::Playing;
    audioSource->Play();
    co_await Until([this] { return !musicPaused && !audioSource->IsPlaying(); });
    audioSourceState = AudioSourceState::Stopped;
    audioSource->clip = {};
    constexpr float minSilence = 0.1f; // shorter values are ignored
    if (silenceAfterwards > minSilence) co_await RealSeconds(silenceAfterwards);
}

Routine SoundEffect::OnBetweenPlaying() { co_await RealSeconds(0.1f); }

void SoundEffect::CallCompletionActions() {
    // Clear the actions first, because they can play another sound with this effect.
    const Done localAction = std::exchange(mOnLocalAction, nullptr);
    const Done globalAction = std::exchange(mOnGlobalAction, nullptr);
    if (localAction) localAction(*this);
    if (globalAction) globalAction(*this);
}

// ---- settings of the source ----

void ApplySpatialSettings(AudioSource& source, const AudioData& data) {
    constexpr float defaultMinDistance = 20, defaultMaxDistance = 50; // m
    source.dopplerLevel = data.dopplerLevel;
    source.spread = float(data.spread);
    source.rolloff = data.rolloffMode;
    source.minimumDistance = data.minMaxDistance.x == 0 ? defaultMinDistance : data.minMaxDistance.x;
    source.maximumDistance = data.minMaxDistance.y == 0 ? defaultMaxDistance : data.minMaxDistance.y;
}

// Turns off the position of the sound to save processing time at the lowest quality. The volume still depends on the distance at which the sound starts.
// Otherwise, distant guns would be as loud as the player's own gun.
static void DisableSpatialSound(AudioSource& source) {
    const Transform* listener = AudioListener::CurrentTransform();
    if (listener && source.spatialBlend > 0) {
        const float distance = Distance(listener->Position(), source.transform.Position());
        source.volume *= source.VolumeAt(distance);
    }
    source.spatialBlend = 0;
}

void SoundEffect::SetUpSource() {
    const AudioData& data = *currentData;
    AudioSource& source = *audioSource;
    currentDataMaxVolume = data.volumeScale;
    source.loop = data.loop;
    source.volume = data.volumeScale;
    source.pitch = data.pitch;
    source.spatialBlend = data.spatialBlend;
    if (source.spatialBlend > 0) ApplySpatialSettings(source, data);
    if (IsLowestQuality()) DisableSpatialSound(source);
}

// ---- downloading the clip ----

// Returns the finished download of the sound, or null if the sound wasn't downloaded yet.
static const AssetHandle<AudioClip>* FindDownload(SoundType type) {
    const AudioManager* manager = AudioManager::Instance();
    if (!manager) return nullptr;
    const auto found = manager->cacheAudios.find(type);
    return found == manager->cacheAudios.end() ? nullptr : &found->second;
}

// Holds a downloaded clip, and releases it at the end of the scope unless the handle was moved elsewhere.
struct ClipOwner {
    AssetHandle<AudioClip> clip;
    ~ClipOwner() {
        if (clip.IsValid()) AudioManager::ReleaseClip(clip);
    }
};

Routine SoundEffect::FetchClip() {
    newAudioClip = currentData->audioClip.value;
    if (newAudioClip) co_return;
    const SoundType type = currentData->soundType;
    if (const auto* download = FindDownload(type)) {
        newAudioClip = download->Result();
        co_return;
    }
    AddressableManager* content = AddressableManager::Instance();
    if (!content || !currentData->audioClipAssetRef) co_return;

    // If the sound is stopped during the download, this routine ends early and the clip is released.
    ClipOwner ownDownload{content->LoadAssetHandler<AudioClip>(currentData->audioClipAssetRef)};
    audioSourceState = AudioSourceState::Downloading;
    co_await ownDownload.clip;
    if (const auto* otherDownload = FindDownload(type)) { // another effect has downloaded the same sound in the meantime
        newAudioClip = otherDownload->Result();
        co_return;
    }
    newAudioClip = ownDownload.clip.Result();
    if (AudioManager* manager = AudioManager::Instance()) manager->cacheAudios[type] = std::exchange(ownDownload.clip, {});
}

// ---- pausing and stopping ----

void SoundEffect::ToggleAudioPause(bool isPause) {
    const bool isOnlyPrepared = audioSourceState == AudioSourceState::Waiting && !playRoutine;
    if (isOnlyPrepared || audioSourceState == AudioSourceState::PausedByLowSettings) return;
    musicPaused = isPause;
    if (isPause) audioSource->Pause();
    else audioSource->Unpause();
    audioSourceState = isPause ? AudioSourceState::Paused : AudioSourceState::Playing;
}

void SoundEffect::StopSource() {
    if (!audioSource) return; // the sound has ended, and other sounds may be using the source
    StopRoutines();
    ResetSource();
    CallCompletionActions();
}

void SoundEffect::StopSourceForLowQuality() {
    if (!playRoutine) return;
    audioSourceState = AudioSourceState::PausedByLowSettings;
    musicPaused = true;
    StopRoutines();
    audioSource->Stop();
    audioSource->clip = {};
}

void SoundEffect::ResetSource() {
    audioSourceState = AudioSourceState::Nothing;
    musicPaused = false;
    currentData = nullptr;
    newAudioClip = nullptr;
    currentDataMaxVolume = 1;
    audioSource->clip = {};
    audioSource->spatialBlend = 0;
    audioSource->SetEnabled(false);
}

// ---- changes of the settings ----

void SoundEffect::OnGraphicsQualityChange() {
    if (!currentData || !audioSource->IsEnabled()) return;
    if (!IsLowestQuality()) {
        if (audioSourceState != AudioSourceState::PausedByLowSettings) return;
        musicPaused = false;
        Play();
    } else if (IsSpatialLoop(*currentData)) {
        StopSourceForLowQuality();
    } else if (currentData->playInLowSettings) {
        DisableSpatialSound(*audioSource);
    } else {
        StopSource();
    }
}

void SoundEffect::OnAudioConfigurationChanged(bool deviceWasChanged) {
    if (deviceWasChanged) {
        Audio::Configuration configuration = Audio::CurrentConfiguration();
        configuration.bufferSize = 64;
        Audio::Reset(configuration);
    }
    ToggleAudioPause(true);
    CallAfterRealTime(1, WhileAlive(this, [this] { ToggleAudioPause(false); }));
}

} // namespace zento
