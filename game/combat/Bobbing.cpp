/*
 * Swings a part up and down on a cosine of game time.
 */
#include "game/combat/Bobbing.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void Bobbing::Step(Transform& part, float speed, float pace) {
    Vector3 place = part.LocalPosition();
    if (!middle) middle = place.y;
    // Dividing by pace makes speed the peak velocity: 0.5 at pace 2 swings 0.25 m each way. Pace
    // must not be 0.
    place.y = *middle - float(std::cos(Time::Now() * double(pace))) * speed / pace;
    part.SetLocalPosition(place);
}

} // namespace zento
