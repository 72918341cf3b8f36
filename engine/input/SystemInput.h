#pragma once

namespace engine {

void ListenToSystemInput(); // from now on, passes the windowing system's input events to the InputQueue, and connects gamepads

// Updates the controls of all gamepads to what the player holds now. Gamepads only report changes, and those are missed while another window has the focus.
void ReadHeldGamepadControls();

} // namespace engine
