#pragma once
#include "game/Game.h"

namespace engine {
class Collider;
}

namespace zento {

// Moves an object that a car has hit out of the car's way. The object stays on the ground and stops in front of walls. Only the horizontal part
// of `direction` counts.
void PushAside(Collider& collider, Vector3 direction, float metres);

} // namespace zento
