#include "engine/ui/InputField.h"
#include "game/core/GameDataManager.h"
#include "game/core/PendingResults.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/AccountPopUp.h"
#include "game/online/account/OtpResend.h"

namespace zento {

// Deletes the player's account: after the terms, and for those with an e-mail address, a one-time password.
class DeleteAccountPopUp : public AccountPopUp {
public:
    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;

    void OnClick_Agree(bool isOn) { SetInteractable(deleteBtn, isOn); }
    void OnClick_Delete();
    void OnClick_OTPResend() { StartRequest(true); }
    void OnClick_SubmitOTP() { Confirm(NetworkManager::NewRequestId()); }
    void OnClick_Continue() { ScreensManager::instance->RelaunchAPI(true, true); }

    void Describe(Fields& fields) override;

private:
    void DisableAll();
    void ShowTerms();
    void StartRequest(bool resend);
    void RequestOTP(bool resend);
    void OnOtpRequested(const Value& reply, bool resend);
    void Confirm(const std::string& requestId);
    void OnConfirmed(const Value& reply);
    void ShowResendButton(bool isShown);
    static bool IsGuest() { return GameDataManager::instance->playerData->guestUser; }

    Ref<SceneObject> termsGO, authenticationGO, deletionStatusGO, closeBtnGO;
    Ref<CustomToggle> agreeTgl;
    Ref<CustomButton> deleteBtn, otpSubmitBtn, otpResendBtn;
    Ref<InputField> otpInput;
};

// ---- opening and closing ----

void DeleteAccountPopUp::Created() {
    AccountPopUp::Created();
    if (otpInput) otpInput->changed.Add(this, [this](const std::string& text) { SetInteractable(otpSubmitBtn, !text.empty()); });
    if (resender) resender->onUnlocked = resender->onMessageCleared = [this] { ShowResendButton(resender->resendRetryCount > 0); };
}

void DeleteAccountPopUp::Show() {
    DisableAll();
    ShowTerms();
    AccountPopUp::Show();
}

void DeleteAccountPopUp::Hide(Action OnAnimComplete) {
    DisableAll();
    AccountPopUp::Hide(std::move(OnAnimComplete));
}

void DeleteAccountPopUp::DeviceBack() {
    if (deletionStatusGO && deletionStatusGO->IsActiveSelf()) return;
    AccountPopUp::DeviceBack();
}

void DeleteAccountPopUp::DisableAll() {
    if (agreeTgl) agreeTgl->SetOnWithoutNotify(false);
    SetInteractable(deleteBtn, false);
    SetInteractable(otpSubmitBtn, false);
    for (const Ref<SceneObject>& panel : {termsGO, authenticationGO, deletionStatusGO}) SetActive(panel, false);
    SetActive(closeBtnGO, true);
}

void DeleteAccountPopUp::ShowTerms() {
    if (agreeTgl) agreeTgl->SetOnWithoutNotify(false);
    SetInteractable(deleteBtn, false);
    SetActive(closeBtnGO, true);
    SetActive(termsGO, true);
}

void DeleteAccountPopUp::ShowResendButton(bool isShown) {
    if (otpResendBtn) otpResendBtn->object.SetActive(isShown);
}

// ---- one-time password ----

void DeleteAccountPopUp::OnClick_Delete() {
    const auto proceed = [this] {
        if (!IsGuest()) return StartRequest(false);
        SetActive(termsGO, false);
        OnClick_SubmitOTP();
    };
    ShowBox("Are you sure you want to delete your account?", "CONFIRMATION", "YES", proceed, "NO");
}

void DeleteAccountPopUp::StartRequest(bool resend) {
    otpInput->SetText("");
    SetInteractable(otpSubmitBtn, false);
    RequestOTP(resend);
}

void DeleteAccountPopUp::RequestOTP(bool resend) {
    LogStep("account_delete_request", "otp_requested");
    Ask({.endpoint = "account_delete_request",
         .fields = {},
         .again = [this, resend] { RequestOTP(resend); },
         .onReply = [this, resend](const Value& reply) { OnOtpRequested(reply, resend); }});
}

void DeleteAccountPopUp::OnOtpRequested(const Value& reply, bool resend) {
    if (reply["response_code"].ToInt() != 1) return OfferRetry(reply["msg"].ToText(), [this, resend] { RequestOTP(resend); });
    StartResending(reply, resend);
    if (resend) return ShowResendButton(false); // its message takes the place
    SetActive(termsGO, false);
    SetActive(authenticationGO, true);
}

// ---- deletion ----

void DeleteAccountPopUp::Confirm(const std::string& requestId) {
    LogStep("account_delete_confirm", "guest_submit");
    const bool isGuest = IsGuest();
    FormFields fields{{"request_id", requestId}};
    if (!isGuest) fields.emplace_back("otp", otpInput->Text());
    NetworkManager::instance->IgnorePendingReplies(); // what else is under way may only find the account gone
    Ask({.endpoint = "account_delete_confirm",
         .fields = std::move(fields),
         .again = [this, requestId] { Confirm(requestId); },
         .onReply = [this](const Value& reply) { OnConfirmed(reply); },
         .onCancel = isGuest ? Action([this] { ShowTerms(); }) : Action()});
}

void DeleteAccountPopUp::OnConfirmed(const Value& reply) {
    const std::string message = reply["msg"].ToText();
    if (reply["response_code"].ToInt() == 1) {
        resender->StopCountdown();
        SetActive(authenticationGO, false);
        SetActive(deletionStatusGO, true);
        SetActive(closeBtnGO, false);
        PendingResults::RemoveAll();
        GameDataManager::instance->ClearAllData();
    } else if (IsGuest()) {
        ShowBox(message, "ALERT", "OK", [this] { ShowTerms(); });
    } else {
        resender->CheckAndEnableOTPResendButton();
        resender->ShowMessage(message, true);
    }
}

// ---- description ----

void DeleteAccountPopUp::Describe(Fields& fields) {
    AccountPopUp::Describe(fields);
    fields("termsGO", termsGO)("authenticationGO", authenticationGO)("deletionStatusGO", deletionStatusGO)("closeBtnGO", closeBtnGO);
    fields("agreeTgl", agreeTgl)("deleteBtn", deleteBtn)("otpSubmitBtn", otpSubmitBtn)("otpResendBtn", otpResendBtn)("otpInput", otpInput);
    fields.Operation("OnClick_Agree", &DeleteAccountPopUp::OnClick_Agree, this);
    fields.Operation("OnClick_Delete", &DeleteAccountPopUp::OnClick_Delete, this);
    fields.Operation("OnClick_OTPResend", &DeleteAccountPopUp::OnClick_OTPResend, this);
    fields.Operation("OnClick_SubmitOTP", &DeleteAccountPopUp::OnClick_SubmitOTP, this);
    fields.Operation("OnClick_Continue", &DeleteAccountPopUp::OnClick_Continue, this);
}

static const RegisterComponent<DeleteAccountPopUp> deleteAccountPopUp("DeleteAccountPopUp");

} // namespace zento
