#pragma once
#include "engine/math/Vector.h"
#include "engine/object/Event.h"

#include <string>
#include <vector>

namespace engine {

// A finger on the screen. The mouse counts as one while a button is held; its id is 0.
struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Cancelled };
    int id = 0;
    Phase phase = Phase::Began;
    Vector2 position; // pixels from the lower left corner of the window
    Vector2 startPosition;
    Vector2 delta;        // since the last frame
    double startTime = 0; // real seconds
};

struct KeyPress {
    std::string key; // as in bindings: "w", "space", "escape", "leftArrow", "backspace", "enter", "numpadEnter"
    bool isDown = true;
    bool isRepeat = false;
    bool control = false, shift = false;
    std::string letter; // or sign, that the keyboard layout has there: for shortcuts, which go by what is written on the keys
};

// The devices as they are this frame. Simulated ones are taken in exactly like real ones, at the next Update.
class Input {
public:
    static void Update(); // for the frame loop, after the window's events

    static const std::vector<Touch>& Touches(); // in order of first contact; ended ones show for one frame
    static bool HasMouse();
    static Vector2 MousePosition();
    static Vector2 MouseWheel();
    static bool IsKeyDown(const std::string& key);
    static bool WasKeyPressed(const std::string& key); // in this frame
    static bool WasKeyReleased(const std::string& key);
    static Vector3 Acceleration(); // of the device, in g; zero without a sensor

    static Event<const KeyPress&> keyChanged;   // repeats included
    static Event<const std::string&> textTyped; // UTF-8, as the keyboard layout makes it

    static void SimulateKey(const std::string& key, bool isDown);
    static void SimulateText(const std::string& text);
    static void SimulateTouch(int id, Touch::Phase phase, Vector2 position); // 0 is the mouse with its left button
    static void SimulateMouse(Vector2 position);
    static void SimulateWheel(Vector2 amount);
    static void SimulateAcceleration(Vector3 acceleration);
    // Any control that can be bound: "leftStick/x" or "buttonSouth" of a gamepad, "<Joystick>/trigger", "<Keyboard>/w".
    static void SimulateAxis(const std::string& control, float value);
};

} // namespace engine
