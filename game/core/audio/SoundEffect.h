#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

namespace zento {

enum class AudioSourceState : int { Nothing = 0, Waiting = 1, Downloading = 2, Playing = 3, Paused = 4, PausedByLowSettings = 5, Stopped = 6 };

// Plays one entry through its source, and tells when it is done; then its group takes it back.
class SoundEffect : public Component {
public:
    using Done = std::function<void(SoundEffect&)>;

    Ref<AudioSource> audioSource;
    AudioSourceState audioSourceState = AudioSourceState::Nothing;
    bool musicPaused = false; // held: its silence does not count as the end
    std::shared_ptr<const AudioData> currentData;

    virtual void SetAudioSource(AudioSource* source);
    virtual void PlaySource(std::shared_ptr<const AudioData> data, Done OnLocalAction, bool autoPlay);
    virtual void Play(Done OnGlobalAction);
    virtual void Play();
    virtual void ToggleAudioPause(bool isPause);
    virtual void StopSourceForLowQuality(); // starts again when the quality rises
    virtual void StopSource();
    void ResetSource();
    bool IsPlaying() const { return audioSourceState == AudioSourceState::Playing; }
    Transform& thisTransform() { return transform; }

    void OnGraphicsQualityChange();
    void OnAudioConfigurationChanged(bool deviceWasChanged);

    void FirstFrame() override;

protected:
    virtual Routine StartPlaying();
    virtual Routine OnBetweenPlaying();
    void Finish(); // tells whoever waits for the end

    Routine FetchClip();
    void SetUpSource();

    RoutineHandle running;
    Done mOnLocalAction, mOnGlobalAction; // of the group, and of whoever plays it
    std::shared_ptr<const AudioClip> newAudioClip;
    float currentDataMaxVolume = 1; // as authored, for whoever fades it
};

void SetDistances(AudioSource& source, const AudioData& data); // and all else that belongs to having a place

} // namespace zento
