#pragma once
#include "engine/math/Vector.h"

union SDL_Event;

namespace engine {

// Takes in what the windowing system reports: keys, text, mouse, fingers, gamepads and the accelerometer.
void ListenToSystemInput();
// Gamepads tell only of changes; this asks for what is held, after a time of not listening.
void ReadHeldGamepadControls();

} // namespace engine
