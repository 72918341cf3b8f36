/*
 * Sends the requests of the account popups and runs the countdown for a further one-time password.
 * SendRequest covers the screen, registers what happens on a failure, and hands the reply to the
 * popup only while it is still open. The popup passes a successful password reply to
 * OnPasswordSent, which updates the shared `resender`; Hide stops its countdown.
 */
#include "game/online/account/AccountPopUp.h"

#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/OtpResend.h"

namespace zento {

void AccountPopUp::Hide(Action OnAnimComplete) {
    if (resender) resender->StopCountdown();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

void AccountPopUp::SendRequest(Request request) {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return;
    ScreensManager::instance->ShowLoading(true);
    const auto onCancel = [cancel = std::move(request.onCancel)] {
        ScreensManager::instance->HideLoading();
        if (cancel) cancel();
    };
    // Two cases end here: WhileAlive drops the reply if the popup has been destroyed, and
    // IsRunning() if it still exists but has been closed.
    const auto onReply = WhileAlive(this, [this, handleReply = std::move(request.onReply)](const ResponseData* reply) {
        if (!IsRunning()) return;
        ScreensManager::instance->HideLoading();
        handleReply(reply->jObject);
    });
    // The callbacks are registered before the request goes out, so that a failure finds them.
    network->RegisterTimeOutErrorCallbacks(this, std::move(request.retry), onCancel);
    if (request.needsLogin) network->GetApiData(request.endpoint, std::move(request.fields), onReply, {.timeOut = request.timeOut});
    else network->GetApiData_BeforeLogin(request.endpoint, std::move(request.fields), onReply, request.timeOut);
}

void AccountPopUp::OnPasswordSent(const Value& reply, bool resend) {
    if (!resender) return;
    // otp_retry is read only from the reply for the first password. If it is 2, the first resend
    // leaves 1 and the second 0, whatever the later replies say. Clear() runs first so that it
    // can't touch the new count.
    if (resend) {
        --resender->resendRetryCount;
    } else {
        resender->Clear();
        resender->resendRetryCount = reply["otp_retry"].ToInt();
    }
    resender->resendEnableTimer = reply["otp_expiry"].ToInt();
    resender->CheckAndEnableOTPResendButton();
    if (resend) resender->ShowMessage(reply["msg"].ToText(), false);
    LogStep("otp", "guest_sent");
}

void AccountPopUp::OfferRetry(const std::string& message, Action retry) {
    ShowMessageBoxWhileAlive(message, "Alert", "Retry", std::move(retry), "Cancel", [this] { DeviceBack(); });
}

void AccountPopUp::LogStep(const char* parameter, const char* value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_guest", parameter, value);
}

void AccountPopUp::ShowMessageBoxWhileAlive(const std::string& text, const std::string& title, const std::string& yes, Action onYes, const std::string& no,
                                            Action onNo) {
    if (PopupManager::instance) PopupManager::instance->ShowPopup(this, text, title, yes, no, false, std::move(onYes), std::move(onNo));
}

void AccountPopUp::SetInteractable(const Ref<CustomButton>& button, bool isInteractable) {
    if (button) button->SetInteractable(isInteractable);
}

void AccountPopUp::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("resender", resender);
}

} // namespace zento
