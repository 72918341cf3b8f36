#include "engine/device/DynamicLinks.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"

namespace engine {

void DynamicLinks::Create(const DynamicLink& link, std::function<void(Outcome, const std::string&)> onDone) {
    Log("Make a link for ", link.target);
    CallAfterRealTime(answerTime,
                      [outcome = nextOutcome, target = link.target, onDone = std::move(onDone)] { onDone(outcome, outcome == Outcome::Made ? target : ""); });
}

void DynamicLinks::ClearReceived() { Log("The received link is done with"); }

// It may have started the game, which listens a little later.
static Routine TellWhenHeard(std::string address) {
    const auto isHeard = [] { return DynamicLinks::received.HasListeners(); };
    co_await Until(isHeard);
    Log("Opened by the link ", address);
    DynamicLinks::received.Raise(address);
}

void DynamicLinks::Receive(const std::string& address) {
    MainThread::Post([address] { RunRoutine(TellWhenHeard(address)); });
}

} // namespace engine
