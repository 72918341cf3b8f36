#include "game/online/account/LoginManager.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/OtpResend.h"

#include <algorithm>

namespace zento {

static constexpr int slowCall = 45; // seconds
static constexpr float slideSeconds = 0.3f;

static void SetInteractable(const Ref<CustomButton>& button, bool isInteractable) {
    if (button) button->SetInteractable(isInteractable);
}
static std::string TextOf(const Ref<InputField>& field) { return field ? field->Text() : ""; }
static void Clear(const Ref<InputField>& field) {
    if (field) field->SetText("");
}

// ---- opening and closing ----

void LoginManager::Show() {
    Screen_Base::Show();
    if (blocker_Img) blocker_Img->SetAlpha(0);
    StartScenery();
    ShowCircleLoading(false);
    const auto afterClaim = [this] {
        if (ShowUserNameScreen) OpenFirstStep();
        else if (!ShowWelcomePages()) OnAfterWelcomeComplete();
    };
    if (Preferences::Has("BC")) { // progress of the earlier game
        ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(false, afterClaim));
        return;
    }
    constexpr float secondsToWelcome = 0.5f;
    if (_WelcomeToZento_GO && !Preferences::Has("WelcomeScreen")) CallAfter(secondsToWelcome, [this] { ShowWelcomePages(); });
    else OpenFirstStep();
}

void LoginManager::Hide(Action OnAnimComplete) {
    StopScenery();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void LoginManager::OnReceiveMessage(const Parameters& message) {
    if (!message.empty()) ShowUserNameScreen = ParameterAt<bool>(message, 0);
}

bool LoginManager::ShowWelcomePages() {
    SetActive(_WelcomeToZento_GO, true);
    return bool(_WelcomeToZento_GO);
}

void LoginManager::OnAfterWelcomeComplete() {
    if (!Preferences::Has("BC")) return OpenFirstStep();
    constexpr float secondsToStart = 2.5f, secondsToLogin = 0.5f;
    ScreensManager::instance->ShowLoading(false);
    CallAfter(secondsToStart, [this] {
        ScreensManager::instance->HideLoading();
        Show_InitialButtonsScreen();
        const std::string earlierAddress = Preferences::GetText("UEMA");
        if (earlierAddress.empty()) return;
        ScreensManager::instance->ShowLoading(true);
        CallAfter(secondsToLogin, [this, earlierAddress] {
            OnClick_InitialButtons(false);
            if (emailField) emailField->SetText(earlierAddress);
            ScreensManager::instance->HideLoading();
        });
    });
}

void LoginManager::OpenFirstStep() {
    SetActive(_WelcomeToZento_GO, false);
    HidePanels();
    if (std::exchange(ShowUserNameScreen, false)) ShowUserNameAndReferralInputScreen();
    else Show_InitialButtonsScreen();
}

// ---- panels ----

void LoginManager::Slide(const Panel& panel, bool isShown, Action then) {
    if (!panel.rect) return;
    if (isShown) panel.rect->object.SetActive(true);
    Tweens::StopTweensOf(panel.rect->object);
    if (UiGroup* group = panel.rect->object.Get<UiGroup>()) TweenAlpha(*group, isShown, slideSeconds).InRealTime(); // wide screens reach further out
    const Axis axis = panel.isVertical ? Axis::Y : Axis::X;
    TweenAnchoredPosition(*panel.rect, axis, isShown ? 0 : panel.hiddenAt, slideSeconds).InRealTime().Then([rect = panel.rect, isShown, then] {
        if (rect && !isShown) rect->object.SetActive(false);
        if (then) then();
    });
}

void LoginManager::HidePanels() {
    for (const Panel* panel : {&start, &address, &password, &name, &success}) {
        if (!panel->rect) continue;
        panel->rect->SetAnchoredPosition(panel->isVertical ? Vector2{0, panel->hiddenAt} : Vector2{panel->hiddenAt, 0});
        panel->rect->object.SetActive(false);
    }
    _tempObj = nullptr;
}

// Panels from the side wait until the last one is out of the way.
void LoginManager::GoTo(Panel& next, Action backAction, const Ref<InputField>& field) {
    _backAction = std::move(backAction);
    Panel* last = std::exchange(_tempObj, &next);
    if (last == &next) return;
    const auto show = [this, &next, field] {
        Slide(next, true);
        Focus(field); // which takes it only while it is there
    };
    if (!last) return show();
    if (last->isVertical || next.isVertical) {
        Slide(*last, false);
        return show();
    }
    Slide(*last, false, [this, &next, show] {
        if (_tempObj == &next) show();
    });
}

void LoginManager::Focus(const Ref<InputField>& field) {
    if (field && !ScreenKeyboard::IsOnScreen()) field->Focus(); // it would cover the panel
}

void LoginManager::ShowCircleLoading(bool isOn, const std::string& text) {
    SetText(custom_Text, text);
    SetActive(circleLoadingScreenObj, isOn);
}

void LoginManager::RegisterCallbacks(Action retry, Action cancel) {
    const auto onCancel = [this, cancel = std::move(cancel)] {
        ShowCircleLoading(false);
        if (cancel) cancel();
    };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, std::move(retry), onCancel);
}

void LoginManager::LogStep(const char* parameter, const char* value) const {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent(isRegister ? "zen_register" : "zen_login", parameter, value);
}
static void LogGuestStep(const char* parameter, const char* value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_guest", parameter, value);
}

// ---- start, and playing as a guest ----

void LoginManager::Show_InitialButtonsScreen() {
    _ScreensStatus = ScreensStatus::IntialBtnScreen;
    if (resender) resender->StopCountdown();
    SetActive(_WelcomeToZento_GO, false);
    SetText(noteText, GameDataManager::instance->noTextForFreeCar);
    if (blocker_Img) TweenAlpha(*blocker_Img, 0, 0.1f);
    GoTo(start, nullptr);
}

void LoginManager::OnClickInfoBtn() {
    if (!ShowWelcomePages()) return;
    Slide(start, false);
    _tempObj = nullptr;
    _backAction = [this] { OpenFirstStep(); };
}

FormFields LoginManager::WithPortedData(FormFields fields) const {
    if (!Preferences::Has("IS_DN_PORTED")) fields.emplace_back("dn_data", GameDataManager::instance->GetDunemarDataDump());
    return fields;
}

void LoginManager::OnClickPlayAsGuestBtn() {
    Slide(start, false);
    _tempObj = nullptr;
    ShowCircleLoading(true);
    GameDataManager::instance->playerData->guestUser = true;
    LogGuestStep("entry", "started");
    RegisterCallbacks([this] { OnClickPlayAsGuestBtn(); }, [this] { Show_InitialButtonsScreen(); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) {
        OTPVerifiedData data;
        ReadRecord(reply->jObject, data, "play_as_guest");
        if (const Value* claim = reply->jObject.FindIgnoringCase("dn_claim_pop")) data.dn_claim_pop = claim->ToText() == "y" ? "Y" : claim->ToText();
        OnGuestReply(data);
    });
    NetworkManager::instance->GetApiData_BeforeLogin("play_as_guest", WithPortedData({}), onReply, 20, false);
}

void LoginManager::OnGuestReply(const OTPVerifiedData& reply) {
    ShowCircleLoading(false);
    GameDataManager& data = *GameDataManager::instance;
    if (!reply.game_tips.empty()) data.gameTipsArray = reply.game_tips;
    if (reply.response_code != 1) {
        Show_InitialButtonsScreen();
        return ShowMessageBox(reply.msg, "ALERT", "OK");
    }
    LogGuestStep("entry", "completed");
    if (GameManager::instance) GameManager::instance->Referral_Bonus = reply.r_bonus;
    data.playerData->UpdatePlayerDetails("", reply.token, reply.gid);
    if (reply.dn_claim_pop == "Y") data.SetAsDunemarrPortedUserPrefs();
    if (reply.cs_name_screen == "Y") ShowUserNameAndReferralInputScreen();
    else OnClick_ContinueFromRegistrationSuccess();
}

// ---- e-mail address ----

void LoginManager::OnClick_InitialButtons(bool registers) {
    isRegister = registers;
    if (blocker_Img) TweenAlpha(*blocker_Img, 0.4f, 0.1f);
    GameDataManager::instance->playerData->guestUser = false;
    Clear(emailField);
    LogStep("entry", "start");
    Show_EmailIDInputScreen();
}

void LoginManager::Show_EmailIDInputScreen() {
    _ScreensStatus = ScreensStatus::EmailInputScreen;
    SetText(emailTitle, isRegister ? "REGISTRATION" : "LOGIN");
    SetText(emailSubmitText, isRegister ? "REGISTER" : "SUBMIT");
    if (termsToggle) termsToggle->object.SetActive(isRegister);
    if (_termsAndConditionTxt) _termsAndConditionTxt->object.SetActive(isRegister);
    SetActive(_WelcomeToZento_GO, false);
    if (resender) resender->ClearMessage();
    GoTo(
        address, [this] { Show_InitialButtonsScreen(); }, emailField);
}

void LoginManager::OnClick_EmailIDSubmitButton() {
    email = NormalizedEmailAddress(TextOf(emailField));
    if (!IsEmailAddress(email)) {
        if (resender) resender->KeepMessage("Invalid Email");
        return;
    }
    LogStep("email", "submit");
    SetText(otpEmailLabel, email);
    SetInteractable(_OTPSubmitBtnHold, false);
    RequestOTP(false);
}

// ---- one-time password ----

void LoginManager::RequestOTP(bool resend) {
    if (resender) resender->ClearMessage();
    if (resend) SetActive(_OTPInfoText_GO, true);
    ShowCircleLoading(true, resend ? "" : "VERIFYING ACCOUNT");
    FormFields fields{{"email_id", email}};
    if (resend) fields.emplace_back("resend_otp", "Y");
    if (isRegister) fields.emplace_back("t_c", "true");
    RegisterCallbacks([this, resend] { RequestOTP(resend); });
    const auto onReply = WhileAlive(this, [this, resend](const ResponseData* reply) { OnOtpRequested(reply->jObject, resend); });
    NetworkManager::instance->GetApiData_BeforeLogin(isRegister ? "register_user" : "login_user", fields, onReply, slowCall, false);
}

void LoginManager::OnOtpRequested(const Value& reply, bool resend) {
    ShowCircleLoading(false);
    const std::string message = reply["msg"].ToText();
    if (reply["response_code"].ToInt() != 1) {
        SetActive(_OTPWillSentText_GO, false);
        if (!isRegister) SetActive(_OTPInfoText_GO, true);
        resender->ShowMessage(message, true);
        return;
    }
    if (resend) {
        SetActive(_OTPWillSentText_GO, false);
        SetActive(_OTPInfoText_GO, false);
        --resender->resendRetryCount;
    } else {
        Show_OTPVerificationScreen();
        resender->resendRetryCount = reply["otp_retry"].ToInt();
    }
    resender->resendEnableTimer = reply["otp_expiry"].ToInt();
    resender->CheckAndEnableOTPResendButton();
    if (resend) resender->ShowMessage(message, false);
}

void LoginManager::Show_OTPVerificationScreen() {
    _ScreensStatus = ScreensStatus::OTPInputScreen;
    resender->Clear();
    Clear(otpField);
    SetActive(_OTPInfoText_GO, true);
    GoTo(
        password, [this] { Show_EmailIDInputScreen(); }, otpField);
}

void LoginManager::OnClick_OTPSubmit() {
    const std::string otp = TextOf(otpField);
    if (Trimmed(otp).empty()) return;
    resender->Lock();
    ShowCircleLoading(true, "VALIDATING OTP");
    LogStep("otp", "submit");
    RegisterCallbacks([this] { OnClick_OTPSubmit(); }, [this] { resender->UnlockIfAllowed(); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) {
        OTPVerifiedData data;
        ReadRecord(reply->jObject, data, "validate_otp");
        OnOtpValidated(data);
    });
    NetworkManager::instance->GetApiData_BeforeLogin("validate_otp", WithPortedData({{"email_id", email}, {"otp", otp}}), onReply, slowCall, false);
}

void LoginManager::OnOtpValidated(const OTPVerifiedData& reply) {
    ShowCircleLoading(false);
    if (reply.response_code != 1) {
        Clear(otpField);
        SetActive(_OTPInfoText_GO, true);
        resender->KeepMessage(reply.msg);
        resender->UnlockIfAllowed();
        return;
    }
    resender->StopCountdown();
    if (reply.od_login != "Y") return OnAfterLoginSuccess(reply);
    const auto leave = [] { ScreensManager::instance->RelaunchAPI(true, false); };
    ShowMessageBox(reply.msg, "LOGIN ERROR", "CONTINUE", WhileAlive(this, [this, reply] { TakeOverLogin(reply); }), "BACK", leave);
}

// The account is in use on another device.
void LoginManager::TakeOverLogin(OTPVerifiedData reply) {
    ShowCircleLoading(true);
    NetworkManager::instance->IgnorePendingReplies();                                          // a guest may have got as far as the name before
    GameDataManager::instance->playerData->UpdatePlayerDetails(email, reply.token, reply.gid); // the token proves who asks
    RegisterCallbacks([this, reply] { TakeOverLogin(reply); });
    const auto onReply = WhileAlive(this, [this, reply](const ResponseData* answer) {
        ShowCircleLoading(false);
        OTPVerifiedData login = reply;
        if (const std::string token = answer->jObject["token"].ToText(); !token.empty()) login.token = token;
        OnAfterLoginSuccess(login);
    });
    NetworkManager::instance->GetApiData("update_otherdevicelogin", {{"email_id", email}}, onReply);
}

void LoginManager::OnAfterLoginSuccess(const OTPVerifiedData& reply) {
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->UpdatePlayerDetails(email, reply.token, reply.gid);
    data.gameTipsArray = reply.game_tips;
    if (GameManager::instance) GameManager::instance->Referral_Bonus = reply.r_bonus;
    const auto proceed = WhileAlive(this, [this, needsName = isRegister || reply.cs_name_screen == "Y"] {
        if (needsName) ShowUserNameAndReferralInputScreen();
        else OnClick_ContinueFromRegistrationSuccess();
    });
    if (reply.dn_claim_pop != "Y") return proceed();
    const auto takeOver = [proceed] {
        GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        proceed();
    };
    if (Preferences::Has("BC")) takeOver();
    else ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(true, takeOver));
}

// ---- name and referral ----

void LoginManager::ShowUserNameAndReferralInputScreen() {
    const bool isGuest = GameDataManager::instance->playerData->guestUser;
    SetActive(nameBackButton, isGuest);
    Clear(nameField);
    ShowNameHint(true);
    const auto code = GameManager::instance ? GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup) : std::nullopt;
    if (referralToggle) referralToggle->SetIsOn(code.has_value());
    if (referralField) {
        referralField->SetInteractable(code.has_value());
        referralField->SetText(code.value_or(""));
    }
    SetText(bonusText, "PLAY A COMPETITIVE RACE TO GET " + std::to_string(GameManager::instance ? GameManager::instance->Referral_Bonus : 0));
    const auto goBack = [this, code] {
        if (code) GameManager::instance->dynamicReferrals.emplace_back(ScreenName::ReferralPopup, *code); // for the next way in
        Show_InitialButtonsScreen();
    };
    GoTo(name, isGuest ? Action(goBack) : Action(), nameField);
}

static bool IsNumeric(std::string text) {
    if (text.starts_with('-') || text.starts_with('+')) text.erase(0, 1);
    return !text.empty() && std::ranges::all_of(text, [](unsigned char character) { return std::isdigit(character); });
}

void LoginManager::OnClick_UserNameAndReferralSubmitButton() {
    const std::string nickname = Trimmed(TextOf(nameField)), code = TextOf(referralField);
    const bool hasReferral = referralToggle && referralToggle->isOn();
    if (nickname.empty() || (hasReferral && code.empty())) {
        SetText(_refferalWArningTxt, "ENTER VALID REFERRAL CODE");
        return SetActive(_refferalInfoTxt_GO, false);
    }
    if (IsNumeric(nickname)) return SetText(nameWarning, "Name should not be numeric");
    FormFields fields{{"nickname", nickname}, {"request_id", NetworkManager::NewRequestId()}};
    if (hasReferral) fields.emplace_back("r_code", code);
    SendName(fields);
}

void LoginManager::SendName(const FormFields& fields) {
    ShowCircleLoading(true);
    RegisterCallbacks([this, fields] { SendName(fields); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) { OnNameReply(reply->jObject); });
    NetworkManager::instance->GetApiData("update_referralandnickname", fields, onReply, {.showLoadingOnError = false});
}

void LoginManager::OnNameReply(const Value& reply) {
    ShowCircleLoading(false);
    constexpr int accepted = 1, wrongReferral = 2;
    const int code = reply["response_code"].ToInt();
    const std::string message = reply["msg"].ToText();
    if (code == wrongReferral) {
        SetText(_refferalWArningTxt, message);
        return SetActive(_refferalInfoTxt_GO, false);
    }
    if (code != accepted) return SetText(nameWarning, message);
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->UpdatePlayerName(TextOf(nameField));
    const auto landing = LandingTypeEnum(reply["landing"]["type"].ToInt(int(LandingTypeEnum::Dashboard)));
    if (landing != LandingTypeEnum::Dashboard) data.CacheLoanOrFreeCarScreenDetails(landing, reply);
    if (data.playerData->guestUser) {
        LogGuestStep("nickname", "submit");
        OnClick_ContinueFromRegistrationSuccess();
    } else {
        isRegister = true; // whoever had no name yet is new
        LogStep("nickname", "submit");
        ShowRegistrationSuccessScreen(message);
    }
}

void LoginManager::ShowRegistrationSuccessScreen(const std::string& msg) {
    if (resender) resender->StopCountdown();
    SetText(successText, msg);
    GoTo(success, nullptr);
}

void LoginManager::OnClick_ContinueFromRegistrationSuccess() {
    if (_tempObj) Slide(*std::exchange(_tempObj, nullptr), false);
    _backAction = nullptr;
    ScreensManager::instance->ProceedAfterLogin();
}

// ---- ways back, and links ----

void LoginManager::OnClick_BackButton() {
    if (const Action back = _backAction) back();
}

void LoginManager::DeviceBack() {
    if (_backAction) {
        if (!circleLoadingScreenObj || !circleLoadingScreenObj->IsActive()) OnClick_BackButton();
        return;
    }
    const auto quit = [] {
        if (GameManager::instance) GameManager::instance->QuitApplication();
    };
    ShowMessageBox("Are you sure you want to quit the game?", "QUIT GAME", "YES", quit, "NO");
}

void LoginManager::OnPointerClick() {
    if (GameManager::instance) Device::OpenUrl(GameManager::instance->Privacy_Url);
}

static void ColourTerms(const Ref<Label>& terms, const Ref<CustomToggle>& agreed, const char* colourText) {
    Colour colour;
    Colour::Parse(colourText, colour);
    if (terms && !(agreed && agreed->isOn())) terms->SetColour(colour);
}
void LoginManager::OnPointerEnter() { ColourTerms(_termsAndConditionTxt, termsToggle, "#e5ad0f"); }
void LoginManager::OnPointerExit() { ColourTerms(_termsAndConditionTxt, termsToggle, "#b2b2b2"); }

// ---- what is typed ----

void LoginManager::Created() {
    Screen_Base::Created();
    for (const auto& button : {loginSubmitBtnHold, _OTPSubmitBtnHold, _UserNameSubmitBtnHold}) SetInteractable(button, false);
    ListenToFields();
}

void LoginManager::ListenToFields() {
    if (!emailField || !otpField || !nameField || !referralField || !referralToggle || !resender)
        return LogError(object.Path(), ": the login screen lacks fields.");
    emailField->changed.Add(this, [this](const std::string&) {
        resender->ClearMessage();
        CheckEmailSubmit();
    });
    if (termsToggle) termsToggle->onValueChanged.Add(this, [this](bool) { CheckEmailSubmit(); });
    otpField->changed.Add(
        this, [this](const std::string& text) { SetInteractable(_OTPSubmitBtnHold, !text.empty() && int(text.size()) == otpField->CharacterLimit()); });
    nameField->changed.Add(this, [this](const std::string& text) { OnNameChanged(text); });
    nameField->validate = [](const std::u32string& text, int position, char32_t character) {
        return InputField::IsSecondSpace(text, position, character) ? U'\0' : character;
    };
    referralField->validate = [this](const std::u32string&, int, char32_t character) {
        SetActive(_refferalInfoTxt_GO, true);
        SetText(_refferalWArningTxt, "");
        const char32_t upper = character >= U'a' && character <= U'z' ? character - U'a' + U'A' : character;
        return upper >= U'A' && upper <= U'Z' ? upper : U'\0';
    };
    referralToggle->onValueChanged.Add(this, [this](bool isOn) {
        referralField->SetInteractable(isOn);
        if (!isOn) return;
        Clear(referralField);
        SetText(_refferalWArningTxt, "");
        SetText(nameWarning, "");
        SetActive(_refferalInfoTxt_GO, true);
    });
    resender->onUnlocked = [this] { SetActive(_OTPInfoText_GO, true); };
    resender->onMessageCleared = [this] {
        SetActive(_OTPWillSentText_GO, true);
        if (resender->resendRetryCount > 0) SetActive(_OTPInfoText_GO, true);
    };
    if (CustomUISelectable* terms = _termsAndConditionTxt ? _termsAndConditionTxt->object.Get<CustomUISelectable>() : nullptr) {
        terms->onPointerEnterAction = [this](PointerEvent&) { OnPointerEnter(); };
        terms->onPointerExitAction = [this](PointerEvent&) { OnPointerExit(); };
    }
}

// Whoever registers has to agree to the terms, since the server is told so.
void LoginManager::CheckEmailSubmit() {
    const bool hasAgreed = !isRegister || !termsToggle || termsToggle->isOn();
    SetInteractable(loginSubmitBtnHold, hasAgreed && IsEmailAddress(TextOf(emailField)));
}

// In the place of warnings, but no warning.
void LoginManager::ShowNameHint(bool isShown) { SetText(nameWarning, isShown ? std::string("<color=#C3CCF0>") + nameTooShortHint + "</color>" : ""); }

// A name does not begin with blanks, nor has one among its first letters.
void LoginManager::OnNameChanged(const std::string& text) {
    const bool isLongEnough = IsLongEnoughName(text);
    ShowNameHint(!isLongEnough);
    if (!isLongEnough && text.find(' ') != std::string::npos) {
        std::string withoutBlanks = text;
        std::erase(withoutBlanks, ' ');
        nameField->SetTextWithoutNotify(withoutBlanks);
    }
    SetInteractable(_UserNameSubmitBtnHold, isLongEnough);
}

void LoginManager::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("lightBlinkTimeDelay", lightBlinkTimeDelay)("_WelcomeToZento_GO", _WelcomeToZento_GO)("blocker_Img", blocker_Img)("noteText", noteText);
    fields("circleLoadingScreenObj", circleLoadingScreenObj)("custom_Text", custom_Text);
    fields("_initialButtonsScreenObj", start.rect)("_emailIDInputScreenObj", address.rect)("_otpInputScreenObj", password.rect);
    fields("_userNameAndReferralScreenObj", name.rect)("_RegistrationSuccesScreenObj", success.rect);
    fields("emailTitle", emailTitle)("emailSubmitText", emailSubmitText)("_termsAndConditionTxt", _termsAndConditionTxt);
    fields("emailField", emailField)("termsToggle", termsToggle)("loginSubmitBtnHold", loginSubmitBtnHold);
    fields("_OTPSubmitBtnHold", _OTPSubmitBtnHold)("_UserNameSubmitBtnHold", _UserNameSubmitBtnHold);
    fields("otpField", otpField)("resender", resender)("otpEmailLabel", otpEmailLabel)("_OTPWillSentText_GO", _OTPWillSentText_GO);
    fields("_OTPInfoText_GO", _OTPInfoText_GO)("nameField", nameField)("referralField", referralField)("nameWarning", nameWarning);
    fields("_refferalWArningTxt", _refferalWArningTxt)("bonusText", bonusText)("successText", successText)("referralToggle", referralToggle);
    fields("_refferalInfoTxt_GO", _refferalInfoTxt_GO)("nameBackButton", nameBackButton);
    fields("carHeadlighGlow", carHeadlighGlow)("blurLine", blurLine)("roadLamp", roadLamp)("bush", bush)("bin", bin);
    fields("boxLightLamp", boxLightLamp)("rock", rock)("roadCentreLine", roadCentreLine)("waves", waves)("lineGlows", lineGlows);
    fields.Operation("OnClickInfoBtn", &LoginManager::OnClickInfoBtn, this).Operation("OnClickPlayAsGuestBtn", &LoginManager::OnClickPlayAsGuestBtn, this);
    fields.Operation("OnClick_InitialButtons", &LoginManager::OnClick_InitialButtons, this);
    fields.Operation("OnClick_EmailIDSubmitButton", &LoginManager::OnClick_EmailIDSubmitButton, this);
    fields.Operation("RequestOTP", &LoginManager::RequestOTP, this).Operation("OnClick_OTPSubmit", &LoginManager::OnClick_OTPSubmit, this);
    fields.Operation("OnClick_UserNameAndReferralSubmitButton", &LoginManager::OnClick_UserNameAndReferralSubmitButton, this);
    fields.Operation("OnClick_ContinueFromRegistrationSuccess", &LoginManager::OnClick_ContinueFromRegistrationSuccess, this);
    fields.Operation("OnClick_BackButton", &LoginManager::OnClick_BackButton, this).Operation("OnPointerClick", &LoginManager::OnPointerClick, this);
}

static const RegisterComponent<LoginManager> loginManager("LoginManager");

} // namespace zento
