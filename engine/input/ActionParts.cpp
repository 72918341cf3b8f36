/*
 * Parses the text of bindings into the controls and interactions that InputAction works with.
 * FindBindingProblem checks a record first; the constructors of Control and Binding rely on that
 * and don't check again. ParseNames splits both interaction lists and composite paths, as both use
 * names with optional parameters in brackets. At run time, Control decides whether a device's
 * control fits a path, and each Interaction is a small state machine that counts taps. Presses and
 * the clock drive it, and it stays completed or failed until its binding resets it.
 */
#include "engine/input/ActionParts.h"

#include <algorithm>
#include <sstream>

namespace engine {

namespace {

// The control that serves a purpose on one kind of device.
struct Purpose {
    const char *name, *deviceKind, *control;
};
constexpr Purpose purposes[] = {
    {"{Submit}", "Keyboard", "enter"},          {"{Submit}", "Gamepad", "buttonSouth"},     {"{Submit}", "Joystick", "trigger"},
    {"{Cancel}", "Keyboard", "escape"},         {"{Cancel}", "Gamepad", "buttonEast"},      {"{PrimaryAction}", "Gamepad", "buttonSouth"},
    {"{PrimaryAction}", "Joystick", "trigger"}, {"{PrimaryAction}", "Mouse", "leftButton"}, {"{Primary2DAxis}", "Gamepad", "leftStick"},
    {"{Primary2DAxis}", "Joystick", "stick"},   {"{Hatswitch}", "Gamepad", "dpad"},         {"{Hatswitch}", "Joystick", "hatswitch"},
};

// Compares the whole text with the pattern. In the pattern, * stands for any number of characters.
bool MatchesPattern(std::string_view pattern, std::string_view text) {
    const size_t star = pattern.find('*');
    if (star == std::string_view::npos) return pattern == text;
    if (!text.starts_with(pattern.substr(0, star))) return false;
    const std::string_view patternAfterStar = pattern.substr(star + 1);
    for (size_t i = star; i <= text.size(); ++i)
        if (MatchesPattern(patternAfterStar, text.substr(i))) return true;
    return false;
}

std::string ToLowerCase(std::string text) {
    // Changes A to Z only, independent of the locale. Part names are lowered here because ReadPart
    // compares them with lowercase names.
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; });
    return text;
}

bool HasPart(const BindingRecord& composite, const std::string& part) {
    static const std::vector<std::string> axisParts{"negative", "positive"};
    static const std::vector<std::string> directionParts{"up", "down", "left", "right"};
    // Compares only the beginning, since parameters can follow, as in "1DAxis(whichSideWins=1)".
    const bool isAxis = composite.path.starts_with("1DAxis");
    const std::vector<std::string>& parts = isAxis ? axisParts : directionParts;
    return std::find(parts.begin(), parts.end(), ToLowerCase(part)) != parts.end();
}

bool IsCompositePath(const std::string& path) {
    const std::vector<NameWithParameters> names = ParseNames(path);
    // An empty path gives no names and "1DAxis,Dpad" gives two, so both are refused. The
    // constructor of Binding can therefore take the first name without a check.
    return names.size() == 1 && (names[0].name == "1DAxis" || names[0].name == "2DVector" || names[0].name == "Dpad");
}

} // namespace

// ---- reading files ----

std::optional<ActionType> FindActionType(const std::string& name) {
    if (name == "Value") return ActionType::Value;
    if (name == "Button") return ActionType::Button;
    if (name == "PassThrough") return ActionType::PassThrough;
    return {};
}

std::string FindBindingProblem(const BindingRecord& binding, const BindingRecord* composite) {
    for (const NameWithParameters& interaction : ParseNames(binding.interactions))
        if (interaction.name != "Tap" && interaction.name != "MultiTap") return "there is no interaction \"" + interaction.name + "\"";
    // This comes before the test for a slash, because a composite's path is a name and not a
    // device with a control.
    if (binding.isComposite) return IsCompositePath(binding.path) ? "" : "there is no such composite";
    // Without a slash, Control would take the whole path both as the kind of device and as the
    // pattern.
    if (binding.path.find('/') == std::string::npos) return "expected a device and a control, as in \"<Keyboard>/w\"";
    const bool isPart = binding.isPartOfComposite && composite;
    if (isPart && !HasPart(*composite, binding.name)) return "its composite has no part \"" + binding.name + "\"";
    return "";
}

// Reads "tapTime=0.2,tapDelay=0.5".
static std::map<std::string, float> ParseParameters(const std::string& text) {
    std::map<std::string, float> parameters;
    std::istringstream stream(text);
    for (std::string parameter; std::getline(stream, parameter, ',');) {
        const size_t equals = parameter.find('=');
        // Entries without "=" are skipped. If a name occurs twice, the last value counts.
        if (equals == std::string::npos) continue;
        parameters[parameter.substr(0, equals)] = Value(parameter.substr(equals + 1)).ToFloat();
    }
    return parameters;
}

std::vector<NameWithParameters> ParseNames(const std::string& text) {
    std::vector<NameWithParameters> items;
    size_t start = 0;
    while (start < text.size()) {
        const size_t comma = std::min(text.find(',', start), text.size());
        const size_t openingBracket = text.find('(', start);
        // A bracket after the comma belongs to a later item: in "Tap,MultiTap(tapCount=3)", the
        // comma is at 3 and the bracket at 12, so "Tap" has no parameters. If there is no bracket,
        // npos is larger than any comma.
        const bool hasParameters = openingBracket < comma;
        NameWithParameters item;
        size_t end = comma;
        if (hasParameters) {
            const size_t closingBracket = std::min(text.find(')', openingBracket), text.size());
            item.name = text.substr(start, openingBracket - start);
            item.parameters = ParseParameters(text.substr(openingBracket + 1, closingBracket - openingBracket - 1));
            // Searches from the closing bracket, because commas inside the brackets separate
            // parameters and not items. If the closing bracket is missing, the rest of the text
            // counts as parameters.
            end = std::min(text.find(',', closingBracket), text.size());
        } else {
            item.name = text.substr(start, comma - start);
        }
        items.push_back(std::move(item));
        start = end + 1;
    }
    return items;
}

// ---- controls ----

InputAction::Control::Control(const BindingRecord& record) : groups(record.groups), part(ToLowerCase(record.name)) {
    // Splits at the first slash only: "<Gamepad>/leftStick/left" gives the kind "Gamepad" and the
    // pattern "leftStick/left".
    const size_t slash = record.path.find('/');
    deviceKind = record.path.substr(0, slash);
    pattern = record.path.substr(slash + 1);
    const bool hasBrackets = deviceKind.starts_with('<') && deviceKind.ends_with('>');
    if (hasBrackets) deviceKind = deviceKind.substr(1, deviceKind.size() - 2);
}

bool InputAction::Control::IsOnDevice(const InputDevice& device) const { return deviceKind == "*" || deviceKind == device.kind; }

bool InputAction::Control::Matches(const InputDevice& device, std::string_view controlName) const {
    if (!IsOnDevice(device)) return false;
    const bool isPurpose = pattern.starts_with('{');
    if (!isPurpose) return MatchesPattern(pattern, controlName);
    // A purpose needs the exact control name. "{Primary2DAxis}" matches "leftStick" but not
    // "leftStick/x", which is why InputAction also asks for the name without its axis.
    return std::any_of(std::begin(purposes), std::end(purposes),
                       [&](const Purpose& purpose) { return pattern == purpose.name && device.kind == purpose.deviceKind && controlName == purpose.control; });
}

// ---- bindings ----

InputAction::Binding::Binding(const BindingRecord& record) {
    for (const NameWithParameters& interaction : ParseNames(record.interactions)) interactions.emplace_back(interaction);
    if (!record.isComposite) {
        // A plain binding has exactly one control, which ReadBinding takes from the front. A
        // composite starts with none and gets its parts from AddBinding.
        controls.emplace_back(record);
        return;
    }
    const NameWithParameters composite = ParseNames(record.path).front();
    kind = composite.name == "1DAxis" ? Kind::Axis : Kind::Directions;
    // Matters only when both sides of an axis are held: 1 lets the positive side win, 2 the
    // negative side. ReadDirections doesn't use it.
    const int whichSideWins = int(composite.Get("whichSideWins", 0));
    if (whichSideWins == 1) winner = Winner::Positive;
    if (whichSideWins == 2) winner = Winner::Negative;
}

void InputAction::Binding::ResetInteractions() {
    hasStartedInteraction = false;
    // `isDown` and `lastChangeTime` can keep their old values, because the next press sets them
    // before CheckTimeLimit reads them.
    for (Interaction& interaction : interactions) {
        interaction.state = Interaction::State::Waiting;
        interaction.tapCount = 0;
    }
}

// ---- interactions ----

InputAction::Interaction::Interaction(const NameWithParameters& settings) : name(settings.name) {
    constexpr float defaultTapTime = 0.2f, defaultTapDelay = 0.75f; // seconds
    const bool isSingleTap = name == "Tap";
    requiredTaps = isSingleTap ? 1 : int(settings.Get("tapCount", 2));
    maxTapTime = settings.Get(isSingleTap ? "duration" : "tapTime", defaultTapTime);
    // Has no effect on "Tap", which completes at its first release and so never waits for another
    // press.
    maxTapDelay = settings.Get("tapDelay", defaultTapDelay);
}

void InputAction::Interaction::HandlePressOrRelease(bool isPressed, double now) {
    if (isPressed && state == State::Waiting) state = State::Started;
    // A completed or failed interaction ignores further presses. With "MultiTap,Tap", Tap thus
    // stays completed after the first release and can still count if MultiTap fails later.
    if (state != State::Started) return;
    isDown = isPressed;
    lastChangeTime = now;
    if (isPressed) return; // a tap only counts when the control is released
    ++tapCount;
    if (tapCount >= requiredTaps) state = State::Completed;
}

void InputAction::Interaction::CheckTimeLimit(double now) {
    if (state != State::Started) return;
    constexpr double tolerance = 1e-6; // seconds; the sum of the frames' lengths isn't exact
    // Measured from the last press while the control is down, and from the last release while it
    // is up. With a tap time of 0.2, a press at 10.0 has failed by 10.25 if the control is still
    // down.
    const double timeLimit = isDown ? maxTapTime : maxTapDelay;
    if (now - lastChangeTime > timeLimit + tolerance) state = State::Failed;
}

} // namespace engine
