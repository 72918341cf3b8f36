#pragma once
#include "engine/object/Component.h"

namespace engine {

// Makes an object on the screen act like a control of a real device, such as a gamepad's button. OnScreenButton and OnScreenStick are based on this class.
class OnScreenControl : public Component {
public:
    std::string control = "<Gamepad>/buttonSouth"; // a button for Press, or a stick such as "<Gamepad>/leftStick" for Move; if empty, Move does nothing

    void Press() { SetControl(control, 1); }
    void Move(Vector2 direction); // x and y are from -1 to 1
    void Release();               // ends Press and Move

    void Deactivated() override { Release(); }
    void Describe(Fields& fields) override;

private:
    void SetControl(const std::string& name, float value);
    std::vector<std::string> heldControls; // controls that Release sets back to 0
};

} // namespace engine
