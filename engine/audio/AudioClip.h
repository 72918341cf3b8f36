#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A sound, from a WAV or OGG file. Whoever plays it keeps it alive.
class AudioClip {
public:
    static std::shared_ptr<const AudioClip> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<const AudioClip> FromSamples(std::vector<int16_t> samples, int channels, int sampleRate);

    int SampleCount() const { return int(samples.size()) / channels; } // of one channel
    int SampleRate() const { return sampleRate; }                      // a second
    int Channels() const { return channels; }
    float Length() const { return float(SampleCount()) / float(sampleRate); } // seconds
    const std::vector<int16_t>& Samples() const { return samples; }           // of all channels, interleaved

    mutable std::array<std::shared_ptr<void>, 2> deviceData; // forwards and backwards; the sound device's own

private:
    std::vector<int16_t> samples;
    int channels = 1, sampleRate = 44100;
};

// 16 bits a sample.
std::string WriteWav(const std::vector<int16_t>& samples, int channels, int sampleRate);

} // namespace engine
