#include "game/drivers/StuckDetector.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void StuckDetector::Restart(Vector3 place) {
    from = place;
    seconds = 0;
}

bool StuckDetector::HasBecomeStuck(Vector3 place, Vector3 way, bool wantsToGo, float longest) {
    constexpr float least = 6; // m, forward or back
    const Vector3 moved = place - from;
    const float made = way == Vector3{} ? moved.Length() : std::abs(Dot(moved, way.Normalized()));
    if (made >= least) Restart(place);
    else if (wantsToGo) seconds += Time::Delta();
    if (seconds < longest) return false;
    Restart(place);
    return true;
}

} // namespace zento
