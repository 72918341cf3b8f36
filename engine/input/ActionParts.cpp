#include "engine/input/ActionParts.h"

#include <algorithm>
#include <sstream>

namespace engine {

namespace {

// What a control is for, whatever the device.
struct Use {
    const char *use, *device, *control;
};
constexpr Use uses[] = {{"{Submit}", "Keyboard", "enter"},          {"{Submit}", "Gamepad", "buttonSouth"},     {"{Submit}", "Joystick", "trigger"},
                        {"{Cancel}", "Keyboard", "escape"},         {"{Cancel}", "Gamepad", "buttonEast"},      {"{PrimaryAction}", "Gamepad", "buttonSouth"},
                        {"{PrimaryAction}", "Joystick", "trigger"}, {"{PrimaryAction}", "Mouse", "leftButton"}, {"{Primary2DAxis}", "Gamepad", "leftStick"},
                        {"{Primary2DAxis}", "Joystick", "stick"},   {"{Hatswitch}", "Gamepad", "dpad"},         {"{Hatswitch}", "Joystick", "hatswitch"}};

bool MatchesPattern(std::string_view pattern, std::string_view text) {
    const size_t star = pattern.find('*');
    if (star == std::string_view::npos) return pattern == text;
    if (!text.starts_with(pattern.substr(0, star))) return false;
    for (size_t i = star; i <= text.size(); ++i)
        if (MatchesPattern(pattern.substr(star + 1), text.substr(i))) return true;
    return false;
}

constexpr const char* axisParts[] = {"negative", "positive"};
constexpr const char* directionParts[] = {"up", "down", "left", "right"};

std::string Lower(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return text;
}

} // namespace

std::optional<ActionType> FindActionType(const std::string& name) {
    if (name == "Value") return ActionType::Value;
    if (name == "Button") return ActionType::Button;
    if (name == "PassThrough") return ActionType::PassThrough;
    return {};
}

std::string CheckBinding(const BindingRecord& binding, const BindingRecord* composite) {
    for (const NameWithParameters& interaction : ParseNames(binding.interactions))
        if (interaction.name != "Tap" && interaction.name != "MultiTap") return "there is no interaction \"" + interaction.name + "\"";
    if (binding.isComposite) {
        const auto names = ParseNames(binding.path);
        const bool isKnown = names.size() == 1 && (names[0].name == "1DAxis" || names[0].name == "2DVector" || names[0].name == "Dpad");
        return isKnown ? "" : "there is no such composite";
    }
    if (binding.path.find('/') == std::string::npos) return "expected a device and a control, as in \"<Keyboard>/w\"";
    if (!binding.isPartOfComposite || !composite) return "";
    const bool isAxis = composite->path.starts_with("1DAxis");
    const std::string part = Lower(binding.name);
    const bool fits =
        isAxis ? std::count(std::begin(axisParts), std::end(axisParts), part) > 0 : std::count(std::begin(directionParts), std::end(directionParts), part) > 0;
    return fits ? "" : "its composite has no part \"" + binding.name + "\"";
}

std::vector<NameWithParameters> ParseNames(const std::string& text) {
    std::vector<NameWithParameters> all;
    size_t start = 0;
    while (start < text.size()) {
        const size_t open = text.find('(', start), comma = text.find(',', start);
        const bool hasParameters = open < comma;
        const size_t close = hasParameters ? std::min(text.find(')', open), text.size()) : std::min(comma, text.size());
        NameWithParameters& item = all.emplace_back();
        item.name = text.substr(start, (hasParameters ? open : close) - start);
        std::istringstream parameters(hasParameters ? text.substr(open + 1, close - open - 1) : "");
        for (std::string parameter; std::getline(parameters, parameter, ',');) {
            const size_t equals = std::min(parameter.find('='), parameter.size() - 1);
            item.parameters[parameter.substr(0, equals)] = Value(parameter.substr(equals + 1)).ToFloat();
        }
        start = std::min(text.find(',', close), text.size()) + 1;
    }
    return all;
}

// ---- controls ----

InputAction::Control::Control(const BindingRecord& record) : groups(record.groups), part(Lower(record.name)) {
    const size_t slash = record.path.find('/');
    device = record.path.substr(0, slash);
    control = record.path.substr(slash + 1);
    if (device.starts_with('<') && device.ends_with('>')) device = device.substr(1, device.size() - 2);
}

bool InputAction::Control::IsOnDevice(const Device& candidate) const { return device == "*" || device == candidate.kind; }

bool InputAction::Control::Fits(const Device& candidate, std::string_view name) const {
    if (!IsOnDevice(candidate)) return false;
    if (!control.starts_with('{')) return MatchesPattern(control, name);
    return std::any_of(std::begin(uses), std::end(uses),
                       [&](const Use& use) { return control == use.use && candidate.kind == use.device && name == use.control; });
}

// ---- bindings ----

InputAction::Binding::Binding(const BindingRecord& record) {
    for (const NameWithParameters& interaction : ParseNames(record.interactions)) interactions.emplace_back(interaction);
    if (!record.isComposite) {
        controls.emplace_back(record);
        return;
    }
    const NameWithParameters composite = ParseNames(record.path).front();
    kind = composite.name == "1DAxis" ? Kind::Axis : Kind::Directions;
    whichSideWins = int(composite.Get("whichSideWins", 0));
}

// ---- interactions ----

InputAction::Interaction::Interaction(const NameWithParameters& settings)
    : name(settings.name), tapsWanted(settings.name == "Tap" ? 1 : int(settings.Get("tapCount", 2))),
      tapTime(settings.Get(name == "Tap" ? "duration" : "tapTime", 0.2f)), tapDelay(settings.Get("tapDelay", 0.75f)) {}

void InputAction::Interaction::Press(bool down, double now) {
    const bool isUnderWay = state == State::Started;
    if (down ? !isUnderWay && state != State::Waiting : !isUnderWay) return;
    state = State::Started;
    isDown = down;
    since = now;
    if (!down && ++taps >= tapsWanted) state = State::Completed;
}

void InputAction::Interaction::Wait(double now) {
    constexpr double tolerance = 1e-6; // frames add up to the time only roughly
    if (state == State::Started && now - since > double(isDown ? tapTime : tapDelay) + tolerance) state = State::Failed;
}

} // namespace engine
