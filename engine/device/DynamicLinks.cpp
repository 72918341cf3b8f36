/*
 * Imitates a service for short links: Create answers with a simulated outcome after a delay, and
 * Receive passes an address to the listeners of `received`.
 */
#include "engine/device/DynamicLinks.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"

namespace engine {

void DynamicLinks::Create(const DynamicLink& link, std::function<void(Outcome, const std::string&)> onDone) {
    Log("Make a link for ", link.target);
    const Outcome outcome = simulatedOutcome;
    // The address is empty unless the outcome is Made.
    const std::string address = outcome == Outcome::Made ? link.target : "";
    CallAfterRealTime(answerDelay, [outcome, address, onDone = std::move(onDone)] { onDone(outcome, address); });
}

void DynamicLinks::ClearReceived() { Log("The received link is done with"); }

// Waits until the game listens for links, because a link that starts the game arrives before that.
static Routine RaiseReceivedWhenListenedTo(std::string address) {
    const auto hasListener = [] { return DynamicLinks::received.HasListeners(); };
    co_await Until(hasListener);
    Log("Opened by the link ", address);
    DynamicLinks::received.Raise(address);
}

void DynamicLinks::Receive(const std::string& address) {
    // The post moves the work to the main thread. The address is copied into the function and then
    // into the routine, which may wait for many frames.
    MainThread::Post([address] { RunRoutine(RaiseReceivedWhenListenedTo(address)); });
}

} // namespace engine
