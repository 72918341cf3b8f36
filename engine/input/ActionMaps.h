#pragma once
#include "engine/data/Fields.h"
#include "engine/input/Devices.h"
#include "engine/object/Event.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// An action is something that players can do, such as "Steer" or "Horn". Its bindings say which controls the player can use for it. The game only reads
// actions, so it doesn't need to know whether the player uses a keyboard or a gamepad. The files in content/input/ define actions and bindings:
//
//     {"name": "Car", "maps": [{"name": "Player",
//       "actions": [{"name": "Steer", "type": "Value"}, {"name": "Horn", "type": "Button"}],
//       "bindings": [{"path": "<Keyboard>/h", "action": "Horn"},
//         {"path": "1DAxis", "action": "Steer", "isComposite": true},
//         {"name": "negative", "path": "<Keyboard>/a", "action": "Steer", "isPartOfComposite": true},
//         {"name": "positive", "path": "<Keyboard>/d", "action": "Steer", "isPartOfComposite": true}]}]}
//
// A binding's path is a kind of device and one of its controls: "<Gamepad>/leftStick/left". An asterisk stands for any device or any characters:
// "<Touchscreen>/touch*/press". A name in braces stands for a purpose instead of a certain control: "*/{Submit}" is the enter key on a keyboard and the
// lower button on a gamepad.
//
// A composite combines several controls into one value. In the example, the keys A and D together steer from -1 to 1. The parts of a composite directly
// follow it in the list.
namespace engine {

class InputAction;
class InputActionMap;
class InputActionAsset;

// The type of an action decides when the action raises its events.
enum class ActionType {
    Value,      // `started` and `performed` when the value leaves 0, `performed` again whenever it changes, `canceled` when it is back at 0
    Button,     // `started` and `performed` when the button is pressed, `canceled` when it is released
    PassThrough // `performed` whenever one of its controls changes; the action then has the value of that control
};

// Passed to the listeners of an action.
struct ActionContext {
    InputAction& action;
    std::string interaction; // "Tap" or "MultiTap" if the player has performed the action in this way; otherwise empty
};

// ---- the contents of a file ----

struct ActionRecord {
    std::string name, type = "Value", id, expectedControlType, processors, interactions;
    bool initialStateCheck = false; // true: a control that is already held when the map is enabled counts at once; false: it must change first
    void Describe(Fields& fields);
};
struct BindingRecord {
    std::string name, id, path, interactions, processors, groups, action;
    bool isComposite = false, isPartOfComposite = false;
    void Describe(Fields& fields);
};
// A set of devices that players use together, such as keyboard and mouse.
struct ControlScheme {
    struct Requirement {
        std::string devicePath;
        bool isOptional = false, isOR = false;
        void Describe(Fields& fields);
    };
    std::string name;
    std::string bindingGroup; // the bindings for these devices have this name in `groups`
    std::vector<Requirement> devices;
    void Describe(Fields& fields);
};

// ---- actions ----

class InputAction {
public:
    InputAction(InputActionMap& map, const ActionRecord& record);
    ~InputAction();

    const std::string name;
    const ActionType type;
    InputActionMap& map;
    Event<const ActionContext&> started, performed, canceled; // ActionType says when they are raised

    float Value() const { return value.x; }
    Vector2 Value2D() const { return {value.x, value.y}; } // for sticks and positions
    bool IsPressed() const { return isPressed; }
    bool WasPressedThisFrame() const { return pressedFrame == Devices::FrameIndex(); }

private:
    friend class InputActionMap;
    friend class InputActionAsset;
    struct Control; // these three are explained in ActionParts.h
    struct Interaction;
    struct Binding;

    void AddBinding(const BindingRecord& record);

    // ---- called by the map ----
    void ReadInitialState();
    void HandleControlChange(const InputDevice& device, const std::string& control);
    void CheckTimeLimits();
    void Cancel();

    // ---- reading the devices ----
    bool CanUse(const Control& control, const InputDevice& device) const; // false if `bindingMask` or `devices` of the asset exclude the control
    Vector3 ReadControl(const Control& control) const;
    float ReadPart(const Binding& composite, const char* partName) const;
    float ReadAxis(const Binding& composite) const;
    Vector3 ReadDirections(const Binding& composite) const;
    Vector3 ReadBinding(const Binding& binding) const;

    // ---- responding to changes ----
    void HandlePassThroughChange(const Binding& binding, const InputDevice& device, const std::string& control);
    bool UpdateValue(); // returns true if the value has changed
    void SetPressed(bool isHeld);
    void RaisePlainEvents(bool hasValueChanged);
    void UpdatePress(Binding& binding);
    void CheckTimeLimits(Binding& binding);
    void RaiseInteractionEvents(Binding& binding);
    void Raise(Event<const ActionContext&>& event, const std::string& interaction = {});

    const bool readsInitialState;
    std::vector<std::unique_ptr<Binding>> bindings;
    Vector3 value; // buttons and single axes only use x
    bool isPressed = false;
    int pressedFrame = -1;      // Devices::FrameIndex when the action was last pressed
    bool isPlainActive = false; // true while a binding without interactions is held
};

// A group of actions that are switched on and off together, such as those for driving. Its actions only respond while it is enabled. When the map is
// disabled or the window loses the focus, all actions that are held are canceled.
class InputActionMap : public std::enable_shared_from_this<InputActionMap> {
public:
    InputActionMap(InputActionAsset& asset, std::string name) : name(std::move(name)), asset(asset) {}
    ~InputActionMap();

    const std::string name;
    InputActionAsset& asset;
    std::vector<std::unique_ptr<InputAction>> actions;

    void Enable();
    void Disable();
    bool IsEnabled() const { return isEnabled; }
    InputAction* FindAction(std::string_view actionName) const; // returns null if there is no such action

private:
    friend class InputActionAsset;
    void HandleControlChange(const InputDevice& device, const std::string& control);
    void ForEachAction(void (InputAction::*function)());
    void StopListening();

    bool isEnabled = false;
    int changeListener = 0, releaseListener = 0, updateListener = 0;
};

// The contents of a file in content/input/.
class InputActionAsset {
public:
    InputActionAsset() = default;
    InputActionAsset(const InputActionAsset&) = delete;
    InputActionAsset& operator=(const InputActionAsset&) = delete;
    ~InputActionAsset() { Disable(); }

    // If the JSON isn't valid, these functions log an error that names the faulty place, and return null. `source` is the file's name for this error.
    static std::shared_ptr<InputActionAsset> FromJson(std::string_view json, const std::string& source);
    static std::shared_ptr<InputActionAsset> Load(const std::string& path); // returns a new object each time

    std::string name;
    std::vector<std::shared_ptr<InputActionMap>> maps;
    std::vector<BindingRecord> bindings;
    std::vector<ControlScheme> controlSchemes;
    std::string bindingMask;          // if set, only bindings of this group are used
    std::vector<std::string> devices; // if set, only devices of these kinds are used, such as "Gamepad"

    InputActionMap* FindMap(std::string_view mapName) const; // returns null if there is no such map
    InputAction* FindAction(std::string_view path) const;    // accepts "Steer" or "Player/Steer"; returns null if there is no such action
    void Enable();                                           // enables all maps
    void Disable();
};

} // namespace engine
