/*
 * Measures how long a vehicle has wanted to move without getting 6 m away from a reference
 * position.
 */
#include "game/drivers/StuckDetector.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void StuckDetector::Restart(Vector3 position) {
    startPosition = position;
    secondsStuck = 0;
}

bool StuckDetector::HasBecomeStuck(Vector3 position, Vector3 roadDirection, bool wantsToMove, float maxSeconds) {
    constexpr float minDistance = 6; // m, forwards or backwards
    const Vector3 movement = position - startPosition;
    const bool hasRoad = roadDirection != Vector3{};
    const float distance = hasRoad ? std::abs(Dot(movement, roadDirection.Normalized())) : movement.Length();
    // A pause keeps the time: 3 s stuck, a wait without wanting to move and 2 s more add up to 5
    // s.
    if (distance >= minDistance) Restart(position);
    else if (wantsToMove) secondsStuck += Time::Delta();
    if (secondsStuck < maxSeconds) return false;
    Restart(position);
    return true;
}

} // namespace zento
