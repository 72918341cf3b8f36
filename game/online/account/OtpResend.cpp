#include "game/online/account/OtpResend.h"

#include "engine/ui/Label.h"
#include "game/core/EventTimer.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

static constexpr float messageSeconds = 4;
static std::string Key() { return TimerKey(TimerEventType::OTP_ResendEnable); }

void OtpResend::Clear() {
    StopCountdown();
    resendRetryCount = resendEnableTimer = 0;
    if (button) button->object.SetActive(true);
    Lock();
    ClearMessage();
}

void OtpResend::Lock() {
    if (button) button->SetInteractable(false);
}

void OtpResend::StopCountdown() {
    isOtpTimerCountGng = false;
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(Key());
    if (timerText) timerText->SetText("");
}

void OtpResend::CheckAndEnableOTPResendButton() {
    StopCountdown();
    if (button) button->object.SetActive(resendRetryCount > 0);
    if (resendRetryCount <= 0 || !EventTimer::instance) return;
    Lock();
    isOtpTimerCountGng = true;
    const auto showRemaining = [this](int seconds) {
        if (timerText) timerText->SetText(std::to_string(seconds) + "s");
    };
    const auto unlock = [this] {
        StopCountdown();
        UnlockIfAllowed();
        ClearMessage();
        if (onUnlocked) onUnlocked();
    };
    EventTimer::instance->RegisterForTimer(Key(), resendEnableTimer, showRemaining, unlock, this);
}

void OtpResend::UnlockIfAllowed() {
    if (button && resendRetryCount > 0 && !isOtpTimerCountGng) button->SetInteractable(true);
}

// ---- messages ----

void OtpResend::SetMessage(const std::string& message) {
    for (const Ref<Label>& label : messages)
        if (label) label->SetText(message);
    if (!clearing.IsRunning()) return;
    clearing.Stop(); // whatever ends a message early, what had made room for it comes back
    if (onMessageCleared) onMessageCleared();
}
void OtpResend::ClearMessage() { SetMessage(""); }
void OtpResend::KeepMessage(const std::string& message) { SetMessage(message); }

void OtpResend::ShowMessage(const std::string& message, bool isError) {
    SetMessage(isError ? message : "<color=#B2B2B2FF> " + message + " </color>");
    clearing = CallAfter(messageSeconds, [this] { ClearMessage(); });
}

void OtpResend::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("button", button)("timerText", timerText)("messages", messages);
}

static const RegisterComponent<OtpResend> otpResend("OtpResend");

} // namespace zento
