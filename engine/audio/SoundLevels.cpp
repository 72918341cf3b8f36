/*
 * Turns the sounds of each frame into one mean power per group and derives decibel levels from the
 * collected frames. BeginFrame sets the frame count that the lists of all groups follow, AddSound
 * and AddOutput fill the newest entry, and LevelReachedFor ranks the entries by loudness. Because
 * power is stored, simultaneous sounds can simply be added.
 */
#include "engine/audio/SoundLevels.h"

#include "engine/audio/AudioMixer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace engine {

static const std::string wholeOutput = "all";

// Returns the mean square of `count` samples, from 0 to 1. If there are fewer samples, continues at the beginning, because the sound may be a loop.
static float MeanPower(const std::vector<int16_t>& samples, size_t first, size_t count) {
    double sum = 0;
    for (size_t i = 0; i < count; ++i) {
        const double sample = samples[(first + i) % samples.size()] / 32768.0;
        sum += std::pow(sample, 2);
    }
    return count == 0 ? 0 : float(sum / double(count));
}

void SoundLevels::BeginFrame() {
    ++frameCount;
    // Groups without a sound in this frame get a 0 here, so silence counts as part of the time.
    for (auto& [group, framePowers] : powerByGroup) framePowers.resize(frameCount);
}

void SoundLevels::AddSound(const std::string& group, const AudioClip& clip, double firstSample, float secondsOfClip, float gain) {
    const size_t channels = size_t(clip.Channels());
    const size_t firstIndex = size_t(std::max(firstSample, 0.0)) * channels;
    // Rounds to whole samples before multiplying by the channels, so the range never splits a
    // stereo pair: 0.5 s at 44100 Hz is 22050 * 2 values.
    const size_t count = size_t(secondsOfClip * float(clip.SampleRate())) * channels;
    std::vector<float>& framePowers = powerByGroup[group];
    framePowers.resize(frameCount);
    // The list is empty before the first BeginFrame, and then there is no entry to add to.
    if (framePowers.empty()) return;
    // The device divides the power of a single channel between left and right.
    framePowers.back() += MeanPower(clip.Samples(), firstIndex, count) * gain * gain * float(channels) / 2;
}

void SoundLevels::AddOutput(const std::vector<int16_t>& stereoSamples) {
    std::vector<float>& framePowers = powerByGroup[wholeOutput];
    framePowers.resize(frameCount);
    if (!framePowers.empty()) framePowers.back() = MeanPower(stereoSamples, 0, stereoSamples.size());
    for (const int16_t sample : stereoSamples) largestSample = std::max(largestSample, std::abs(int(sample)));
}

float SoundLevels::LevelReachedFor(const std::string& group, float share) const {
    const auto found = powerByGroup.find(group);
    if (found == powerByGroup.end() || found->second.empty()) return silentDecibels;
    // This is a copy because nth_element reorders it, while the stored entries must stay in the
    // order of the frames.
    std::vector<float> framePowers = found->second;
    // With 10 frames and a share of 0.5, the rank is 5, the sixth loudest frame. A share of 1
    // would give 10, so it is limited to 9.
    const size_t rank = std::min(size_t(share * float(framePowers.size())), framePowers.size() - 1); // the loudest frame has rank 0
    std::nth_element(framePowers.begin(), framePowers.begin() + ptrdiff_t(rank), framePowers.end(), std::greater());
    return GainToDecibels(std::sqrt(framePowers[rank]));
}

float SoundLevels::Peak() const { return GainToDecibels(float(largestSample) / 32767); }

std::string SoundLevels::Report() const {
    std::string report = "heard for 95, 50 and 5 % of the time at, in dB:";
    for (const auto& [group, framePowers] : powerByGroup) {
        const double softLevel = LevelReachedFor(group, 0.95f);
        const double medianLevel = LevelReachedFor(group, 0.5f);
        const double loudLevel = LevelReachedFor(group, 0.05f);
        char line[100];
        std::snprintf(line, sizeof line, "\n  %-12s %4.0f %4.0f %4.0f", group.c_str(), softLevel, medianLevel, loudLevel);
        report += line;
    }
    return report + "\n  loudest peak " + std::to_string(int(std::lround(Peak())));
}

} // namespace engine
