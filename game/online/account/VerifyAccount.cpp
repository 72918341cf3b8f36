#include "game/online/account/VerifyAccount.h"

#include "engine/ui/InputField.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ProfileController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/account/OtpResend.h"

namespace zento {

// ---- opening and closing ----

void VerifyAccount::Created() {
    AccountPopUp::Created();
    if (_emailInputfield) _emailInputfield->changed.Add(this, [this](const std::string& text) { OnEmailIdFieldUpdated(text); });
    if (_otp_Inputfield) _otp_Inputfield->changed.Add(this, [this](const std::string& text) { OnOTPFieldUpdated(text); });
    if (resender) resender->onUnlocked = resender->onMessageCleared = [this] { ShowHints(); };
}

void VerifyAccount::Show() {
    Reset();
    AccountPopUp::Show();
}

void VerifyAccount::Hide(Action OnAnimComplete) {
    OnRegisterSuccess = nullptr;
    AccountPopUp::Hide(std::move(OnAnimComplete));
}

void VerifyAccount::DeviceBack() {
    if (verifiedSuccessPanel_GO && verifiedSuccessPanel_GO->IsActiveSelf()) return;
    AccountPopUp::DeviceBack();
}

void VerifyAccount::Reset() {
    gid = loginOrRegister = claimFlag = "";
    if (_emailInputfield) _emailInputfield->SetText("");
    if (_otp_Inputfield) {
        _otp_Inputfield->SetText("");
        _otp_Inputfield->SetInteractable(false);
    }
    if (resender) resender->Clear();
    SetInteractable(emailSubmitBtn, false);
    SetInteractable(otpSubmitBtn, false);
    SetText(_infoEmailTxt, "OTP WILL BE SENT TO YOUR EMAIL");
    SetActive(closeBtn_GO, true);
    ShowPanel(emailInputPanel_GO);
}

void VerifyAccount::ShowPanel(const Ref<SceneObject>& shown) {
    for (const Ref<SceneObject>& panel : {emailInputPanel_GO, otpInputPanel_GO, verifiedSuccessPanel_GO}) SetActive(panel, panel == shown);
}

void VerifyAccount::ShowHints() {
    SetActive(_OTPWillSentText_GO, true);
    SetActive(_OTPInfoText_GO, resender->resendRetryCount > 0);
}

// ---- e-mail address ----

void VerifyAccount::OnEmailIdFieldUpdated(const std::string& text) {
    SetText(_InvalidEmailTxt, "");
    if (IsEmailAddress(text)) SetInteractable(emailSubmitBtn, true);
}

void VerifyAccount::OnClick_EmailIDSubmitButton() {
    _email = NormalizedEmailAddress(_emailInputfield->Text());
    if (IsEmailAddress(_email)) RequestOTP(false);
    else SetText(_InvalidEmailTxt, "INVALID EMAIL");
}

// ---- one-time password ----

void VerifyAccount::RequestOTP(bool resend) {
    LogStep("email", "otp_requested");
    Ask({.endpoint = "guest_otp",
         .fields = {{"email_id", _email}},
         .again = [this, resend] { RequestOTP(resend); },
         .onReply = [this, resend](const Value& reply) { OnOtpRequested(reply, resend); }});
}

void VerifyAccount::OnOtpRequested(const Value& reply, bool resend) {
    if (reply["response_code"].ToInt() != 1) return OfferRetry(reply["msg"].ToText(), [this, resend] { RequestOTP(resend); });
    StartResending(reply, resend);
    loginOrRegister = reply["login"].ToText();
    SetActive(knownAccount_GO, loginOrRegister == "Y");
    _otp_Inputfield->SetInteractable(true);
    if (resend) { // the message takes their place
        SetActive(_OTPWillSentText_GO, false);
        SetActive(_OTPInfoText_GO, false);
        return;
    }
    SetText(otpSentToTxt, _email);
    ShowHints();
    ShowPanel(otpInputPanel_GO);
}

void VerifyAccount::OnClick_OTPResendButton() { RequestOTP(true); }

void VerifyAccount::OnClick_OTPBackButton() {
    if (resender) resender->Clear();
    SetText(otpSentToTxt, "");
    _otp_Inputfield->SetText(""); // it belongs to that address
    SetInteractable(otpSubmitBtn, false);
    ShowPanel(emailInputPanel_GO);
}

void VerifyAccount::OnOTPFieldUpdated(const std::string& text) {
    if (!text.empty()) SetInteractable(otpSubmitBtn, int(text.size()) == _otp_Inputfield->CharacterLimit());
}

void VerifyAccount::OnClick_OTPSubmitButton() {
    const std::string otp = _otp_Inputfield->Text();
    if (otp.empty()) return SetText(_InvalidOTPTxt, "ENTER VALID OTP");
    LogStep("otp", "guest_submit");
    Ask({.endpoint = "validate_otp",
         .fields = {{"email_id", _email}, {"otp", otp}, {"login", loginOrRegister}},
         .again = [this] { OnClick_OTPSubmitButton(); },
         .onReply =
             [this](const Value& reply) {
                 OTPVerifiedData data;
                 ReadRecord(reply, data, "validate_otp");
                 OnOtpValidated(data);
             },
         .needsLogin = false});
}

void VerifyAccount::OnOtpValidated(const OTPVerifiedData& reply) {
    if (reply.response_code != 1) {
        resender->CheckAndEnableOTPResendButton();
        resender->ShowMessage("INVALID OTP", true);
        return;
    }
    LogStep("otp", "guest_success");
    claimFlag = reply.dn_claim_pop;
    gid = reply.gid;
    resender->StopCountdown();
    const auto keepLogin = [this, token = reply.token] {
        GameDataManager& data = *GameDataManager::instance;
        data.playerData->guestUser = false;
        data.playerData->UpdatePlayerDetails(_email, token, gid);
        if (loginOrRegister != "Y") return;
        NetworkManager::instance->IgnorePendingReplies();            // what the guest still asks for would find that account in use elsewhere
        data.userSettings->sentChanges = data.userSettings->changes; // they were the guest's; the other account has its own
        data.DeleteStoryData();                                      // likewise
        data.ResetStateForNewAccount();
        data.saveData();
    };
    if (reply.od_login == "Y") {
        const auto takeOver = [this, keepLogin] {
            keepLogin(); // the token proves who takes over
            UpdateOtherDeviceLogin();
        };
        return ShowBox(reply.msg, "LOGIN ERROR", "CONTINUE", takeOver, "BACK", [] { ScreensManager::instance->RelaunchAPI(true, false); });
    }
    keepLogin();
    SetActive(closeBtn_GO, false);
    ShowPanel(verifiedSuccessPanel_GO);
}

// ---- afterwards ----

void VerifyAccount::OnClick_VerifySuccessSubmitButton() {
    const bool changesAccount = loginOrRegister == "Y";
    const auto goOn = WhileAlive(this, [this, changesAccount] {
        if (changesAccount) UpdateOtherDeviceLogin();
        else Finish();
    });
    if (claimFlag != "Y") return goOn();
    const auto onClaimed = [goOn, changesAccount] {
        if (changesAccount) GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        goOn();
    };
    ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(true, onClaimed));
}

void VerifyAccount::Finish() {
    if (MySocketManager::instance) MySocketManager::instance->Connect_FriendsList_Socket();
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshInBackground(); // a present may have come
    ScreensManager::instance->RegisterHideAnimCompleteEvent(std::exchange(OnRegisterSuccess, nullptr));     // it may open another screen
    AccountPopUp::DeviceBack();
}

// Makes this the one device of the account, and starts anew with it.
void VerifyAccount::UpdateOtherDeviceLogin() {
    const auto relaunch = [] {
        if (GameManager* game = GameManager::instance) game->DismissAllNotifications(); // of the guest's friends
        ScreensManager::instance->RelaunchAPI(false, false);
    };
    const auto onReply = [this, relaunch](const Value& reply) {
        if (const std::string token = reply["token"].ToText(); !token.empty()) GameDataManager::instance->playerData->UpdatePlayerDetails(_email, token, gid);
        relaunch();
    };
    // The guest's login is gone by now, so giving up leads to the question for this account's.
    Ask({.endpoint = "update_otherdevicelogin",
         .fields = {},
         .again = [this] { UpdateOtherDeviceLogin(); },
         .onReply = onReply,
         .onCancel = relaunch,
         .timeOut = 20});
}

// ---- description ----

void VerifyAccount::Describe(Fields& fields) {
    AccountPopUp::Describe(fields);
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
