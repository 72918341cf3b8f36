#include "engine/input/Devices.h"

#include <algorithm>

namespace engine {

Event<const Device&, const std::string&> Devices::controlChanged;
Event<> Devices::releasing;
Event<> Devices::updated;

static std::vector<std::shared_ptr<Device>> devices;
static int frameIndex = 0;

const std::vector<std::shared_ptr<Device>>& Devices::All() { return devices; }
int Devices::FrameIndex() { return frameIndex; }

void Devices::BeginUpdate() { ++frameIndex; }
void Devices::EndUpdate() { updated.Raise(); }

Device& Devices::Own(std::string_view kind) {
    for (const auto& device : devices)
        if (device->systemId < 0 && device->kind == kind) return *device;
    return Plug(std::string(kind), -1);
}

Device* Devices::FindPlugged(int systemId) {
    for (const auto& device : devices)
        if (device->systemId == systemId) return device.get();
    return nullptr;
}

Device& Devices::Plug(std::string kind, int systemId) {
    devices.push_back(std::make_shared<Device>(Device{std::move(kind), systemId, {}}));
    return *devices.back();
}

static void ReleaseControls(Device& device) {
    const auto held = device.controls;
    for (const auto& [control, value] : held)
        if (value != 0 && !control.starts_with("position")) Devices::Set(device, control, 0);
}

void Devices::Unplug(int systemId) {
    const auto found = std::find_if(devices.begin(), devices.end(), [&](const auto& device) { return device->systemId == systemId; });
    if (found == devices.end()) return;
    const std::shared_ptr<Device> device = *found;
    ReleaseControls(*device);
    std::erase(devices, device);
}

void Devices::ReleaseAll() {
    releasing.Raise();
    const auto present = devices;
    for (const auto& device : present)
        if (device->kind != "Accelerometer") ReleaseControls(*device);
}

// A stick and its four halves are the same thing told in two ways; each follows the other.
static std::vector<std::pair<std::string, float>> WithRelated(const Device& device, const std::string& control, float value) {
    struct Axis {
        const char *name, *negative, *positive;
    };
    static constexpr Axis axes[] = {{"x", "left", "right"}, {"y", "down", "up"}};
    std::vector<std::pair<std::string, float>> changes{{control, value}};
    const size_t slash = control.rfind('/');
    if (slash == std::string::npos) return changes;
    const std::string_view kind = std::string_view(control).substr(0, slash), part = std::string_view(control).substr(slash + 1);
    if (kind != "leftStick" && kind != "rightStick" && kind != "stick" && kind != "dpad" && kind != "hatswitch") return changes;
    const std::string stick = control.substr(0, slash + 1);
    for (const Axis& axis : axes) {
        if (part == axis.name) {
            changes.emplace_back(stick + axis.negative, std::max(0.0f, -value));
            changes.emplace_back(stick + axis.positive, std::max(0.0f, value));
        } else if (part == axis.negative) {
            changes.emplace_back(stick + axis.name, device.Control(stick + axis.positive) - value);
        } else if (part == axis.positive) {
            changes.emplace_back(stick + axis.name, value - device.Control(stick + axis.negative));
        }
    }
    return changes;
}

void Devices::Set(Device& device, const std::string& control, float value) {
    auto changes = WithRelated(device, control, value);
    std::erase_if(changes, [&](const auto& change) { return device.Control(change.first) == change.second; });
    for (const auto& [name, newValue] : changes) device.controls[name] = newValue;
    for (const auto& change : changes) controlChanged.Raise(device, change.first);
}

} // namespace engine
