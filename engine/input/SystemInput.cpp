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

// ---- gamepads ----

constexpr float maxAxisValue = 32767; // SDL reports axes as numbers from -32768 to 32767

// SDL's buttons and axes are numbered; these are their names in bindings.
constexpr const char* buttonNames[SDL_CONTROLLER_BUTTON_MAX] = {"buttonSouth",   "buttonEast", "buttonWest",     "buttonNorth",     "select",
                                                                "guide",         "start",      "leftStickPress", "rightStickPress", "leftShoulder",
                                                                "rightShoulder", "dpad/up",    "dpad/down",      "dpad/left",       "dpad/right"};
constexpr const char* axisNames[SDL_CONTROLLER_AXIS_MAX] = {"leftStick/x", "leftStick/y", "rightStick/x", "rightStick/y", "leftTrigger", "rightTrigger"};

// Converts the position of a stick to a number from -1 to 1. Sticks don't return exactly to the middle, and some don't reach the end. So values near the
// middle count as 0, and those near the end as 1.
float StickValue(int axisValue) {
    constexpr float deadZone = 0.125f, fullDeflection = 0.925f;
    const float value = float(axisValue) / maxAxisValue;
    const float amount = std::clamp((std::abs(value) - deadZone) / (fullDeflection - deadZone), 0.0f, 1.0f);
    return std::copysign(amount, value);
}

void SetGamepadAxis(InputDevice& gamepad, int axis, int axisValue) {
    if (axis < 0 || axis >= SDL_CONTROLLER_AXIS_MAX) return;
    const bool isTrigger = axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT;
    const bool isVertical = axis == SDL_CONTROLLER_AXIS_LEFTY || axis == SDL_CONTROLLER_AXIS_RIGHTY;
    const float value = isTrigger ? float(axisValue) / maxAxisValue : StickValue(axisValue);
    Devices::SetControl(gamepad, axisNames[axis], isVertical ? -value : value); // SDL's vertical axes point down
}

void SetGamepadButton(InputDevice& gamepad, int button, bool isDown) {
    const bool hasName = button >= 0 && button < SDL_CONTROLLER_BUTTON_MAX && buttonNames[button];
    if (hasName) Devices::SetControl(gamepad, buttonNames[button], isDown);
}

// ---- joysticks ----

// SDL also sends joystick events for gamepads. The functions below ignore them, because SetGamepadAxis and SetGamepadButton handle gamepads.
bool IsJoystick(const InputDevice& device) { return device.kind == "Joystick"; }

void SetJoystickAxis(InputDevice& device, int axis, int axisValue) {
    if (!IsJoystick(device)) return;
    if (axis == 0) Devices::SetControl(device, "stick/x", StickValue(axisValue));
    else if (axis == 1) Devices::SetControl(device, "stick/y", -StickValue(axisValue));
    else Devices::SetControl(device, "axis" + std::to_string(axis), StickValue(axisValue));
}

void SetJoystickHat(InputDevice& device, int directions) {
    if (!IsJoystick(device)) return;
    const bool isLeft = directions & SDL_HAT_LEFT, isRight = directions & SDL_HAT_RIGHT;
    const bool isDown = directions & SDL_HAT_DOWN, isUp = directions & SDL_HAT_UP;
    Devices::SetControl(device, "hatswitch/x", float(isRight) - float(isLeft));
    Devices::SetControl(device, "hatswitch/y", float(isUp) - float(isDown));
}

void SetJoystickButton(InputDevice& device, int button, bool isDown) {
    if (!IsJoystick(device)) return;
    const std::string name = button == 0 ? "trigger" : "button" + std::to_string(button + 1);
    Devices::SetControl(device, name, isDown);
}

// ---- connecting gamepads, joysticks and sensors ----

// `index` is the device's current position in SDL's list.
void OpenGamepadOrJoystick(int index) {
    const int id = SDL_JoystickGetDeviceInstanceID(index);
    if (id < 0 || Devices::FindConnected(id)) return;
    const bool isGamepad = SDL_IsGameController(index);
    const bool isOpen = isGamepad ? SDL_GameControllerOpen(index) != nullptr : SDL_JoystickOpen(index) != nullptr;
    if (!isOpen) {
        LogWarning("A gamepad cannot be used: ", SDL_GetError());
        return;
    }
    Devices::Connect(isGamepad ? "Gamepad" : "Joystick", id);
    Log("Connected: ", isGamepad ? SDL_GameControllerNameForIndex(index) : SDL_JoystickNameForIndex(index));
}

void CloseGamepadOrJoystick(int id) {
    Devices::Disconnect(id);
    if (SDL_GameController* gamepad = SDL_GameControllerFromInstanceID(id)) SDL_GameControllerClose(gamepad);
    else if (SDL_Joystick* joystick = SDL_JoystickFromInstanceID(id)) SDL_JoystickClose(joystick);
}

void OpenAccelerometer() {
    for (int i = 0; i < SDL_NumSensors(); ++i) {
        const bool isAccelerometer = SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL;
        if (isAccelerometer && SDL_SensorOpen(i)) return;
    }
}

// Queues a change of a connected device. The change is dropped if the device has been disconnected by then.
void QueueDeviceChange(int id, std::function<void(InputDevice&)> change) {
    InputQueue::Add([=] {
        if (InputDevice* device = Devices::FindConnected(id)) change(*device);
    });
}

// ---- accelerometer ----

// SDL reports the force that holds the device against gravity, along the axes of the upright device. The game needs the opposite direction, along the
// axes of the picture, which may be turned.
void HandleAcceleration(const float* sensorValues) {
    const Vector3 gravity = Vector3{sensorValues[0], sensorValues[1], sensorValues[2]} * (-1 / SDL_STANDARD_GRAVITY);
    switch (SDL_GetDisplayOrientation(0)) {
    case SDL_ORIENTATION_LANDSCAPE: Input::SimulateAcceleration({-gravity.y, gravity.x, gravity.z}); break;
    case SDL_ORIENTATION_LANDSCAPE_FLIPPED: Input::SimulateAcceleration({gravity.y, -gravity.x, gravity.z}); break;
    case SDL_ORIENTATION_PORTRAIT_FLIPPED: Input::SimulateAcceleration({-gravity.x, -gravity.y, gravity.z}); break;
    default: Input::SimulateAcceleration(gravity); break;
    }
}

// ---- touches and mouse ----

std::map<SDL_FingerID, int> fingerNumbers; // the game's numbers for the fingers that are on the screen

bool IsFingerNumberTaken(int number) {
    return std::any_of(fingerNumbers.begin(), fingerNumbers.end(), [&](const auto& entry) { return entry.second == number; });
}

// Returns the game's number for a finger. A finger that has just touched the screen gets the lowest free number, starting at 1.
int FindOrAssignFingerNumber(SDL_FingerID finger) {
    const auto known = fingerNumbers.find(finger);
    if (known != fingerNumbers.end()) return known->second;
    int number = 1;
    while (IsFingerNumberTaken(number)) ++number;
    fingerNumbers[finger] = number;
    return number;
}

void HandleFinger(const SDL_TouchFingerEvent& event) {
    const Vector2 position{event.x * float(Window::Width()), (1 - event.y) * float(Window::Height())};
    const int number = FindOrAssignFingerNumber(event.fingerId);
    if (event.type == SDL_FINGERDOWN) {
        InputQueue::AddTouch(number, Touch::Phase::Began, position);
    } else if (event.type == SDL_FINGERUP) {
        InputQueue::AddTouch(number, Touch::Phase::Ended, position);
        fingerNumbers.erase(event.fingerId);
    } else {
        InputQueue::AddTouch(number, Touch::Phase::Moved, position);
    }
}

// SDL measures from the upper left corner of the window, the game from the lower left.
Vector2 MousePositionFrom(int x, int y) { return {float(x), float(Window::Height() - 1 - y)}; }

void HandleMouseMotion(const SDL_MouseMotionEvent& event) {
    if (event.which == SDL_TOUCH_MOUSEID) return; // this event comes from a finger, and HandleFinger handles it already
    InputQueue::AddMouse(MousePositionFrom(event.x, event.y));
}

void HandleMouseButton(const SDL_MouseButtonEvent& event) {
    if (event.which == SDL_TOUCH_MOUSEID) return; // this event comes from a finger, and HandleFinger handles it already
    const bool isDown = event.state == SDL_PRESSED;
    if (event.button == SDL_BUTTON_LEFT) InputQueue::AddTouch(0, isDown ? Touch::Phase::Began : Touch::Phase::Ended, MousePositionFrom(event.x, event.y));
    else if (event.button == SDL_BUTTON_RIGHT) InputQueue::AddMouseButton("rightButton", isDown);
    else if (event.button == SDL_BUTTON_MIDDLE) InputQueue::AddMouseButton("middleButton", isDown);
}

// ---- keys and gamepad buttons ----

// Returns the Latin letter or sign that the player's keyboard layout has on this key. Returns an empty text if there is none, as on a Greek keyboard.
std::string LetterOf(SDL_Keycode code) {
    const bool isLatin = code > ' ' && code < 0x7F;
    return isLatin ? std::string(1, char(code)) : std::string();
}

void HandleKey(const SDL_KeyboardEvent& event) {
    const std::string& key = KeyNameOf(event.keysym.scancode);
    if (key.empty()) return;
    const bool isDown = event.type == SDL_KEYDOWN;
    const bool isRepeat = event.repeat != 0;
    InputQueue::AddKey(key, isDown, isRepeat, LetterOf(event.keysym.sym));
}

void HandleGamepadButton(const SDL_ControllerButtonEvent& event) {
    const bool isDown = event.state == SDL_PRESSED;
    if (event.button == SDL_CONTROLLER_BUTTON_START)
        InputQueue::AddKey("escape", isDown); // the start button also works like the escape key, which pauses a race or closes a screen
    QueueDeviceChange(event.which, [button = event.button, isDown](InputDevice& gamepad) { SetGamepadButton(gamepad, button, isDown); });
}

// ---- all events ----

void HandleSystemEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: HandleKey(event.key); break;
    case SDL_TEXTINPUT: Input::SimulateText(event.text.text); break;

    case SDL_MOUSEMOTION: HandleMouseMotion(event.motion); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: HandleMouseButton(event.button); break;
    case SDL_MOUSEWHEEL: Input::SimulateWheel({event.wheel.preciseX, event.wheel.preciseY}); break;

    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION: HandleFinger(event.tfinger); break;
    case SDL_SENSORUPDATE: HandleAcceleration(event.sensor.data); break;

    case SDL_JOYDEVICEADDED: OpenGamepadOrJoystick(event.jdevice.which); break;
    case SDL_JOYDEVICEREMOVED: InputQueue::Add([id = event.jdevice.which] { CloseGamepadOrJoystick(id); }); break;

    case SDL_CONTROLLERAXISMOTION:
        QueueDeviceChange(event.caxis.which, [motion = event.caxis](InputDevice& gamepad) { SetGamepadAxis(gamepad, motion.axis, motion.value); });
        break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: HandleGamepadButton(event.cbutton); break;

    case SDL_JOYAXISMOTION:
        QueueDeviceChange(event.jaxis.which, [motion = event.jaxis](InputDevice& device) { SetJoystickAxis(device, motion.axis, motion.value); });
        break;
    case SDL_JOYHATMOTION: QueueDeviceChange(event.jhat.which, [hat = event.jhat](InputDevice& device) { SetJoystickHat(device, hat.value); }); break;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
        QueueDeviceChange(event.jbutton.which, [button = event.jbutton](InputDevice& device) { SetJoystickButton(device, button.button, button.state); });
        break;
    default: break;
    }
}

} // namespace

void ListenToSystemInput() {
    Window::systemEvent.Add(HandleSystemEvent);
    if (!Window::IsOpen()) return;
    for (int i = 0; i < SDL_NumJoysticks(); ++i) OpenGamepadOrJoystick(i);
    OpenAccelerometer();
}

void ReadHeldGamepadControls() {
    if (!Window::IsOpen()) return;
    const auto devices = Devices::All(); // a copy, because a listener may add a device to the list
    for (const auto& device : devices) {
        SDL_GameController* gamepad = device->systemId < 0 ? nullptr : SDL_GameControllerFromInstanceID(device->systemId);
        if (!gamepad) continue;
        for (int i = 0; i < SDL_CONTROLLER_AXIS_MAX; ++i) SetGamepadAxis(*device, i, SDL_GameControllerGetAxis(gamepad, SDL_GameControllerAxis(i)));
        for (int i = 0; i < SDL_CONTROLLER_BUTTON_MAX; ++i) SetGamepadButton(*device, i, SDL_GameControllerGetButton(gamepad, SDL_GameControllerButton(i)));
    }
}

} // namespace engine
