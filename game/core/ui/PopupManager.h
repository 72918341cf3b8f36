#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

#include <deque>

namespace zento {

// The message box of a scene: a text with a YES button and an optional NO and close button. There is only one box. If another message
// is requested while it is open, that message is shown afterwards. The action of a button runs when the box has slid out.
//
// A message also opens during a race. If it can wait, ask CanInterruptPlayer() first (see AtRest.h).
class PopupManager : public Component {
public:
    static inline Ref<PopupManager> instance;

    // Shows a message. If `noText` is empty, there is only one button, and closing the box in another way also runs `yesAction`.
    // If `disableBack` is true, neither the back key nor the close button closes the box.
    void ShowPopup(const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText = {}, bool showCloseButton = false,
                   Action yesAction = {}, Action noAction = {}, Action closeAction = {}, bool disableBack = false);
    // The same, but the actions only run if `owner` still exists.
    void ShowPopup(const Object* owner, const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText = {},
                   bool showCloseButton = false, Action yesAction = {}, Action noAction = {}, Action closeAction = {}, bool disableBack = false) {
        ShowPopup(msg, title, yesText, noText, showCloseButton, WhileAlive(owner, std::move(yesAction)), WhileAlive(owner, std::move(noAction)),
                  WhileAlive(owner, std::move(closeAction)), disableBack);
    }
    // Adds the time until the end of the maintenance to the open message. If `inDays` is true, `time` is a number of days, which doesn't
    // change while the message is open. Otherwise, `time` is in seconds and counts down.
    void UpdateTimerMessage_Maintenance(bool inDays, int time);
    void OnClick_Yes();
    void OnClick_No();
    void OnClick_Close();
    void HidePopup();                         // closes the box as the close button does, even if `disableBack` is true
    void DismissAll();                        // closes the box and drops all waiting messages, without running their actions
    bool isActive() const { return isShown; } // true while a message is open
    bool disableBack = false;                 // true if the open box must be answered with a button

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;

private:
    struct Message {
        std::string msg, title, yesText, noText;
        bool showCloseButton = false;
        Action yesAction, noAction, closeAction;
        bool disableBack = false;
    };
    void Open(const Message& message);
    void SetUpButtons(const Message& message);
    void SlideIn();
    void SlideOut();
    void OnSlidOut();
    void ShowRemainingTime(int seconds);
    void OfferRestart(); // called at the end of the maintenance
    void EndMaintenanceCountdown();

    bool isShown = false;                // true until the box has slid out
    bool isClosing = false;              // true while the box slides out
    std::deque<Message> waitingMessages; // messages to show after the open one, in this order
    Ref<UiRect> animBGRect;              // the part that slides
    Ref<SceneObject> titleBGObj;
    Ref<Label> titleText, msgText, yesButtonText, noButtonText;
    Ref<SceneObject> noBtnObj, closeBtnObj;
    Ref<Toggle> checkerBox_Toggle;
    Action yesButtonAction, noButtonAction;
    Action closeButtonAction; // runs when the box has slid out; a click on YES or NO replaces it with the action of that button
    Sequence sq;              // the slide animation
    std::string temp_Msg;     // the message without the remaining time of the maintenance
};

// Shows a message in the box of the current scene. Only logs a warning if the scene has no box.
void ShowMessageBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes = {}, const std::string& no = {}, Action onNo = {});

} // namespace zento
