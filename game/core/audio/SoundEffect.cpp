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

static bool IsLoopInSpace(const AudioData& data) { return data.loop && data.spatialBlend > 0; }

void SoundEffect::FirstFrame() {
    if (GameManager* game = GameManager::instance) game->OnGraphicsChange.Add(this, &SoundEffect::OnGraphicsQualityChange);
}

void SoundEffect::SetAudioSource(AudioSource* source) { audioSource = source; }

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
    if (!audioSource) return; // it was stopped in this frame
    running.Stop();
    running = StartRoutine(StartPlaying());
}

Routine SoundEffect::StartPlaying() {
    audioSource->SetEnabled(true);
    const auto data = currentData;
    bool plays = data && !musicPaused;
    if (plays && IsLowestQuality()) {
        if (IsLoopInSpace(*data)) {
            audioSourceState = AudioSourceState::PausedByLowSettings;
            co_await Until([] { return !IsLowestQuality(); });
        } else {
            plays = data->playInLowSettings;
        }
    }
    if (plays) {
        SetUpSource();
        co_await FetchClip();
        audioSource->clip = newAudioClip;
        co_await OnBetweenPlaying();
        if (musicPaused) co_await Until([this] { return !musicPaused; }); // since it was started
        audioSourceState = AudioSourceState::Playing;
        audioSource->Play();
        co_await Until([this] { return !musicPaused && !audioSource->IsPlaying(); });
        audioSourceState = AudioSourceState::Stopped;
        audioSource->clip = {};
        if (data->transitionDelay > 0.1f) co_await RealSeconds(data->transitionDelay);
    }
    ResetSource();
    co_await Seconds(1);
    Finish();
}

void SetDistances(AudioSource& source, const AudioData& data) {
    source.dopplerLevel = data.dopplerLevel;
    source.spread = float(data.spread);
    source.rolloff = data.rolloffMode;
    source.minimumDistance = data.minMaxDistance.x == 0 ? 20 : data.minMaxDistance.x;
    source.maximumDistance = data.minMaxDistance.y == 0 ? 50 : data.minMaxDistance.y;
}

// At the lowest quality. It stays as loud as from where it begins, or every gun would sound like one's own.
static void MixFlat(AudioSource& source) {
    const Transform* listener = AudioListener::Current();
    if (listener && source.spatialBlend > 0) source.volume *= source.VolumeAt(Distance(listener->Position(), source.transform.Position()));
    source.spatialBlend = 0;
}

void SoundEffect::SetUpSource() {
    const AudioData& data = *currentData;
    AudioSource& source = *audioSource;
    source.loop = data.loop;
    source.volume = currentDataMaxVolume = data.volumeScale;
    source.pitch = data.pitch;
    source.spatialBlend = data.spatialBlend;
    if (source.spatialBlend > 0) SetDistances(source, data);
    if (IsLowestQuality()) MixFlat(source);
}

// Into `newAudioClip`: built in, downloaded before, or downloaded now. None when that fails.
Routine SoundEffect::FetchClip() {
    newAudioClip = currentData->audioClip.value;
    if (newAudioClip) co_return;
    const SoundType type = currentData->soundType;
    const auto takeCached = [&] {
        AudioManager* manager = AudioManager::Instance();
        if (!manager || !manager->cacheAudios.contains(type)) return false;
        newAudioClip = manager->cacheAudios[type].Result();
        return true;
    };
    AddressableManager* content = AddressableManager::Instance();
    if (takeCached() || !content || !currentData->audioClipAssetRef) co_return;

    struct Download { // given back when this routine is stopped meanwhile
        AssetHandle<AudioClip> clip;
        ~Download() {
            if (clip.IsValid()) AudioManager::ReleaseClip(clip);
        }
    } download{content->LoadAssetHandler<AudioClip>(currentData->audioClipAssetRef)};
    audioSourceState = AudioSourceState::Downloading;
    co_await download.clip;
    if (takeCached()) co_return; // another one was faster
    newAudioClip = download.clip.Result();
    if (AudioManager* manager = AudioManager::Instance()) manager->cacheAudios[type] = std::exchange(download.clip, {});
}

Routine SoundEffect::OnBetweenPlaying() { co_await RealSeconds(0.1f); }

void SoundEffect::Finish() {
    // Either may give this effect something new to play.
    const Done local = std::exchange(mOnLocalAction, nullptr), global = std::exchange(mOnGlobalAction, nullptr);
    if (local) local(*this);
    if (global) global(*this);
}

void SoundEffect::ToggleAudioPause(bool isPause) {
    const bool isOnlyPrepared = audioSourceState == AudioSourceState::Waiting && !running;
    if (isOnlyPrepared || audioSourceState == AudioSourceState::PausedByLowSettings) return;
    musicPaused = isPause;
    if (isPause) audioSource->Pause();
    else audioSource->Unpause();
    audioSourceState = isPause ? AudioSourceState::Paused : AudioSourceState::Playing;
}

void SoundEffect::StopSource() {
    if (!audioSource) return; // it plays for others by now
    StopRoutines();
    ResetSource();
    Finish();
}

void SoundEffect::StopSourceForLowQuality() {
    if (!running) return;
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

void SoundEffect::OnGraphicsQualityChange() {
    if (!currentData || !audioSource->IsEnabled()) return;
    if (!IsLowestQuality()) {
        if (audioSourceState != AudioSourceState::PausedByLowSettings) return;
        musicPaused = false;
        Play();
    } else if (IsLoopInSpace(*currentData)) {
        StopSourceForLowQuality();
    } else if (currentData->playInLowSettings) {
        MixFlat(*audioSource);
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
