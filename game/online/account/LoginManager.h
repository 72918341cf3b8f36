#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/LoginRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

class CustomButton;
class CustomToggle;
class OtpResend;

// The way in for a player without a login: as a guest, or by e-mail and a one-time password. New accounts get a name here.
class LoginManager : public Screen_Base {
public:
    enum class ScreensStatus : int { None = 0, IntialBtnScreen = 1, EmailInputScreen = 2, OTPInputScreen = 3 };

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void OnReceiveMessage(const Parameters& message) override; // [true]: the account needs a name
    void OnAfterWelcomeComplete();

    void OnClickInfoBtn();
    void OnClickPlayAsGuestBtn();
    void OnClick_InitialButtons(bool registers);
    void OnClick_EmailIDSubmitButton();
    void RequestOTP(bool resend);
    void OnClick_OTPSubmit();
    void OnClick_UserNameAndReferralSubmitButton();
    void OnClick_ContinueFromRegistrationSuccess();
    void OnClick_BackButton();
    void OnPointerClick(); // the privacy policy
    void OnPointerEnter(); // the terms
    void OnPointerExit();
    void Show_InitialButtonsScreen();
    void Show_EmailIDInputScreen();
    void ShowRegistrationSuccessScreen(const std::string& msg);

    void Created() override;
    void Describe(Fields& fields) override;

private:
    // A step of the way. It slides in along one axis, and out again.
    struct Panel {
        Ref<UiRect> rect;
        bool isVertical = false;
        float hiddenAt = 900;
    };
    void Slide(const Panel& panel, bool isShown, Action then = {});
    void GoTo(Panel& next, Action backAction, const Ref<InputField>& field = {}); // has the keyboard there
    void HidePanels();                                                            // at once
    void Focus(const Ref<InputField>& field);
    void ShowCircleLoading(bool isOn, const std::string& text = {});
    void RegisterCallbacks(Action retry, Action cancel = {});
    void LogStep(const char* parameter, const char* value) const;

    void Show_OTPVerificationScreen();
    void ShowUserNameAndReferralInputScreen();
    void OpenFirstStep();
    bool ShowWelcomePages(); // false: there are none
    FormFields WithPortedData(FormFields fields) const;
    void OnGuestReply(const OTPVerifiedData& reply);
    void OnOtpRequested(const Value& reply, bool resend);
    void OnOtpValidated(const OTPVerifiedData& reply);
    void TakeOverLogin(OTPVerifiedData reply);
    void OnAfterLoginSuccess(const OTPVerifiedData& reply);
    void SendName(const FormFields& fields);
    void OnNameReply(const Value& reply);
    void ListenToFields();
    void CheckEmailSubmit();
    void OnNameChanged(const std::string& text);
    void ShowNameHint(bool isShown);

    void StartScenery(); // LoginScenery.cpp
    void StopScenery();

    bool isRegister = true; // else logs in
    std::string email;
    bool ShowUserNameScreen = false;
    ScreensStatus _ScreensStatus = ScreensStatus::None;
    Action _backAction;            // none: asks whether to quit
    float lightBlinkTimeDelay = 4; // seconds

    Panel start{.isVertical = true, .hiddenAt = -250}, address, password, name, success;
    Panel* _tempObj = nullptr; // the one that is shown
    Ref<SceneObject> _WelcomeToZento_GO;
    Ref<Picture> blocker_Img;
    Ref<Label> noteText;
    Ref<SceneObject> circleLoadingScreenObj;
    Ref<Label> custom_Text;

    Ref<Label> emailTitle, emailSubmitText, _termsAndConditionTxt;
    Ref<InputField> emailField;
    Ref<CustomToggle> termsToggle;
    Ref<CustomButton> loginSubmitBtnHold, _OTPSubmitBtnHold, _UserNameSubmitBtnHold;

    Ref<InputField> otpField;
    Ref<OtpResend> resender; // its messages: the invalid address, and the invalid password
    Ref<Label> otpEmailLabel;
    Ref<SceneObject> _OTPWillSentText_GO, _OTPInfoText_GO;

    Ref<InputField> nameField, referralField;
    Ref<Label> nameWarning, _refferalWArningTxt, bonusText, successText;
    Ref<CustomToggle> referralToggle;
    Ref<SceneObject> _refferalInfoTxt_GO, nameBackButton;

    // Decoration.
    Ref<Picture> carHeadlighGlow, blurLine;
    Ref<UiRect> roadLamp, bush, bin, boxLightLamp, rock, roadCentreLine;
    std::vector<Ref<Picture>> waves;
    std::vector<Ref<UiRect>> lineGlows; // 1 to 4, and the second ones 1 and 2
    std::vector<Sequence> loops;
};

} // namespace zento
