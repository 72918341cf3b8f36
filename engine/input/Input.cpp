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

Event<const KeyPress&> Input::keyChanged;
Event<const std::string&> Input::textTyped;

namespace {

struct KeyReport {
    std::string key;
    bool isDown, isRepeat;
    std::string letter;
};
struct TouchReport {
    int id;
    Touch::Phase phase;
    Vector2 position;
};
struct MouseReport {
    Vector2 position;
};
using OtherReport = std::function<void()>; // what comes seldom
using Report = std::variant<KeyReport, TouchReport, MouseReport, OtherReport>;
std::vector<Report> pending;
std::vector<Touch> touches;
std::set<int> waitingTouches;                    // whose later reports wait too, to stay in order
std::set<std::string> pressedKeys, releasedKeys; // in this frame
Vector2 mousePosition, mouseWheel;
bool hasMouse = false;

constexpr float longestTap = 0.2f; // seconds

bool IsOver(const Touch& touch) { return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Cancelled; }

Touch* FindTouch(int id) {
    const auto found = std::find_if(touches.begin(), touches.end(), [&](const Touch& touch) { return touch.id == id; });
    return found == touches.end() ? nullptr : &*found;
}

// The names of a position's two controls.
struct PositionControls {
    std::string x, y;
    explicit PositionControls(const std::string& control) : x(control + "/x"), y(control + "/y") {}
    void Set(Device& device, Vector2 position) const {
        Devices::Set(device, x, position.x);
        Devices::Set(device, y, position.y);
    }
};
const PositionControls mousePositionControls("position"), scrollControls("scroll");

struct TouchControls {
    PositionControls position;
    std::string press, tap;
    explicit TouchControls(const std::string& name) : position(name + "/position"), press(name + "/press"), tap(name + "/tap") {}
    void Report(const Touch& touch) const {
        Device& screen = Devices::Own("Touchscreen");
        position.Set(screen, touch.position);
        Devices::Set(screen, press, !IsOver(touch));
        if (touch.phase != Touch::Phase::Ended || Time::RealNow() - touch.startTime > longestTap) return;
        Devices::Set(screen, tap, 1);
        Devices::Set(screen, tap, 0);
    }
};
const TouchControls& ControlsOfFinger(int id) {
    static std::map<int, TouchControls> fingers;
    const auto known = fingers.find(id);
    return known != fingers.end() ? known->second : fingers.emplace(id, "touch" + std::to_string(id - 1)).first->second;
}

void MoveMouse(Vector2 position) {
    hasMouse = true;
    mousePosition = position;
    mousePositionControls.Set(Devices::Own("Mouse"), position);
}

void ReportTouch(const Touch& touch) {
    if (touch.id == 0) {
        MoveMouse(touch.position);
        return Devices::Set(Devices::Own("Mouse"), "leftButton", !IsOver(touch));
    }
    static const TouchControls primary("primaryTouch");
    const bool isPrimary = touch.id == touches.front().id;
    ControlsOfFinger(touch.id).Report(touch);
    if (isPrimary) primary.Report(touch);
}

// A finger shows one phase a frame, so that nobody misses a quick tap. False: the report has to wait for the next one.
bool TakeTouch(int id, Touch::Phase phase, Vector2 position) {
    if (waitingTouches.contains(id)) return false;
    Touch* touch = FindTouch(id);
    const bool isNew = phase == Touch::Phase::Began;
    const bool isEnd = phase == Touch::Phase::Ended || phase == Touch::Phase::Cancelled;
    if (touch && ((isNew && IsOver(*touch)) || (isEnd && touch->phase == Touch::Phase::Began))) {
        waitingTouches.insert(id);
        return false;
    }
    if (!touch && !isNew) return true; // it was cancelled meanwhile
    if (touch && (isNew || IsOver(*touch))) return true;
    if (!touch) touch = &touches.emplace_back(Touch{id, phase, position, position, {}, Time::RealNow()});
    touch->delta += position - touch->position;
    touch->position = position;
    if (touch->phase != Touch::Phase::Began) touch->phase = phase;
    ReportTouch(Touch(*touch));
    return true;
}

void BeginFrame() {
    Devices::BeginUpdate();
    pressedKeys.clear();
    releasedKeys.clear();
    waitingTouches.clear();
    std::erase_if(touches, IsOver);
    for (Touch& touch : touches) {
        touch.phase = Touch::Phase::Stationary;
        touch.delta = {};
    }
    mouseWheel = {};
    scrollControls.Set(Devices::Own("Mouse"), {});
}

// "shift" stands for either of the two.
void UpdateEitherOf(Device& keyboard, const std::string& key) {
    for (const char* pair : {"Shift", "Ctrl", "Alt"}) {
        if (key != std::string("left") + pair && key != std::string("right") + pair) continue;
        std::string either(pair);
        either.front() = char(either.front() - 'A' + 'a');
        Devices::Set(keyboard, either, std::max(keyboard.Control(std::string("left") + pair), keyboard.Control(std::string("right") + pair)));
    }
}

void TakeKey(const KeyReport& report) {
    const auto& [key, isDown, isRepeat, letter] = report;
    Device& keyboard = Devices::Own("Keyboard");
    const bool wasDown = keyboard.Control(key) > 0;
    if (!isDown && !wasDown) return; // it was let go when the window lost the keyboard
    if (isDown != wasDown) (isDown ? pressedKeys : releasedKeys).insert(key);
    Devices::Set(keyboard, key, isDown);
    UpdateEitherOf(keyboard, key);
    Input::keyChanged.Raise(
        {key, isDown, isRepeat || (isDown && wasDown), keyboard.Control("ctrl") > 0, keyboard.Control("shift") > 0, letter.empty() ? key : letter});
}

void LetEverythingGo() {
    for (Touch& touch : touches)
        if (!IsOver(touch)) touch.phase = Touch::Phase::Cancelled;
    for (const auto& [key, value] : Devices::Own("Keyboard").controls)
        if (value > 0) releasedKeys.insert(key);
    Devices::ReleaseAll();
}

// False: it has to wait for the next frame.
bool Take(const KeyReport& report) {
    TakeKey(report);
    return true;
}
bool Take(const TouchReport& report) { return TakeTouch(report.id, report.phase, report.position); }
bool Take(const MouseReport& report) {
    MoveMouse(report.position);
    return true;
}
bool Take(const OtherReport& report) {
    report();
    return true;
}

void Listen() {
    ListenToSystemInput();
    Window::focusChanged.Add([](bool hasFocus) { InputQueue::Add(hasFocus ? ReadHeldGamepadControls : LetEverythingGo); });
}

} // namespace

void InputQueue::Add(std::function<void()> change) { pending.emplace_back(std::move(change)); }
void InputQueue::AddKey(const std::string& key, bool isDown, bool isRepeat, const std::string& letter) {
    pending.emplace_back(KeyReport{key, isDown, isRepeat, letter});
}
void InputQueue::AddTouch(int id, Touch::Phase phase, Vector2 position) { pending.emplace_back(TouchReport{id, phase, position}); }
void InputQueue::AddMouse(Vector2 position) {
    pending.emplace_back(MouseReport{position});
    AddTouch(0, Touch::Phase::Moved, position); // nothing, unless the button is held
}
void InputQueue::AddMouseButton(const std::string& button, bool isDown) {
    Add([=] { Devices::Set(Devices::Own("Mouse"), button, isDown); });
}

void Input::Update() {
    static const bool isListening = (Listen(), true);
    (void)isListening;
    BeginFrame();
    const std::vector<Report> reports = std::exchange(pending, {});
    std::vector<Report> waiting;
    for (const Report& report : reports)
        if (!std::visit([](const auto& one) { return Take(one); }, report)) waiting.push_back(report);
    pending.insert(pending.begin(), waiting.begin(), waiting.end());
    Devices::EndUpdate();
}

const std::vector<Touch>& Input::Touches() { return touches; }
bool Input::HasMouse() { return hasMouse; }
Vector2 Input::MousePosition() { return mousePosition; }
Vector2 Input::MouseWheel() { return mouseWheel; }
bool Input::IsKeyDown(const std::string& key) { return Devices::Own("Keyboard").Control(key) > 0; }
bool Input::WasKeyPressed(const std::string& key) { return pressedKeys.contains(key); }
bool Input::WasKeyReleased(const std::string& key) { return releasedKeys.contains(key); }

Vector3 Input::Acceleration() {
    const Device& sensor = Devices::Own("Accelerometer");
    return {sensor.Control("acceleration/x"), sensor.Control("acceleration/y"), sensor.Control("acceleration/z")};
}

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
        scrollControls.Set(Devices::Own("Mouse"), mouseWheel);
    });
}
void Input::SimulateAcceleration(Vector3 acceleration) {
    InputQueue::Add([=] {
        Device& sensor = Devices::Own("Accelerometer");
        Devices::Set(sensor, "acceleration/x", acceleration.x);
        Devices::Set(sensor, "acceleration/y", acceleration.y);
        Devices::Set(sensor, "acceleration/z", acceleration.z);
    });
}
void Input::SimulateAxis(const std::string& control, float value) {
    const size_t end = control.starts_with('<') ? control.find(">/") : std::string::npos;
    const std::string kind = end == std::string::npos ? "Gamepad" : control.substr(1, end - 1);
    const std::string name = end == std::string::npos ? control : control.substr(end + 2);
    if (kind == "Keyboard") return SimulateKey(name, value > 0);
    InputQueue::Add([=] { Devices::Set(Devices::Own(kind), name, value); });
}

} // namespace engine
