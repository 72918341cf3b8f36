/*
 * Tests the popups that verify and delete an account by operating their fields and buttons against
 * a running backend. SetUp creates the game's managers and screens, logs in a guest over HTTP and
 * copies the token and id from the reply into the player data. The tests then mix two routes to
 * the same backend: the popups act as this device, while Post sends requests directly, for example
 * as another phone. Nothing proceeds unless the world is stepped, so replies and animations are
 * awaited with Step or StepUntil.
 */
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/account/VerifyAccount.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The popups for verifying and deleting an account. At first, the player is logged in to the real backend as a guest.
class AccountTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr; // parent of all screens
    Ref<SceneObject> popup;         // the popup that was opened last

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // An empty action keeps a restart from doing anything while the fixture is being built.
        // SetUp takes it away again in its last line.
        StartupOverride::startAction = [] {};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timer").Add<EventTimer>();
        World::CreateObject("Network").Add<NetworkManager>();
        screens = MakeScreens({emptyMenu, "VerifyAccount", "DeleteAccount"});
        Step();
        ScreensManager::instance->HideLoading();
        // From here on the game's own requests go to the test backend, as those of Post do.
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        const Value reply = Post("play_as_guest", {{"device_id", DeviceId()}});
        data->playerData->_isOnBoardingComplete = data->playerData->guestUser = true;
        // A guest has no address, so the first argument is empty. Later checks compare EmailId()
        // with the address that was verified.
        data->playerData->UpdatePlayerDetails("", reply["token"].ToText(), reply["gid"].ToText());
        // This value and the preference below are set to the opposite of what
        // ExpectRestartWithAccount expects, so that the check can't pass without a change.
        data->playerData->_isGarageOnBoardingComplete = false;
        Preferences::SetText("fcmUpdated", "Y");
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
        StartupOverride::startAction = nullptr; // the game restarts when the account changes, and must really do so
    }

    // ---- the backend ----
    static std::string DeviceId() { return Device::Info().id; }
    // Sends a form directly to the backend, without the game's popups, and steps the world until
    // the reply is there. The token goes into the Authorization header as it is and stays empty
    // for requests made without a login.
    Value Post(const std::string& endpoint, HttpFields form, const std::string& token = {}) {
        const HttpCall call =
            Http::Send({.url = backend.Url() + "/api/" + endpoint, .headers = {{"Authorization", token}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
    // Creates an account that is in use on another device. Returns the reply to the login.
    Value RegisterOnOtherDevice(const std::string& address) {
        Post("register_user", {{"device_id", "phone"}, {"email_id", address}});
        // The password is read after the registration request has been answered, since that
        // request causes the mail.
        return Post("validate_otp", {{"device_id", "phone"}, {"email_id", address}, {"otp", backend.MailedPassword(address)}});
    }
    // Asks with the token that the game holds at the moment, so after a switch it asks about the
    // new account.
    Value CheckLogin() { return Post("check_logindetails", {{"device_id", DeviceId()}}, data->Token()); }

    // ---- the popups ----
    void OpenPopup(ScreenName screen, const char* name) {
        // The popup is looked up by its object's name, but shown by its ScreenName, so both
        // arguments must mean the same screen.
        popup = screens->Find(name);
        ScreensManager::instance->ShowScreen(screen);
        WaitForPopupAnimation();
    }
    // 300 steps are 6 s in these tests, so 40 steps are 0.8 s and the 250 below are 5 s.
    void WaitForPopupAnimation() { Step(40); }           // popups and message boxes slide in and out
    void WaitUntilMessageHasDisappeared() { Step(250); } // messages about passwords disappear after some seconds
    // Paths are relative to the popup's content. OpenPopup must have been called before, and the
    // path must exist, because the result is dereferenced unchecked.
    SceneObject& Find(const std::string& path) { return *popup->Find("Body/Content/" + path); }
    bool IsShown(const char* path) { return Find(path).IsActive(); }
    bool StepUntilShown(const char* path) {
        return StepUntil([&] { return IsShown(path); });
    }
    std::string TextOf(const char* path) { return Find(path).Get<Label>()->Text(); }
    void EnterText(const char* path, const std::string& text) { Find(path).Get<InputField>()->SetText(text); }
    void PressButton(const char* path) { Find(path).Get<Button>()->Click(); }
    bool IsButtonEnabled(const char* path) { return Find(path).Get<Button>()->TakesInput(); }
    // Waits for a message box and presses one of its buttons, for example &PopupManager::OnClick_Yes.
    void AnswerMessageBox(void (PopupManager::*button)()) {
        ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }));
        (PopupManager::instance->*button)();
        WaitForPopupAnimation();
    }

    // Enters an address. The backend then mails a password there.
    void RequestPassword(const std::string& address) {
        OpenPopup(ScreenName::VerifyAccountPopUp, "VerifyAccount");
        EnterText("Email/Address", address);
        PressButton("Email/Submit");
        ASSERT_TRUE(StepUntilShown("Password"));
    }
    // Enters an address and the password that the backend has mailed there.
    void VerifyAddress(const std::string& address) {
        RequestPassword(address);
        EnterText("Password/Code", backend.MailedPassword(address));
        PressButton("Password/Submit");
    }
    void ExpectRestartWithAccount(const std::string& address, const std::string& guestId) {
        // The request that the game makes after its restart serves as the signal. CheckLogin uses
        // the same endpoint, so a test must not call it before this method, or the wait would end
        // at once.
        ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/check_logindetails") > 0; }));
        Step(40); // until the game has handled the reply
        EXPECT_EQ(data->EmailId(), address);
        // The id must differ from the guest's, which shows that the player has moved to the other
        // account and the guest's hasn't just been given the address.
        EXPECT_NE(data->Gid(), guestId);
        EXPECT_FALSE(data->playerData->guestUser);
        EXPECT_TRUE(data->playerData->_isGarageOnBoardingComplete) << "the guest's tutorial must not continue";
        EXPECT_FALSE(Preferences::Has("fcmUpdated"));
        EXPECT_EQ(CheckLogin()["od_login"].ToText(), "N");
        // The reference becomes empty when its object is destroyed together with the old scene.
        EXPECT_FALSE(popup) << "the previous scene still exists";
    }
};

TEST_F(AccountTest, OnlyCompleteAddressesAndPasswordsCanBeSubmitted) {
    OpenPopup(ScreenName::VerifyAccountPopUp, "VerifyAccount");
    // The ending after the last dot has one letter, which is too short for the button to be
    // enabled.
    EnterText("Email/Address", "ann@zento.e");
    EXPECT_FALSE(IsButtonEnabled("Email/Submit"));
    EnterText("Email/Address", "Ann@Zento.com");
    PressButton("Email/Submit");

    ASSERT_TRUE(StepUntilShown("Password"));
    // The address was typed with capitals, but is shown in lower case.
    EXPECT_EQ(TextOf("Password/SentTo"), "ann@zento.com");
    EXPECT_TRUE(TextOf("Password/Seconds").ends_with("s"));
    // While the seconds are still counting down, no second password can be requested.
    EXPECT_FALSE(IsButtonEnabled("Password/Resend"));
    EnterText("Password/Code", "12345"); // passwords have six digits
    EXPECT_FALSE(IsButtonEnabled("Password/Submit"));
}

TEST_F(AccountTest, PlayerStaysAGuestAfterEnteringAWrongPassword) {
    RequestPassword("ann@zento.com");
    const std::string password = backend.MailedPassword("ann@zento.com");
    // The mailed password could happen to be 000000. In that case 000001 is entered, so the input
    // is wrong for every possible password.
    const std::string wrongPassword = password == "000000" ? "000001" : "000000";
    EnterText("Password/Code", wrongPassword);
    PressButton("Password/Submit");
    ASSERT_TRUE(StepUntil([&] { return TextOf("Password/Invalid") == "INVALID OTP"; }));
    WaitUntilMessageHasDisappeared();
    EXPECT_EQ(TextOf("Password/Invalid"), "");
    EXPECT_TRUE(data->playerData->guestUser);
}

TEST_F(AccountTest, GuestKeepsTheAccountAfterVerifyingAnAddress) {
    const std::string guestId = data->Gid();
    RequestPassword("ann@zento.com");
    bool isRegistered = false;
    // The callback writes to a local variable, which stays valid because the popup is closed
    // before the test ends.
    popup->Get<VerifyAccount>()->AssignRegisterSuccessAction([&] { isRegistered = true; });

    // If the connection breaks, the player stays a guest and can try again.
    const std::string password = backend.MailedPassword("ann@zento.com");
    EnterText("Password/Code", password);
    // The fault hits one request: the connection is cut before any byte of the reply. The second
    // press of the button below reaches the backend normally.
    backend.AddFault({{"path", "/api/validate_otp"}, {"cutAfter", "0"}});
    PressButton("Password/Submit");
    AnswerMessageBox(&PopupManager::OnClick_No);
    // The backend must still count the player as a guest, and not just the game.
    EXPECT_EQ(CheckLogin()["g_u"].ToText(), "Y");

    PressButton("Password/Submit");
    ASSERT_TRUE(StepUntilShown("Done"));
    // Sending the used password again must not change the result, so the checks below come after
    // it.
    Post("validate_otp", {{"device_id", DeviceId()}, {"email_id", "ann@zento.com"}, {"otp", password}}); // the first request arrives late
    EXPECT_EQ(CheckLogin()["g_u"].ToText(), "N");
    EXPECT_FALSE(data->playerData->guestUser);
    EXPECT_EQ(data->EmailId(), "ann@zento.com");
    // The id stays the same, in contrast to the tests where the guest switches to an existing
    // account.
    EXPECT_EQ(data->Gid(), guestId);

    ScreensManager::instance->ManualDeviceBack();
    WaitForPopupAnimation();
    EXPECT_TRUE(IsShown("Done")) << "only the button may close the popup";
    PressButton("Done/Continue");
    WaitForPopupAnimation();
    EXPECT_TRUE(isRegistered);
    EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::MainMenu);
}

TEST_F(AccountTest, GuestSwitchesToTheAccountThatAlreadyHasTheAddress) {
    const std::string guestId = data->Gid();
    const Value login = RegisterOnOtherDevice("bob@zento.com");
    // The logout with the phone's token frees the account, so that verifying leads straight to
    // "Done" without a question.
    Post("logout", {{"device_id", "phone"}}, login["token"].ToText());
    VerifyAddress("bob@zento.com");
    ASSERT_TRUE(StepUntilShown("Done"));
    PressButton("Done/Continue");
    ExpectRestartWithAccount("bob@zento.com", guestId);
}

TEST_F(AccountTest, GuestCanTakeOverAnAccountThatIsInUseOnAnotherDevice) {
    const std::string guestId = data->Gid();
    RegisterOnOtherDevice("bob@zento.com");
    VerifyAddress("bob@zento.com");
    // There was no logout on the phone, so the game asks before it takes over the account.
    AnswerMessageBox(&PopupManager::OnClick_Yes);
    ExpectRestartWithAccount("bob@zento.com", guestId);
}

TEST_F(AccountTest, BackendLimitsPasswordAttemptsAndMailsForEachAddress) {
    const std::string address = "bob@zento.com";
    RegisterOnOtherDevice(address);
    constexpr int accepted = 1, refused = 0; // values of "response_code"
    const auto requestPassword = [&](const std::string& device) {
        return Post("login_user", {{"device_id", device}, {"email_id", address}})["response_code"].ToInt();
    };
    const auto enterPassword = [&](const std::string& device, const std::string& password) {
        return Post("validate_otp", {{"device_id", device}, {"email_id", address}, {"otp", password}})["response_code"].ToInt();
    };
    EXPECT_EQ(requestPassword("phone"), accepted);
    EXPECT_EQ(enterPassword("phone", backend.MailedPassword(address)), accepted);
    // The password was accepted just before, yet without the token from that reply the account
    // can't be taken over.
    EXPECT_EQ(Post("update_otherdevicelogin", {{"device_id", "phone"}, {"email_id", address}})["status"].ToText(), "UA"); // there is no token

    // Neither a new password nor another device may give an attacker more attempts.
    for (const char* device : {"a", "b"}) {
        EXPECT_EQ(requestPassword(device), accepted);
        // Two devices with five attempts each make ten wrong ones for the address. Device "c"
        // hasn't tried yet, but is refused below because the attempts are counted together.
        for (int i = 0; i < 5; ++i) EXPECT_EQ(enterPassword(device, "none"), refused);
    }
    EXPECT_EQ(requestPassword("c"), accepted);
    EXPECT_EQ(enterPassword("c", backend.MailedPassword(address)), refused) << "even the right password must be refused now";

    constexpr int maxMails = 10;
    constexpr int sentMails = 5; // for the registration and the four requests above
    // Runs for i from 5 to 9, which makes five more mails and brings the total to 10. The next
    // request, from yet another device, must then be refused.
    for (int i = sentMails; i < maxMails; ++i) EXPECT_EQ(requestPassword("device " + std::to_string(i)), accepted);
    EXPECT_EQ(requestPassword("another device"), refused);
}

TEST_F(AccountTest, BackendRefusesInvalidNicknames) {
    // The names contain a character that reverses the direction of the text after it, a line
    // break, and just two letters.
    for (const char* invalidName : {"Ann\u202Etxt", "Ann\nLee", "ab"}) {
        const Value reply = Post("update_referralandnickname", {{"nickname", invalidName}}, data->Token());
        EXPECT_EQ(reply["response_code"].ToInt(), 0) << invalidName;
    }
}

TEST_F(AccountTest, GuestDeletesTheAccountWithoutAPassword) {
    OpenPopup(ScreenName::DeleteAccountScreen, "DeleteAccount");
    EXPECT_FALSE(IsButtonEnabled("Terms/Delete"));
    // The terms must be agreed to each time, since the popup disables the button again after a
    // failure.
    const auto confirmDeletion = [&] {
        Find("Terms/Agree").Get<Toggle>()->SetOn(true);
        PressButton("Terms/Delete");
        AnswerMessageBox(&PopupManager::OnClick_Yes);
    };

    // If the backend refuses or fails, the popup must show the terms again.
    for (const char* reply : {R"({"response_code": 0, "msg": "Not now"})", R"({"status": "E", "msg": "No luck"})"}) {
        backend.AddFault({{"path", "/api/account_delete_confirm"}, {"reply", reply}});
        confirmDeletion();
        // Confirming has already closed the question, so this is the second message box, the one
        // about the failure.
        AnswerMessageBox(&PopupManager::HidePopup);
        EXPECT_TRUE(IsShown("Terms")) << reply;
        EXPECT_FALSE(IsButtonEnabled("Terms/Delete"));
    }

    // No fault is set for this third try, so the backend itself answers and really deletes the
    // account.
    confirmDeletion();
    ASSERT_TRUE(StepUntilShown("Done"));
    EXPECT_FALSE(IsShown("Password"));
    EXPECT_TRUE(data->Token().empty());
}

TEST_F(AccountTest, RegisteredPlayerNeedsAPasswordToDeleteTheAccount) {
    // The player logs in to an account that was registered on another device.
    const std::string address = "eve@zento.com";
    RegisterOnOtherDevice(address);
    // Requests a new password for this device. The one mailed for the registration has been used
    // by then.
    Post("login_user", {{"device_id", DeviceId()}, {"email_id", address}});
    const Value verification = Post("validate_otp", {{"device_id", DeviceId()}, {"email_id", address}, {"otp", backend.MailedPassword(address)}});
    // The token from the verification is exchanged for the one of the login, which the game then
    // gets as its own.
    const Value login = Post("update_otherdevicelogin", {{"device_id", DeviceId()}}, verification["token"].ToText());
    data->playerData->guestUser = false;
    data->playerData->UpdatePlayerDetails(address, login["token"].ToText(), "g");

    // The backend claims to have sent a password, but hasn't. The player can request it once more after 5 s.
    backend.AddFault({{"path", "/api/account_delete_request"}, {"reply", R"({"otp_retry": 1, "otp_expiry": 5})"}});
    OpenPopup(ScreenName::DeleteAccountScreen, "DeleteAccount");
    Find("Terms/Agree").Get<Toggle>()->SetOn(true);
    PressButton("Terms/Delete");
    AnswerMessageBox(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntilShown("Password"));
    EXPECT_FALSE(IsButtonEnabled("Password/Resend"));
    // One second more than the 5 s in the faked reply, so the button must be enabled by now.
    Step(300); // 6 s
    PressButton("Password/Resend");
    // This reply comes from the real backend, which mails a password now. The text is searched for
    // a part that includes the address.
    ASSERT_TRUE(StepUntil([&] { return TextOf("Password/Invalid").find("one-time password to " + address) != std::string::npos; }));
    WaitUntilMessageHasDisappeared();
    EXPECT_EQ(TextOf("Password/Invalid"), "");
    EXPECT_FALSE(IsShown("Password/Resend")) << "no further password can be requested";

    // The player enters a wrong password, and then the right one.
    EnterText("Password/Code", "1");
    PressButton("Password/Submit");
    ASSERT_TRUE(StepUntil([&] { return TextOf("Password/Invalid") == "Wrong one-time password. Please try again."; }));
    EnterText("Password/Code", backend.MailedPassword(address));
    PressButton("Password/Submit");
    ASSERT_TRUE(StepUntilShown("Done"));
    EXPECT_EQ(data->EmailId(), "");
    // Checks the backend too, since the empty address above just shows that the game has forgotten
    // the account.
    EXPECT_EQ(Post("login_user", {{"device_id", "phone"}, {"email_id", address}})["response_code"].ToInt(), 0) << "the account still exists";
}

} // namespace zento
