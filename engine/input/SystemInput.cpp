#include "engine/input/SystemInput.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/input/Devices.h"
#include "engine/input/InputQueue.h"
#include "engine/input/KeyNames.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <map>

namespace engine {

namespace {

constexpr const char* buttonNames[SDL_CONTROLLER_BUTTON_MAX] = {"buttonSouth",   "buttonEast", "buttonWest",     "buttonNorth",     "select",
                                                                "guide",         "start",      "leftStickPress", "rightStickPress", "leftShoulder",
                                                                "rightShoulder", "dpad/up",    "dpad/down",      "dpad/left",       "dpad/right"};
constexpr const char* axisNames[SDL_CONTROLLER_AXIS_MAX] = {"leftStick/x", "leftStick/y", "rightStick/x", "rightStick/y", "leftTrigger", "rightTrigger"};

// Sticks do not rest exactly in the middle, nor do all of them reach the rim.
float StickValue(int raw) {
    constexpr float rest = 0.125f, rim = 0.925f;
    const float value = float(raw) / 32767.0f;
    return std::copysign(std::clamp((std::abs(value) - rest) / (rim - rest), 0.0f, 1.0f), value);
}

void SetGamepadAxis(Device& device, int axis, int raw) {
    if (axis < 0 || axis >= SDL_CONTROLLER_AXIS_MAX) return;
    const bool isTrigger = axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT;
    const bool pointsDown = axis == SDL_CONTROLLER_AXIS_LEFTY || axis == SDL_CONTROLLER_AXIS_RIGHTY;
    const float value = isTrigger ? float(raw) / 32767.0f : StickValue(raw);
    Devices::Set(device, axisNames[axis], pointsDown ? -value : value);
}

void SetGamepadButton(Device& device, int button, bool isDown) {
    if (button >= 0 && button < SDL_CONTROLLER_BUTTON_MAX && buttonNames[button]) Devices::Set(device, buttonNames[button], isDown);
}

void SetJoystickAxis(Device& device, int axis, int raw) {
    if (axis == 0) Devices::Set(device, "stick/x", StickValue(raw));
    else if (axis == 1) Devices::Set(device, "stick/y", -StickValue(raw));
    else Devices::Set(device, "axis" + std::to_string(axis), StickValue(raw));
}

void OpenGamepad(int index) {
    const int id = SDL_JoystickGetDeviceInstanceID(index);
    if (id < 0 || Devices::FindPlugged(id)) return;
    const bool isGamepad = SDL_IsGameController(index);
    const bool isOpen = isGamepad ? SDL_GameControllerOpen(index) != nullptr : SDL_JoystickOpen(index) != nullptr;
    if (!isOpen) return LogWarning("A gamepad cannot be used: ", SDL_GetError());
    Devices::Plug(isGamepad ? "Gamepad" : "Joystick", id);
    Log("Connected: ", isGamepad ? SDL_GameControllerNameForIndex(index) : SDL_JoystickNameForIndex(index));
}

void CloseGamepad(int id) {
    Devices::Unplug(id);
    if (SDL_GameController* gamepad = SDL_GameControllerFromInstanceID(id)) SDL_GameControllerClose(gamepad);
    else if (SDL_Joystick* joystick = SDL_JoystickFromInstanceID(id)) SDL_JoystickClose(joystick);
}

void OpenAccelerometer() {
    for (int i = 0; i < SDL_NumSensors(); ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL && SDL_SensorOpen(i)) return;
}

// The sensor tells the push away from the ground along the axes of the upright device. Wanted is the pull, along
// the axes of the picture: tilted to the right, x is positive.
void TakeAcceleration(const float* data) {
    const Vector3 pull = Vector3{data[0], data[1], data[2]} * (-1 / SDL_STANDARD_GRAVITY);
    switch (SDL_GetDisplayOrientation(0)) {
    case SDL_ORIENTATION_LANDSCAPE: return Input::SimulateAcceleration({-pull.y, pull.x, pull.z});
    case SDL_ORIENTATION_LANDSCAPE_FLIPPED: return Input::SimulateAcceleration({pull.y, -pull.x, pull.z});
    case SDL_ORIENTATION_PORTRAIT_FLIPPED: return Input::SimulateAcceleration({-pull.x, -pull.y, pull.z});
    default: return Input::SimulateAcceleration(pull);
    }
}

Vector2 FromUpperLeft(int x, int y) { return {float(x), float(Window::Height() - 1 - y)}; }

// Fingers get the lowest free number from 1, whatever the system calls them.
int FingerNumber(SDL_FingerID finger, bool isGone) {
    static std::map<SDL_FingerID, int> numbers;
    if (!numbers.contains(finger)) {
        int number = 1;
        while (std::any_of(numbers.begin(), numbers.end(), [&](const auto& entry) { return entry.second == number; })) ++number;
        numbers[finger] = number;
    }
    const int number = numbers[finger];
    if (isGone) numbers.erase(finger);
    return number;
}

void TakeFinger(const SDL_TouchFingerEvent& finger) {
    const Vector2 position{finger.x * float(Window::Width()), (1 - finger.y) * float(Window::Height())};
    const Touch::Phase phase = finger.type == SDL_FINGERDOWN ? Touch::Phase::Began : finger.type == SDL_FINGERUP ? Touch::Phase::Ended : Touch::Phase::Moved;
    InputQueue::AddTouch(FingerNumber(finger.fingerId, finger.type == SDL_FINGERUP), phase, position);
}

void TakeMouseButton(const SDL_MouseButtonEvent& event) {
    if (event.which == SDL_TOUCH_MOUSEID) return; // a finger, reported as one as well
    const bool isDown = event.state == SDL_PRESSED;
    if (event.button == SDL_BUTTON_LEFT) InputQueue::AddTouch(0, isDown ? Touch::Phase::Began : Touch::Phase::Ended, FromUpperLeft(event.x, event.y));
    else if (event.button == SDL_BUTTON_RIGHT) InputQueue::AddMouseButton("rightButton", isDown);
    else if (event.button == SDL_BUTTON_MIDDLE) InputQueue::AddMouseButton("middleButton", isDown);
}

void WithDevice(int id, std::function<void(Device&)> change) {
    InputQueue::Add([=] {
        if (Device* device = Devices::FindPlugged(id)) change(*device);
    });
}

// None where the layout has no Latin letters: its shortcuts are where a layout that has them puts them.
std::string LetterOf(SDL_Keycode code) { return code > ' ' && code < 0x7F ? std::string(1, char(code)) : std::string(); }

void TakeSystemEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (const std::string& key = KeyNameOf(event.key.keysym.scancode); !key.empty())
            InputQueue::AddKey(key, event.type == SDL_KEYDOWN, event.key.repeat != 0, LetterOf(event.key.keysym.sym));
        break;
    case SDL_TEXTINPUT: Input::SimulateText(event.text.text); break;
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID) InputQueue::AddMouse(FromUpperLeft(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: TakeMouseButton(event.button); break;
    case SDL_MOUSEWHEEL: Input::SimulateWheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION: TakeFinger(event.tfinger); break;
    case SDL_JOYDEVICEADDED: OpenGamepad(event.jdevice.which); break;
    case SDL_JOYDEVICEREMOVED: InputQueue::Add([id = event.jdevice.which] { CloseGamepad(id); }); break;
    case SDL_CONTROLLERAXISMOTION: WithDevice(event.caxis.which, [e = event.caxis](Device& device) { SetGamepadAxis(device, e.axis, e.value); }); break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        if (event.cbutton.button == SDL_CONTROLLER_BUTTON_START) InputQueue::AddKey("escape", event.cbutton.state == SDL_PRESSED);
        WithDevice(event.cbutton.which, [e = event.cbutton](Device& device) { SetGamepadButton(device, e.button, e.state); });
        break;
    case SDL_JOYAXISMOTION:
        WithDevice(event.jaxis.which, [e = event.jaxis](Device& device) {
            if (device.kind == "Joystick") SetJoystickAxis(device, e.axis, e.value);
        });
        break;
    case SDL_JOYHATMOTION:
        WithDevice(event.jhat.which, [e = event.jhat](Device& device) {
            if (device.kind != "Joystick") return;
            Devices::Set(device, "hatswitch/x", float(bool(e.value & SDL_HAT_RIGHT) - bool(e.value & SDL_HAT_LEFT)));
            Devices::Set(device, "hatswitch/y", float(bool(e.value & SDL_HAT_UP) - bool(e.value & SDL_HAT_DOWN)));
        });
        break;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
        WithDevice(event.jbutton.which, [e = event.jbutton](Device& device) {
            if (device.kind == "Joystick") Devices::Set(device, e.button == 0 ? "trigger" : "button" + std::to_string(e.button + 1), e.state);
        });
        break;
    case SDL_SENSORUPDATE: TakeAcceleration(event.sensor.data); break;
    default: break;
    }
}

} // namespace

void ListenToSystemInput() {
    Window::systemEvent.Add(TakeSystemEvent);
    if (!Window::IsOpen()) return;
    for (int i = 0; i < SDL_NumJoysticks(); ++i) OpenGamepad(i);
    OpenAccelerometer();
}

void ReadHeldGamepadControls() {
    const auto devices = Devices::All();
    for (const auto& device : devices) {
        SDL_GameController* gamepad = device->systemId < 0 || !Window::IsOpen() ? nullptr : SDL_GameControllerFromInstanceID(device->systemId);
        if (!gamepad) continue;
        for (int i = 0; i < SDL_CONTROLLER_AXIS_MAX; ++i) SetGamepadAxis(*device, i, SDL_GameControllerGetAxis(gamepad, SDL_GameControllerAxis(i)));
        for (int i = 0; i < SDL_CONTROLLER_BUTTON_MAX; ++i) SetGamepadButton(*device, i, SDL_GameControllerGetButton(gamepad, SDL_GameControllerButton(i)));
    }
}

} // namespace engine
