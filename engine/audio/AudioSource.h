#pragma once
#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundDevice.h"
#include "engine/content/Assets.h"
#include "engine/math/Scalar.h"
#include "engine/object/Component.h"

#include <array>
#include <span>

namespace engine {

enum class Rolloff { Logarithmic, Linear, Custom };
std::span<const EnumName> NamesOf(Rolloff);

// Plays one clip, and any number of short sounds over it. All fields may change while it plays.
class AudioSource : public Component {
public:
    Asset<AudioClip> clip;              // another one stops the old one
    std::shared_ptr<MixerGroup> output; // none: straight to the ears
    bool playsAtStart = false;          // whenever it is activated
    bool loop = false;
    bool mute = false;
    float volume = 1; // 0 to 1
    float pitch = 1;  // -3 to 3; below 0 it runs backwards

    float spatialBlend = 0; // 0 the same everywhere, 1 from its place
    float dopplerLevel = 1; // 0 to 5
    float spread = 0;       // degrees that it seems to fill, 0 to 360
    Rolloff rolloff = Rolloff::Logarithmic;
    float minimumDistance = 1; // full volume up to here
    float maximumDistance = 500;
    Curve customRolloff;     // volume over the share of the maximum distance
    bool keepsVoice = false; // also when it cannot be heard: for layers that have to stay in step

    void Play(); // from the beginning
    void Pause();
    void Unpause();
    void Stop();
    bool IsPlaying() const;                                                              // false while paused
    float PlayedTime() const;                                                            // seconds into the clip
    void PlayOnce(const std::shared_ptr<const AudioClip>& sound, float volumeScale = 1); // over whatever plays
    // On an object that goes away with the end of the sound.
    static AudioSource& PlayAt(const std::shared_ptr<const AudioClip>& sound, Vector3 position, float volume = 1);

    // How much of the volume is left at a distance, whatever the blend.
    float VolumeAt(float distance) const;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class Audio;
    struct Playback {
        std::shared_ptr<const AudioClip> clip;
        float volume = 1;
        bool isOnce = false;
        bool isPaused = false;
        bool isNew = true;   // its time runs from the next frame
        double position = 0; // samples
        Voice voice;
    };
    struct Hearing { // what the listener gets of it this frame
        VoiceSettings settings;
        bool isBackwards = false;
    };
    static std::vector<AudioSource*> Running();
    void Advance(float seconds);
    Hearing Hear(Transform* listener, float seconds);
    float DopplerPitch(float distance, float seconds);

    std::vector<Playback> playbacks;
    float lastDistance = -1, approach = 0; // metres, metres a second
    bool endsWithSound = false;
};

} // namespace engine
