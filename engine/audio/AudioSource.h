#pragma once
#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundDevice.h"
#include "engine/content/Assets.h"
#include "engine/math/Scalar.h"
#include "engine/object/Component.h"

#include <array>
#include <span>

namespace engine {

// How the volume of a sound decreases with the distance.
enum class Rolloff { Logarithmic, Linear, Custom };
std::span<const EnumName> NamesOf(Rolloff);

// Plays its clip, and any number of additional sounds at the same time. The fields can be changed while it plays.
class AudioSource : public Component {
public:
    Asset<AudioClip> clip;              // if the clip is replaced, the previous clip stops
    std::shared_ptr<MixerGroup> output; // null: not affected by any mixer
    bool playsAtStart = false;          // true: plays whenever the component becomes active
    bool loop = false;
    bool mute = false;
    float volume = 1; // 0 to 1
    float pitch = 1;  // playback speed, -3 to 3; a negative pitch plays the clip backwards

    float spatialBlend = 0; // 0: sounds the same everywhere; 1: comes from the object's position
    float dopplerLevel = 1; // strength of the Doppler effect, 0 to 5; 1 is realistic
    float spread = 0;       // how wide the sound seems to be for the listener, in degrees from 0 to 360
    Rolloff rolloff = Rolloff::Logarithmic;
    float minimumDistance = 1; // m; up to this distance, the sound has its full volume
    // m; at this distance, a linear rolloff reaches silence and a custom rolloff its last value. A logarithmic rolloff reaches silence at twice this distance.
    float maximumDistance = 500;
    Curve customRolloff;     // volume by distance, for Rolloff::Custom; a distance of 1 is the maximum distance
    bool keepsVoice = false; // true: keeps running on the sound device while it is too quiet to hear, so that several loops stay in time

    void Play(); // plays the clip from the beginning
    void Pause();
    void Unpause();
    void Stop();
    bool IsPlaying() const;   // false while paused
    float PlayedTime() const; // the current position in the clip, in seconds
    // Plays an additional sound once. The clip continues.
    void PlayOnce(const std::shared_ptr<const AudioClip>& sound, float volumeScale = 1);
    // Plays a sound at a position in the world. Creates an object for it, which is destroyed when the sound ends.
    static AudioSource& PlayAt(const std::shared_ptr<const AudioClip>& sound, Vector3 position, float volume = 1);

    float VolumeAt(float distance) const; // returns the fraction of the volume that remains at this distance

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class Audio;

    // A sound that is playing. There is one for the clip, and one for each call of PlayOnce.
    struct Playback {
        std::shared_ptr<const AudioClip> clip;
        float volume = 1;
        bool isOneShot = false; // true if started by PlayOnce
        bool isPaused = false;
        bool isNew = true;     // true until the first frame; the position only advances after that
        bool hasEnded = false; // true: Advance removes this playback
        double position = 0;   // samples since the beginning of the clip
        Voice voice;
    };
    static std::vector<AudioSource*> RunningSources();
    void Advance(float seconds);
    void AdvancePlayback(Playback& playback, float seconds) const;
    bool WasReplaced(const Playback& playback) const;
    // Returns how the listener hears this source. Also updates the Doppler effect, so call this once per frame.
    VoiceSettings UpdateVoiceSettings(const Transform* listener, float seconds);
    float UpdateDopplerPitch(float distance, float seconds);
    float PlaybackSpeed() const { return Clamp(pitch, -3.0f, 3.0f); }

    std::vector<Playback> playbacks;
    float lastDistance = -1;       // m between the source and the listener in the last frame; -1 if unknown
    float approachSpeed = 0;       // m/s at which the source and the listener approach each other; smoothed
    bool isDestroyedAtEnd = false; // true: destroys its object when all sounds have ended
};

} // namespace engine
