#pragma once
#include "engine/data/Fields.h"
#include "engine/input/Devices.h"
#include "engine/object/Event.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What the player can do, apart from which controls do it. An asset holds maps, a map holds actions and the bindings
// of controls to them:
//
//     {"name": "Car", "maps": [{"name": "Player",
//       "actions": [{"name": "Steer", "type": "Value"}, {"name": "Horn", "type": "Button"}],
//       "bindings": [{"path": "<Keyboard>/h", "action": "Horn"},
//         {"path": "1DAxis", "action": "Steer", "isComposite": true},
//         {"name": "negative", "path": "<Keyboard>/a", "action": "Steer", "isPartOfComposite": true},
//         {"name": "positive", "path": "<Keyboard>/d", "action": "Steer", "isPartOfComposite": true}]}]}
//
// A path is a kind of device and a control: "<Gamepad>/leftStick/left", "<Touchscreen>/touch*/press", "*/{Submit}".
namespace engine {

class InputAction;
class InputActionMap;
class InputActionAsset;

enum class ActionType {
    Value,      // started when it leaves rest, performed at each change, cancelled when it is back at rest
    Button,     // started and performed when pressed, cancelled when released
    PassThrough // performed at each change of any control
};
enum class ActionPhase { Waiting, Started, Performed };

// What the listeners of an action get.
struct ActionContext {
    InputAction& action;
    std::string interaction; // "Tap" or "MultiTap", when that completed the action
};

// ---- as authored ----

struct ActionRecord {
    std::string name, type = "Value", id, expectedControlType, processors, interactions;
    bool initialStateCheck = false; // a control that is held when the map is enabled counts at once
    void Describe(Fields& fields);
};
struct BindingRecord {
    std::string name, id, path, interactions, processors, groups, action;
    bool isComposite = false, isPartOfComposite = false;
    void Describe(Fields& fields);
};
struct ControlScheme {
    struct Requirement {
        std::string devicePath;
        bool isOptional = false, isOR = false;
        void Describe(Fields& fields);
    };
    std::string name, bindingGroup;
    std::vector<Requirement> devices;
    void Describe(Fields& fields);
};

// ---- at work ----

class InputAction {
public:
    InputAction(InputActionMap& map, const ActionRecord& record);
    ~InputAction();

    const std::string name;
    const ActionType type;
    InputActionMap& map;
    Event<const ActionContext&> started, performed, canceled;

    float Value() const { return value.x; }
    Vector2 Value2() const { return {value.x, value.y}; }
    ActionPhase Phase() const { return phase; }
    bool IsPressed() const { return isPressed; }
    bool WasPressedThisFrame() const { return pressedFrame == Devices::FrameIndex(); }

private:
    friend class InputActionMap;
    friend class InputActionAsset;
    struct Control;     // one path
    struct Interaction; // a pattern of presses over time
    struct Binding;     // a control or a composite of several
    void AddBinding(const BindingRecord& record);
    bool Takes(const Control& control, const Device& device) const;
    Vector3 Read(const Control& control) const;
    Vector3 Read(const Binding& binding) const;
    void ReadAll();
    void Follow(const Device& device, const std::string& control);
    void PassOn(const Binding& binding, const Device& device, const std::string& control);
    void SetPressed(bool isHeld);
    bool UpdateValue();
    void FollowPlain(bool hasChanged);
    void FollowTime();
    void FollowTime(Binding& binding);
    void Advance(Binding& binding);
    void Cancel();
    void Raise(Event<const ActionContext&>& event, ActionPhase newPhase, const std::string& interaction = {});

    const bool readsInitialState;
    std::vector<std::unique_ptr<Binding>> bindings;
    Vector3 value;
    ActionPhase phase = ActionPhase::Waiting;
    bool isPressed = false;
    bool isPlainActive = false; // by the bindings without interactions
    int pressedFrame = -1;
};

// Listens only while it is enabled. Disabling it, or losing the keyboard, cancels what is held.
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
    InputAction* FindAction(std::string_view actionName) const;

private:
    friend class InputActionAsset;
    void ForEachAction(void (InputAction::*step)());
    bool isEnabled = false;
    int changeListener = 0, releaseListener = 0, updateListener = 0;
};

class InputActionAsset {
public:
    InputActionAsset() = default;
    InputActionAsset(const InputActionAsset&) = delete;
    InputActionAsset& operator=(const InputActionAsset&) = delete;
    ~InputActionAsset() { Disable(); }

    // None, with an error in the log that names the place, when something does not fit.
    static std::shared_ptr<InputActionAsset> FromJson(std::string_view json, const std::string& source);
    static std::shared_ptr<InputActionAsset> Load(const std::string& path); // its own copy each time

    std::string name;
    std::vector<std::shared_ptr<InputActionMap>> maps;
    std::vector<BindingRecord> bindings;
    std::vector<ControlScheme> controlSchemes;
    std::string bindingMask;          // only bindings of this group count; empty: all
    std::vector<std::string> devices; // only these kinds count; empty: all

    InputActionMap* FindMap(std::string_view mapName) const;
    InputAction* FindAction(std::string_view path) const; // "Steer" or "Player/Steer"
    void Enable();
    void Disable();
};

} // namespace engine
