#pragma once
#include "engine/object/Event.h"

#include <string>
#include <vector>

namespace engine {

enum class AdKind { Rewarded, Interstitial };
enum class AdEvent { Loaded, LoadFailed, Displayed, DisplayFailed, Clicked, RewardReceived, RevenuePaid, Hidden };

struct AdReport {
    std::string unit;            // the service's ID for a place in the game where ads are shown
    double revenue = 0;          // US dollars; only set for AdEvent::RevenuePaid
    std::string network, format; // only set for AdEvent::RevenuePaid
};

// The advertisement service. A desktop shows no real ads. There, this class only raises the events that a real ad would raise, after similar delays.
class Ads {
public:
    static void SetKey(const std::string& key);
    static void Start(); // raises `started` in the next frame
    static bool IsStarted();
    static void ShowDebugOverlay(bool isShown);

    static void Load(AdKind kind, const std::string& unit);
    static bool IsReady(AdKind kind, const std::string& unit); // true if the ad has been loaded and not shown yet
    static void Show(AdKind kind, const std::string& unit);
    static bool IsShowing(); // true while an ad covers the game

    static inline Event<> started;
    static Event<const AdReport&>& EventFor(AdKind kind, AdEvent event);

    // ---- for tests ----

    struct Step {
        AdEvent event;
        float delay = 0; // real seconds after the previous step
    };
    // The events that follow a call of Load, or a call of Show if an ad is ready.
    struct Script {
        std::vector<Step> load, show;
    };
    static Script& ScriptFor(AdKind kind); // tests can change the script
    static void Reset();                   // stops the service, removes loaded ads and restores the default scripts
};

} // namespace engine
