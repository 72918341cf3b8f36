/*
 * Leads a guest through three panels: entering an e-mail address, entering the password sent to
 * it, and confirming the success. The replies to RequestOTP() and OnClick_OTPSubmitButton() decide
 * which panel comes next. The "login" value of the first reply is kept in loginOrRegister and sent
 * back with the password. Later it decides, through ChangesAccount(), whether the guest's data is
 * removed and the game restarts, or the popup just closes. Reset() clears these values each time
 * the popup is shown.
 */
#include "game/online/account/VerifyAccount.h"

#include "engine/ui/InputField.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/account/OtpResend.h"
#include "game/profile/ProfileController.h"

namespace zento {

// ---- opening and closing ----

void VerifyAccount::Created() {
    AccountPopUp::Created();
    if (_emailInputfield) _emailInputfield->changed.Add(this, [this](const std::string& text) { OnEmailIdFieldUpdated(text); });
    if (_otp_Inputfield) _otp_Inputfield->changed.Add(this, [this](const std::string& text) { OnOTPFieldUpdated(text); });
    if (resender) {
        // A resend hides the hints to make room for its message. They come back when the countdown
        // ends or when the timed message disappears, whichever is first.
        resender->onUnlocked = [this] { ShowPasswordHints(); };
        resender->onMessageCleared = [this] { ShowPasswordHints(); };
    }
}

void VerifyAccount::Show() {
    Reset();
    AccountPopUp::Show();
}

void VerifyAccount::Hide(Action OnAnimComplete) {
    // The action belongs to one opening of the popup. CloseAfterSuccess() takes it out before it
    // closes the popup, so a successful verification doesn't lose it here.
    OnRegisterSuccess = nullptr;
    AccountPopUp::Hide(std::move(OnAnimComplete));
}

void VerifyAccount::DeviceBack() {
    const bool isVerified = verifiedSuccessPanel_GO && verifiedSuccessPanel_GO->IsActiveSelf();
    if (isVerified) return; // The player has to press the button of this panel.
    AccountPopUp::DeviceBack();
}

void VerifyAccount::Reset() {
    gid.clear();
    // Until the next reply, ChangesAccount() returns false.
    loginOrRegister.clear();
    rewardClaimFlag.clear();
    if (_emailInputfield) _emailInputfield->SetText("");
    if (_otp_Inputfield) {
        _otp_Inputfield->SetText("");
        // OnOtpRequested() enables the field once a password was requested successfully.
        _otp_Inputfield->SetInteractable(false);
    }
    if (resender) resender->Clear();
    SetInteractable(emailSubmitBtn, false);
    SetInteractable(otpSubmitBtn, false);
    SetText(_infoEmailTxt, "OTP WILL BE SENT TO YOUR EMAIL");
    SetActive(closeBtn_GO, true);
    ShowPanel(emailInputPanel_GO);
}

void VerifyAccount::ShowPanel(const Ref<SceneObject>& visiblePanel) {
    for (const Ref<SceneObject>& panel : {emailInputPanel_GO, otpInputPanel_GO, verifiedSuccessPanel_GO}) SetActive(panel, panel == visiblePanel);
}

void VerifyAccount::ShowPasswordHints() {
    SetActive(_OTPWillSentText_GO, true);
    // The second hint stays hidden when no resend is left.
    SetActive(_OTPInfoText_GO, resender->resendRetryCount > 0);
}

// ---- e-mail address ----

void VerifyAccount::OnEmailIdFieldUpdated(const std::string& text) {
    SetText(_InvalidEmailTxt, "");
    if (IsEmailAddress(text)) SetInteractable(emailSubmitBtn, true);
}

void VerifyAccount::OnClick_EmailIDSubmitButton() {
    // The later steps use this stored copy and not the text of the field, so the password is
    // checked for the same address that it was requested for. The address is tested again here
    // because the button stays enabled when the text is edited after a valid address.
    _email = NormalizedEmailAddress(_emailInputfield->Text());
    if (IsEmailAddress(_email)) RequestOTP(false);
    else SetText(_InvalidEmailTxt, "INVALID EMAIL");
}

// ---- one-time password ----

void VerifyAccount::RequestOTP(bool resend) {
    LogStep("email", "otp_requested");
    Request request{.endpoint = "guest_otp", .fields = {{"email_id", _email}}};
    // The retry keeps `resend`, so that its reply is handled like that of the first attempt: a
    // resend stays on the password panel, while a first request opens it.
    request.retry = [this, resend] { RequestOTP(resend); };
    request.onReply = [this, resend](const Value& reply) { OnOtpRequested(reply, resend); };
    SendRequest(std::move(request));
}

void VerifyAccount::OnOtpRequested(const Value& reply, bool resend) {
    if (reply["response_code"].ToInt() != 1) {
        OfferRetry(reply["msg"].ToText(), [this, resend] { RequestOTP(resend); });
        return;
    }
    OnPasswordSent(reply, resend);
    // A resend updates this value too, so it always comes from the latest successful request.
    loginOrRegister = reply["login"].ToText();
    SetActive(knownAccount_GO, ChangesAccount());
    _otp_Inputfield->SetInteractable(true);
    if (resend) { // The message that another password was sent needs the space.
        SetActive(_OTPWillSentText_GO, false);
        SetActive(_OTPInfoText_GO, false);
        return;
    }
    SetText(otpSentToTxt, _email);
    ShowPasswordHints();
    ShowPanel(otpInputPanel_GO);
}

void VerifyAccount::OnClick_OTPResendButton() { RequestOTP(true); }

void VerifyAccount::OnClick_OTPBackButton() {
    // This also stops the countdown, which would otherwise go on for the previous address.
    if (resender) resender->Clear();
    SetText(otpSentToTxt, "");
    _otp_Inputfield->SetText(""); // The password is only valid for the previous address.
    SetInteractable(otpSubmitBtn, false);
    ShowPanel(emailInputPanel_GO);
}

void VerifyAccount::OnOTPFieldUpdated(const std::string& text) {
    // The password counts as complete only at the exact limit of the field. With a limit of 6,
    // five characters leave the button locked and the sixth enables it. An empty text doesn't
    // change the button, so code that empties the field has to lock the button itself.
    if (!text.empty()) SetInteractable(otpSubmitBtn, int(text.size()) == _otp_Inputfield->CharacterLimit());
}

void VerifyAccount::OnClick_OTPSubmitButton() {
    const std::string password = _otp_Inputfield->Text();
    if (password.empty()) {
        SetText(_InvalidOTPTxt, "ENTER VALID OTP");
        return;
    }
    LogStep("otp", "guest_submit");
    Request request{.endpoint = "validate_otp", .fields = {{"email_id", _email}, {"otp", password}, {"login", loginOrRegister}}, .needsLogin = false};
    // The retry reads the field again, so it sends what the field contains at that time.
    request.retry = [this] { OnClick_OTPSubmitButton(); };
    request.onReply = [this](const Value& reply) {
        OTPVerifiedData data;
        ReadRecord(reply, data, "validate_otp");
        OnOtpValidated(data);
    };
    SendRequest(std::move(request));
}

void VerifyAccount::OnOtpValidated(const OTPVerifiedData& reply) {
    if (reply.response_code != 1) {
        // A refused password starts the countdown again at its full length, or hides the button if
        // no resend is left. The panel stays open, so the player can correct the password.
        resender->CheckAndEnableOTPResendButton();
        resender->ShowMessage("INVALID OTP", true);
        return;
    }
    LogStep("otp", "guest_success");
    rewardClaimFlag = reply.dn_claim_pop;
    // The id has to be set before StoreLogin(), which stores it together with the address and the
    // token.
    gid = reply.gid;
    resender->StopCountdown();

    const bool isUsedOnOtherDevice = reply.od_login == "Y";
    if (isUsedOnOtherDevice) {
        // The token is copied because `reply` no longer exists when the player presses a button of
        // the message box. Nothing is stored before that: with BACK, StoreLogin() isn't called.
        const auto takeOver = [this, token = reply.token] {
            StoreLogin(token); // The next request sends this token to prove that the player owns the account.
            UpdateOtherDeviceLogin();
        };
        const auto leave = [] { ScreensManager::instance->RelaunchAPI(true, false); };
        ShowMessageBoxWhileAlive(reply.msg, "LOGIN ERROR", "CONTINUE", takeOver, "BACK", leave);
        return;
    }
    StoreLogin(reply.token);
    // From here on, only the button of the success panel leads further, as DeviceBack() does
    // nothing while that panel is active.
    SetActive(closeBtn_GO, false);
    ShowPanel(verifiedSuccessPanel_GO);
}

void VerifyAccount::StoreLogin(const std::string& token) {
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->guestUser = false;
    data.playerData->UpdatePlayerDetails(_email, token, gid);
    // With a new address the guest keeps the account, so progress and settings stay as they are.
    if (!ChangesAccount()) return;

    // Remove what belongs to the guest's account. The other account has its own settings and progress.
    NetworkManager::instance->IgnorePendingReplies();
    // Changes with a number above sentChanges count as unsent. With 7 changes of which 4 are sent,
    // numbers 5 to 7 would go to the other account; with 7 and 7, none does.
    data.userSettings->sentChanges = data.userSettings->changes; // so that the guest's settings aren't sent
    data.DeleteStoryData();
    data.ResetStateForNewAccount();
    // Saving comes last, so that it includes the new counter and the reset state.
    data.saveData();
}

// ---- after the verification ----

void VerifyAccount::OnClick_VerifySuccessSubmitButton() {
    // The value is copied now because the reward popup may call `proceed` later, when Reset()
    // could already have cleared loginOrRegister.
    const bool changesAccount = ChangesAccount();
    const Action proceed = WhileAlive(this, [this, changesAccount] {
        if (changesAccount) UpdateOtherDeviceLogin();
        else CloseAfterSuccess();
    });
    const bool canClaimReward = rewardClaimFlag == "Y";
    if (!canClaimReward) {
        proceed();
        return;
    }
    const auto onClaimed = [proceed, changesAccount] {
        // This has to happen before proceed(), which leads to the restart of the game.
        if (changesAccount) GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        proceed();
    };
    ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(true, onClaimed));
}

void VerifyAccount::CloseAfterSuccess() {
    if (MySocketManager::instance) MySocketManager::instance->Connect_FriendsList_Socket();
    // The backend may have added a gift for the verification.
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshInBackground();
    // The action may open another screen, so it has to wait until this popup is closed.
    const Action onSuccess = std::exchange(OnRegisterSuccess, nullptr);
    // The member is already empty at this point, so Hide() can't discard the action, and it can't
    // run a second time.
    ScreensManager::instance->RegisterHideAnimCompleteEvent(onSuccess);
    // The method of the base class is called directly, because the one of this class returns early
    // while the success panel is active.
    AccountPopUp::DeviceBack();
}

// Logs the account out on the player's other device, and restarts the game with that account.
void VerifyAccount::UpdateOtherDeviceLogin() {
    // Used after a reply and after a cancel, so the game restarts in both cases.
    const auto relaunch = [] {
        if (GameManager* game = GameManager::instance) game->DismissAllNotifications(); // They come from the guest's friends.
        ScreensManager::instance->RelaunchAPI(false, false);
    };
    Request request{.endpoint = "update_otherdevicelogin", .timeOut = 20};
    request.retry = [this] { UpdateOtherDeviceLogin(); };
    request.onReply = [this, relaunch](const Value& reply) {
        const std::string newToken = reply["token"].ToText();
        // If the reply has no token, the one from StoreLogin() stays in use.
        if (!newToken.empty()) GameDataManager::instance->playerData->UpdatePlayerDetails(_email, newToken, gid);
        relaunch();
    };
    request.onCancel = relaunch; // The guest's login no longer exists. After the restart, the player is asked again about the other device.
    SendRequest(std::move(request));
}

// ---- description ----

void VerifyAccount::Describe(Fields& fields) {
    AccountPopUp::Describe(fields);
    // The strings are the names that the template uses, so changing one also requires a change
    // there.
    fields("emailInputPanel_GO", emailInputPanel_GO)("otpInputPanel_GO", otpInputPanel_GO);
    fields("verifiedSuccessPanel_GO", verifiedSuccessPanel_GO)("closeBtn_GO", closeBtn_GO);
    fields("_emailInputfield", _emailInputfield)("_otp_Inputfield", _otp_Inputfield)("otpSentToTxt", otpSentToTxt);
    fields("_InvalidEmailTxt", _InvalidEmailTxt)("_infoEmailTxt", _infoEmailTxt)("_InvalidOTPTxt", _InvalidOTPTxt);
    fields("emailSubmitBtn", emailSubmitBtn)("otpSubmitBtn", otpSubmitBtn);
    fields("_OTPWillSentText_GO", _OTPWillSentText_GO)("_OTPInfoText_GO", _OTPInfoText_GO)("knownAccount_GO", knownAccount_GO);
    fields.Operation("OnClick_EmailIDSubmitButton", &VerifyAccount::OnClick_EmailIDSubmitButton, this);
    fields.Operation("OnClick_OTPSubmitButton", &VerifyAccount::OnClick_OTPSubmitButton, this);
    fields.Operation("OnClick_OTPResendButton", &VerifyAccount::OnClick_OTPResendButton, this);
    fields.Operation("OnClick_OTPBackButton", &VerifyAccount::OnClick_OTPBackButton, this);
    fields.Operation("OnClick_VerifySuccessSubmitButton", &VerifyAccount::OnClick_VerifySuccessSubmitButton, this);
}

static const RegisterComponent<VerifyAccount> verifyAccount("VerifyAccount");

} // namespace zento
