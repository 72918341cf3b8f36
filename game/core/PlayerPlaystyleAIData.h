#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>
#include <vector>

namespace zento {

// How the player drove through one zone of a track, sample by sample.
struct PlayerPlaystyleAIData {
    std::vector<int> segmentIndex;
    std::vector<int> drift, accel, brake;       // 0 or 1
    std::vector<float> offset;                  // from the middle, -1 to 1
    int previousZoneType = 0, nextZoneType = 0; // turn types beside it
    void Describe(engine::Fields& fields) {
        fields("segmentIndex", segmentIndex)("drift", drift)("accel", accel)("brake", brake)("offset", offset);
        fields("previousZoneType", previousZoneType)("nextZoneType", nextZoneType);
    }
};

// By turn type and zone.
using PlaystyleRecording = std::map<int, std::map<std::string, std::vector<PlayerPlaystyleAIData>>>;

} // namespace zento
