/*
 * Collects facts about the machine and passes requests to the operating system, mostly through
 * SDL. Info builds its result in layers: values from OverriddenInfo come first, then those that
 * MeasureMachine found once, then those looked up at each call, such as the window size and the
 * network. The functions that open addresses or use the clipboard reach the system if a person
 * plays; otherwise they make do with the log and a private clipboard text.
 */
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

static constexpr const char* appVersion = "1.0.0";

static std::string graphicsName;

// ---- information ----

void DeviceInfo::Describe(Fields& fields) {
    fields("id", id)("model", model)("operatingSystem", operatingSystem)("processor", processor)("graphics", graphics);
    fields("appVersion", appVersion)("platform", platform);
    fields("memoryMegabytes", memoryMegabytes)("freeMegabytes", freeMegabytes)("processorCores", processorCores);
    fields("width", width)("height", height)("displayWidth", displayWidth)("displayHeight", displayHeight)("dotsPerInch", dotsPerInch);
    fields("reachability", reachability)("utcOffset", utcOffset);
}

// Returns the value from the first line that starts with this key: for "NAME", the line `NAME="Debian"` has the value "Debian". Without a key, returns the
// first line.
static std::string ReadSystemValue(const char* path, const std::string& key = {}) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        // Every line starts with an empty key, so the first line is taken then.
        if (!line.starts_with(key)) continue;
        // Example with the key "model name": a tab, a colon, a space and "X1" follow it in the
        // line. The tab is erased as a control character, the colon and the space are skipped, and
        // "X1" is returned.
        std::string value = line.substr(key.size());
        std::erase_if(value, [](char c) { return c == '"' || uint8_t(c) < 0x20; }); // quotes and control characters
        // If nothing but separators is left, the search returns npos, for which substr would
        // throw. The minimum turns that into an empty result.
        const size_t separatorLength = std::min(value.find_first_not_of(" :="), value.size());
        return value.substr(separatorLength);
    }
    return {};
}

static std::string LoadOrCreateId() {
    constexpr const char* fileName = "device.id";
    const auto savedId = Files::Read(fileName);
    // An empty file counts as missing and gets a new ID.
    if (savedId && !savedId->empty()) return *savedId;
    std::random_device random;
    const std::string newId = Md5(Join(random(), random(), random(), random()));
    Files::Write(fileName, newId);
    return newId;
}

static bool IsConnectedToNetwork() {
    ifaddrs* firstInterface = nullptr;
    if (getifaddrs(&firstInterface) != 0) return false;
    bool isConnected = false;
    for (const ifaddrs* networkInterface = firstInterface; networkInterface; networkInterface = networkInterface->ifa_next) {
        const sockaddr* address = networkInterface->ifa_addr;
        // `ifa_addr` is null for interfaces that have no address.
        const bool hasIpAddress = address && (address->sa_family == AF_INET || address->sa_family == AF_INET6);
        const bool isRunning = networkInterface->ifa_flags & IFF_RUNNING;
        const bool isLoopback = networkInterface->ifa_flags & IFF_LOOPBACK;
        if (hasIpAddress && isRunning && !isLoopback) isConnected = true;
    }
    freeifaddrs(firstInterface);
    return isConnected;
}

// Returns the values that are measured only once, at the first call of Device::Info.
static DeviceInfo MeasureMachine() {
    // Shifting by 20 bits divides by 1,048,576. For example, 2,097,152 pages of 4096 bytes are
    // 8192 MB.
    const auto toMegabytes = [](int64_t pages) { return int(pages * sysconf(_SC_PAGESIZE) >> 20); };
    DeviceInfo info;
    info.model = ReadSystemValue("/sys/class/dmi/id/product_name");
    info.operatingSystem = ReadSystemValue("/etc/os-release", "PRETTY_NAME");
    info.processor = ReadSystemValue("/proc/cpuinfo", "model name");
    // hardware_concurrency returns 0 if the number is unknown.
    info.processorCores = int(std::max(1u, std::thread::hardware_concurrency()));
    info.memoryMegabytes = toMegabytes(sysconf(_SC_PHYS_PAGES));
    info.freeMegabytes = toMegabytes(sysconf(_SC_AVPHYS_PAGES));

    // The kernel's names fill the gaps where the files above are missing or lack the key.
    utsname system;
    if (uname(&system) == 0) {
        if (info.operatingSystem.empty()) info.operatingSystem = Join(system.sysname, " ", system.release);
        if (info.model.empty()) info.model = system.machine;
        if (info.processor.empty()) info.processor = system.machine;
    }
    return info;
}

// Returns the values that replace measured ones. They are loaded again when a test changes the data folder.
static DeviceInfo& OverriddenInfo() {
    static DeviceInfo info;
    static std::string loadedFolder;
    // `loadedFolder` starts empty, so the first call with a named folder loads the file. Values
    // from OverrideInfo last until the data folder changes.
    if (loadedFolder != Files::DataFolder()) {
        loadedFolder = Files::DataFolder();
        info = LoadRecord<DeviceInfo>("device.json");
    }
    return info;
}

void Device::OverrideInfo(const DeviceInfo& info) { OverriddenInfo() = info; }
void Device::SetGraphicsName(const std::string& name) { graphicsName = name; }

// An empty text or 0 means that nothing is set, so an override can't force such a value.
template <class T> static void SetIfEmpty(T& value, const T& measuredValue) {
    if (value == T()) value = measuredValue;
}

// Must run after the window's size is filled in, because that size stands in for the display's if
// no window is open or SDL can't tell.
static void FillInDisplay(DeviceInfo& info) {
    constexpr float defaultDotsPerInch = 96;
    SDL_DisplayMode display{};
    const bool hasDisplay = Window::IsOpen() && SDL_GetDesktopDisplayMode(0, &display) == 0;
    SetIfEmpty(info.displayWidth, hasDisplay ? display.w : info.width);
    SetIfEmpty(info.displayHeight, hasDisplay ? display.h : info.height);

    float dotsPerInch = 0;
    const bool isDensityKnown = hasDisplay && SDL_GetDisplayDPI(0, &dotsPerInch, nullptr, nullptr) == 0 && dotsPerInch > 0;
    SetIfEmpty(info.dotsPerInch, isDensityKnown ? dotsPerInch : defaultDotsPerInch);
}

DeviceInfo Device::Info() {
    static const DeviceInfo machine = MeasureMachine();
    // The ID is kept in the overrides, so later calls don't read its file again. An OverrideInfo
    // without an ID makes the next call load it once more.
    if (OverriddenInfo().id.empty()) OverriddenInfo().id = LoadOrCreateId();

    // A copy, so that values filled in below don't count as overrides at the next call and can be
    // measured anew.
    DeviceInfo info = OverriddenInfo();
    SetIfEmpty(info.model, machine.model);
    SetIfEmpty(info.operatingSystem, machine.operatingSystem);
    SetIfEmpty(info.processor, machine.processor);
    SetIfEmpty(info.processorCores, machine.processorCores);
    SetIfEmpty(info.memoryMegabytes, machine.memoryMegabytes);
    SetIfEmpty(info.freeMegabytes, machine.freeMegabytes);
    SetIfEmpty(info.graphics, graphicsName.empty() ? std::string("none") : graphicsName);
    SetIfEmpty(info.appVersion, std::string(appVersion));
    SetIfEmpty(info.width, Window::Width());
    SetIfEmpty(info.height, Window::Height());
    FillInDisplay(info);
    if (info.reachability.empty()) info.reachability = IsConnectedToNetwork() ? "ReachableViaLocalAreaNetwork" : "NotReachable";
    // Tests whether a value is present, so an override of 0 for UTC is kept.
    if (!info.utcOffset) info.utcOffset = int(LocalTime().tm_gmtoff);
    return info;
}

// ---- functions of the operating system ----

// Returns false in tests and while a script plays. Then the game must not open other programs or change the clipboard of the person at this computer.
static bool IsPlayedByPerson() { return Window::IsOpen() && App::Options().script.empty(); }

// Checks the address, logs it and then opens it if a person plays. Returns true for each address
// that passes the checks, even if no program opens it.
bool Device::OpenUrl(const std::string& address) {
    static constexpr const char* allowedSchemes[] = {"http://", "https://", "mailto:", "market:"};
    const auto startsWith = [&](const char* scheme) { return strncasecmp(address.c_str(), scheme, std::strlen(scheme)) == 0; };
    // Without the cast, bytes above 0x7f could be negative and would count as control characters.
    const auto isBlankOrControl = [](char c) { return uint8_t(c) <= 0x20 || c == 0x7f; };
    const bool isAllowed = std::any_of(std::begin(allowedSchemes), std::end(allowedSchemes), startsWith);
    const bool isWellFormed = std::none_of(address.begin(), address.end(), isBlankOrControl);

    // The log leaves out the part after "?", because it may contain a secret token or what the player has written.
    const bool canLogAll = startsWith("market:");
    // "page?code=7" would be logged as "page". Without "?" or "#", find_first_of returns npos and
    // the whole address remains.
    const std::string loggedAddress = canLogAll ? address : address.substr(0, address.find_first_of("?#"));
    if (!isAllowed || !isWellFormed) {
        LogWarning("The address \"", loggedAddress, "\" is not opened: only web, mail and store addresses are.");
        return false;
    }
    Log("Open ", loggedAddress);
    if (IsPlayedByPerson() && SDL_OpenURL(address.c_str()) != 0) LogWarning("No program opens ", loggedAddress, ": ", SDL_GetError());
    return true;
}

static std::string privateClipboard; // the text that was copied last; replaces the system's clipboard if no person plays

void Device::CopyToClipboard(const std::string& text) {
    privateClipboard = text;
    Log("Copy ", text.size(), " bytes"); // not the text itself, which can be private
    if (IsPlayedByPerson() && SDL_SetClipboardText(text.c_str()) != 0) LogWarning("The clipboard cannot be used: ", SDL_GetError());
}

std::string Device::ClipboardText() {
    if (!IsPlayedByPerson()) return privateClipboard;
    // SDL hands over memory that the caller must release with SDL_free.
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Device::KeepAwake(bool isKeptAwake) {
    Log("The display ", isKeptAwake ? "is kept awake." : "may sleep.");
    // Without a window, the request is only logged.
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
