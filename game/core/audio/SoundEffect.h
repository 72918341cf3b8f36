#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

namespace zento {

enum class AudioSourceState : int { Nothing = 0, Waiting = 1, Downloading = 2, Playing = 3, Paused = 4, PausedByLowSettings = 5, Stopped = 6 };

// Plays a sound through an AudioSource, and downloads the clip first if necessary. When the sound has ended, its group returns the source to the pool. Get a
// SoundEffect from a group, for example with AmbientGroupMixer::PlaySFX().
class SoundEffect : public Component {
public:
    using Done = std::function<void(SoundEffect&)>;

    Ref<AudioSource> audioSource; // null after the source was returned to the pool
    AudioSourceState audioSourceState = AudioSourceState::Nothing;
    bool musicPaused = false; // true while the sound is paused; otherwise, a silent source means that the sound has ended
    std::shared_ptr<const AudioData> currentData;

    virtual void SetAudioSource(AudioSource* source);
    // Sets the sound, and plays it if autoPlay is true. OnLocalAction is called when the sound has ended or was stopped.
    virtual void PlaySource(std::shared_ptr<const AudioData> data, Done OnLocalAction, bool autoPlay);
    virtual void Play(Done OnGlobalAction); // plays the sound; OnGlobalAction is called when it has ended or was stopped
    virtual void Play();
    virtual void ToggleAudioPause(bool isPause);
    virtual void StopSourceForLowQuality(); // the sound starts again when the graphics quality is raised
    virtual void StopSource();
    void ResetSource();
    bool IsPlaying() const { return audioSourceState == AudioSourceState::Playing; }
    Transform& thisTransform() { return transform; }

    void OnGraphicsQualityChange();
    void OnAudioConfigurationChanged(bool deviceWasChanged);

    void FirstFrame() override;

protected:
    virtual Routine StartPlaying();
    virtual Routine OnBetweenPlaying(); // the pause before the sound starts
    void CallCompletionActions();

    Routine PlayToEnd(float silenceAfterwards); // plays currentData, and then waits for this number of seconds
    Routine FetchClip();                        // stores the clip in newAudioClip, or null if the clip can't be downloaded
    void SetUpSource();

    RoutineHandle playRoutine;            // runs StartPlaying()
    Done mOnLocalAction, mOnGlobalAction; // completion actions of the group, and of the code that plays the sound
    std::shared_ptr<const AudioClip> newAudioClip;
    float currentDataMaxVolume = 1; // volume of the sound before any fade
};

// Applies all settings for sounds that come from a position.
void ApplySpatialSettings(AudioSource& source, const AudioData& data);

} // namespace zento
