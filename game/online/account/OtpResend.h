#pragma once
#include "game/Game.h"

namespace zento {

class CustomButtonNormal;

// The part of a one-time-password panel that sends another password: a button that unlocks after a while, as often as the
// server allows, the seconds until then, and messages that clear themselves.
class OtpResend : public Component {
public:
    int resendRetryCount = 0;  // still allowed
    int resendEnableTimer = 0; // seconds until the next
    Action onUnlocked, onMessageCleared;

    void Clear();                         // locked, and nothing counted yet
    void CheckAndEnableOTPResendButton(); // starts the countdown
    void StopCountdown();
    void Lock();
    void UnlockIfAllowed(); // unless the countdown still runs

    void ShowMessage(const std::string& message, bool isError); // for some seconds
    void KeepMessage(const std::string& message);               // until the next one
    void ClearMessage();

    void Describe(Fields& fields) override;
    void Destroyed() override { StopCountdown(); }

private:
    void SetMessage(const std::string& message);

    Ref<CustomButtonNormal> button;
    Ref<Label> timerText;
    std::vector<Ref<Label>> messages; // show the same
    bool isOtpTimerCountGng = false;
    RoutineHandle clearing;
};

} // namespace zento
