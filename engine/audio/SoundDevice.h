#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/math/Vector.h"

#include <memory>
#include <string>

namespace engine {

// How one sound is heard right now.
struct VoiceSettings {
    float gain = 1;
    float pitch = 1;    // above 0
    float muffling = 0; // 0 to 1
    bool loops = false;
    Vector3 position;   // as seen from the listener
    float spread = 360; // degrees; 360 comes from everywhere
};

// The output, and the few sounds that it plays at a time. The only place that knows the sound library.
class SoundDevice {
public:
    static bool Open(int bufferSize); // the sound card
    static bool OpenForRecording();   // none: what would be heard is collected by Render
    static void Close();
    static bool IsOpen();
    static void SetPaused(bool paused);
    static bool WasLost();                               // unplugged
    static std::vector<int16_t> Render(int sampleCount); // stereo, while recording
    static constexpr int recordingRate = 44100;
    static constexpr int voiceCount = 40;

    // Changes between these two are heard together.
    static void BeginChanges();
    static void EndChanges();
};

// Holds one of the device's voices; gives it back softly.
class Voice {
public:
    Voice() = default;
    Voice(Voice&& other) noexcept { *this = std::move(other); }
    Voice& operator=(Voice&& other) noexcept;
    ~Voice() { Release(); }

    // False when none is free. The position is in samples; backwards, it counts from the end.
    bool Start(const std::shared_ptr<const AudioClip>& clip, bool isBackwards, double position, const VoiceSettings& settings);
    void Change(const VoiceSettings& settings);
    bool IsPlaying() const; // false once the device has played it to its end
    bool IsHeld() const;
    bool IsBackwards() const { return isBackwards; }
    void Release();
    void LetFinish(); // plays on to its end by itself

private:
    int index = -1, generation = 0;
    bool isBackwards = false;
};

} // namespace engine
