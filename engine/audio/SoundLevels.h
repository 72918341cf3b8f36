#pragma once
#include "engine/audio/AudioClip.h"

#include <map>

namespace engine {

// How loud a recording is, by the mixer groups that its sounds play through. For balancing them, and for checks. What
// all of them make together is "all".
class SoundLevels {
public:
    void BeginFrame();
    // A part of a clip that is heard in this frame; seconds are the clip's own.
    void Add(const std::string& group, const AudioClip& clip, double firstSample, float seconds, float gain);
    void AddOutput(const std::vector<int16_t>& stereo);

    // The level that a group has or exceeds for this share of the time, in dB; `silence` when it is not heard for so long.
    float LevelReachedFor(const std::string& group, float share) const;
    float Peak() const; // of the output, in dB; 0 when it has been cut off
    std::string Report() const;
    void Clear() { *this = {}; }

private:
    std::map<std::string, std::vector<float>> power; // in each frame
    size_t frameCount = 0;
    int largestSample = 0;
};

} // namespace engine
