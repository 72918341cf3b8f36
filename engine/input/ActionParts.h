#pragma once
#include "engine/input/ActionMaps.h"

#include <map>
#include <optional>

// The parts of an InputAction. An action has bindings; a binding has one or several controls, and may have interactions.
namespace engine {

std::optional<ActionType> FindActionType(const std::string& name); // returns nothing if there is no such type

// Returns what is wrong with a binding from a file, or an empty text. `composite` is the composite that the binding is part of, or null.
std::string FindBindingProblem(const BindingRecord& binding, const BindingRecord* composite);

// An interaction or a composite as it is written in a file: "MultiTap(tapDelay=0.2)" or only "Tap".
struct NameWithParameters {
    std::string name;
    std::map<std::string, float> parameters;
    float Get(const char* parameter, float defaultValue) const {
        const auto found = parameters.find(parameter);
        return found == parameters.end() ? defaultValue : found->second;
    }
};
std::vector<NameWithParameters> ParseNames(const std::string& text); // reads a list with commas, such as "MultiTap(tapDelay=0.2),Tap"

// The path of a binding, such as "<Gamepad>/leftStick/x". It can match several controls of several devices.
struct InputAction::Control {
    explicit Control(const BindingRecord& record);
    std::string deviceKind; // "Gamepad", or "*" for any device
    std::string pattern;    // a control such as "leftStick/x", in which "*" stands for any characters; or a purpose such as "{Submit}"
    std::string groups;     // control schemes that use this binding, separated by semicolons
    std::string part;       // what the control does in its composite, in lower case: "negative" or "up", for example
    bool IsOnDevice(const InputDevice& device) const;
    bool Matches(const InputDevice& device, std::string_view controlName) const;
};

// A way of pressing a control: a tap, or several taps in quick succession.
struct InputAction::Interaction {
    explicit Interaction(const NameWithParameters& settings);

    // ---- settings ----
    std::string name; // "Tap" or "MultiTap"
    int requiredTaps;
    float maxTapTime;  // seconds from pressing to releasing
    float maxTapDelay; // seconds from one tap to the next

    // ---- state ----
    enum class State { Waiting, Started, Completed, Failed };
    State state = State::Waiting;
    int tapCount = 0;
    bool isDown = false;
    double lastChangeTime = 0; // when the control was last pressed or released, in real seconds

    void HandlePressOrRelease(bool isPressed, double now); // `isPressed` is false if the control was released
    void CheckTimeLimit(double now); // the interaction fails if the player holds the control for too long, or waits too long for the next tap
};

// What moves an action: a single control, or a composite of several controls.
struct InputAction::Binding {
    explicit Binding(const BindingRecord& record);

    enum class Kind {
        Control,   // a single path, which can match several controls
        Axis,      // a composite of two controls: "negative" and "positive"
        Directions // a composite of four controls: "up", "down", "left" and "right"
    };
    Kind kind = Kind::Control;
    enum class Winner { Neither, Positive, Negative };
    Winner winner = Winner::Neither; // which side of an axis counts if the player holds both
    std::vector<Control> controls;
    std::vector<Interaction> interactions;

    // ---- state ----
    Vector3 value;
    bool isPressed = false;
    bool hasStartedInteraction = false; // true from the action's `started` event until `performed` or `canceled`
    void ResetInteractions();
};

} // namespace engine
