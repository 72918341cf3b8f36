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

void OnScreenControl::Set(const std::string& path, float value) {
    Input::SimulateAxis(path, value);
    if (std::find(held.begin(), held.end(), path) == held.end()) held.push_back(path);
}

void OnScreenControl::Move(Vector2 direction) {
    if (control.empty()) return;
    Set(control + "/x", direction.x);
    Set(control + "/y", direction.y);
}

void OnScreenControl::Release() {
    for (const std::string& path : std::exchange(held, {})) Input::SimulateAxis(path, 0);
}

} // namespace engine
