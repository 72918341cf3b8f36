/*
 * Passes presses and stick movements to Input as simulated values, and remembers the name of each
 * control it has set until Release sets them all back to 0.
 */
#include "engine/input/OnScreenControl.h"

#include "engine/input/Input.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<OnScreenControl> onScreenControl("OnScreenControl");

void OnScreenControl::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("control", control);
    fields.Operation("Press", &OnScreenControl::Press, this).Operation("Release", &OnScreenControl::Release, this);
    fields.Operation("Move", &OnScreenControl::Move, this);
}

void OnScreenControl::SetControl(const std::string& name, float value) {
    Input::SimulateControl(name, value);
    // Move may set the same control many times before Release, so each name is stored only once.
    const bool isHeld = std::find(heldControls.begin(), heldControls.end(), name) != heldControls.end();
    if (!isHeld) heldControls.push_back(name);
}

void OnScreenControl::Move(Vector2 direction) {
    if (control.empty()) return;
    SetControl(control + "/x", direction.x);
    SetControl(control + "/y", direction.y);
}

void OnScreenControl::Release() {
    // Uses the stored names because `control` may have changed since the press.
    for (const std::string& name : heldControls) Input::SimulateControl(name, 0);
    heldControls.clear();
}

} // namespace engine
