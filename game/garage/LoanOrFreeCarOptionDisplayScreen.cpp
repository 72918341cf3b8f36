/*
 * Shows the offer of a car, counts down the time to answer and sends the answer to the backend.
 * OnReceiveMessage has to run before Show, because it sets the time that the countdown starts with
 * and chooses the panel that the other methods write to. Accepting, declining and letting the time
 * run out all lead to SendAnswer. It stops the countdown and either continues to the main menu or
 * offers to send the same answer again.
 */
#include "game/garage/LoanOrFreeCarOptionDisplayScreen.h"

#include "engine/app/Window.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LoanOrFreeCarOptionDisplayScreen> offerScreen("LoanOrFreeCarOptionDisplayScreen");

static std::string CountdownKey() { return TimerKey(TimerEventType::LoanOrFreeCarClaim); }

void LoanOrFreeCarOptionDisplayScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("loan", loan)("free", free);
    fields.Operation("OnClick_Accept", &LoanOrFreeCarOptionDisplayScreen::OnClick_Accept, this);
    fields.Operation("OnClick_Reject", &LoanOrFreeCarOptionDisplayScreen::OnClick_Reject, this);
}

void LoanOrFreeCarOptionDisplayScreen::OnReceiveMessage(const Parameters& _params) {
    // Has to be set before VisiblePanel is used below, because it decides which panel gets the
    // texts.
    isLoanCar = ParameterAt<bool>(_params, 0);
    ClaimTime = ParameterAt<int>(_params, 3);
    loan.panel->SetActive(isLoanCar);
    free.panel->SetActive(!isLoanCar);
    VisiblePanel().title->SetText(ParameterAt<std::string>(_params, 1));
    VisiblePanel().description->SetText(ParameterAt<std::string>(_params, 2));
    ShowTime(ClaimTime);
}

void LoanOrFreeCarOptionDisplayScreen::ShowTime(int seconds) {
    // 60 seconds are shown as "60s"; from 61, ClockText formats the time.
    VisiblePanel().timer->SetText(seconds > 60 ? ClockText(seconds) : std::to_string(seconds) + "s");
}

void LoanOrFreeCarOptionDisplayScreen::Show() {
    constexpr float fieldOfView = 50; // degrees
    if (LandingScreenRotation* camera = GameManager::instance->camPivot()) camera->SetCameraFOV(fieldOfView, false, 0);
    Screen_Base::Show();
    StartCountdown();
}

void LoanOrFreeCarOptionDisplayScreen::StartCountdown() {
    // The first callback updates the text. The second runs when the time is up and declines the
    // offer for the player.
    EventTimer::instance->RegisterForTimer(
        CountdownKey(), ClaimTime, [this](int seconds) { ShowTime(seconds); }, [this] { OnClick_Reject(); }, this);
}

void LoanOrFreeCarOptionDisplayScreen::LateFrame() {
    // If the game was suspended, the player could not answer. Start the countdown again, because a declined offer doesn't come back.
    constexpr float minSuspension = 2; // seconds between two frames
    // A gap of 30 seconds between two frames counts as a suspension, a hitch of half a second
    // doesn't. The new countdown gets the full ClaimTime again.
    const bool wasSuspended = Time::RealDelta() > minSuspension;
    // SendAnswer removes the timer. Without this check, a suspension during the request would
    // start a new countdown, which could decline an offer that the player has just accepted.
    const bool isCountdownRunning = EventTimer::instance->ExpiryTime(CountdownKey()) > 0;
    if (wasSuspended && isCountdownRunning) StartCountdown();

    // The text covers the left side of the screen. The camera shows the car to the right of it.
    const Rect textArea = VisiblePanel().description->GetUiRect().ScreenRect();
    // At least 1, so that the division below also works for a window without width. A text area
    // that ends at x = 600 in a window 2000 wide covers 0.3 of it.
    const float screenWidth = float(std::max(1, Window::Width()));
    if (LandingScreenRotation* camera = GameManager::instance->camPivot()) camera->SetCoveredSides((textArea.x + textArea.width) / screenWidth, 0);
}

void LoanOrFreeCarOptionDisplayScreen::Deactivated() {
    // Unlike the other methods, this one can also run when GameManager is already gone.
    LandingScreenRotation* camera = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    if (camera) camera->SetCoveredSides(0, 0);
}

void LoanOrFreeCarOptionDisplayScreen::OnClick_Accept() {
    // The retry is this method itself, so another attempt goes through all steps of SendAnswer
    // again.
    SendAnswer("claim_unitasset", [this] { OnClick_Accept(); });
}
void LoanOrFreeCarOptionDisplayScreen::OnClick_Reject() {
    SendAnswer("decline_unitasset", [this] { OnClick_Reject(); });
}

// Sends the player's answer to the backend and then continues to the main menu. retry: sends the same answer again.
void LoanOrFreeCarOptionDisplayScreen::SendAnswer(const std::string& endpoint, Action retry) {
    // Otherwise, the time could run out during the request and send a second answer.
    EventTimer::instance->RemoveEvent(CountdownKey());
    ScreensManager::instance->ShowLoading(false);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, retry, nullptr);
    const auto onReply = [this, retry](const ResponseData* reply) {
        ScreensManager& screens = *ScreensManager::instance;
        screens.HideLoading();
        // Only code 1 means that the backend took the answer. For other codes, the player sees the
        // backend's message and can't go on to the menu without trying again.
        if (reply->jObject["response_code"].ToInt() != 1) {
            const Action quit = [] { GameManager::instance->QuitApplication(); };
            PopupManager::instance->ShowPopup(this, reply->jObject["msg"].ToText(), "INFO", "RETRY", "QUIT", false, retry, quit);
            return;
        }
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OnChangeScene(Scenes::Skydashrs_X);
        GameDataManager::instance->ReleaseLoanOrFreeCar();
        screens.GetDashBoardAPIDataAndProceed();
    };
    NetworkManager::instance->GetApiData(this, endpoint, {}, onReply, {.showQuitOnError = true});
}

} // namespace zento
