#pragma once
#include "engine/object/Component.h"

namespace engine {

// Lets a widget on the screen stand in for a control that actions are bound to. Its pointer events call `Press` and
// `Release`, or a stick calls `Move`. It lets go when it disappears.
class OnScreenControl : public Component {
public:
    std::string control = "<Gamepad>/buttonSouth"; // for Move a stick, "<Gamepad>/leftStick", or none; see also OnScreenStick

    void Press() { Set(control, 1); }
    void Release();
    void Move(Vector2 direction);
    void Deactivated() override { Release(); }
    void Describe(Fields& fields) override;

private:
    void Set(const std::string& path, float value);
    std::vector<std::string> held;
};

} // namespace engine
