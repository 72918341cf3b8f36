#include "engine/input/ActionParts.h"
#include "engine/time/Time.h"

#include <algorithm>

namespace engine {

// A trigger or stick counts as pressed when its value reaches `pressPoint`, and as released when it falls below `releasePoint`. The gap between the two
// keeps a trembling finger from pressing it several times.
static bool IsHeld(Vector3 value, bool wasHeld) {
    constexpr float pressPoint = 0.5f, releasePoint = 0.375f;
    return value.Length() >= (wasHeld ? releasePoint : pressPoint);
}

static Vector3 StrongerOf(Vector3 current, Vector3 candidate) { return candidate.LengthSquared() > current.LengthSquared() ? candidate : current; }

InputAction::InputAction(InputActionMap& map, const ActionRecord& record)
    : name(record.name), type(FindActionType(record.type).value_or(ActionType::Value)), map(map), readsInitialState(record.initialStateCheck) {}
InputAction::~InputAction() = default;

void InputAction::AddBinding(const BindingRecord& record) {
    const bool belongsToComposite = record.isPartOfComposite && !bindings.empty();
    if (belongsToComposite) bindings.back()->controls.emplace_back(record);
    else bindings.push_back(std::make_unique<Binding>(record));
}

// ---- reading the devices ----

bool InputAction::CanUse(const Control& control, const InputDevice& device) const {
    const std::vector<std::string>& deviceKinds = map.asset.devices;
    const bool isDeviceUsed = deviceKinds.empty() || std::find(deviceKinds.begin(), deviceKinds.end(), device.kind) != deviceKinds.end();
    if (!isDeviceUsed) return false;
    const std::string& requiredGroup = map.asset.bindingMask;
    if (requiredGroup.empty()) return true;
    const std::string groups = ";" + control.groups + ";"; // a semicolon on both sides of each group, so that only whole names match
    return groups.find(";" + requiredGroup + ";") != std::string::npos;
}

// Returns the values of "leftStick/x" and "leftStick/y" together. Positions and the accelerometer have such axes, too.
static Vector3 ReadAllAxes(const InputDevice& device, const std::string& stick) {
    return {device.Control(stick + "/x"), device.Control(stick + "/y"), device.Control(stick + "/z")};
}

// A path can match several controls, such as "press" of all fingers. Returns the value of the control that is furthest from 0.
Vector3 InputAction::ReadControl(const Control& control) const {
    constexpr std::string_view axisEnding = "/x";
    Vector3 strongest;
    for (const auto& device : Devices::All()) {
        if (!control.IsOnDevice(*device) || !CanUse(control, *device)) continue;
        for (const auto& [controlName, amount] : device->controls) {
            if (control.Matches(*device, controlName)) strongest = StrongerOf(strongest, {amount, 0, 0});
            if (!controlName.ends_with(axisEnding)) continue;
            const std::string stick = controlName.substr(0, controlName.size() - axisEnding.size());
            if (control.Matches(*device, stick)) strongest = StrongerOf(strongest, ReadAllAxes(*device, stick));
        }
    }
    return strongest;
}

// Several controls can have the same part in a composite: both A and the left arrow key can be "negative". Returns the highest of their values.
float InputAction::ReadPart(const Binding& composite, const char* partName) const {
    float strongest = 0;
    for (const Control& control : composite.controls)
        if (control.part == partName) strongest = std::max(strongest, std::abs(ReadControl(control).x));
    return strongest;
}

float InputAction::ReadAxis(const Binding& composite) const {
    const float negative = ReadPart(composite, "negative"), positive = ReadPart(composite, "positive");
    const bool areBothHeld = negative > 0 && positive > 0;
    if (!areBothHeld) return positive - negative;
    switch (composite.winner) {
    case Binding::Winner::Positive: return positive;
    case Binding::Winner::Negative: return -negative;
    case Binding::Winner::Neither: break;
    }
    return 0;
}

Vector3 InputAction::ReadDirections(const Binding& composite) const {
    const float x = ReadPart(composite, "right") - ReadPart(composite, "left");
    const float y = ReadPart(composite, "up") - ReadPart(composite, "down");
    const Vector3 direction{x, y, 0};
    return direction.LengthSquared() > 1 ? direction.Normalized() : direction; // diagonals are not stronger than other directions
}

Vector3 InputAction::ReadBinding(const Binding& binding) const {
    switch (binding.kind) {
    case Binding::Kind::Axis: return {ReadAxis(binding), 0, 0};
    case Binding::Kind::Directions: return ReadDirections(binding);
    case Binding::Kind::Control: break;
    }
    return ReadControl(binding.controls.front());
}

// ---- responding to changes ----

// Called when the map is enabled.
void InputAction::ReadInitialState() {
    if (!readsInitialState) return;
    for (const auto& binding : bindings) {
        binding->value = ReadBinding(*binding);
        binding->isPressed = IsHeld(binding->value, false);
    }
    const bool hasValueChanged = UpdateValue();
    RaisePlainEvents(hasValueChanged);
}

void InputAction::HandleControlChange(const InputDevice& device, const std::string& control) {
    const size_t slash = control.rfind('/');
    const std::string stick = slash == std::string::npos ? "" : control.substr(0, slash); // "leftStick" if the control is "leftStick/x"
    const auto isAffected = [&](const Control& boundControl) {
        const bool matches = boundControl.Matches(device, control) || (!stick.empty() && boundControl.Matches(device, stick));
        return matches && CanUse(boundControl, device);
    };

    std::vector<Binding*> changedBindings;
    for (const auto& binding : bindings) {
        if (std::none_of(binding->controls.begin(), binding->controls.end(), isAffected)) continue;
        if (type == ActionType::PassThrough) {
            HandlePassThroughChange(*binding, device, control);
            return;
        }
        const Vector3 newValue = ReadBinding(*binding);
        if (newValue == binding->value) continue;
        binding->value = newValue;
        changedBindings.push_back(binding.get());
    }
    if (changedBindings.empty()) return;

    const bool hasValueChanged = UpdateValue();
    for (Binding* binding : changedBindings) UpdatePress(*binding);
    if (map.IsEnabled()) RaisePlainEvents(hasValueChanged); // a listener may have disabled the map
}

// Gives the action the value of the control that has changed, even if another control is stronger.
void InputAction::HandlePassThroughChange(const Binding& binding, const InputDevice& device, const std::string& control) {
    const bool isSingleControl = binding.kind == Binding::Kind::Control;
    if (!isSingleControl) value = ReadBinding(binding);
    else if (binding.controls.front().Matches(device, control)) value = {device.Control(control), 0, 0};
    else value = ReadAllAxes(device, control.substr(0, control.rfind('/')));
    SetPressed(IsHeld(value, isPressed));
    Raise(performed);
}

// Gives the action the value of its strongest binding. Returns true if the value has changed.
bool InputAction::UpdateValue() {
    Vector3 strongest;
    for (const auto& binding : bindings) strongest = StrongerOf(strongest, binding->value);
    SetPressed(IsHeld(strongest, isPressed));
    const bool hasChanged = !(strongest == value);
    value = strongest;
    return hasChanged;
}

void InputAction::SetPressed(bool isHeld) {
    if (isHeld && !isPressed) pressedFrame = Devices::FrameIndex();
    isPressed = isHeld;
}

// ---- events of bindings without interactions ----

// Raises the events that ActionType describes. Only bindings without interactions count.
void InputAction::RaisePlainEvents(bool hasValueChanged) {
    Vector3 strongest;
    for (const auto& binding : bindings)
        if (binding->interactions.empty()) strongest = StrongerOf(strongest, binding->value);
    const bool wasActive = isPlainActive;
    isPlainActive = type == ActionType::Button ? IsHeld(strongest, wasActive) : strongest.LengthSquared() > 0;

    if (isPlainActive && !wasActive) {
        Raise(started);
        const bool wasCanceledByListener = !isPlainActive;
        if (!wasCanceledByListener) Raise(performed);
    } else if (!isPlainActive && wasActive) {
        Raise(canceled);
    } else if (isPlainActive && hasValueChanged && type == ActionType::Value) {
        Raise(performed);
    }
}

// ---- events of bindings with interactions ----

void InputAction::UpdatePress(Binding& binding) {
    const bool isHeld = IsHeld(binding.value, binding.isPressed);
    if (isHeld == binding.isPressed) return;
    binding.isPressed = isHeld;
    CheckTimeLimits(binding); // first, because this press must not count as the next tap if it comes too late
    for (Interaction& interaction : binding.interactions) interaction.HandlePressOrRelease(isHeld, Time::RealNow());
    RaiseInteractionEvents(binding);
}

void InputAction::CheckTimeLimits() {
    for (const auto& binding : bindings) CheckTimeLimits(*binding);
}

void InputAction::CheckTimeLimits(Binding& binding) {
    if (!binding.hasStartedInteraction) return;
    for (Interaction& interaction : binding.interactions) interaction.CheckTimeLimit(Time::RealNow());
    RaiseInteractionEvents(binding);
}

// The first interaction in the list that hasn't failed decides which event is raised. So with "MultiTap,Tap", a single tap only counts when it is too late
// for a second one.
void InputAction::RaiseInteractionEvents(Binding& binding) {
    using State = Interaction::State;
    const auto hasBegun = [](const Interaction& interaction) { return interaction.state != State::Waiting; };
    const auto hasNotFailed = [](const Interaction& interaction) { return interaction.state != State::Failed; };
    std::vector<Interaction>& interactions = binding.interactions;
    if (interactions.empty()) return;

    if (!binding.hasStartedInteraction && std::any_of(interactions.begin(), interactions.end(), hasBegun)) {
        binding.hasStartedInteraction = true;
        Raise(started);
        const bool wasCanceledByListener = !binding.hasStartedInteraction;
        if (wasCanceledByListener) return;
    }

    const auto deciding = std::find_if(interactions.begin(), interactions.end(), hasNotFailed);
    if (deciding == interactions.end()) {
        binding.ResetInteractions();
        Raise(canceled);
    } else if (deciding->state == State::Completed) {
        binding.ResetInteractions();
        Raise(performed, deciding->name);
    }
}

// ---- events of all bindings ----

void InputAction::Cancel() {
    const auto hasStartedInteraction = [](const auto& binding) { return binding->hasStartedInteraction; };
    const bool wasActive = isPlainActive || std::any_of(bindings.begin(), bindings.end(), hasStartedInteraction);
    for (const auto& binding : bindings) {
        binding->ResetInteractions();
        binding->isPressed = false;
        binding->value = {};
    }
    SetPressed(false);
    isPlainActive = false;
    value = {};
    if (wasActive) Raise(canceled);
}

void InputAction::Raise(Event<const ActionContext&>& event, const std::string& interaction) { event.Raise({*this, interaction}); }

} // namespace engine
