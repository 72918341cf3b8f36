#pragma once
#include "engine/data/Fields.h"

#include <vector>

namespace zento {

// A daily mission, as the backend sends it and a race follows it.
struct MissionTrackValues {
    int t = 0; // seconds to reach
    int startTime_Local = 0;
    int c = 0;     // count to reach
    int pc = 0;    // count still to do
    int cs = 0;    // 1: without a break, else it starts again
    int inlap = 0; // laps
    int day = 0, fd = 0;
    std::vector<int> o;   // kinds of objects that count
    float progress = 0;   // seconds
    int lapsProgress = 0; // laps still to do
    int co = 0;           // 1: completed
    int r = 0;
    int s = 0; // speed
    int mode = 0;
    bool doneInThisLap = false;
    void Describe(engine::Fields& fields);
};

// How far an achievement came in a race.
struct AchievementsTrackValues {
    int pickCount = 0, useCount = 0;
    int timeO = 0; // seconds in all
    int timeC = 0; // longest without a break
};

} // namespace zento
