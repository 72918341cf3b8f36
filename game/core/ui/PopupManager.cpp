/*
 * Shows one message at a time in a box that slides in from above, and queues those that arrive
 * while it is open. ShowPopup opens the box or adds to waitingMessages. A click chooses the action
 * and starts SlideOut; when the slide ends, OnSlidOut hides the box, runs the action and opens the
 * next message. The chosen action passes through closeButtonAction, so OnSlidOut has only one to
 * run. isShown and isClosing tell the phases apart. The maintenance countdown edits the text and
 * buttons of the open message and is removed when the box closes.
 */
#include "game/core/ui/PopupManager.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

namespace {
constexpr float slideInStartY = 880, slideOutEndY = 800; // anchored positions above the visible area
constexpr float slideSeconds = 0.4f;

std::string UpperCase(std::string text) {
    // Changes only a to z. Other bytes, such as those of accented letters in UTF-8, stay as they
    // are.
    for (char& character : text)
        if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
    return text;
}
void SetFriendsButtonClickable(bool isClickable) {
    if (ScreensManager::instance) ScreensManager::instance->Toggle_FloaterIcon_ClickableState(isClickable);
}
} // namespace

void PopupManager::Created() {
    // If there is already an instance, this box neither replaces it nor hides itself.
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

// ---- opening ----

void PopupManager::ShowPopup(const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText, bool showCloseButton,
                             Action yesAction, Action noAction, Action closeAction, bool isBackDisabled) {
    Message message;
    message.msg = msg;
    message.title = title;
    message.yesText = yesText;
    message.noText = noText;
    message.showCloseButton = showCloseButton;
    message.yesAction = std::move(yesAction);
    message.noAction = std::move(noAction);
    message.closeAction = std::move(closeAction);
    message.disableBack = isBackDisabled;

    // The start and the end of a race stop all animations. The box may have stopped halfway.
    const bool isAnimationOver = sq.IsDone();
    // A stopped slide-out never reaches OnSlidOut, so isClosing would stay true and a queued
    // message would never be shown. That is why the new message opens at once.
    const bool hasStoppedClosing = isClosing && isAnimationOver;
    if (!isShown || hasStoppedClosing) {
        Open(message);
        return;
    }
    // If the slide-in was stopped, this puts the box at its final place. After a complete slide-in
    // it is already there.
    if (isAnimationOver && animBGRect) animBGRect->SetAnchoredPosition({animBGRect->AnchoredPosition().x, 0});
    waitingMessages.push_back(std::move(message));
}

void PopupManager::Open(const Message& message) {
    PlaySfx(SoundType::PopupOpen);
    SetText(msgText, message.msg);
    if (!message.title.empty()) SetText(titleText, UpperCase(message.title));
    SetActive(titleBGObj, !message.title.empty());
    SetUpButtons(message);
    InputField::UnfocusCurrent(); // the player can't type into a field behind the box
    object.SetActive(true);
    isShown = true;
    // Needed because Open can follow a slide-out that was stopped. With isClosing still true, the
    // buttons would ignore clicks.
    isClosing = false;
    SlideIn();
    SetFriendsButtonClickable(false);
}

void PopupManager::SetUpButtons(const Message& message) {
    SetText(yesButtonText, message.yesText);
    yesButtonAction = message.yesAction;
    const bool hasNoButton = !message.noText.empty();
    if (hasNoButton) {
        SetText(noButtonText, message.noText);
        noButtonAction = message.noAction;
        // Without a close button and a closeAction, the back key has the same effect as NO.
        const bool closingMeansNo = !message.closeAction && !message.showCloseButton;
        // With a close button but no closeAction, closeButtonAction stays empty, so closing the
        // box is then not the same as NO.
        closeButtonAction = closingMeansNo ? message.noAction : message.closeAction;
    } else {
        noButtonAction = nullptr;
        // With a single button, noAction and closeAction are not used.
        closeButtonAction = message.yesAction;
    }
    // During onboarding the NO button is hidden, but its action is set all the same, so closing
    // the box can still run noAction.
    SetActive(noBtnObj, hasNoButton && !IsOnboarding());
    SetActive(closeBtnObj, message.showCloseButton);
    disableBack = message.disableBack;
}

void PopupManager::SlideIn() {
    sq.Stop();
    // Without animBGRect the message appears without a slide.
    if (!animBGRect) return;
    animBGRect->SetAnchoredPosition({animBGRect->AnchoredPosition().x, slideInStartY});
    sq = TweenSequence(this);
    sq.Append(TweenAnchoredPosition(*animBGRect, Axis::Y, 0, slideSeconds)).InRealTime();
}

// ---- closing ----

void PopupManager::OnClick_Yes() {
    // Clicks during the slide-out are ignored, so a second click can't replace the action chosen
    // by the first.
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
    // Leaves closeButtonAction as SetUpButtons chose it, unlike a click on YES or NO.
    if (isShown && !isClosing) SlideOut();
}

void PopupManager::SlideOut() {
    isClosing = true;
    // Otherwise the timer could write the remaining time into the next message.
    EndMaintenanceCountdown();
    sq.Stop();
    sq = TweenSequence(this);
    sq.InRealTime();
    if (animBGRect) sq.Append(TweenAnchoredPosition(*animBGRect, Axis::Y, slideOutEndY, slideSeconds));
    // Set by time and not by the end of the tween, so OnSlidOut also runs if there is no
    // animBGRect.
    sq.CallAt(slideSeconds, [this] { OnSlidOut(); });
}

void PopupManager::OnSlidOut() {
    // The state is reset before the action runs, because the action may call ShowPopup. With
    // isShown still true, that message would be queued instead of opened.
    isShown = false;
    isClosing = false;
    SetFriendsButtonClickable(true);
    object.SetActive(false);
    CallOnce(closeButtonAction);

    // A message opened by the action goes first. The waiting ones follow when it has closed.
    const bool hasActionOpenedBox = isShown;
    if (hasActionOpenedBox || waitingMessages.empty()) return;
    const Message next = std::move(waitingMessages.front());
    waitingMessages.pop_front();
    Open(next);
}

void PopupManager::DismissAll() {
    waitingMessages.clear();
    if (!isShown) return;
    EndMaintenanceCountdown();
    // Also cancels the OnSlidOut call of a slide-out that is under way, which would otherwise run
    // later and could hide a newly opened message.
    sq.Stop();
    yesButtonAction = nullptr;
    noButtonAction = nullptr;
    closeButtonAction = nullptr;
    isShown = false;
    isClosing = false;
    SetFriendsButtonClickable(true);
    object.SetActive(false);
}

// ---- maintenance ----

void PopupManager::UpdateTimerMessage_Maintenance(bool inDays, int time) {
    if (time <= 0) return; // the server doesn't know how long the maintenance will take
    // Keeps the text without the time, so that each second replaces the last time instead of
    // adding another line.
    temp_Msg = msgText ? msgText->Text() : std::string();
    if (inDays) {
        SetText(msgText, temp_Msg + "\nENDS IN " + std::to_string(time) + " DAY" + (time > 1 ? "S" : ""));
        return;
    }
    if (!EventTimer::instance) return;
    const auto onSecond = [this](int seconds) { ShowRemainingTime(seconds); };
    const auto onEnd = [this] { OfferRestart(); };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::Maintenance), time, onSecond, onEnd, this);
}

void PopupManager::EndMaintenanceCountdown() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::Maintenance));
}

void PopupManager::ShowRemainingTime(int seconds) { SetText(msgText, temp_Msg + "\nENDS IN " + ClockText(seconds, true)); }

// Adds a RESTART button. The previous button, such as QUIT, moves to the place of the NO button.
void PopupManager::OfferRestart() {
    SetText(msgText, "Maintenance is over, Restart and enjoy your game.");
    // The caption and action of YES must be copied before RESTART overwrites them below. Closing
    // the box then also runs the former YES action.
    SetText(noButtonText, yesButtonText ? yesButtonText->Text() : std::string());
    SetActive(noBtnObj, true);
    noButtonAction = yesButtonAction;
    closeButtonAction = yesButtonAction;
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
    // There is no close button and no closeAction, so the back key runs onNo if `no` has a text,
    // and onYes otherwise.
    if (PopupManager::instance) PopupManager::instance->ShowPopup(text, title, yes, no, false, std::move(onYes), std::move(onNo));
    else LogWarning("PopupManager: this scene has no message box for \"", text, "\"");
}

} // namespace zento
