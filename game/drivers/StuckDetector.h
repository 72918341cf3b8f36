#pragma once
#include "game/Game.h"

namespace zento {

// Tells of a driver that gets nowhere, by the way it makes along the track: wheels that spin, slide or twitch are none.
class StuckDetector {
public:
    static constexpr float maxStuckSeconds = 5; // s

    // In each frame or step; `way` is where the track leads; without one, any way counts.
    // True once, when the car is to be put back.
    bool HasBecomeStuck(Vector3 place, Vector3 way, bool wantsToGo, float longest = maxStuckSeconds);
    void Restart(Vector3 place);

private:
    Vector3 from;
    float seconds = 0; // of trying since then
};

} // namespace zento
