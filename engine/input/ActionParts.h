#pragma once
#include "engine/input/ActionMaps.h"

#include <map>
#include <optional>

// The inside of an action: the controls, composites and interactions of its bindings.
namespace engine {

std::optional<ActionType> FindActionType(const std::string& name);
std::string CheckBinding(const BindingRecord& binding, const BindingRecord* composite); // what is wrong with it, or nothing

// "MultiTap(tapDelay=0.2)"
struct NameWithParameters {
    std::string name;
    std::map<std::string, float> parameters;
    float Get(const char* parameter, float fallback) const {
        const auto found = parameters.find(parameter);
        return found == parameters.end() ? fallback : found->second;
    }
};
std::vector<NameWithParameters> ParseNames(const std::string& text); // separated by commas

struct InputAction::Control {
    explicit Control(const BindingRecord& record);
    std::string device;  // its kind, or "*"
    std::string control; // a path, where "*" stands for any characters; or a use, as "{Submit}"
    std::string groups;
    std::string part; // its role in a composite: "negative", "up", ...
    bool IsOnDevice(const Device& device) const;
    bool Fits(const Device& device, std::string_view name) const;
};

// A tap is a press and a release within `tapTime`; further ones may follow within `tapDelay` each.
struct InputAction::Interaction {
    explicit Interaction(const NameWithParameters& settings);
    enum class State { Waiting, Started, Completed, Failed };
    std::string name;
    int tapsWanted;
    float tapTime, tapDelay; // seconds
    State state = State::Waiting;
    int taps = 0;
    bool isDown = false;
    double since = 0; // the last press or release
    void Press(bool down, double now);
    void Wait(double now);
};

struct InputAction::Binding {
    explicit Binding(const BindingRecord& record);
    enum class Kind { Control, Axis, Directions };
    Kind kind = Kind::Control;
    int whichSideWins = 0; // of an axis, when both are held: 0 none, 1 the positive, 2 the negative
    std::vector<Control> controls;
    std::vector<Interaction> interactions;
    Vector3 value;
    bool isPressed = false;
    bool isUnderWay = false; // "started" was raised for its interactions
};

} // namespace engine
