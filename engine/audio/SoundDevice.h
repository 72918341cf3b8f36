#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/math/Vector.h"

#include <memory>
#include <string>

namespace engine {

// How a voice plays its sound.
struct VoiceSettings {
    float gain = 1;           // factor for the volume; 0 is silent
    float pitch = 1;          // playback speed; greater than 0
    bool isBackwards = false; // can't be changed while the voice plays
    bool loops = false;
    float muffling = 0; // 0: clear; 1: as if heard through a wall
    Vector3 position;   // relative to the listener
    float spread = 360; // how wide the sound seems to be, in degrees; 360: the sound comes from all directions
};

// The device that plays all sounds, or records them. It has a limited number of voices. Each voice can play one sound at a time.
// SoundDevice.cpp is the only file that uses the OpenAL library.
class SoundDevice {
public:
    static bool Open(int bufferSize); // buffer size in samples; returns false if there is no device
    static bool OpenForRecording();   // the sound can't be heard, but Render returns it
    static void Close();
    static bool IsOpen();
    static void SetPaused(bool paused);
    static bool WasLost(); // true if the device was disconnected

    static std::vector<int16_t> Render(int sampleCount); // returns the next samples of the recording, alternately left and right
    static constexpr int recordingRate = 44100;          // samples per second
    static constexpr int voiceCount = 40;

    // All changes between these two calls take effect at the same moment.
    static void BeginChanges();
    static void EndChanges();
};

// Plays a sound with one of the device's voices. The voice becomes free again when this object is destroyed.
class Voice {
public:
    Voice() = default;
    Voice(Voice&& other) noexcept { *this = std::move(other); }
    Voice& operator=(Voice&& other) noexcept;
    ~Voice() { FadeOutAndRelease(); }

    // The position is the number of samples since the beginning of the clip, even if the clip is played backwards. Returns false if the
    // device has no free voice.
    bool Start(const std::shared_ptr<const AudioClip>& clip, double position, const VoiceSettings& settings);
    void ChangeSettings(const VoiceSettings& settings);
    bool IsAssigned() const; // true if this object has one of the device's voices
    bool IsPlaying() const;  // false when the device has played the sound to its end
    bool IsBackwards() const { return isBackwards; }
    void FadeOutAndRelease();
    void FinishAndRelease(); // lets the device play the sound to its end without this object

private:
    int index = -1;           // which of the device's voices this object has; -1 if none
    int deviceGeneration = 0; // which opening of the device `index` belongs to; after another opening, the index is no longer valid
    bool isBackwards = false;
};

} // namespace engine
