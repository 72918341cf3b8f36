/*
 * Moves a part along a cosine wave of the game clock, around the height that the part had at the
 * first call.
 */
#include "game/combat/pickups/Bobbing.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

void Bobbing::Animate(Transform& part, float amplitude, float angularFrequency) {
    Vector3 position = part.LocalPosition();
    if (!middleHeight) middleHeight = position.y;
    const float wave = float(std::cos(Time::Now() * double(angularFrequency))); // -1 to 1
    position.y = *middleHeight - wave * amplitude;
    part.SetLocalPosition(position);
}

} // namespace zento
