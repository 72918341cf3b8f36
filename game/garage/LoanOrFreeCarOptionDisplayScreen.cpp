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
#include "game/vehicle/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LoanOrFreeCarOptionDisplayScreen> offerScreen("LoanOrFreeCarOptionDisplayScreen");

static std::string Countdown() { return TimerKey(TimerEventType::LoanOrFreeCarClaim); }

void LoanOrFreeCarOptionDisplayScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("loan", loan)("free", free);
    fields.Operation("OnClick_Accept", &LoanOrFreeCarOptionDisplayScreen::OnClick_Accept, this);
    fields.Operation("OnClick_Reject", &LoanOrFreeCarOptionDisplayScreen::OnClick_Reject, this);
}

void LoanOrFreeCarOptionDisplayScreen::OnReceiveMessage(const Parameters& _params) {
    isLoanCar = ParameterAt<bool>(_params, 0);
    ClaimTime = ParameterAt<int>(_params, 3);
    loan.panel->SetActive(isLoanCar);
    free.panel->SetActive(!isLoanCar);
    const Panel& shown = isLoanCar ? loan : free;
    shown.title->SetText(ParameterAt<std::string>(_params, 1));
    shown.description->SetText(ParameterAt<std::string>(_params, 2));
    ShowTime(ClaimTime);
}

void LoanOrFreeCarOptionDisplayScreen::ShowTime(int seconds) {
    (isLoanCar ? loan : free).timer->SetText(seconds > 60 ? ClockText(seconds) : std::to_string(seconds) + "s");
}

void LoanOrFreeCarOptionDisplayScreen::Show() {
    constexpr float fieldOfView = 50;
    if (LandingScreenRotation* camera = GameManager::instance->camPivot()) camera->SetCameraFOV(fieldOfView, false, 0);
    Screen_Base::Show();
    StartCountdown();
}

void LoanOrFreeCarOptionDisplayScreen::StartCountdown() {
    EventTimer::instance->RegisterForTimer(
        Countdown(), ClaimTime, [this](int seconds) { ShowTime(seconds); }, [this] { OnClick_Reject(); }, this);
}

void LoanOrFreeCarOptionDisplayScreen::LateFrame() {
    // Whoever put the device away could not answer: the car would be gone for good.
    constexpr float away = 2; // s without a frame
    if (Time::RealDelta() > away && EventTimer::instance->ExpiryTime(Countdown()) > 0) StartCountdown();

    // The car stands beside the text.
    const Rect text = (isLoanCar ? loan : free).description->GetUiRect().ScreenRect();
    if (LandingScreenRotation* camera = GameManager::instance->camPivot())
        camera->SetCoveredSides((text.x + text.width) / float(std::max(1, Window::Width())), 0);
}
void LoanOrFreeCarOptionDisplayScreen::Deactivated() {
    LandingScreenRotation* camera = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    if (camera) camera->SetCoveredSides(0, 0);
}

void LoanOrFreeCarOptionDisplayScreen::OnClick_Accept() {
    Answer("claim_unitasset", [this] { OnClick_Accept(); });
}
void LoanOrFreeCarOptionDisplayScreen::OnClick_Reject() {
    Answer("decline_unitasset", [this] { OnClick_Reject(); });
}

void LoanOrFreeCarOptionDisplayScreen::Answer(const std::string& endpoint, Action again) {
    const Action quit = [] { GameManager::instance->QuitApplication(); };
    EventTimer::instance->RemoveEvent(Countdown());
    ScreensManager::instance->ShowLoading(false);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, again, quit);
    NetworkManager::instance->GetApiData(this, endpoint, {}, [this, again, quit](const ResponseData* reply) {
        ScreensManager& screens = *ScreensManager::instance;
        screens.HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1)
            return PopupManager::instance->ShowPopup(this, reply->jObject["msg"].ToText(), "INFO", "RETRY", "QUIT", false, again, quit);
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OnChangeScene(Scenes::Skydashrs_X);
        GameDataManager::instance->ReleaseLoanOrFreeCar();
        screens.GetDashBoardAPIDataAndProceed();
    });
}

} // namespace zento
