/*
 * Deletes the player's account in steps: terms, a confirmation, for players with an address a
 * one-time password, and the final status. OnClick_Delete splits the paths: guests go straight to
 * DeleteAccount, the others through RequestOTP and the password panel. Both meet again in
 * OnDeletionReply, which clears the local data on success or lets the player try again. The panels
 * are switched by hand, so a step has to hide the one before it, and IsGuest() decides on the way
 * which panel that is.
 */
#include "engine/ui/InputField.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/AccountPopUp.h"
#include "game/online/account/OtpResend.h"

namespace zento {

// The popup in which players delete their account. They agree to the terms first. Players with an e-mail address then confirm with a one-time
// password; guests don't need one.
class DeleteAccountPopUp : public AccountPopUp {
public:
    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;

    void OnClick_Agree(bool isOn) { SetInteractable(deleteBtn, isOn); }
    void OnClick_Delete();
    void OnClick_OTPResend() { ClearFieldAndRequestOTP(true); }
    void OnClick_SubmitOTP() { DeleteAccount(NetworkManager::NewRequestId()); }
    void OnClick_Continue() { ScreensManager::instance->RelaunchAPI(true, true); }

    void Describe(Fields& fields) override;

private:
    void DisableAll(); // hides all panels and locks their buttons
    void ShowTerms();
    void ClearFieldAndRequestOTP(bool resend);
    void RequestOTP(bool resend);
    void OnOtpRequested(const Value& reply, bool resend);
    void DeleteAccount(const std::string& requestId);
    void OnDeletionReply(const Value& reply);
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
    if (resender) {
        // The count is read when the callback runs, not here. At 0 the button stays hidden, so no
        // further password can be asked for.
        const auto showResendButton = [this] { ShowResendButton(resender->resendRetryCount > 0); };
        resender->onUnlocked = showResendButton;
        resender->onMessageCleared = showResendButton;
    }
}

void DeleteAccountPopUp::Show() {
    // A popup that was closed halfway may be opened again, so all panels and buttons start from
    // the same state.
    DisableAll();
    ShowTerms();
    AccountPopUp::Show();
}

void DeleteAccountPopUp::Hide(Action OnAnimComplete) {
    DisableAll();
    AccountPopUp::Hide(std::move(OnAnimComplete));
}

void DeleteAccountPopUp::DeviceBack() {
    const bool isAccountDeleted = deletionStatusGO && deletionStatusGO->IsActiveSelf();
    if (isAccountDeleted) return; // The player can only continue to the login screen.
    AccountPopUp::DeviceBack();
}

void DeleteAccountPopUp::DisableAll() {
    // The toggle is reset without a notification, so OnClick_Agree doesn't run; that is why the
    // delete button is locked separately.
    if (agreeTgl) agreeTgl->SetOnWithoutNotify(false);
    SetInteractable(deleteBtn, false);
    SetInteractable(otpSubmitBtn, false);
    for (const Ref<SceneObject>& panel : {termsGO, authenticationGO, deletionStatusGO}) SetActive(panel, false);
    SetActive(closeBtnGO, true);
}

void DeleteAccountPopUp::ShowTerms() {
    // Guests return here after a refused or cancelled deletion, and have to agree to the terms
    // again.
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
        if (!IsGuest()) {
            ClearFieldAndRequestOTP(false);
            return;
        }
        // A guest's terms disappear before the request is sent. For other players they stay
        // visible until OnOtpRequested has the confirmation that a password is on its way.
        SetActive(termsGO, false);
        OnClick_SubmitOTP();
    };
    ShowMessageBoxWhileAlive("Are you sure you want to delete your account?", "CONFIRMATION", "YES", proceed, "NO");
}

void DeleteAccountPopUp::ClearFieldAndRequestOTP(bool resend) {
    otpInput->SetText("");
    SetInteractable(otpSubmitBtn, false);
    RequestOTP(resend);
}

void DeleteAccountPopUp::RequestOTP(bool resend) {
    LogStep("account_delete_request", "otp_requested");
    Request request{.endpoint = "account_delete_request"};
    request.retry = [this, resend] { RequestOTP(resend); };
    request.onReply = [this, resend](const Value& reply) { OnOtpRequested(reply, resend); };
    SendRequest(std::move(request));
}

void DeleteAccountPopUp::OnOtpRequested(const Value& reply, bool resend) {
    if (reply["response_code"].ToInt() != 1) {
        OfferRetry(reply["msg"].ToText(), [this, resend] { RequestOTP(resend); });
        return;
    }
    OnPasswordSent(reply, resend);
    if (resend) {
        // OnPasswordSent has just updated the button and the count, so hiding comes after it. The
        // button returns through onMessageCleared if attempts are left: with a count of 2 before
        // this resend, 1 is left and it comes back.
        ShowResendButton(false); // The message that another password was sent needs the space.
        return;
    }
    SetActive(termsGO, false);
    SetActive(authenticationGO, true);
}

// ---- deletion ----

void DeleteAccountPopUp::DeleteAccount(const std::string& requestId) {
    LogStep("account_delete_confirm", "guest_submit");
    const bool isGuest = IsGuest();
    Request request{.endpoint = "account_delete_confirm", .fields = {{"request_id", requestId}}};
    if (!isGuest) request.fields.emplace_back("otp", otpInput->Text());
    // The same ID is sent again, so both attempts can be recognised as one deletion. A new click
    // on the submit button makes a new ID.
    request.retry = [this, requestId] { DeleteAccount(requestId); };
    request.onReply = [this](const Value& reply) { OnDeletionReply(reply); };
    // Only guests need this: their terms were hidden, whereas the password panel of other players
    // is still open.
    if (isGuest) request.onCancel = [this] { ShowTerms(); };
    // This has to precede SendRequest, or the reply to the deletion itself would be ignored, too.
    NetworkManager::instance->IgnorePendingReplies(); // Other requests may be refused because the account no longer exists.
    SendRequest(std::move(request));
}

void DeleteAccountPopUp::OnDeletionReply(const Value& reply) {
    const std::string message = reply["msg"].ToText();
    if (reply["response_code"].ToInt() == 1) {
        resender->StopCountdown();
        SetActive(authenticationGO, false);
        SetActive(deletionStatusGO, true);
        // Without the close button, and with DeviceBack() blocked by the active status panel,
        // OnClick_Continue is the way on.
        SetActive(closeBtnGO, false);
        PendingResults::RemoveAll();
        if (GameManager* game = GameManager::instance) game->DismissAllNotifications();
        GameDataManager::instance->ClearAllData();
    } else if (IsGuest()) {
        ShowMessageBoxWhileAlive(message, "ALERT", "OK", [this] { ShowTerms(); });
    } else {
        // A refusal leaves the password panel open, so the player can correct the password or ask
        // for another.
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

// The class has no header; it is registered under this name, by which it can be created.
static const RegisterComponent<DeleteAccountPopUp> deleteAccountPopUp("DeleteAccountPopUp");

} // namespace zento
