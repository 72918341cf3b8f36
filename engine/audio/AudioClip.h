#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A sound with one or two channels, usually loaded from a WAV or OGG file.
class AudioClip {
public:
    // These functions return null if the sound can't be played.
    static std::shared_ptr<const AudioClip> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<const AudioClip> FromSamples(std::vector<int16_t> samples, int channels, int sampleRate);

    int SampleCount() const { return int(samples.size()) / channels; } // samples per channel
    int SampleRate() const { return sampleRate; }                      // samples per second and channel
    int Channels() const { return channels; }
    float Length() const { return float(SampleCount()) / float(sampleRate); } // seconds
    const std::vector<int16_t>& Samples() const { return samples; }           // left and right samples alternate if there are two channels

    // Copies of the sound in the sound device, one to play forwards and one to play backwards. Only used by SoundDevice.cpp.
    mutable std::array<std::shared_ptr<void>, 2> deviceBuffers;

private:
    std::vector<int16_t> samples;
    int channels = 1;
    int sampleRate = 44100;
};

// Returns the content of a WAV file with these samples.
std::string WriteWav(const std::vector<int16_t>& samples, int channels, int sampleRate);

} // namespace engine
