#pragma once
#include "engine/data/Fields.h"

#include <vector>

namespace zento {

// A daily mission and the player's progress in it. The backend sends the mission before a race, and MissionsTrackingScript updates it during
// the race. The short names are the keys of the backend's record.
struct MissionTrackValues {
    int t = 0;  // time in seconds: how long the goal must last, or the time limit
    int c = 0;  // how many times the goal must be reached
    int pc = 0; // how many times the goal still has to be reached
    int cs = 0; // 1 if the goal must be reached without an interruption
    int s = 0;  // minimum speed
    int r = 0;  // the player must have this rank or a better one
    int fd = 0; // 1 if the car must be drifting at the finish
    int day = 0, mode = 0;
    std::vector<int> o; // kinds of objects that the car must hit; if empty, all kinds count
    int inlap = 0;      // number of laps in which the goal must be reached

    int co = 0;                 // 1 if the mission is completed
    float progress = 0;         // seconds, or the number of objects that were hit
    int startTime_Local = 0;    // game time in seconds when the time limit began
    int lapsProgress = 0;       // number of laps in which the goal still has to be reached
    bool doneInThisLap = false; // true if the goal was already reached in the current lap
    void Describe(engine::Fields& fields);
};

// The player's progress in one kind of achievement during a race.
struct AchievementsTrackValues {
    int pickCount = 0, useCount = 0; // pickups that the player has collected and used
    int timeO = 0;                   // total time in seconds
    int timeC = 0;                   // longest time without an interruption, in seconds
};

} // namespace zento
