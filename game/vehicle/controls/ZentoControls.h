#pragma once
#include "engine/input/ActionMaps.h"

#include <memory>

namespace zento {

// Loads an input action asset from content/input/. Derived classes give typed access to its maps and actions. The constructor throws a
// std::logic_error if the asset lacks one of them.
class ControlsAsset {
public:
    explicit ControlsAsset(const std::string& name);
    std::shared_ptr<engine::InputActionAsset> asset;

    void Enable() { asset->Enable(); }
    void Disable() { asset->Disable(); }
    engine::InputAction* FindAction(std::string_view path) const { return asset->FindAction(path); }

protected:
    engine::InputActionMap& RequireMap(const char* name) const;
    engine::InputAction& RequireAction(const char* map, const char* name) const;
};

// The controls for driving the car. InputController uses them.
class ZentoControls : public ControlsAsset {
public:
    ZentoControls();
    struct PlayerActions {
        engine::InputActionMap& map;
        engine::InputAction &Acceleration, &Steer, &Brake, &Horn, &Reset, &RearCam, &Shoot, &Nitrous, &CamChange;
        void Enable() { map.Enable(); }
        void Disable() { map.Disable(); }
        bool enabled() const { return map.IsEnabled(); }
    } Player;
};

// Alternative controls, also for menus and for more kinds of devices. The game doesn't use them yet.
class SkydashControls : public ControlsAsset {
public:
    SkydashControls();
    struct PlayerActions {
        engine::InputActionMap& map;
        engine::InputAction &Move, &Look, &Fire, &Brake, &Horn, &Reset, &RearCam, &ToggleVoice, &Steer, &Acceleration, &Test;
    } Player;
    struct UIActions {
        engine::InputActionMap& map;
        engine::InputAction &Navigate, &Submit, &Cancel, &Point, &Click, &ScrollWheel, &MiddleClick, &RightClick, &TrackedDevicePosition,
            &TrackedDeviceOrientation, &Look;
    } UI;
    const engine::ControlScheme& KeyboardMouseScheme() const { return RequireScheme("Keyboard&Mouse"); }
    const engine::ControlScheme& GamepadScheme() const { return RequireScheme("Gamepad"); }
    const engine::ControlScheme& TouchScheme() const { return RequireScheme("Touch"); }
    const engine::ControlScheme& JoystickScheme() const { return RequireScheme("Joystick"); }
    const engine::ControlScheme& XRScheme() const { return RequireScheme("XR"); }

private:
    const engine::ControlScheme& RequireScheme(const char* name) const;
};

} // namespace zento
