#pragma once
#include "engine/data/Fields.h"

#include <optional>
#include <string>

namespace engine {

// What the program may know about the machine it runs on. Whatever is empty or 0 is measured.
struct DeviceInfo {
    std::string id; // made once for each data folder
    std::string model, operatingSystem, processor, graphics, appVersion;
    int platform = 1; // 1: Android, whose rules the game follows everywhere
    int memoryMegabytes = 0, freeMegabytes = 0, processorCores = 0;
    int width = 0, height = 0;               // pixels of the game's picture
    int displayWidth = 0, displayHeight = 0; // pixels of the whole display
    float dotsPerInch = 0;
    std::string reachability;     // NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork
    std::optional<int> utcOffset; // seconds; local time is ahead by this

    void Describe(Fields& fields);
};

class Device {
public:
    static DeviceInfo Info();
    // In place of the real ones, for tests. A run from outside can have a "device.json" in its data folder instead.
    static void OverrideInfo(const DeviceInfo& facts);
    static void SetGraphicsName(const std::string& name); // for the renderer

    // In the browser, the mail program or the store: http, https, mailto and market only. False when it is refused.
    static bool OpenUrl(const std::string& address);
    static void CopyToClipboard(const std::string& text); // to the clipboard
    static std::string ClipboardText();
    static void KeepAwake(bool isKeptAwake);            // false: the display sleeps as the system says
    static void AllowDrawingIntoCutout(bool isAllowed); // of a phone's display
    static void Quit();

    // A player sits at the window, so that other programs may be opened there.
    static bool HasPlayer();
};

} // namespace engine
