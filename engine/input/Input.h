#pragma once
#include "engine/math/Vector.h"
#include "engine/object/Event.h"

#include <string>
#include <vector>

// How input reaches the game:
//
// 1. SystemInput.cpp receives the events of keys, mouse, touches and gamepads from the windowing system. On-screen controls, play scripts and tests
//    create the same events with the Simulate functions of the class Input.
// 2. The events wait in the InputQueue until App::Frame calls Input::Update. So the state of all devices only changes at the start of a frame.
// 3. Input::Update sets the controls of the Devices. A control is a number, such as "leftStick/x" of the gamepad.
// 4. InputActions turn controls into what the player wants to do, such as "Steer" or "Horn"; see ActionMaps.h.
//
// The game drives its cars through InputActions. The class Input gives direct access to touches, mouse and keys, for the user interface and for
// developers' shortcuts.
namespace engine {

// A finger on the screen. While the left mouse button is held, the mouse is a touch, too, with the ID 0.
struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Cancelled };
    int id = 0;
    Phase phase = Phase::Began;
    Vector2 position; // pixels from the lower left corner of the window
    Vector2 startPosition;
    Vector2 delta;        // movement since the last frame
    double startTime = 0; // real seconds since the game started
};

// A key that is pressed, held or released.
struct KeyEvent {
    std::string key;       // name of the key's position on a US keyboard, as in bindings: "w", "space", "leftArrow", "numpadEnter"
    bool isDown = true;    // false if the key is released
    bool isRepeat = false; // true if the key was already down
    bool control = false;  // true while a Ctrl key is down
    bool shift = false;    // true while a Shift key is down
    std::string letter;    // what is printed on the key in the player's own keyboard layout; for shortcuts such as Ctrl+C
};

class Input {
public:
    static void Update(); // called by App::Frame after the window has received its events

    static const std::vector<Touch>& Touches(); // oldest touch first; a touch that has ended stays in the list for one frame
    static bool HasMouse();                     // true if a mouse has been used since the game started
    static Vector2 MousePosition();
    static Vector2 MouseWheel(); // notches in this frame; y is positive if the wheel turns away from the player
    static bool IsKeyDown(const std::string& key);
    static bool WasKeyPressed(const std::string& key);  // true if the key was pressed in this frame
    static bool WasKeyReleased(const std::string& key); // true if the key was released in this frame
    // Returns how gravity pulls the device, in g along the axes of the picture. If the device tilts to the right, x is positive. Returns zero if the
    // device has no accelerometer.
    static Vector3 Acceleration();

    static Event<const KeyEvent&> keyChanged;   // a key was pressed or released, or repeats because it is held
    static Event<const std::string&> textTyped; // UTF-8

    // These functions act as if a real device had sent the input. It takes effect at the next Update.
    static void SimulateKey(const std::string& key, bool isDown);
    static void SimulateText(const std::string& text);
    static void SimulateTouch(int id, Touch::Phase phase, Vector2 position); // the ID 0 is the mouse with its left button
    static void SimulateMouse(Vector2 position);
    static void SimulateWheel(Vector2 amount);
    static void SimulateAcceleration(Vector3 acceleration);
    // Sets any control that actions can be bound to: "<Joystick>/trigger" or "<Keyboard>/w". Without a device, the control belongs to the gamepad:
    // "leftStick/x" or "buttonSouth".
    static void SimulateControl(const std::string& control, float value);
};

} // namespace engine
