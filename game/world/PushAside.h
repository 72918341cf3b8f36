#pragma once
#include "game/Game.h"

namespace engine {
class Collider;
}

namespace zento {

// Moves what a car has run into out of its way, along the ground on which it stands, and no further than to the next wall.
void PushAside(Collider& collider, Vector3 away, float metres);

} // namespace zento
