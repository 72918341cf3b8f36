#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/LoginRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

class CustomButton;
class CustomToggle;
class OtpResend;

// The login screen. Players enter the game as a guest, or with an e-mail address and a one-time password. New players choose a name here and
// can enter the referral code of a friend. ScreensManager::ProceedAfterLogin() continues from here.
//
// Each step has a panel: start -> e-mail address -> password -> name -> success. Guests go directly from the start to the name.
class LoginManager : public Screen_Base {
public:
    enum class ScreensStatus : int { None = 0, IntialBtnScreen = 1, EmailInputScreen = 2, OTPInputScreen = 3 };

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void OnReceiveMessage(const Parameters& message) override; // [true]: show the name step, because the account has no name yet
    void OnAfterWelcomeComplete();                             // called when the player has read the welcome pages

    // ---- called by the template's buttons and fields ----
    void OnClickInfoBtn(); // shows the welcome pages again
    void OnClickPlayAsGuestBtn();
    void OnClick_InitialButtons(bool registers); // `registers`: true for REGISTER, false for LOG IN
    void OnClick_EmailIDSubmitButton();
    void RequestOTP(bool resend);
    void OnClick_OTPSubmit();
    void OnClick_UserNameAndReferralSubmitButton();
    void OnClick_ContinueFromRegistrationSuccess();
    void OnClick_BackButton();
    void OnPointerClick(); // opens the privacy policy
    void OnPointerEnter(); // highlights the text of the terms
    void OnPointerExit();

    void Show_InitialButtonsScreen();
    void Show_EmailIDInputScreen();
    void ShowRegistrationSuccessScreen(const std::string& msg);

    void Created() override;
    void Describe(Fields& fields) override;

private:
    // ---- panels ----
    struct Panel {
        Ref<UiRect> rect;
        bool isVertical = false; // true: slides up and down; false: slides sideways
        float hiddenAt = 900;    // position on that axis while the panel is hidden; it is 0 while the panel is visible
    };
    // Replaces the visible panel by the next one. `backAction` is what the back button does there. `field` gets the keyboard focus.
    void GoToPanel(Panel& next, Action backAction, const Ref<InputField>& field = {});
    void SlideIn(const Panel& panel);
    void SlideOut(const Panel& panel, Action onHidden = {});
    void SlideOutVisiblePanel();
    static Tween MovePanel(const Panel& panel, float position, float alpha);
    void HideAllPanels(); // without an animation
    void Focus(const Ref<InputField>& field);

    // ---- steps ----
    void OpenFirstStep();
    bool ShowWelcomePages(); // returns false if the template has no welcome pages
    void FillInEarlierGameAddress();
    void OnGuestReply(const OTPVerifiedData& reply);
    void OnOtpRequested(const Value& reply, bool resend);
    void Show_OTPVerificationScreen();
    void OnOtpValidated(const OTPVerifiedData& reply);
    void TakeOverLoginFromOtherDevice(OTPVerifiedData reply);
    void OnAfterLoginSuccess(const OTPVerifiedData& reply);
    void ShowUserNameAndReferralInputScreen();
    void SendName(const FormFields& fields);
    void OnNameReply(const Value& reply);

    void ShowCircleLoading(bool isOn, const std::string& text = {});
    void RegisterRetryAndCancel(Action retry, Action cancel = {}); // for the next request; CANCEL also hides the loading circle
    void LogStep(const char* parameter, const char* value) const;  // reports the player's progress to analytics

    // ---- input fields ----
    void ListenToFields();
    void ListenToReferralFields();
    void UpdateEmailSubmitButton();
    void OnNameChanged(const std::string& text);
    void ShowNameHint(bool isShown);

    // ---- background, see LoginScenery.cpp ----
    void StartScenery();
    void StopScenery();

    bool isRegister = true; // true: the player registers; false: the player logs in to an existing account
    std::string email;
    bool ShowUserNameScreen = false; // true: start with the name step
    ScreensStatus _ScreensStatus = ScreensStatus::None;
    Action _backAction; // what the back button does; if null, the back key of the device asks whether to quit the game

    // ---- set in the template ----
    Panel startPanel{.isVertical = true, .hiddenAt = -250}, emailPanel, passwordPanel, namePanel, successPanel;
    Panel* _tempObj = nullptr;           // the visible panel; null if there is none
    Ref<SceneObject> _WelcomeToZento_GO; // the welcome pages
    Ref<Picture> blocker_Img;            // darkens the background
    Ref<Label> noteText;
    Ref<SceneObject> circleLoadingScreenObj;
    Ref<Label> custom_Text; // text below the loading circle

    Ref<Label> emailTitle, emailSubmitText, _termsAndConditionTxt;
    Ref<InputField> emailField;
    Ref<CustomToggle> termsToggle;
    Ref<CustomButton> loginSubmitBtnHold, _OTPSubmitBtnHold, _UserNameSubmitBtnHold;

    Ref<InputField> otpField;
    Ref<OtpResend> resender; // also shows the error messages of the e-mail and password panels
    Ref<Label> otpEmailLabel;
    Ref<SceneObject> _OTPWillSentText_GO; // "We've sent a one-time password to"
    Ref<SceneObject> _OTPInfoText_GO;     // what to do if no mail arrives

    Ref<InputField> nameField, referralField;
    Ref<Label> nameWarning, _refferalWArningTxt, bonusText, successText;
    Ref<CustomToggle> referralToggle;
    Ref<SceneObject> _refferalInfoTxt_GO, nameBackButton;

    float lightBlinkTimeDelay = 4; // seconds between two blinks of the headlights
    Ref<Picture> carHeadlighGlow, blurLine;
    Ref<UiRect> roadLamp, bush, bin, boxLightLamp, rock, roadCentreLine;
    std::vector<Ref<Picture>> waves;    // lines of wind around the car
    std::vector<Ref<UiRect>> lineGlows; // lights that run along the lines of the background
    std::vector<Sequence> sceneryLoops; // running animations of the background
};

} // namespace zento
