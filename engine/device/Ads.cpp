/*
 * Plays scripted ad events in place of a real ad service. Load and Show each start a routine that
 * walks through a list of steps, waits before each one, updates the shared `service` state and
 * raises the event that EventFor returns. A Loaded step makes a kind and unit ready; Show uses
 * this up, so each successful show needs a Loaded step before it.
 */
#include "engine/device/Ads.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"

#include <map>
#include <set>

namespace engine {

namespace {

// Both arrays are indexed with the enum's value, so their order must match AdKind and AdEvent.
const char* const kindNames[] = {"rewarded", "interstitial"};
const char* const eventNames[] = {"loaded", "load failed", "displayed", "display failed", "clicked", "reward received", "revenue paid", "hidden"};

const Ads::Script defaultRewardedScript{
    .load = {{AdEvent::Loaded, 0.5f}},
    .show = {{AdEvent::Displayed}, {AdEvent::RevenuePaid}, {AdEvent::RewardReceived, 2}, {AdEvent::Hidden}},
};
const Ads::Script defaultInterstitialScript{
    .load = {{AdEvent::Loaded, 0.5f}},
    .show = {{AdEvent::Displayed}, {AdEvent::RevenuePaid}, {AdEvent::Hidden, 2}},
};

struct ServiceState {
    bool isStarted = false;
    bool isShowing = false;
    std::set<std::pair<AdKind, std::string>> readyAds; // kind and unit
    std::map<AdKind, Ads::Script> scripts{{AdKind::Rewarded, defaultRewardedScript}, {AdKind::Interstitial, defaultInterstitialScript}};
};
ServiceState service;

// Takes its parameters by value, because the routine keeps running after Load or Show has
// returned, and a test may change the script meanwhile.
Routine RaiseEvents(std::vector<Ads::Step> steps, AdKind kind, std::string unit) {
    for (const Ads::Step& step : steps) {
        co_await RealSeconds(step.delay); // waits for the next frame even if the delay is 0
        // The state changes before the event is raised, so a listener that calls IsReady or
        // IsShowing already sees the new value.
        if (step.event == AdEvent::Loaded) service.readyAds.insert({kind, unit});
        if (step.event == AdEvent::Displayed) service.isShowing = true;
        if (step.event == AdEvent::Hidden) service.isShowing = false;
        Log("Ad ", kindNames[int(kind)], " ", eventNames[int(step.event)]);
        AdReport report{unit};
        if (step.event == AdEvent::RevenuePaid) report = {unit, 0.01, "desktop", kindNames[int(kind)]};
        Ads::EventFor(kind, step.event).Raise(report);
    }
}

} // namespace

void Ads::SetKey(const std::string&) { Log("Ad key set"); }
bool Ads::IsStarted() { return service.isStarted; }
void Ads::ShowDebugOverlay(bool isShown) { Log("Ad debug overlay ", isShown ? "on" : "off"); }
Ads::Script& Ads::ScriptFor(AdKind kind) { return service.scripts[kind]; }
void Ads::Reset() { service = {}; }

void Ads::Start() {
    MainThread::Post([] {
        service.isStarted = true;
        Log("Ads started");
        started.Raise();
    });
}

void Ads::Load(AdKind kind, const std::string& unit) {
    Log("Load ", kindNames[int(kind)], " ad");
    RunRoutine(RaiseEvents(ScriptFor(kind).load, kind, unit));
}

bool Ads::IsShowing() { return service.isShowing; }
bool Ads::IsReady(AdKind kind, const std::string& unit) { return service.readyAds.contains({kind, unit}); }

void Ads::Show(AdKind kind, const std::string& unit) {
    Log("Show ", kindNames[int(kind)], " ad");
    // Must be read before the erase below. A second Show without another Load gets a single
    // DisplayFailed.
    const bool wasReady = IsReady(kind, unit);
    service.readyAds.erase({kind, unit}); // an ad can be shown only once
    const std::vector<Step> failure{{AdEvent::DisplayFailed}};
    RunRoutine(RaiseEvents(wasReady ? ScriptFor(kind).show : failure, kind, unit));
}

Event<const AdReport&>& Ads::EventFor(AdKind kind, AdEvent event) {
    static std::map<std::pair<AdKind, AdEvent>, Event<const AdReport&>> events;
    // Creates the event at its first use. A std::map doesn't move its elements, so the returned
    // reference stays valid when other events are added.
    return events[{kind, event}];
}

} // namespace engine
