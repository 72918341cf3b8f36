#pragma once
#include "game/Game.h"

namespace zento {

class CustomButtonNormal;

// The button that sends a one-time password again. It is locked until a countdown has ended, and can be used as often as the backend allows.
// The class also shows the messages of the panel that contains the button.
class OtpResend : public Component {
public:
    int resendRetryCount = 0;  // how often the password can still be sent again
    int resendEnableTimer = 0; // length of the countdown in seconds
    Action onUnlocked;         // called when the countdown has ended
    Action onMessageCleared;   // called when a message of ShowMessage() disappears

    void Clear();                         // locks the button, stops the countdown and clears the message
    void CheckAndEnableOTPResendButton(); // starts the countdown, or hides the button if it can't be used any more
    void StopCountdown();
    void Lock();
    void UnlockIfAllowed(); // does nothing while the countdown is running

    void ShowMessage(const std::string& message, bool isError); // the message disappears after four seconds
    void ShowLastingMessage(const std::string& message);        // the message stays until the next one
    void ClearMessage();

    void Describe(Fields& fields) override;
    void Destroyed() override { StopCountdown(); }

private:
    void SetMessage(const std::string& message);

    Ref<CustomButtonNormal> button;
    Ref<Label> timerText;                  // shows the remaining seconds
    std::vector<Ref<Label>> messageLabels; // one for each panel that uses this button; all show the same message
    bool isOtpTimerCountGng = false;       // true while the countdown is running
    RoutineHandle messageTimeout;          // clears a message of ShowMessage()
};

} // namespace zento
