#include "game/core/ui/PopupManager.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

namespace {
constexpr float startY = 880, endY = 800; // anchored, above the visible area
constexpr float slideSeconds = 0.4f;

std::string UpperCase(std::string text) {
    for (char& character : text)
        if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
    return text;
}
void SetFloaterClickable(bool isClickable) {
    if (ScreensManager::instance) ScreensManager::instance->Toggle_FloaterIcon_ClickableState(isClickable);
}
} // namespace

void PopupManager::Created() {
    if (instance) return;
    instance = this;
    object.SetActive(false);
}

void PopupManager::FirstFrame() {
    if (!checkerBox_Toggle) return;
    checkerBox_Toggle->changed.Add(this, [](bool isOn) {
        if (GameDataManager::instance) GameDataManager::instance->userSettings->potSelectionChecker = isOn;
    });
}

void PopupManager::ShowPopup(const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText, bool showCloseButton,
                             Action yesAction, Action noAction, Action closeAction, bool isBackDisabled) {
    Box box{msg, title, yesText, noText, showCloseButton, std::move(yesAction), std::move(noAction), std::move(closeAction), isBackDisabled};
    const bool isStill = sq.IsDone(); // perhaps half-way: a race that begins to load stops all that moves
    if (!isShown || (isClosing && isStill)) return Open(box);
    if (isStill && animBGRect) animBGRect->SetAnchoredPosition({animBGRect->AnchoredPosition().x, 0});
    waiting.push_back(std::move(box));
}

void PopupManager::Open(const Box& box) {
    PlaySfx(SoundType::PopupOpen);
    SetText(msgText, box.msg);
    if (!box.title.empty()) SetText(titleText, UpperCase(box.title));
    SetActive(titleBGObj, !box.title.empty());

    SetText(yesButtonText, box.yesText);
    yesButtonAction = box.yesAction;
    const bool hasNoButton = !box.noText.empty();
    if (hasNoButton) {
        SetText(noButtonText, box.noText);
        noButtonAction = box.noAction;
        closeButtonAction = !box.closeAction && !box.showCloseButton ? box.noAction : box.closeAction;
    } else {
        noButtonAction = nullptr;
        closeButtonAction = box.yesAction;
    }
    const bool isNewPlayer = GameDataManager::instance && !GameDataManager::instance->playerData->_isOnBoardingComplete;
    SetActive(noBtnObj, hasNoButton && !isNewPlayer);
    SetActive(closeBtnObj, box.showCloseButton);
    disableBack = box.disableBack;

    InputField::UnfocusCurrent(); // nobody means to write on below the box
    object.SetActive(true);
    isShown = true;
    isClosing = false;
    sq.Stop();
    if (animBGRect) {
        animBGRect->SetAnchoredPosition({animBGRect->AnchoredPosition().x, startY});
        sq = TweenSequence(this);
        sq.Append(TweenAnchoredPosition(*animBGRect, Axis::Y, 0, slideSeconds)).InRealTime();
    }
    SetFloaterClickable(false);
}

// ---- ways out ----

void PopupManager::OnClick_Yes() {
    if (!isShown || isClosing) return;
    closeButtonAction = std::exchange(yesButtonAction, nullptr);
    SlideOut();
}
void PopupManager::OnClick_No() {
    if (!isShown || isClosing) return;
    closeButtonAction = std::exchange(noButtonAction, nullptr);
    SlideOut();
}
void PopupManager::OnClick_Close() {
    if (!disableBack) HidePopup();
}
void PopupManager::HidePopup() {
    if (isShown && !isClosing) SlideOut();
}

void PopupManager::SlideOut() {
    isClosing = true;
    EndMaintenanceCountdown();
    sq.Stop();
    sq = TweenSequence(this);
    sq.InRealTime();
    if (animBGRect) sq.Append(TweenAnchoredPosition(*animBGRect, Axis::Y, endY, slideSeconds));
    sq.CallAt(slideSeconds, [this] {
        isShown = isClosing = false;
        SetFloaterClickable(true);
        object.SetActive(false);
        CallOnce(closeButtonAction); // it may open the next box
        if (isShown || waiting.empty()) return;
        const Box next = std::move(waiting.front());
        waiting.pop_front();
        Open(next);
    });
}

void PopupManager::DismissAll() {
    waiting.clear();
    if (!isShown) return;
    EndMaintenanceCountdown();
    sq.Stop();
    yesButtonAction = noButtonAction = closeButtonAction = nullptr;
    isShown = isClosing = false;
    SetFloaterClickable(true);
    object.SetActive(false);
}

// ---- maintenance ----

void PopupManager::UpdateTimerMessage_Maintenance(bool inDays, int time) {
    if (time <= 0) return; // nobody knows yet
    temp_Msg = msgText ? msgText->Text() : std::string();
    if (inDays) {
        SetText(msgText, temp_Msg + "\nENDS IN " + std::to_string(time) + " DAY" + (time > 1 ? "S" : ""));
        return;
    }
    if (!EventTimer::instance) return;
    EventTimer::instance->RegisterForTimer(
        TimerKey(TimerEventType::Maintenance), time, [this](int seconds) { ShowRemainingTime(seconds); }, [this] { OfferRestart(); }, this);
}

void PopupManager::EndMaintenanceCountdown() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::Maintenance));
}

void PopupManager::ShowRemainingTime(int seconds) { SetText(msgText, temp_Msg + "\nENDS IN " + ClockText(seconds, true)); }

void PopupManager::OfferRestart() {
    SetText(msgText, "Maintenance is over, Restart and enjoy your game.");
    SetText(noButtonText, yesButtonText ? yesButtonText->Text() : std::string());
    SetActive(noBtnObj, true);
    noButtonAction = closeButtonAction = yesButtonAction;
    SetText(yesButtonText, "RESTART");
    yesButtonAction = [] {
        if (ScreensManager::instance) ScreensManager::instance->RelaunchAPI(false, true);
    };
}

void PopupManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("animBGRect", animBGRect)("titleBGObj", titleBGObj)("titleText", titleText)("msgText", msgText);
    fields("yesButtonText", yesButtonText)("noButtonText", noButtonText)("noBtnObj", noBtnObj)("closeBtnObj", closeBtnObj);
    fields("checkerBox_Toggle", checkerBox_Toggle);
    fields.Operation("OnClick_Yes", &PopupManager::OnClick_Yes, this).Operation("OnClick_No", &PopupManager::OnClick_No, this);
    fields.Operation("OnClick_Close", &PopupManager::OnClick_Close, this);
}

static const RegisterComponent<PopupManager> popupManager("PopupManager");

void ShowMessageBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes, const std::string& no, Action onNo) {
    if (PopupManager::instance) PopupManager::instance->ShowPopup(text, title, yes, no, false, std::move(onYes), std::move(onNo));
    else LogWarning("PopupManager: no box in this scene for \"", text, "\"");
}

} // namespace zento
