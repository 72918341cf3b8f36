#pragma once
#include "engine/data/Fields.h"

#include <optional>
#include <string>

namespace engine {

// What is known about the device that the game runs on.
struct DeviceInfo {
    std::string id; // random text that stays the same as long as the data folder exists
    std::string model, operatingSystem, processor, graphics, appVersion;
    int platform = 1; // 1: Android. A desktop also reports 1, because the game follows Android's rules there.
    int memoryMegabytes = 0;
    int freeMegabytes = 0; // measured when the game starts
    int processorCores = 0;
    int width = 0, height = 0;               // size of the window in pixels
    int displayWidth = 0, displayHeight = 0; // size of the whole display in pixels
    float dotsPerInch = 0;
    std::string reachability;     // "NotReachable", "ReachableViaCarrierDataNetwork" or "ReachableViaLocalAreaNetwork"
    std::optional<int> utcOffset; // seconds from UTC to local time; positive in the east

    void Describe(Fields& fields);
};

// Information about the device, and functions of its operating system.
class Device {
public:
    // Returns the device's real values. OverrideInfo and the file "device.json" in the data folder can replace some of them.
    static DeviceInfo Info();
    static void OverrideInfo(const DeviceInfo& info);     // for tests; members that are empty or 0 keep their real values
    static void SetGraphicsName(const std::string& name); // called by the renderer, which knows the graphics card

    // Opens an address in the browser, the mail program or the app store. Returns false if it doesn't start with http, https, mailto or market.
    static bool OpenUrl(const std::string& address);
    static void CopyToClipboard(const std::string& text);
    static std::string ClipboardText();
    static void KeepAwake(bool isKeptAwake);            // true: the display stays on; false: it may turn off, as set in the system
    static void AllowDrawingIntoCutout(bool isAllowed); // true: the game also uses the area around a phone's camera
    static void Quit();
};

} // namespace engine
