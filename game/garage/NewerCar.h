#pragma once

namespace zento {

struct CarDetails;

// A car of a model that only a newer version of the game has: a player can have won it on another device.
bool IsModelSupported(const CarDetails& car);
bool RequireSupportedCar(); // false: the player has none yet, and is offered the garage

} // namespace zento
