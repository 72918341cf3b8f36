#pragma once
#include "game/online/account/AccountPopUp.h"
#include "game/online/records/LoginRecords.h"

namespace zento {

// The popup in which a guest enters an e-mail address and confirms it with a one-time password. If the address is new, the guest keeps the
// account and is no longer a guest. If the address already has an account, the player changes to that account.
class VerifyAccount : public AccountPopUp {
public:
    // Sets an action for when the guest has verified the address and the popup closes.
    void AssignRegisterSuccessAction(Action action) { OnRegisterSuccess = std::move(action); }

    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;

    void OnClick_EmailIDSubmitButton();
    void OnClick_OTPSubmitButton();
    void OnClick_OTPResendButton();
    void OnClick_OTPBackButton();
    void OnClick_VerifySuccessSubmitButton();

    void Describe(Fields& fields) override;

private:
    void Reset();
    void ShowPanel(const Ref<SceneObject>& panel); // hides the other panels
    void ShowPasswordHints();
    void OnEmailIdFieldUpdated(const std::string& text);
    void OnOTPFieldUpdated(const std::string& text);
    void RequestOTP(bool resend);
    void OnOtpRequested(const Value& reply, bool resend);
    void OnOtpValidated(const OTPVerifiedData& reply);
    void StoreLogin(const std::string& token);
    void UpdateOtherDeviceLogin();
    void CloseAfterSuccess();
    bool ChangesAccount() const { return loginOrRegister == "Y"; }

    std::string _email;
    std::string gid;             // id of the player in the account of the address
    std::string loginOrRegister; // "Y": the address already has an account, and the player changes to it
    std::string rewardClaimFlag; // "Y": the player can claim the reward for players of the earlier game
    Action OnRegisterSuccess;

    // ---- set in the template ----
    Ref<SceneObject> emailInputPanel_GO, otpInputPanel_GO, verifiedSuccessPanel_GO, closeBtn_GO;
    Ref<InputField> _emailInputfield, _otp_Inputfield;
    Ref<Label> _InvalidEmailTxt, _infoEmailTxt, _InvalidOTPTxt, otpSentToTxt;
    Ref<CustomButton> emailSubmitBtn, otpSubmitBtn;
    Ref<SceneObject> _OTPWillSentText_GO; // "We've sent a one-time password to"
    Ref<SceneObject> _OTPInfoText_GO;     // what to do if no mail arrives
    Ref<SceneObject> knownAccount_GO;     // explains that the address already has an account, and how to return to the guest's account
};

} // namespace zento
