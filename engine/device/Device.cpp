#include "engine/device/Device.h"

#include "engine/app/App.h"
#include "engine/app/Window.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/time/LocalTime.h"

#include <SDL2/SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <random>
#include <thread>

namespace engine {

static std::string graphicsName;
static std::string clipboard; // without a window

static constexpr const char* appVersion = "1.0.0";
static constexpr float usualDotsPerInch = 96;

void DeviceInfo::Describe(Fields& fields) {
    fields("id", id)("model", model)("operatingSystem", operatingSystem)("processor", processor)("graphics", graphics)("appVersion", appVersion)(
        "platform", platform)("memoryMegabytes", memoryMegabytes)("freeMegabytes", freeMegabytes)("processorCores", processorCores)("width", width)(
        "height", height)("displayWidth", displayWidth)("displayHeight", displayHeight)("dotsPerInch", dotsPerInch)("reachability", reachability)("utcOffset",
                                                                                                                                                  utcOffset);
}

// The rest of the first line that starts so.
static std::string FromFile(const char* path, const std::string& start = {}) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(start)) continue;
        line.erase(0, start.size());
        std::erase_if(line, [](char c) { return c == '"' || uint8_t(c) < 0x20; });
        return line.substr(std::min(line.find_first_not_of(" :="), line.size()));
    }
    return {};
}

static std::string MakeId() {
    constexpr const char* fileName = "device.id";
    if (const auto id = Files::Read(fileName); id && !id->empty()) return *id;
    std::random_device random;
    const std::string id = Md5(Join(random(), random(), random(), random()));
    Files::Write(fileName, id);
    return id;
}

static std::string Reachability() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return "NotReachable";
    bool isReachable = false;
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        const bool isInternet = one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        isReachable |= isInternet && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(all);
    return isReachable ? "ReachableViaLocalAreaNetwork" : "NotReachable";
}

static DeviceInfo MeasureMachine() {
    DeviceInfo facts;
    facts.model = FromFile("/sys/class/dmi/id/product_name");
    facts.operatingSystem = FromFile("/etc/os-release", "PRETTY_NAME");
    facts.processor = FromFile("/proc/cpuinfo", "model name");
    facts.processorCores = int(std::max(1u, std::thread::hardware_concurrency()));
    facts.memoryMegabytes = int(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20);
    facts.freeMegabytes = int(int64_t(sysconf(_SC_AVPHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20);
    utsname system;
    if (uname(&system) == 0) {
        if (facts.operatingSystem.empty()) facts.operatingSystem = Join(system.sysname, " ", system.release);
        if (facts.model.empty()) facts.model = system.machine;
        if (facts.processor.empty()) facts.processor = system.machine;
    }
    return facts;
}

// What is known in advance, for one data folder.
static DeviceInfo& Given() {
    static DeviceInfo facts;
    static std::string folder;
    if (folder != Files::DataFolder()) {
        folder = Files::DataFolder();
        facts = LoadRecord<DeviceInfo>("device.json");
    }
    return facts;
}

void Device::OverrideInfo(const DeviceInfo& facts) { Given() = facts; }
void Device::SetGraphicsName(const std::string& name) { graphicsName = name; }

DeviceInfo Device::Info() {
    static const DeviceInfo machine = MeasureMachine();
    DeviceInfo facts = Given();
    const auto fill = [](auto& fact, const auto& measured) {
        if (fact == std::remove_cvref_t<decltype(fact)>()) fact = measured;
    };
    if (facts.id.empty()) facts.id = Given().id = MakeId();
    fill(facts.model, machine.model);
    fill(facts.operatingSystem, machine.operatingSystem);
    fill(facts.processor, machine.processor);
    fill(facts.processorCores, machine.processorCores);
    fill(facts.memoryMegabytes, machine.memoryMegabytes);
    fill(facts.freeMegabytes, machine.freeMegabytes);
    fill(facts.graphics, graphicsName.empty() ? std::string("none") : graphicsName);
    fill(facts.appVersion, std::string(appVersion));
    fill(facts.width, Window::Width());
    fill(facts.height, Window::Height());

    SDL_DisplayMode display{};
    float dots = 0;
    const bool hasDisplay = Window::IsOpen() && SDL_GetDesktopDisplayMode(0, &display) == 0;
    if (!hasDisplay || SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) != 0 || dots <= 0) dots = usualDotsPerInch;
    fill(facts.displayWidth, hasDisplay ? display.w : facts.width);
    fill(facts.displayHeight, hasDisplay ? display.h : facts.height);
    fill(facts.dotsPerInch, dots);

    if (facts.reachability.empty()) facts.reachability = Reachability();
    if (!facts.utcOffset) facts.utcOffset = int(LocalTime().tm_gmtoff);
    return facts;
}

bool Device::HasPlayer() { return Window::IsOpen() && App::Options().script.empty(); }

bool Device::OpenUrl(const std::string& address) {
    static constexpr const char* schemes[] = {"http://", "https://", "mailto:", "market:"};
    const auto startsWith = [&](const char* scheme) { return strncasecmp(address.c_str(), scheme, std::strlen(scheme)) == 0; };
    const bool isKnown = std::any_of(std::begin(schemes), std::end(schemes), startsWith);
    const bool isClean = std::none_of(address.begin(), address.end(), [](char c) { return uint8_t(c) <= 0x20 || c == 0x7f; });
    // The question part may carry a token or what the player wrote.
    const std::string shown = startsWith("market:") ? address : address.substr(0, address.find_first_of("?#"));
    if (!isKnown || !isClean) {
        LogWarning("The address \"", shown, "\" is not opened: only web, mail and store addresses are.");
        return false;
    }
    Log("Open ", shown);
    // Starts the desktop's opener with the address as its one argument.
    if (HasPlayer() && SDL_OpenURL(address.c_str()) != 0) LogWarning("No program opens ", shown, ": ", SDL_GetError());
    return true;
}

void Device::CopyToClipboard(const std::string& text) {
    clipboard = text;
    Log("Copy \"", text, "\"");
    if (HasPlayer() && SDL_SetClipboardText(text.c_str()) != 0) LogWarning("The clipboard cannot be used: ", SDL_GetError());
}

std::string Device::ClipboardText() {
    if (!HasPlayer()) return clipboard;
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Device::KeepAwake(bool isKeptAwake) {
    Log("The display ", isKeptAwake ? "is kept awake." : "may sleep.");
    if (!Window::IsOpen()) return;
    if (isKeptAwake) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
}

void Device::AllowDrawingIntoCutout(bool isAllowed) { Log("The cut-out of the display is ", isAllowed ? "drawn into." : "left free."); }

void Device::Quit() {
    Log("Quit");
    App::Quit();
}

} // namespace engine
