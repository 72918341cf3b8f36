#pragma once
#include "engine/audio/AudioClip.h"

#include <map>

namespace engine {

// Measures how loud a recording is, separately for each mixer group. The group "all" stands for the whole output. Used to balance the
// volumes of the game, and by play scripts that check whether something can be heard.
class SoundLevels {
public:
    // Call BeginFrame first, then AddSound for each sound that is heard in this frame, and AddOutput at the end.
    void BeginFrame();
    void AddSound(const std::string& group, const AudioClip& clip, double firstSample, float secondsOfClip, float gain);
    void AddOutput(const std::vector<int16_t>& stereoSamples);

    // Returns the level in dB that the group reaches or exceeds during this share of the time. Returns `silentDecibels` if the group can be
    // heard for less time than that.
    float LevelReachedFor(const std::string& group, float share) const;
    float Peak() const;         // the loudest sample in dB; 0 means that the output may be distorted
    std::string Report() const; // the levels of all groups as text
    void Clear() { *this = {}; }

private:
    std::map<std::string, std::vector<float>> powerByGroup; // mean square of the samples in each frame
    size_t frameCount = 0;
    int largestSample = 0;
};

} // namespace engine
