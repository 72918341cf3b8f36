/*
 * Shows short-lived information to the player and passes events to the analytics service.
 * FillPingValue() turns a latency into a range, and the range into the colour and length of the
 * bar; prevState remembers the range between calls. A toast is a routine that hides its own
 * message after two seconds, and the handle in `toast` makes sure that one such routine runs at a
 * time. Analytics events are dropped while the service isn't ready.
 */
#include "engine/device/Analytics.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/online/OnlineServices.h"

#include <algorithm>

// The ping display, toasts, and events for the analytics service.
namespace zento {

// ---- ping display ----

namespace {

// Each range of latencies has its own colour. Within a range, the bar gets shorter in four steps while the latency rises.
struct PingRange {
    GameManager::PingState state;
    Colour colour;
    float start;    // ms
    // Four steps fill a range exactly: 150 + 4 * 62.5 = 400, the start of the next one.
    float stepSize; // ms
};

// A latency on a border belongs to the higher range: 150 ms is medium and 400 ms is high. The
// ranges are static, so the returned reference stays valid.
const PingRange& FindPingRange(float ms) {
    static const PingRange low{GameManager::PingState::Low, {0, 1, 0}, 0, 37.5f};
    static const PingRange medium{GameManager::PingState::Medium, {1, 0.9215686f, 0.0156863f}, 150, 62.5f};
    static const PingRange high{GameManager::PingState::High, {1, 0, 0}, 400, 75};
    if (ms < medium.start) return low;
    return ms < high.start ? medium : high;
}

void ShowConnectionLostSign(const Ref<SceneObject>& pingDisplay, bool isShown) {
    SceneObject* sign = pingDisplay ? pingDisplay->Find("Lost") : nullptr;
    if (sign) sign->SetActive(isShown);
}

} // namespace

// Resets the display to "no value yet" both when it is shown and when it is hidden, so an old
// latency doesn't reappear.
void GameManager::ShowPing(bool isShown) {
    ShowConnectionLostSign(pingBgObj, false);
    if (pingImage) pingImage->SetFillAmount(0);
    if (pingValueText) pingValueText->SetText("-");
    if (pingBgObj) pingBgObj->SetActive(isShown);
}

void GameManager::FillPingValue(float seconds) {
    const float ms = std::max(seconds * 1000, 0.0f);
    currentAveragePing = int(ms);

    const PingRange& range = FindPingRange(ms);
    // The colour is set only when the range changes, not for each new latency.
    if (range.state != prevState) {
        tempColor = {range.colour.r, range.colour.g, range.colour.b, 0.28f};
        if (pingImage) pingImage->SetColour(tempColor);
    }
    prevState = range.state;

    constexpr float endOfLastRange = 700; // ms; above this latency, the bar is full and red
    // For 300 ms, (300 - 150) / 62.5 = 2.4, so the step is 2. Below 700 ms the step is at most 3,
    // so fillValues needs at least four entries. From 700 ms on, the division would exceed them,
    // and step 0 is used.
    const size_t step = ms < endOfLastRange ? size_t((ms - range.start) / range.stepSize) : 0;
    if (pingImage) pingImage->SetFillAmount(fillValues[step]);

    constexpr float minLatencyOfLostConnection = 15000; // ms
    const bool isConnectionLost = ms >= minLatencyOfLostConnection;
    if (pingValueText) pingValueText->SetText(isConnectionLost ? "" : std::to_string(currentAveragePing) + " ms");
    ShowConnectionLostSign(pingBgObj, isConnectionLost);
}

// ---- toasts ----

void GameManager::ShowToastMessage(const std::string& message) {
    // Without this, the routine of the previous toast would go on and hide the new message too
    // early. For a toast that follows 1.5 s later, that would be after 0.5 s.
    toast.Stop();
    toast = StartRoutine(ShowToast(message));
}

// The message is taken by value because a routine can outlive the string of its caller.
Routine GameManager::ShowToast(std::string message) {
    if (!toastBGObj || !toastMsgText) co_return;
    toastMsgText->SetText(message);
    toastBGObj->SetActive(true);
    co_await RealSeconds(2);
    // Checked again, because the object may have gone during the wait.
    if (toastBGObj) toastBGObj->SetActive(false);
}

// Shows the first error only, so that a series of failed downloads doesn't restart the toast again
// and again.
void GameManager::ShowAddressableException(const std::string& message) {
    if (isErrorShownOnAddressable) return;
    isErrorShownOnAddressable = true;
    ShowToastMessage(message);
}

// ---- analytics ----

void GameManager::FirebaseLogEvent(const std::string& event, const std::string& parameter, const std::string& value) {
    const bool isServiceReady = FireBaseInit::instance && FireBaseInit::instance->firebaseInitialized;
    if (isServiceReady) Analytics::Record(event, {{parameter, value}});
}

} // namespace zento
