/*
 * Counts down until the one-time password may be sent again, and shows the messages around the
 * button. CheckAndEnableOTPResendButton() works from resendRetryCount and resendEnableTimer, which
 * other code has to set first, as this class only zeroes them. Its timer event then reports the
 * remaining seconds and finally unlocks the button. Restarting, clearing and destruction go
 * through StopCountdown(), which removes the event whose callbacks use this object.
 */
#include "game/online/account/OtpResend.h"

#include "engine/ui/Label.h"
#include "game/core/EventTimer.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

static constexpr float messageSeconds = 4;
static std::string CountdownKey() { return TimerKey(TimerEventType::OTP_ResendEnable); }

void OtpResend::Clear() {
    StopCountdown();
    resendRetryCount = 0;
    resendEnableTimer = 0;
    // The button may be hidden because no resend was left.
    if (button) button->object.SetActive(true);
    Lock();
    ClearMessage();
}

void OtpResend::Lock() {
    if (button) button->SetInteractable(false);
}

void OtpResend::StopCountdown() {
    isOtpTimerCountGng = false;
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(CountdownKey());
    if (timerText) timerText->SetText("");
}

void OtpResend::CheckAndEnableOTPResendButton() {
    StopCountdown();
    const bool canResend = resendRetryCount > 0;
    if (button) button->object.SetActive(canResend);
    if (!canResend || !EventTimer::instance) return;
    Lock();
    isOtpTimerCountGng = true;
    const auto showRemainingTime = [this](int seconds) {
        if (timerText) timerText->SetText(std::to_string(seconds) + "s");
    };
    const auto unlock = [this] {
        // This has to come first: UnlockIfAllowed() does nothing while isOtpTimerCountGng is true.
        StopCountdown();
        UnlockIfAllowed();
        ClearMessage();
        if (onUnlocked) onUnlocked();
    };
    EventTimer::instance->RegisterForTimer(CountdownKey(), resendEnableTimer, showRemainingTime, unlock, this);
}

void OtpResend::UnlockIfAllowed() {
    if (button && resendRetryCount > 0 && !isOtpTimerCountGng) button->SetInteractable(true);
}

// ---- messages ----

void OtpResend::SetMessage(const std::string& message) {
    for (const Ref<Label>& label : messageLabels)
        if (label) label->SetText(message);

    // Stopping the old timeout keeps it from clearing the new text. If one timed message follows
    // another after 3 seconds, it stays until second 7 and isn't cleared at second 4.
    const bool replacesTimedMessage = messageTimeout.IsRunning();
    if (!replacesTimedMessage) return;
    messageTimeout.Stop();
    if (onMessageCleared) onMessageCleared(); // The panel shows the texts again that it has hidden for the message.
}
void OtpResend::ClearMessage() { SetMessage(""); }
void OtpResend::ShowLastingMessage(const std::string& message) { SetMessage(message); }

void OtpResend::ShowMessage(const std::string& message, bool isError) {
    SetMessage(isError ? message : "<color=#B2B2B2FF> " + message + " </color>");
    messageTimeout = CallAfter(messageSeconds, [this] { ClearMessage(); });
}

void OtpResend::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("button", button)("timerText", timerText)("messages", messageLabels);
}

static const RegisterComponent<OtpResend> otpResend("OtpResend");

} // namespace zento
