#include "engine/device/Ads.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"

#include <map>
#include <set>

namespace engine {

namespace {

const char* const kindNames[] = {"rewarded", "interstitial"};
const char* const eventNames[] = {"loaded", "load failed", "displayed", "display failed", "clicked", "reward received", "revenue paid", "hidden"};

const Ads::Script usualCourses[] = {
    {{{AdEvent::Loaded, 0.5f}}, {{AdEvent::Displayed}, {AdEvent::RevenuePaid}, {AdEvent::RewardReceived, 2}, {AdEvent::Hidden}}},
    {{{AdEvent::Loaded, 0.5f}}, {{AdEvent::Displayed}, {AdEvent::RevenuePaid}, {AdEvent::Hidden, 2}}},
};

struct Service {
    bool isStarted = false, isShown = false;
    std::set<std::pair<AdKind, std::string>> ready;
    std::map<AdKind, Ads::Script> courses{{AdKind::Rewarded, usualCourses[0]}, {AdKind::Interstitial, usualCourses[1]}};
};
Service service;

Routine Run(std::vector<Ads::Step> steps, AdKind kind, std::string unit) {
    for (const Ads::Step& step : steps) {
        co_await RealSeconds(step.delay); // at least a frame: an answer never comes inside the call
        if (step.event == AdEvent::Loaded) service.ready.insert({kind, unit});
        if (step.event == AdEvent::Displayed) service.isShown = true;
        if (step.event == AdEvent::Hidden) service.isShown = false;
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
Ads::Script& Ads::ScriptFor(AdKind kind) { return service.courses[kind]; }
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
    RunRoutine(Run(ScriptFor(kind).load, kind, unit));
}

bool Ads::IsShowing() { return service.isShown; }
bool Ads::IsReady(AdKind kind, const std::string& unit) { return service.ready.contains({kind, unit}); }

void Ads::Show(AdKind kind, const std::string& unit) {
    Log("Show ", kindNames[int(kind)], " ad");
    const bool wasReady = service.ready.erase({kind, unit});
    RunRoutine(Run(wasReady ? ScriptFor(kind).show : std::vector<Step>{{AdEvent::DisplayFailed}}, kind, unit));
}

Event<const AdReport&>& Ads::EventFor(AdKind kind, AdEvent event) {
    static std::map<std::pair<AdKind, AdEvent>, Event<const AdReport&>> events;
    return events[{kind, event}];
}

} // namespace engine
