#pragma once
#include "engine/object/Event.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// What controls are bound to. Every control is a number: a button is 0 or 1, a stick has "leftStick/x" and
// "leftStick/y" from -1 to 1, and also its halves "leftStick/left", ... from 0 to 1.
struct Device {
    std::string kind;  // "Keyboard", "Mouse", "Touchscreen", "Gamepad", "Joystick", "Accelerometer"
    int systemId = -1; // of a gamepad or joystick that is plugged in
    std::map<std::string, float, std::less<>> controls;

    float Control(std::string_view name) const {
        const auto found = controls.find(name);
        return found == controls.end() ? 0 : found->second;
    }
};

class Devices {
public:
    static const std::vector<std::shared_ptr<Device>>& All();
    static Device& Own(std::string_view kind); // the one that is always there and takes simulated input
    static Device* FindPlugged(int systemId);
    static Device& Plug(std::string kind, int systemId);
    static void Unplug(int systemId); // its held controls are let go first

    static void Set(Device& device, const std::string& control, float value);
    static void ReleaseAll(); // as when the window loses the keyboard
    static int FrameIndex();  // counts updates of the input
    static void BeginUpdate();
    static void EndUpdate();

    static Event<const Device&, const std::string&> controlChanged;
    static Event<> releasing; // before ReleaseAll: what is held is cancelled, not completed
    static Event<> updated;   // once a frame, after all changes
};

} // namespace engine
