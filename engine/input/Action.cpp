#include "engine/input/ActionParts.h"
#include "engine/time/Time.h"

#include <algorithm>

namespace engine {

namespace {

constexpr float pressPoint = 0.5f, releasePoint = 0.375f; // of triggers; apart, so that a finger's tremble is no second press

bool IsHeld(float amount, bool wasHeld) { return amount >= (wasHeld ? releasePoint : pressPoint); }

bool IsStronger(Vector3 a, Vector3 b) { return a.LengthSquared() > b.LengthSquared(); }

} // namespace

InputAction::InputAction(InputActionMap& map, const ActionRecord& record)
    : name(record.name), type(FindActionType(record.type).value_or(ActionType::Value)), map(map), readsInitialState(record.initialStateCheck) {}
InputAction::~InputAction() = default;

void InputAction::AddBinding(const BindingRecord& record) {
    if (record.isPartOfComposite && !bindings.empty()) bindings.back()->controls.emplace_back(record);
    else bindings.push_back(std::make_unique<Binding>(record));
}

// ---- reading ----

bool InputAction::Takes(const Control& control, const Device& device) const {
    const std::vector<std::string>& kinds = map.asset.devices;
    if (!kinds.empty() && std::find(kinds.begin(), kinds.end(), device.kind) == kinds.end()) return false;
    const std::string& mask = map.asset.bindingMask;
    return mask.empty() || (";" + control.groups + ";").find(";" + mask + ";") != std::string::npos;
}

// The strongest of all controls that fit. Sticks and positions are told by their parts.
Vector3 InputAction::Read(const Control& control) const {
    Vector3 strongest;
    const auto consider = [&](Vector3 found) {
        if (IsStronger(found, strongest)) strongest = found;
    };
    for (const auto& device : Devices::All()) {
        if (!control.IsOnDevice(*device) || !Takes(control, *device)) continue;
        for (const auto& [controlName, amount] : device->controls) {
            if (control.Fits(*device, controlName)) consider({amount, 0, 0});
            if (!controlName.ends_with("/x")) continue;
            const std::string whole = controlName.substr(0, controlName.size() - 2);
            if (control.Fits(*device, whole)) consider({amount, device->Control(whole + "/y"), device->Control(whole + "/z")});
        }
    }
    return strongest;
}

Vector3 InputAction::Read(const Binding& binding) const {
    const auto part = [&](const char* partName) {
        float most = 0;
        for (const Control& control : binding.controls)
            if (control.part == partName) most = std::max(most, std::abs(Read(control).x));
        return most;
    };
    if (binding.kind == Binding::Kind::Axis) {
        const float negative = part("negative"), positive = part("positive");
        if (negative > 0 && positive > 0) return {binding.whichSideWins == 1 ? positive : binding.whichSideWins == 2 ? -negative : 0, 0, 0};
        return {positive - negative, 0, 0};
    }
    if (binding.kind == Binding::Kind::Directions) {
        const Vector3 direction{part("right") - part("left"), part("up") - part("down"), 0};
        return direction.LengthSquared() > 1 ? direction.Normalized() : direction;
    }
    return binding.controls.empty() ? Vector3() : Read(binding.controls.front());
}

// ---- following ----

// When the map is enabled.
void InputAction::ReadAll() {
    if (!readsInitialState) return;
    for (const auto& binding : bindings) {
        binding->value = Read(*binding);
        binding->isPressed = IsHeld(binding->value.Length(), false);
    }
    FollowPlain(UpdateValue());
}

void InputAction::Follow(const Device& device, const std::string& control) {
    const size_t slash = control.rfind('/');
    const std::string_view whole = std::string_view(control).substr(0, slash == std::string::npos ? 0 : slash);
    std::vector<Binding*> changed;
    for (const auto& binding : bindings) {
        const bool fits = std::any_of(binding->controls.begin(), binding->controls.end(), [&](const Control& own) {
            return Takes(own, device) && (own.Fits(device, control) || (!whole.empty() && own.Fits(device, whole)));
        });
        if (!fits) continue;
        if (type == ActionType::PassThrough) return PassOn(*binding, device, control);
        const Vector3 now = Read(*binding);
        if (now == binding->value) continue;
        binding->value = now;
        changed.push_back(binding.get());
    }
    if (changed.empty()) return;
    const bool hasChanged = UpdateValue();
    for (Binding* binding : changed) {
        const bool isHeld = IsHeld(binding->value.Length(), binding->isPressed);
        if (isHeld == binding->isPressed) continue;
        binding->isPressed = isHeld;
        FollowTime(*binding); // what has run out by now comes first
        for (Interaction& interaction : binding->interactions) interaction.Press(isHeld, Time::RealNow());
        Advance(*binding);
    }
    if (map.IsEnabled()) FollowPlain(hasChanged);
}

// Just the control that changed, whatever the others do.
void InputAction::PassOn(const Binding& binding, const Device& device, const std::string& control) {
    const std::string whole = control.substr(0, std::min(control.rfind('/'), control.size()));
    if (binding.kind != Binding::Kind::Control) value = Read(binding);
    else if (binding.controls.front().Fits(device, control)) value = {device.Control(control), 0, 0};
    else value = {device.Control(whole + "/x"), device.Control(whole + "/y"), device.Control(whole + "/z")};
    SetPressed(IsHeld(value.Length(), isPressed));
    Raise(performed, ActionPhase::Performed);
}

void InputAction::SetPressed(bool isHeld) {
    if (isHeld && !isPressed) pressedFrame = Devices::FrameIndex();
    isPressed = isHeld;
}

// The strongest binding counts.
bool InputAction::UpdateValue() {
    Vector3 strongest;
    for (const auto& binding : bindings)
        if (IsStronger(binding->value, strongest)) strongest = binding->value;
    SetPressed(IsHeld(strongest.Length(), isPressed));
    return !(std::exchange(value, strongest) == strongest);
}

// The default behaviour of the type, for the bindings without interactions.
void InputAction::FollowPlain(bool hasChanged) {
    Vector3 plain;
    for (const auto& binding : bindings)
        if (binding->interactions.empty() && IsStronger(binding->value, plain)) plain = binding->value;
    const bool wasActive = isPlainActive;
    isPlainActive = type == ActionType::Button ? IsHeld(plain.Length(), wasActive) : plain.LengthSquared() > 0;
    if (isPlainActive && !wasActive) {
        Raise(started, ActionPhase::Started);
        if (isPlainActive) Raise(performed, ActionPhase::Performed); // unless a listener has cancelled it
    } else if (!isPlainActive && wasActive) {
        Raise(canceled, ActionPhase::Waiting);
    } else if (isPlainActive && hasChanged && type == ActionType::Value) {
        Raise(performed, ActionPhase::Performed);
    }
}

void InputAction::FollowTime() {
    for (const auto& binding : bindings) FollowTime(*binding);
}

void InputAction::FollowTime(Binding& binding) {
    if (!binding.isUnderWay) return;
    for (Interaction& interaction : binding.interactions) interaction.Wait(Time::RealNow());
    Advance(binding);
}

// The first interaction that has not failed decides; so a double tap is waited for before a single one counts.
void InputAction::Advance(Binding& binding) {
    if (binding.interactions.empty()) return;
    using State = Interaction::State;
    const auto end = [&] {
        binding.isUnderWay = false;
        for (Interaction& interaction : binding.interactions) {
            interaction.state = State::Waiting;
            interaction.taps = 0;
        }
    };
    const bool hasBegun = std::any_of(binding.interactions.begin(), binding.interactions.end(), [](const auto& i) { return i.state != State::Waiting; });
    if (hasBegun && !binding.isUnderWay) {
        binding.isUnderWay = true;
        Raise(started, ActionPhase::Started);
        if (!binding.isUnderWay) return; // cancelled by a listener
    }
    const auto leading = std::find_if(binding.interactions.begin(), binding.interactions.end(), [](const auto& i) { return i.state != State::Failed; });
    if (leading == binding.interactions.end()) {
        end();
        Raise(canceled, ActionPhase::Waiting);
    } else if (leading->state == State::Completed) {
        const std::string completed = leading->name;
        end();
        Raise(performed, ActionPhase::Performed, completed);
        phase = isPlainActive ? ActionPhase::Performed : ActionPhase::Waiting;
    }
}

void InputAction::Cancel() {
    const bool wasUnderWay = isPlainActive || std::any_of(bindings.begin(), bindings.end(), [](const auto& binding) { return binding->isUnderWay; });
    for (const auto& binding : bindings) {
        binding->isUnderWay = binding->isPressed = false;
        binding->value = {};
        for (Interaction& interaction : binding->interactions) {
            interaction.state = Interaction::State::Waiting;
            interaction.taps = 0;
        }
    }
    SetPressed(false);
    isPlainActive = false;
    value = {};
    if (wasUnderWay) Raise(canceled, ActionPhase::Waiting);
    phase = ActionPhase::Waiting;
}

void InputAction::Raise(Event<const ActionContext&>& event, ActionPhase newPhase, const std::string& interaction) {
    phase = newPhase;
    event.Raise({*this, interaction});
}

} // namespace engine
