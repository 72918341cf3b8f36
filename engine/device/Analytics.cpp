/*
 * Stands in for an analytics service by writing to the log, with one flag that decides whether
 * events are recorded.
 */
#include "engine/device/Analytics.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"

namespace engine {

static bool isStarted = false;

void Analytics::Start(std::function<void(bool, const std::string&)> onDone) {
    MainThread::Post([onDone = std::move(onDone)] {
        // `simulatedProblem` is read when the posted function runs, so a test can still set it
        // after calling Start. Empty means success.
        isStarted = simulatedProblem.empty();
        Log("Analytics ", isStarted ? "started" : "cannot start: " + simulatedProblem);
        if (onDone) onDone(isStarted, simulatedProblem);
    });
}

void Analytics::Stop() { isStarted = false; }

void Analytics::SetUserId(const std::string&) { Log("Analytics user set"); }
void Analytics::SetSessionTimeout(int minutes) { Log("Analytics visit ends after ", minutes, " minutes"); }

void Analytics::Record(const std::string& event, const Value::Members& parameters) {
    if (isStarted) Log("Analytics ", event, " ", WriteJson(parameters));
}

} // namespace engine
