#include "engine/input/Input.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/input/Devices.h"
#include "engine/input/InputQueue.h"
#include "engine/input/KeyNames.h"
#include "engine/input/SystemInput.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <map>
#include <set>
#include <variant>

namespace engine {

Event<const KeyEvent&> Input::keyChanged;
Event<const std::string&> Input::textTyped;

namespace {

struct KeyReport {
    std::string key;
    bool isDown, isRepeat;
    std::string letter; // what is printed on the key; if empty, `key` is used instead
};
struct TouchReport {
    int id;
    Touch::Phase phase;
    Vector2 position;
};
struct MouseReport {
    Vector2 position;
};
using OtherReport = std::function<void()>; // input that is too rare to have a type of its own
using Report = std::variant<KeyReport, TouchReport, MouseReport, OtherReport>;

std::vector<Report> pendingReports; // input that waits for the next Input::Update
std::vector<Touch> touches;
std::set<int> delayedTouches;                    // IDs of touches with a report that waits for the next frame; their later reports must wait, too
std::set<std::string> pressedKeys, releasedKeys; // keys that were pressed or released in this frame
Vector2 mousePosition, mouseWheel;
bool hasMouse = false;

// ---- mouse ----

// The two controls that hold a position, such as "scroll/x" and "scroll/y". Their names are stored, because they are needed in every frame.
struct PositionControls {
    std::string x, y;
    explicit PositionControls(const std::string& name) : x(name + "/x"), y(name + "/y") {}
    void Set(InputDevice& device, Vector2 position) const {
        Devices::SetControl(device, x, position.x);
        Devices::SetControl(device, y, position.y);
    }
};
const PositionControls mousePositionControls("position"), scrollControls("scroll");

void MoveMouse(Vector2 position) {
    hasMouse = true;
    mousePosition = position;
    mousePositionControls.Set(Devices::Default("Mouse"), position);
}

// ---- touches ----

bool HasEnded(const Touch& touch) { return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Cancelled; }

Touch* FindTouch(int id) {
    const auto found = std::find_if(touches.begin(), touches.end(), [&](const Touch& touch) { return touch.id == id; });
    return found == touches.end() ? nullptr : &*found;
}

// The controls of the touchscreen that belong to one finger, such as "touch0/press".
struct FingerControls {
    PositionControls position;
    std::string press, tap;
    explicit FingerControls(const std::string& name) : position(name + "/position"), press(name + "/press"), tap(name + "/tap") {}

    void Set(const Touch& touch) const {
        constexpr float maxTapTime = 0.2f; // seconds
        InputDevice& touchscreen = Devices::Default("Touchscreen");
        position.Set(touchscreen, touch.position);
        Devices::SetControl(touchscreen, press, !HasEnded(touch));
        const bool isTap = touch.phase == Touch::Phase::Ended && Time::RealNow() - touch.startTime <= maxTapTime;
        if (!isTap) return;
        Devices::SetControl(touchscreen, tap, 1);
        Devices::SetControl(touchscreen, tap, 0);
    }
};

const FingerControls& ControlsOfFinger(int id) {
    static std::map<int, FingerControls> controlsById;
    const auto known = controlsById.find(id);
    if (known != controlsById.end()) return known->second;
    const std::string name = "touch" + std::to_string(id - 1); // fingers are numbered from 1, but their controls from 0
    return controlsById.emplace(id, name).first->second;
}

void SetTouchControls(const Touch& touch) {
    if (touch.id == 0) {
        MoveMouse(touch.position);
        Devices::SetControl(Devices::Default("Mouse"), "leftButton", !HasEnded(touch));
        return;
    }
    static const FingerControls primaryTouchControls("primaryTouch");
    const bool isPrimary = touch.id == touches.front().id; // the finger that has been down for the longest time
    ControlsOfFinger(touch.id).Set(touch);
    if (isPrimary) primaryTouchControls.Set(touch);
}

// ---- keys ----

// Bindings can use "shift", "ctrl" and "alt" for either of the two keys. Updates this control when the left or the right key has changed.
void UpdateCombinedKey(InputDevice& keyboard, const std::string& changedKey) {
    struct Pair {
        const char *left, *right, *either;
    };
    constexpr Pair pairs[] = {{"leftShift", "rightShift", "shift"}, {"leftCtrl", "rightCtrl", "ctrl"}, {"leftAlt", "rightAlt", "alt"}};
    for (const Pair& pair : pairs) {
        if (changedKey != pair.left && changedKey != pair.right) continue;
        Devices::SetControl(keyboard, pair.either, std::max(keyboard.Control(pair.left), keyboard.Control(pair.right)));
    }
}

// Called when the window loses the focus. The system no longer reports to it which keys and fingers are released.
void ReleaseEverything() {
    for (Touch& touch : touches)
        if (!HasEnded(touch)) touch.phase = Touch::Phase::Cancelled;
    for (const auto& [key, value] : Devices::Default("Keyboard").controls)
        if (value > 0) releasedKeys.insert(key);
    Devices::ReleaseAll();
}

// ---- applying reports ----

// The Apply functions make the change that a report describes. They return false if the report has to wait for the next frame.

bool Apply(const KeyReport& report) {
    InputDevice& keyboard = Devices::Default("Keyboard");
    const bool wasDown = keyboard.Control(report.key) > 0;
    if (!report.isDown && !wasDown) return true; // the key was already released when the window lost the focus
    if (report.isDown && !wasDown) pressedKeys.insert(report.key);
    if (!report.isDown) releasedKeys.insert(report.key);
    Devices::SetControl(keyboard, report.key, report.isDown);
    UpdateCombinedKey(keyboard, report.key);

    KeyEvent event;
    event.key = report.key;
    event.isDown = report.isDown;
    event.isRepeat = report.isRepeat || (report.isDown && wasDown);
    event.control = keyboard.Control("ctrl") > 0;
    event.shift = keyboard.Control("shift") > 0;
    event.letter = report.letter.empty() ? report.key : report.letter;
    Input::keyChanged.Raise(event);
    return true;
}

// Each touch begins and ends in different frames, so that components notice even a very quick tap.
bool Apply(const TouchReport& report) {
    if (delayedTouches.contains(report.id)) return false;
    Touch* touch = FindTouch(report.id);
    const bool begins = report.phase == Touch::Phase::Began;
    const bool ends = report.phase == Touch::Phase::Ended || report.phase == Touch::Phase::Cancelled;
    const bool beganInThisFrame = touch && touch->phase == Touch::Phase::Began;
    const bool endedInThisFrame = touch && HasEnded(*touch);
    if ((begins && endedInThisFrame) || (ends && beganInThisFrame)) {
        delayedTouches.insert(report.id);
        return false;
    }

    const bool isDown = touch && !endedInThisFrame;
    const bool beginsTwice = begins && isDown;
    const bool hasNoTouch = !begins && !isDown; // the touch was cancelled before, or the mouse moves while its left button is up
    if (beginsTwice || hasNoTouch) return true;
    if (begins) {
        touches.push_back({report.id, report.phase, report.position, report.position, {}, Time::RealNow()});
        touch = &touches.back();
    }
    touch->delta += report.position - touch->position;
    touch->position = report.position;
    if (touch->phase != Touch::Phase::Began) touch->phase = report.phase;
    SetTouchControls(*touch);
    return true;
}

bool Apply(const MouseReport& report) {
    MoveMouse(report.position);
    return true;
}

bool Apply(const OtherReport& report) {
    report();
    return true;
}

void StartListening() {
    ListenToSystemInput();
    Window::focusChanged.Add([](bool hasFocus) { InputQueue::Add(hasFocus ? ReadHeldGamepadControls : ReleaseEverything); });
}

// Removes everything that lasts only for one frame.
void ClearLastFrame() {
    pressedKeys.clear();
    releasedKeys.clear();
    delayedTouches.clear();
    std::erase_if(touches, HasEnded);
    for (Touch& touch : touches) {
        touch.phase = Touch::Phase::Stationary;
        touch.delta = {};
    }
    mouseWheel = {};
    scrollControls.Set(Devices::Default("Mouse"), {});
}

} // namespace

void Input::Update() {
    static bool isListening = false;
    if (!isListening) {
        isListening = true;
        StartListening();
    }

    Devices::BeginUpdate();
    ClearLastFrame();
    const std::vector<Report> reports = std::exchange(pendingReports, {});
    std::vector<Report> delayedReports;
    for (const Report& report : reports) {
        const bool isApplied = std::visit([](const auto& typedReport) { return Apply(typedReport); }, report);
        if (!isApplied) delayedReports.push_back(report);
    }
    pendingReports.insert(pendingReports.begin(), delayedReports.begin(), delayedReports.end()); // before newer reports that were added meanwhile
    Devices::EndUpdate();
}

// ---- the queue ----

void InputQueue::Add(std::function<void()> change) { pendingReports.emplace_back(std::move(change)); }
void InputQueue::AddKey(const std::string& key, bool isDown, bool isRepeat, const std::string& letter) {
    pendingReports.emplace_back(KeyReport{key, isDown, isRepeat, letter});
}
void InputQueue::AddTouch(int id, Touch::Phase phase, Vector2 position) { pendingReports.emplace_back(TouchReport{id, phase, position}); }
void InputQueue::AddMouse(Vector2 position) {
    pendingReports.emplace_back(MouseReport{position});
    AddTouch(0, Touch::Phase::Moved, position); // has no effect unless the left button is held
}
void InputQueue::AddMouseButton(const std::string& button, bool isDown) {
    Add([=] { Devices::SetControl(Devices::Default("Mouse"), button, isDown); });
}

// ---- the current state ----

const std::vector<Touch>& Input::Touches() { return touches; }
bool Input::HasMouse() { return hasMouse; }
Vector2 Input::MousePosition() { return mousePosition; }
Vector2 Input::MouseWheel() { return mouseWheel; }
bool Input::IsKeyDown(const std::string& key) { return Devices::Default("Keyboard").Control(key) > 0; }
bool Input::WasKeyPressed(const std::string& key) { return pressedKeys.contains(key); }
bool Input::WasKeyReleased(const std::string& key) { return releasedKeys.contains(key); }

Vector3 Input::Acceleration() {
    const InputDevice& sensor = Devices::Default("Accelerometer");
    return {sensor.Control("acceleration/x"), sensor.Control("acceleration/y"), sensor.Control("acceleration/z")};
}

// ---- simulated input ----

void Input::SimulateKey(const std::string& key, bool isDown) {
    if (!IsKeyName(key)) return LogError("Input: there is no key \"", key, "\".");
    InputQueue::AddKey(key, isDown);
}
void Input::SimulateText(const std::string& text) {
    InputQueue::Add([=] { textTyped.Raise(text); });
}
void Input::SimulateTouch(int id, Touch::Phase phase, Vector2 position) { InputQueue::AddTouch(id, phase, position); }
void Input::SimulateMouse(Vector2 position) { InputQueue::AddMouse(position); }
void Input::SimulateWheel(Vector2 amount) {
    InputQueue::Add([=] {
        mouseWheel += amount;
        scrollControls.Set(Devices::Default("Mouse"), mouseWheel);
    });
}
void Input::SimulateAcceleration(Vector3 acceleration) {
    InputQueue::Add([=] {
        InputDevice& sensor = Devices::Default("Accelerometer");
        Devices::SetControl(sensor, "acceleration/x", acceleration.x);
        Devices::SetControl(sensor, "acceleration/y", acceleration.y);
        Devices::SetControl(sensor, "acceleration/z", acceleration.z);
    });
}
void Input::SimulateControl(const std::string& control, float value) {
    std::string deviceKind = "Gamepad";
    std::string controlName = control;
    const size_t kindEnd = control.starts_with('<') ? control.find(">/") : std::string::npos;
    if (kindEnd != std::string::npos) {
        deviceKind = control.substr(1, kindEnd - 1);
        controlName = control.substr(kindEnd + 2);
    }
    if (deviceKind == "Keyboard") SimulateKey(controlName, value > 0);
    else InputQueue::Add([=] { Devices::SetControl(Devices::Default(deviceKind), controlName, value); });
}

} // namespace engine
