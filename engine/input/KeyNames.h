#pragma once
#include <string>

namespace engine {

// The names of keys in bindings, such as "w" or "leftArrow". A name stands for a position on the keyboard: "w" is the key that has a W on a US keyboard,
// even if the player's keyboard has a Z there.

const std::string& KeyNameOf(int scanCode); // takes SDL's scan code; returns an empty text if the key has no name
bool IsKeyName(const std::string& name);

} // namespace engine
