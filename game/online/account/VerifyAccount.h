#pragma once
#include "game/online/account/AccountPopUp.h"
#include "game/online/records/LoginRecords.h"

namespace zento {

// Turns a guest into a player with an e-mail address, or changes to the account that the address has already.
class VerifyAccount : public AccountPopUp {
public:
    void AssignRegisterSuccessAction(Action action) { OnRegisterSuccess = std::move(action); } // until the popup hides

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
    void ShowPanel(const Ref<SceneObject>& panel);
    void ShowHints();
    void OnEmailIdFieldUpdated(const std::string& text);
    void OnOTPFieldUpdated(const std::string& text);
    void RequestOTP(bool resend);
    void OnOtpRequested(const Value& reply, bool resend);
    void OnOtpValidated(const OTPVerifiedData& reply);
    void UpdateOtherDeviceLogin();
    void Finish();

    std::string _email;
    std::string gid;
    std::string loginOrRegister; // "Y": the address has an account
    std::string claimFlag;       // "Y": a reward of the earlier game waits
    Action OnRegisterSuccess;

    Ref<SceneObject> emailInputPanel_GO, otpInputPanel_GO, verifiedSuccessPanel_GO, closeBtn_GO;
    Ref<InputField> _emailInputfield, _otp_Inputfield;
    Ref<Label> _InvalidEmailTxt, _infoEmailTxt, _InvalidOTPTxt, otpSentToTxt;
    Ref<CustomButton> emailSubmitBtn, otpSubmitBtn;
    Ref<SceneObject> _OTPWillSentText_GO, _OTPInfoText_GO;
    Ref<SceneObject> knownAccount_GO; // tells that the guest's progress stays behind
};

} // namespace zento
