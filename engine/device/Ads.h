#pragma once
#include "engine/object/Event.h"

#include <string>
#include <vector>

namespace engine {

enum class AdKind { Rewarded, Interstitial };
enum class AdEvent { Loaded, LoadFailed, Displayed, DisplayFailed, Clicked, RewardReceived, RevenuePaid, Hidden };

struct AdReport {
    std::string unit;
    double revenue = 0; // of RevenuePaid, in US dollars
    std::string network, format;
};

// The service that brings advertisements. Here an ad is a short wait with the events of a real one, in a table that
// tests may write: the order, the delays, the failures.
class Ads {
public:
    static void SetKey(const std::string& key);
    static void Start(); // `started` follows
    static bool IsStarted();
    static void ShowDebugOverlay(bool isShown);

    static void Load(AdKind kind, const std::string& unit);
    static bool IsReady(AdKind kind, const std::string& unit);
    static void Show(AdKind kind, const std::string& unit);
    static bool IsShowing(); // over the game, which the player cannot reach meanwhile

    static inline Event<> started;
    static Event<const AdReport&>& EventFor(AdKind kind, AdEvent event);

    struct Step {
        AdEvent event;
        float delay = 0; // real seconds after the step before
    };
    struct Script {
        std::vector<Step> load, show;
    };
    static Script& ScriptFor(AdKind kind);
    static void Reset(); // not started, the usual courses
};

} // namespace engine
