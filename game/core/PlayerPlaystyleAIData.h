#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>
#include <vector>

namespace zento {

// Records how a player has driven through one turn or straight of a track. The AI imitates such recordings. The five lists contain one value
// for each sample.
struct PlayerPlaystyleAIData {
    std::vector<int> segmentIndex;              // lane that the car was in; the road is divided into ten lanes
    std::vector<int> drift, accel, brake;       // 1 while the car was drifting, accelerating or braking
    std::vector<float> offset;                  // distance from the middle of the road: 1 is the inner edge of the turn, -1 the outer edge
    int previousZoneType = 0, nextZoneType = 0; // kinds of the turns before and after this one (TurnTypes)
    void Describe(engine::Fields& fields) {
        fields("segmentIndex", segmentIndex)("drift", drift)("accel", accel)("brake", brake)("offset", offset);
        fields("previousZoneType", previousZoneType)("nextZoneType", nextZoneType);
    }
};

// Recordings, grouped by the kind of the turn (TurnTypes), and then by the kinds of the turns before and after it.
using PlaystyleRecording = std::map<int, std::map<std::string, std::vector<PlayerPlaystyleAIData>>>;

} // namespace zento
