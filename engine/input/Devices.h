#pragma once
#include "engine/object/Event.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A keyboard, gamepad or similar device. Each of its controls is a number: a button is 0 or 1, and a stick has "leftStick/x" and "leftStick/y" from -1
// to 1. Each half of a stick's axis is a control, too: "leftStick/left" is 1 if the stick points fully to the left, otherwise less.
struct InputDevice {
    std::string kind;  // "Keyboard", "Mouse", "Touchscreen", "Gamepad", "Joystick" or "Accelerometer"
    int systemId = -1; // SDL's ID of a connected gamepad or joystick; -1 for all other devices
    std::map<std::string, float, std::less<>> controls;

    // Returns the value of a control; 0 if it hasn't been used yet.
    float Control(std::string_view name) const {
        const auto found = controls.find(name);
        return found == controls.end() ? 0 : found->second;
    }
};

// All input devices.
class Devices {
public:
    static const std::vector<std::shared_ptr<InputDevice>>& All();

    // Returns the device of this kind that always exists. For gamepads and joysticks, this device only receives simulated input: each real gamepad or
    // joystick is a device of its own, which Connect adds.
    static InputDevice& Default(std::string_view kind);

    static InputDevice* FindConnected(int systemId); // returns null if there is no such gamepad or joystick
    static InputDevice& Connect(std::string kind, int systemId);
    static void Disconnect(int systemId); // first releases the controls that are held

    static void SetControl(InputDevice& device, const std::string& control, float value); // raises `controlChanged` if the value is new
    static void ReleaseAll();                                                             // releases all controls, because the window has lost the focus

    static void BeginUpdate(); // called by Input::Update before it changes any controls
    static void EndUpdate();   // called by Input::Update afterwards
    static int FrameIndex();   // number of updates since the game started

    static Event<const InputDevice&, const std::string&> controlChanged; // the second argument is the control's name
    static Event<> releasing; // ReleaseAll is about to release all controls. Cancel clicks and taps now, so that the release doesn't complete them.
    static Event<> updated;   // all changes of this frame have been made
};

} // namespace engine
