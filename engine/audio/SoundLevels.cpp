#include "engine/audio/SoundLevels.h"

#include "engine/audio/AudioMixer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace engine {

static const std::string wholeOutput = "all";

static float MeanPower(const std::vector<int16_t>& samples, size_t first, size_t count) {
    double sum = 0;
    for (size_t i = 0; i < count; ++i) sum += std::pow(samples[(first + i) % samples.size()] / 32768.0, 2);
    return count == 0 ? 0 : float(sum / double(count));
}

void SoundLevels::BeginFrame() {
    ++frameCount;
    for (auto& [group, frames] : power) frames.resize(frameCount);
}

void SoundLevels::Add(const std::string& group, const AudioClip& clip, double firstSample, float seconds, float gain) {
    const size_t channels = size_t(clip.Channels());
    const size_t first = size_t(std::max(firstSample, 0.0)) * channels, count = size_t(seconds * float(clip.SampleRate())) * channels;
    std::vector<float>& frames = power[group];
    frames.resize(frameCount);
    // One channel is shared by both sides; two are heard in full.
    if (!frames.empty()) frames.back() += MeanPower(clip.Samples(), first, count) * gain * gain * float(channels) / 2;
}

void SoundLevels::AddOutput(const std::vector<int16_t>& stereo) {
    std::vector<float>& frames = power[wholeOutput];
    frames.resize(frameCount);
    if (!frames.empty()) frames.back() = MeanPower(stereo, 0, stereo.size());
    for (const int16_t sample : stereo) largestSample = std::max(largestSample, std::abs(int(sample)));
}

float SoundLevels::LevelReachedFor(const std::string& group, float share) const {
    const auto known = power.find(group);
    if (known == power.end() || known->second.empty()) return silentDecibels;
    std::vector<float> frames = known->second;
    const size_t place = std::min(size_t(share * float(frames.size())), frames.size() - 1);
    std::nth_element(frames.begin(), frames.begin() + ptrdiff_t(place), frames.end(), std::greater());
    return GainToDecibels(std::sqrt(frames[place]));
}

float SoundLevels::Peak() const { return GainToDecibels(float(largestSample) / 32767); }

std::string SoundLevels::Report() const {
    std::string report = "heard for 95, 50 and 5 % of the time at, in dB:";
    for (const auto& [group, frames] : power) {
        char line[100];
        std::snprintf(line, sizeof line, "\n  %-12s %4.0f %4.0f %4.0f", group.c_str(), double(LevelReachedFor(group, 0.95f)),
                      double(LevelReachedFor(group, 0.5f)), double(LevelReachedFor(group, 0.05f)));
        report += line;
    }
    return report + "\n  loudest peak " + std::to_string(int(std::lround(Peak())));
}

} // namespace engine
