#include "engine/input/Devices.h"

#include <algorithm>

namespace engine {

Event<const InputDevice&, const std::string&> Devices::controlChanged;
Event<> Devices::releasing;
Event<> Devices::updated;

static std::vector<std::shared_ptr<InputDevice>> devices;
static int frameIndex = 0;

const std::vector<std::shared_ptr<InputDevice>>& Devices::All() { return devices; }
int Devices::FrameIndex() { return frameIndex; }

void Devices::BeginUpdate() { ++frameIndex; }
void Devices::EndUpdate() { updated.Raise(); }

// ---- adding and removing devices ----

InputDevice& Devices::Default(std::string_view kind) {
    for (const auto& device : devices)
        if (device->systemId < 0 && device->kind == kind) return *device;
    return Connect(std::string(kind), -1);
}

InputDevice* Devices::FindConnected(int systemId) {
    for (const auto& device : devices)
        if (device->systemId == systemId) return device.get();
    return nullptr;
}

InputDevice& Devices::Connect(std::string kind, int systemId) {
    devices.push_back(std::make_shared<InputDevice>(InputDevice{std::move(kind), systemId, {}}));
    return *devices.back();
}

static void ReleaseControls(InputDevice& device) {
    const auto controls = device.controls; // a copy, because SetControl changes the map
    for (const auto& [name, value] : controls) {
        const bool isPosition = name.starts_with("position"); // the mouse pointer stays where it is
        if (value != 0 && !isPosition) Devices::SetControl(device, name, 0);
    }
}

void Devices::Disconnect(int systemId) {
    const auto found = std::find_if(devices.begin(), devices.end(), [&](const auto& device) { return device->systemId == systemId; });
    if (found == devices.end()) return;
    const std::shared_ptr<InputDevice> device = *found;
    ReleaseControls(*device);
    std::erase(devices, device);
}

void Devices::ReleaseAll() {
    releasing.Raise();
    const auto presentDevices = devices; // a copy, because a listener may use a device for the first time, which adds it to the list
    for (const auto& device : presentDevices)
        if (device->kind != "Accelerometer") ReleaseControls(*device);
}

// ---- controls ----

using ControlValues = std::vector<std::pair<std::string, float>>; // names and values

static bool IsStick(std::string_view control) {
    constexpr std::string_view sticks[] = {"leftStick", "rightStick", "stick", "dpad", "hatswitch"};
    return std::find(std::begin(sticks), std::end(sticks), control) != std::end(sticks);
}

// The controls of a stick depend on each other: "leftStick/x" is the value of "leftStick/right" minus that of "leftStick/left". Returns the new values of
// all controls that change with the given one, which comes first.
static ControlValues DependentValues(const InputDevice& device, const std::string& control, float value) {
    ControlValues values{{control, value}};
    const size_t slash = control.rfind('/');
    if (slash == std::string::npos || !IsStick(std::string_view(control).substr(0, slash))) return values;

    struct Axis {
        const char *name, *negativeHalf, *positiveHalf;
    };
    constexpr Axis axes[] = {{"x", "left", "right"}, {"y", "down", "up"}};
    const std::string stick = control.substr(0, slash + 1); // such as "leftStick/"
    const std::string part = control.substr(slash + 1);
    for (const Axis& axis : axes) {
        if (part == axis.name) {
            values.emplace_back(stick + axis.negativeHalf, std::max(0.0f, -value));
            values.emplace_back(stick + axis.positiveHalf, std::max(0.0f, value));
        } else if (part == axis.negativeHalf) {
            values.emplace_back(stick + axis.name, device.Control(stick + axis.positiveHalf) - value);
        } else if (part == axis.positiveHalf) {
            values.emplace_back(stick + axis.name, value - device.Control(stick + axis.negativeHalf));
        }
    }
    return values;
}

void Devices::SetControl(InputDevice& device, const std::string& control, float value) {
    ControlValues changes = DependentValues(device, control, value);
    std::erase_if(changes, [&](const auto& change) { return device.Control(change.first) == change.second; });
    // Listeners are only called when all controls have their new values, because they may read the other controls, too.
    for (const auto& [name, newValue] : changes) device.controls[name] = newValue;
    for (const auto& [name, newValue] : changes) controlChanged.Raise(device, name);
}

} // namespace engine
