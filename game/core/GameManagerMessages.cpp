#include "engine/device/Analytics.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/online/OnlineServices.h"

#include <algorithm>

// The ping badge, the toast, and what is told to the analytics.
namespace zento {

// In place of a value: there is none while the line is lost.
static void ShowLost(const Ref<SceneObject>& badge, bool isLost) {
    if (SceneObject* sign = badge ? badge->Find("Lost") : nullptr) sign->SetActive(isLost);
}

void GameManager::ShowPing(bool isShown) {
    ShowLost(pingBgObj, false);
    if (pingImage) pingImage->SetFillAmount(0);
    if (pingValueText) pingValueText->SetText("-");
    if (pingBgObj) pingBgObj->SetActive(isShown);
}

void GameManager::FillPingValue(float seconds) {
    const float ms = std::max(seconds * 1000, 0.0f);
    PingState state = PingState::High;
    Colour colour{1, 0, 0};
    float step = ms < 700 ? (ms - 400) / 75 : 0;
    if (ms < 150) {
        state = PingState::Low;
        colour = {0, 1, 0};
        step = ms / 37.5f;
    } else if (ms < 400) {
        state = PingState::Medium;
        colour = {1, 0.9215686f, 0.0156863f};
        step = (ms - 150) / 62.5f;
    }
    if (state != prevState) {
        tempColor = {colour.r, colour.g, colour.b, 0.28f};
        if (pingImage) pingImage->SetColour(tempColor);
    }
    prevState = state;
    currentAveragePing = int(ms);
    if (pingImage) pingImage->SetFillAmount(fillValues[size_t(step)]);
    const bool isLost = ms >= 15000;
    if (pingValueText) pingValueText->SetText(isLost ? "" : std::to_string(currentAveragePing) + " ms");
    ShowLost(pingBgObj, isLost);
}

void GameManager::ShowToastMessage(const std::string& message) {
    toast.Stop();
    toast = StartRoutine(ShowToast(message));
}

Routine GameManager::ShowToast(std::string message) {
    if (!toastBGObj || !toastMsgText) co_return;
    toastMsgText->SetText(message);
    toastBGObj->SetActive(true);
    co_await RealSeconds(2);
    if (toastBGObj) toastBGObj->SetActive(false);
}

void GameManager::ShowAddressableException(const std::string& message) {
    if (isErrorShownOnAddressable) return;
    isErrorShownOnAddressable = true;
    ShowToastMessage(message);
}

void GameManager::FirebaseLogEvent(const std::string& event, const std::string& parameter, const std::string& value) {
    if (FireBaseInit::instance && FireBaseInit::instance->firebaseInitialized) Analytics::Record(event, {{parameter, value}});
}

} // namespace zento
