/*
 * Leads the player from the start panel through the e-mail address, the one-time password and the
 * name into the game; guests skip the address and the password. Steps with a request cover the
 * screen, register retry and cancel, and handle the reply only while this screen is alive.
 * `isRegister` is set when the e-mail path starts and selects texts, endpoints and analytics from
 * then on. `_tempObj` points to the current panel, and `_backAction` holds what the back buttons
 * do there; GoToPanel sets both together. A successful login ends in
 * OnClick_ContinueFromRegistrationSuccess.
 */
#include "game/online/account/LoginManager.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiGroup.h"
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

static constexpr int passwordTimeout = 45; // seconds; the requests for one-time passwords can take long

static void SetInteractable(const Ref<CustomButton>& button, bool isInteractable) {
    if (button) button->SetInteractable(isInteractable);
}
static std::string TextOf(const Ref<InputField>& field) { return field ? field->Text() : ""; }
static void Clear(const Ref<InputField>& field) {
    if (field) field->SetText("");
}

// Returns true if the preferences of the earlier game exist on this device. They are removed once the backend has taken over the progress.
static bool HasEarlierGameProgress() { return Preferences::Has("BC"); }

// ---- opening and closing ----

void LoginManager::Show() {
    Screen_Base::Show();
    if (blocker_Img) blocker_Img->SetAlpha(0);
    StartScenery();
    ShowCircleLoading(false);
    if (HasEarlierGameProgress()) {
        // The claim popup comes first for players of the earlier game. Afterwards the name step
        // has priority over the welcome pages, and if the layout has no such pages, the step that
        // would follow them is called directly.
        const auto afterClaimPopup = [this] {
            if (ShowUserNameScreen) {
                OpenFirstStep();
                return;
            }
            const bool hasWelcomePages = ShowWelcomePages();
            if (!hasWelcomePages) OnAfterWelcomeComplete();
        };
        ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(false, afterClaimPopup));
        return;
    }
    constexpr float secondsToWelcomePages = 0.5f;
    const bool isFirstStart = !Preferences::Has("WelcomeScreen");
    if (_WelcomeToZento_GO && isFirstStart) CallAfter(secondsToWelcomePages, [this] { ShowWelcomePages(); });
    else OpenFirstStep();
}

void LoginManager::Hide(Action OnAnimComplete) {
    StopScenery();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void LoginManager::OnReceiveMessage(const Parameters& message) {
    // An empty message leaves the flag as it is. OpenFirstStep reads it once, so a message has to
    // arrive before that to have an effect.
    if (!message.empty()) ShowUserNameScreen = ParameterAt<bool>(message, 0);
}

bool LoginManager::ShowWelcomePages() {
    SetActive(_WelcomeToZento_GO, true);
    // The result tells whether there are pages at all. If not, nobody will leave them, and the
    // caller has to go on by itself.
    return bool(_WelcomeToZento_GO);
}

void LoginManager::OnAfterWelcomeComplete() {
    if (!HasEarlierGameProgress()) {
        OpenFirstStep();
        return;
    }

    constexpr float secondsToStartPanel = 2.5f;
    ScreensManager::instance->ShowLoading(false);
    // The start panel appears after 2.5 seconds. If the earlier game left an address, the e-mail
    // panel follows 0.5 seconds later, 3 seconds after the welcome pages.
    CallAfter(secondsToStartPanel, [this] {
        ScreensManager::instance->HideLoading();
        Show_InitialButtonsScreen();
        FillInEarlierGameAddress();
    });
}

// Opens the e-mail panel with the address that the player used in the earlier game.
void LoginManager::FillInEarlierGameAddress() {
    const std::string address = Preferences::GetText("UEMA");
    if (address.empty()) return;
    constexpr float secondsToEmailPanel = 0.5f;
    ScreensManager::instance->ShowLoading(true);
    CallAfter(secondsToEmailPanel, [this, address] {
        // This opens the login, not the registration, and clears the e-mail field. The address
        // therefore has to be filled in afterwards.
        OnClick_InitialButtons(false);
        if (emailField) emailField->SetText(address);
        ScreensManager::instance->HideLoading();
    });
}

void LoginManager::OpenFirstStep() {
    SetActive(_WelcomeToZento_GO, false);
    HideAllPanels();
    // The flag is reset as it is read, so the name step opens once. If the player comes back here
    // later, the start panel opens.
    const bool startsWithName = std::exchange(ShowUserNameScreen, false);
    if (startsWithName) ShowUserNameAndReferralInputScreen();
    else Show_InitialButtonsScreen();
}

// ---- panels ----

Tween LoginManager::MovePanel(const Panel& panel, float position, float alpha) {
    // Position 0 is the visible place, panel.hiddenAt the hidden one. Tweens that are still
    // running are stopped first, since an unfinished slide would pull the panel in the other
    // direction. Real time keeps the slide going even if game time is paused.
    constexpr float slideSeconds = 0.3f;
    Tweens::StopTweensOf(panel.rect->object);
    // The panel also fades: on wide screens, its hidden position is still visible.
    if (UiGroup* group = panel.rect->object.Get<UiGroup>()) TweenAlpha(*group, alpha, slideSeconds).InRealTime();
    const Axis axis = panel.isVertical ? Axis::Y : Axis::X;
    return TweenAnchoredPosition(*panel.rect, axis, position, slideSeconds).InRealTime();
}

void LoginManager::SlideIn(const Panel& panel) {
    if (!panel.rect) return;
    panel.rect->object.SetActive(true);
    MovePanel(panel, 0, 1);
}

void LoginManager::SlideOut(const Panel& panel, Action onHidden) {
    if (!panel.rect) return;
    // The lambda holds the Ref rather than the panel, and checks it, because the object may be
    // gone when the slide ends. onHidden runs after the panel is switched off, so a waiting panel
    // finds the space free.
    MovePanel(panel, panel.hiddenAt, 0).Then([rect = panel.rect, onHidden] {
        if (rect) rect->object.SetActive(false);
        if (onHidden) onHidden();
    });
}

void LoginManager::SlideOutVisiblePanel() {
    // `_tempObj` points to one of the Panel members and owns nothing. It is null while no panel is
    // shown.
    if (!_tempObj) return;
    SlideOut(*_tempObj);
    _tempObj = nullptr;
}

void LoginManager::HideAllPanels() {
    for (const Panel* panel : {&startPanel, &emailPanel, &passwordPanel, &namePanel, &successPanel}) {
        if (!panel->rect) continue;
        // Panels jump to the hidden place without a slide. With hiddenAt = 900, a vertical panel
        // goes to (0, 900) and a horizontal one to (900, 0), from where SlideIn moves it to 0.
        panel->rect->SetAnchoredPosition(panel->isVertical ? Vector2{0, panel->hiddenAt} : Vector2{panel->hiddenAt, 0});
        panel->rect->object.SetActive(false);
    }
    _tempObj = nullptr;
}

void LoginManager::GoToPanel(Panel& next, Action backAction, const Ref<InputField>& field) {
    // The back action is replaced even if the panel stays the same. `_tempObj` changes before a
    // slide begins, so it names the panel that is wanted, not the one still visible.
    _backAction = std::move(backAction);
    Panel* previous = _tempObj;
    _tempObj = &next;
    if (previous == &next) return;

    const auto showNext = [this, &next, field] {
        SlideIn(next);
        Focus(field); // This comes last, because a hidden field can't get the focus.
    };
    if (!previous) {
        showNext();
        return;
    }
    // One vertical panel is enough for both slides to run at the same time; only two horizontal
    // ones take turns.
    const bool canMoveTogether = previous->isVertical || next.isVertical;
    if (canMoveTogether) {
        SlideOut(*previous);
        showNext();
        return;
    }
    // Both panels use the same side of the screen, so the next one has to wait.
    SlideOut(*previous, [this, &next, showNext] {
        // During the slide of 0.3 seconds, another call may have chosen a different panel. Then
        // this one must stay hidden, or two would be visible.
        const bool isStillWanted = _tempObj == &next;
        if (isStillWanted) showNext();
    });
}

void LoginManager::Focus(const Ref<InputField>& field) {
    const bool opensKeyboardOnScreen = ScreenKeyboard::IsOnScreen(); // It would cover the panel.
    if (field && !opensKeyboardOnScreen) field->Focus();
}

// The cover blocks clicks at once, but only becomes visible if the player has to wait. Otherwise, the screen would flash with each short request.
void LoginManager::ShowCircleLoading(bool isOn, const std::string& text) {
    SetText(custom_Text, text);
    SetActive(circleLoadingScreenObj, isOn);
    UiGroup* group = circleLoadingScreenObj ? circleLoadingScreenObj->Get<UiGroup>() : nullptr;
    if (!group) return;

    constexpr float delay = 0.4f, fadeSeconds = 0.2f;
    // Stopping the tween and setting alpha to 0 also cancels a fade that is still waiting. A reply
    // after 0.3 seconds thus leaves no trace, while after 0.4 + 0.2 = 0.6 seconds the cover is
    // fully visible.
    Tweens::StopTweensOf(*circleLoadingScreenObj);
    group->SetAlpha(0);
    if (isOn) TweenAlpha(*group, 1, fadeSeconds).DelayedBy(delay).InRealTime();
}

void LoginManager::RegisterRetryAndCancel(Action retry, Action cancel) {
    // Cancelling takes the cover away here. Retrying doesn't, because the steps passed as `retry`
    // show the cover again themselves. `cancel` may be empty; the player then simply stays on the
    // current panel.
    const auto onCancel = [this, cancel = std::move(cancel)] {
        ShowCircleLoading(false);
        if (cancel) cancel();
    };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, std::move(retry), onCancel);
}

void LoginManager::LogStep(const char* parameter, const char* value) const {
    // The event name depends on `isRegister`, so the flag has to be right before a step is logged.
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent(isRegister ? "zen_register" : "zen_login", parameter, value);
}
static void LogGuestStep(const char* parameter, const char* value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_guest", parameter, value);
}

// ---- start panel, and playing as a guest ----

void LoginManager::Show_InitialButtonsScreen() {
    _ScreensStatus = ScreensStatus::IntialBtnScreen;
    // The player may come back from the password panel, where a countdown can still be running.
    if (resender) resender->StopCountdown();
    SetActive(_WelcomeToZento_GO, false);
    SetText(noteText, GameDataManager::instance->noTextForFreeCar);
    if (blocker_Img) TweenAlpha(*blocker_Img, 0, 0.1f);
    // Without a back action, DeviceBack() asks whether to quit.
    GoToPanel(startPanel, nullptr);
}

void LoginManager::OnClickInfoBtn() {
    const bool hasWelcomePages = ShowWelcomePages();
    if (!hasWelcomePages) return;
    SlideOut(startPanel);
    // The welcome pages aren't one of the panels, so no panel counts as visible. Going back runs
    // OpenFirstStep, which hides the pages and puts the start panel in place again.
    _tempObj = nullptr;
    _backAction = [this] { OpenFirstStep(); };
}

// Returns the fields together with the progress from the earlier game, unless the backend already has that.
static FormFields WithEarlierGameProgress(FormFields fields) {
    const bool isTransferred = Preferences::Has("IS_DN_PORTED");
    if (!isTransferred) fields.emplace_back("dn_data", GameDataManager::instance->GetDunemarDataDump());
    return fields;
}

void LoginManager::OnClickPlayAsGuestBtn() {
    SlideOut(startPanel);
    _tempObj = nullptr;
    ShowCircleLoading(true);
    // The flag is set before the backend has agreed. If the player then chooses an e-mail address,
    // OnClick_InitialButtons sets it back.
    GameDataManager::instance->playerData->guestUser = true;
    LogGuestStep("entry", "started");
    RegisterRetryAndCancel([this] { OnClickPlayAsGuestBtn(); }, [this] { Show_InitialButtonsScreen(); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) {
        OTPVerifiedData data;
        ReadRecord(reply->jObject, data, "play_as_guest");
        // The key is looked up a second time without regard to case, and a small y becomes a
        // capital one, because OnGuestReply compares with "Y".
        if (const Value* claim = reply->jObject.FindIgnoringCase("dn_claim_pop")) data.dn_claim_pop = claim->ToText() == "y" ? "Y" : claim->ToText();
        OnGuestReply(data);
    });
    constexpr int timeout = 20; // seconds
    NetworkManager::instance->GetApiData_BeforeLogin("play_as_guest", WithEarlierGameProgress({}), onReply, timeout, false);
}

void LoginManager::OnGuestReply(const OTPVerifiedData& reply) {
    ShowCircleLoading(false);
    GameDataManager& data = *GameDataManager::instance;
    // The tips are taken even from a refusal, but an empty list doesn't replace the present ones.
    if (!reply.game_tips.empty()) data.gameTipsArray = reply.game_tips;
    if (reply.response_code != 1) {
        Show_InitialButtonsScreen();
        ShowMessageBox(reply.msg, "ALERT", "OK");
        return;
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
    // LogStep and Show_EmailIDInputScreen read this flag, so it is set first.
    isRegister = registers;
    if (blocker_Img) TweenAlpha(*blocker_Img, 0.4f, 0.1f);
    GameDataManager::instance->playerData->guestUser = false;
    Clear(emailField);
    LogStep("entry", "start");
    Show_EmailIDInputScreen();
}

void LoginManager::Show_EmailIDInputScreen() {
    // The back action of the password panel leads here, too. The address is cleared in
    // OnClick_InitialButtons and not here, so the player can correct a typing error.
    _ScreensStatus = ScreensStatus::EmailInputScreen;
    SetText(emailTitle, isRegister ? "REGISTRATION" : "LOGIN");
    SetText(emailSubmitText, isRegister ? "REGISTER" : "SUBMIT");
    if (termsToggle) termsToggle->object.SetActive(isRegister);
    if (_termsAndConditionTxt) _termsAndConditionTxt->object.SetActive(isRegister);
    SetActive(_WelcomeToZento_GO, false);
    if (resender) resender->ClearMessage();
    const auto goBack = [this] { Show_InitialButtonsScreen(); };
    GoToPanel(emailPanel, goBack, emailField);
}

void LoginManager::OnClick_EmailIDSubmitButton() {
    // Later requests use `email`, not the field, so the address stays the same until the next
    // submit, whatever happens to the input.
    email = NormalizedEmailAddress(TextOf(emailField));
    if (!IsEmailAddress(email)) {
        if (resender) resender->ShowLastingMessage("Invalid Email");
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
    if (isRegister) fields.emplace_back("t_c", "true"); // The player has agreed to the terms and conditions.
    RegisterRetryAndCancel([this, resend] { RequestOTP(resend); });
    const auto onReply = WhileAlive(this, [this, resend](const ResponseData* reply) { OnOtpRequested(reply->jObject, resend); });
    const char* endpoint = isRegister ? "register_user" : "login_user";
    NetworkManager::instance->GetApiData_BeforeLogin(endpoint, fields, onReply, passwordTimeout, false);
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
        // otp_retry is read only for the first password. With 3 in that reply, each resend takes
        // one away: 2, 1, 0.
        --resender->resendRetryCount;
    } else {
        // The screen comes first because it calls resender->Clear(), and the count has to be set
        // after that.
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
    const auto goBack = [this] { Show_EmailIDInputScreen(); };
    GoToPanel(passwordPanel, goBack, otpField);
}

void LoginManager::OnClick_OTPSubmit() {
    const std::string password = TextOf(otpField);
    // The submit button checks the length alone, so a password that consists of spaces gets this
    // far. It isn't sent.
    if (Trimmed(password).empty()) return;
    // The resender is locked while this password is being checked. Cancelling and a refusal both
    // call UnlockIfAllowed(), so the player isn't stuck afterwards.
    resender->Lock();
    ShowCircleLoading(true, "VALIDATING OTP");
    LogStep("otp", "submit");
    RegisterRetryAndCancel([this] { OnClick_OTPSubmit(); }, [this] { resender->UnlockIfAllowed(); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) {
        OTPVerifiedData data;
        ReadRecord(reply->jObject, data, "validate_otp");
        OnOtpValidated(data);
    });
    const FormFields fields = WithEarlierGameProgress({{"email_id", email}, {"otp", password}});
    NetworkManager::instance->GetApiData_BeforeLogin("validate_otp", fields, onReply, passwordTimeout, false);
}

void LoginManager::OnOtpValidated(const OTPVerifiedData& reply) {
    ShowCircleLoading(false);
    if (reply.response_code != 1) {
        Clear(otpField);
        SetActive(_OTPInfoText_GO, true);
        resender->ShowLastingMessage(reply.msg);
        resender->UnlockIfAllowed();
        return;
    }
    resender->StopCountdown();
    const bool isUsedOnOtherDevice = reply.od_login == "Y";
    if (!isUsedOnOtherDevice) {
        OnAfterLoginSuccess(reply);
        return;
    }
    // The message box can outlast this screen, so the action is bound to its life. The login isn't
    // stored yet; that waits for the player's answer.
    const Action takeOver = WhileAlive(this, [this, reply] { TakeOverLoginFromOtherDevice(reply); });
    const auto leave = [] { ScreensManager::instance->RelaunchAPI(true, false); };
    ShowMessageBox(reply.msg, "LOGIN ERROR", "CONTINUE", takeOver, "BACK", leave);
}

// `reply` is a copy, because the retry and the reply handler need it after this call has returned.
void LoginManager::TakeOverLoginFromOtherDevice(OTPVerifiedData reply) {
    ShowCircleLoading(true);
    NetworkManager::instance->IgnorePendingReplies(); // The player may have started as a guest before. Those replies no longer count.
    // Store the token first: it has to be sent with the request, and proves that the player owns the account.
    GameDataManager::instance->playerData->UpdatePlayerDetails(email, reply.token, reply.gid);
    RegisterRetryAndCancel([this, reply] { TakeOverLoginFromOtherDevice(reply); });
    const auto onReply = WhileAlive(this, [this, reply](const ResponseData* takeOverReply) {
        ShowCircleLoading(false);
        OTPVerifiedData login = reply;
        const std::string newToken = takeOverReply->jObject["token"].ToText();
        // The backend may issue a new token for this device. If it doesn't, the one from the
        // password step is kept.
        if (!newToken.empty()) login.token = newToken;
        OnAfterLoginSuccess(login);
    });
    NetworkManager::instance->GetApiData("update_otherdevicelogin", {{"email_id", email}}, onReply);
}

void LoginManager::OnAfterLoginSuccess(const OTPVerifiedData& reply) {
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->UpdatePlayerDetails(email, reply.token, reply.gid);
    data.gameTipsArray = reply.game_tips;
    if (GameManager::instance) GameManager::instance->Referral_Bonus = reply.r_bonus;
    // A new account needs a name in any case. After LOG IN, the backend asks for one with
    // cs_name_screen.
    const bool needsName = isRegister || reply.cs_name_screen == "Y";
    const Action proceed = WhileAlive(this, [this, needsName] {
        if (needsName) ShowUserNameAndReferralInputScreen();
        else OnClick_ContinueFromRegistrationSuccess();
    });
    const bool hasEarlierGameReward = reply.dn_claim_pop == "Y";
    if (!hasEarlierGameReward) {
        proceed();
        return;
    }
    // The transfer is recorded before the login goes on. On a device with the earlier game's data
    // this happens at once; on another one, the reward popup is shown first and finishes the
    // transfer when it is done.
    const auto finishTransfer = [proceed] {
        GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        proceed();
    };
    if (HasEarlierGameProgress()) finishTransfer(); // Show() has already shown the popup.
    else ScreensManager::instance->StartRoutine(ScreensManager::instance->ShowDunemarrClaimPopup(true, finishTransfer));
}

// ---- name and referral code ----

void LoginManager::ShowUserNameAndReferralInputScreen() {
    const bool isGuest = GameDataManager::instance->playerData->guestUser;
    // Only guests can go back from here. The others have just confirmed their address, so their
    // back action stays empty, and DeviceBack() offers to quit.
    SetActive(nameBackButton, isGuest);
    Clear(nameField);
    ShowNameHint(true);

    // If the player has opened an invitation link, its referral code is already filled in.
    const auto codeFromLink = GameManager::instance ? GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup) : std::nullopt;
    // The order matters: switching the toggle on runs the listener from ListenToReferralFields,
    // which clears the code field. The code from the link has to be entered after that.
    if (referralToggle) referralToggle->SetIsOn(codeFromLink.has_value());
    if (referralField) {
        referralField->SetInteractable(codeFromLink.has_value());
        referralField->SetText(codeFromLink.value_or(""));
    }
    SetText(bonusText, "PLAY A COMPETITIVE RACE TO GET " + std::to_string(GameManager::instance ? GameManager::instance->Referral_Bonus : 0));

    const auto goBack = [this, codeFromLink] {
        // Keep the code, because the player will come to this step again.
        if (codeFromLink) GameManager::instance->dynamicReferrals.emplace_back(ScreenName::ReferralPopup, *codeFromLink);
        Show_InitialButtonsScreen();
    };
    GoToPanel(namePanel, isGuest ? Action(goBack) : Action(), nameField);
}

// Returns true if the text is a whole number. It may start with a sign.
static bool IsNumeric(const std::string& text) {
    // "42" and "-7" count as numbers, "+", "4a" and an empty text don't. The digits are passed as
    // unsigned char because std::isdigit isn't defined for negative characters.
    const bool hasSign = text.starts_with('-') || text.starts_with('+');
    const std::string digits = hasSign ? text.substr(1) : text;
    return !digits.empty() && std::ranges::all_of(digits, [](unsigned char character) { return std::isdigit(character); });
}

void LoginManager::OnClick_UserNameAndReferralSubmitButton() {
    const std::string nickname = Trimmed(TextOf(nameField));
    const std::string referralCode = TextOf(referralField);
    const bool hasReferral = referralToggle && referralToggle->isOn();
    if (nickname.empty() || (hasReferral && referralCode.empty())) {
        SetText(_refferalWArningTxt, "ENTER VALID REFERRAL CODE");
        SetActive(_refferalInfoTxt_GO, false);
        return;
    }
    if (IsNumeric(nickname)) {
        SetText(nameWarning, "Name should not be numeric");
        return;
    }
    // The ID is made once here and not in SendName, so that a retry sends the same fields with the
    // same ID.
    FormFields fields{{"nickname", nickname}, {"request_id", NetworkManager::NewRequestId()}};
    if (hasReferral) fields.emplace_back("r_code", referralCode);
    SendName(fields);
}

void LoginManager::SendName(const FormFields& fields) {
    ShowCircleLoading(true);
    RegisterRetryAndCancel([this, fields] { SendName(fields); });
    const auto onReply = WhileAlive(this, [this](const ResponseData* reply) { OnNameReply(reply->jObject); });
    NetworkManager::instance->GetApiData("update_referralandnickname", fields, onReply, {.showLoadingOnError = false});
}

// A refusal leaves the panel open, so the name or the code can be corrected. Code 2 shows the
// message in the referral warning, other refusals use the warning label of the name.
void LoginManager::OnNameReply(const Value& reply) {
    ShowCircleLoading(false);
    constexpr int accepted = 1, wrongReferralCode = 2;
    const int responseCode = reply["response_code"].ToInt();
    const std::string message = reply["msg"].ToText();
    if (responseCode == wrongReferralCode) {
        SetText(_refferalWArningTxt, message);
        SetActive(_refferalInfoTxt_GO, false);
        return;
    }
    if (responseCode != accepted) {
        SetText(nameWarning, message);
        return;
    }

    GameDataManager& data = *GameDataManager::instance;
    data.playerData->UpdatePlayerName(TextOf(nameField));
    // If the reply names no landing type, the player goes to the dashboard and nothing is cached.
    const auto landing = LandingTypeEnum(reply["landing"]["type"].ToInt(int(LandingTypeEnum::Dashboard)));
    if (landing != LandingTypeEnum::Dashboard) data.CacheLoanOrFreeCarScreenDetails(landing, reply); // The player is offered a car.
    if (data.playerData->guestUser) {
        LogGuestStep("nickname", "submit");
        OnClick_ContinueFromRegistrationSuccess();
    } else {
        isRegister = true; // A player who had no name yet is new, even after LOG IN.
        LogStep("nickname", "submit");
        ShowRegistrationSuccessScreen(message);
    }
}

void LoginManager::ShowRegistrationSuccessScreen(const std::string& msg) {
    if (resender) resender->StopCountdown();
    SetText(successText, msg);
    GoToPanel(successPanel, nullptr);
}

void LoginManager::OnClick_ContinueFromRegistrationSuccess() {
    // Guests may arrive without a visible panel, since the start panel was hidden when they
    // clicked; SlideOutVisiblePanel() does nothing then.
    SlideOutVisiblePanel();
    _backAction = nullptr;
    ScreensManager::instance->ProceedAfterLogin();
}

// ---- back buttons, and the terms ----

void LoginManager::OnClick_BackButton() {
    const Action back = _backAction; // a copy, because the action replaces `_backAction`
    if (back) back();
}

void LoginManager::DeviceBack() {
    if (_backAction) {
        // While the cover is shown, the back key is ignored, because the reply still belongs to
        // the current panel.
        const bool isWaiting = circleLoadingScreenObj && circleLoadingScreenObj->IsActive();
        if (!isWaiting) OnClick_BackButton();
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

// Changes the colour of the terms while the player hasn't agreed to them yet.
static void SetTermsColour(const Ref<Label>& terms, const Ref<CustomToggle>& termsToggle, const char* colourText) {
    Colour colour;
    Colour::Parse(colourText, colour);
    const bool hasAgreed = termsToggle && termsToggle->isOn();
    if (terms && !hasAgreed) terms->SetColour(colour);
}
void LoginManager::OnPointerEnter() { SetTermsColour(_termsAndConditionTxt, termsToggle, "#e5ad0f"); }
void LoginManager::OnPointerExit() { SetTermsColour(_termsAndConditionTxt, termsToggle, "#b2b2b2"); }

// ---- input fields ----

void LoginManager::Created() {
    Screen_Base::Created();
    for (const auto& button : {loginSubmitBtnHold, _OTPSubmitBtnHold, _UserNameSubmitBtnHold}) SetInteractable(button, false);
    ListenToFields();
}

void LoginManager::ListenToFields() {
    // The listeners use these fields without checking them, so either all exist or none is
    // connected. termsToggle isn't in the list: it may be missing and is checked where it is used.
    if (!emailField || !otpField || !nameField || !referralField || !referralToggle || !resender) {
        LogError(object.Path(), ": the login screen lacks fields.");
        return;
    }
    emailField->changed.Add(this, [this](const std::string&) {
        resender->ClearMessage();
        UpdateEmailSubmitButton();
    });
    if (termsToggle) termsToggle->onValueChanged.Add(this, [this](bool) { UpdateEmailSubmitButton(); });
    otpField->changed.Add(this, [this](const std::string& text) {
        // With a limit of 6, "12345" keeps the button locked and "123456" unlocks it.
        const bool isComplete = !text.empty() && int(text.size()) == otpField->CharacterLimit();
        SetInteractable(_OTPSubmitBtnHold, isComplete);
    });
    nameField->changed.Add(this, [this](const std::string& text) { OnNameChanged(text); });
    // Returning zero rejects the typed character; this keeps a second space out of the name.
    nameField->validate = [](const std::u32string& text, int position, char32_t character) {
        return InputField::IsSecondSpace(text, position, character) ? U'\0' : character;
    };
    ListenToReferralFields();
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

void LoginManager::ListenToReferralFields() {
    // Referral codes consist of capital letters. Small letters are converted, and all other characters are rejected.
    referralField->validate = [this](const std::u32string&, int, char32_t character) {
        // Typing in the field also removes the warning about the last code, even if the character
        // itself is rejected.
        SetActive(_refferalInfoTxt_GO, true);
        SetText(_refferalWArningTxt, "");
        const bool isSmallLetter = character >= U'a' && character <= U'z';
        // For a small b: 98 - 97 + 65 = 66, a capital B. The digit 7 is outside both ranges and is
        // rejected.
        const char32_t upper = isSmallLetter ? character - U'a' + U'A' : character;
        return upper >= U'A' && upper <= U'Z' ? upper : U'\0';
    };
    referralToggle->onValueChanged.Add(this, [this](bool isOn) {
        referralField->SetInteractable(isOn);
        // When switched off, the old code stays in the locked field, but it isn't sent, because
        // the submit step checks the toggle first.
        if (!isOn) return;
        Clear(referralField);
        SetText(_refferalWArningTxt, "");
        SetText(nameWarning, "");
        SetActive(_refferalInfoTxt_GO, true);
    });
}

void LoginManager::UpdateEmailSubmitButton() {
    // A login needs no consent, and without a toggle in the layout there is nothing to agree to.
    // The address is checked in both cases.
    const bool mustAgreeToTerms = isRegister && termsToggle;
    const bool hasAgreed = !mustAgreeToTerms || termsToggle->isOn();
    SetInteractable(loginSubmitBtnHold, hasAgreed && IsEmailAddress(TextOf(emailField)));
}

// Shows how long a name has to be. The hint uses the label for warnings, but has the colour of normal text.
void LoginManager::ShowNameHint(bool isShown) { SetText(nameWarning, isShown ? std::string("<color=#C3CCF0>") + nameTooShortHint + "</color>" : ""); }

void LoginManager::OnNameChanged(const std::string& text) {
    const bool isLongEnough = IsLongEnoughName(text);
    // This also replaces an earlier warning, such as the one for a numeric name, with the next
    // change.
    ShowNameHint(!isLongEnough);
    const bool hasSpace = text.find(' ') != std::string::npos;
    if (!isLongEnough && hasSpace) {
        // Don't accept spaces before the name is long enough.
        std::string textWithoutSpaces = text;
        std::erase(textWithoutSpaces, ' ');
        // Setting the text without a notification keeps this method from being called again from
        // within itself. "a b" becomes "ab" if it is still too short.
        nameField->SetTextWithoutNotify(textWithoutSpaces);
    }
    SetInteractable(_UserNameSubmitBtnHold, isLongEnough);
}

void LoginManager::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("lightBlinkTimeDelay", lightBlinkTimeDelay)("_WelcomeToZento_GO", _WelcomeToZento_GO)("blocker_Img", blocker_Img)("noteText", noteText);
    fields("circleLoadingScreenObj", circleLoadingScreenObj)("custom_Text", custom_Text);
    // Some strings differ from the C++ names, for example "_initialButtonsScreenObj" for
    // startPanel.rect. Renaming a member mustn't change its string, by which the field is known
    // outside this class.
    fields("_initialButtonsScreenObj", startPanel.rect)("_emailIDInputScreenObj", emailPanel.rect)("_otpInputScreenObj", passwordPanel.rect);
    fields("_userNameAndReferralScreenObj", namePanel.rect)("_RegistrationSuccesScreenObj", successPanel.rect);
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
