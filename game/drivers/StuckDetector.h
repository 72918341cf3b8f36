#pragma once
#include "game/Game.h"

namespace zento {

// Detects that a vehicle tries to drive but doesn't get anywhere. For drivers that follow the road, only the distance along the road counts,
// so sliding sideways doesn't hide the problem.
class StuckDetector {
public:
    static constexpr float maxStuckSeconds = 5; // for the player's car and AI opponents; traffic and police wait longer

    // Call this in each frame or physics step. Returns true once if the vehicle has to be respawned.
    // `roadDirection` can be zero. Then a movement in any direction counts.
    bool HasBecomeStuck(Vector3 position, Vector3 roadDirection, bool wantsToMove, float maxSeconds = maxStuckSeconds);
    void Restart(Vector3 position);

private:
    Vector3 startPosition;
    float secondsStuck = 0; // time that the vehicle has tried to get away from startPosition
};

} // namespace zento
