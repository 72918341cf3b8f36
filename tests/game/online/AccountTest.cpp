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

// The account popups of a guest who is logged in to the real backend.
class AccountTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr;
    Ref<SceneObject> popup;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartupOverride::startAction = [] {};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timer").Add<EventTimer>();
        World::CreateObject("Network").Add<NetworkManager>();
        screens = MakeScreens({emptyMenu, "VerifyAccount", "DeleteAccount"});
        Step();
        ScreensManager::instance->HideLoading();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        const Value reply = Post("play_as_guest", {{"device_id", DeviceId()}});
        data->playerData->_isOnBoardingComplete = data->playerData->guestUser = true;
        data->playerData->UpdatePlayerDetails("", reply["token"].ToText(), reply["gid"].ToText());
        data->playerData->_isGarageOnBoardingComplete = false;
        Preferences::SetText("fcmUpdated", "Y");
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
        StartupOverride::startAction = nullptr; // after a change of account the real one follows
    }

    static std::string DeviceId() { return Device::Info().id; }
    Value Post(const std::string& endpoint, HttpFields form, const std::string& token = {}) {
        const HttpCall call =
            Http::Send({.url = backend.Url() + "/api/" + endpoint, .headers = {{"Authorization", token}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
    // An account that is in use on another device.
    Value RegisterElsewhere(const std::string& address) {
        Post("register_user", {{"device_id", "phone"}, {"email_id", address}});
        return Post("validate_otp", {{"device_id", "phone"}, {"email_id", address}, {"otp", backend.MailedPassword(address)}});
    }

    void VerifyAs(const std::string& address) {
        Open(ScreenName::VerifyAccountPopUp, "VerifyAccount");
        Type("Email/Address", address);
        Click("Email/Submit");
        ASSERT_TRUE(Waits([&] { return IsShown("Password"); }));
        Type("Password/Code", backend.MailedPassword(address));
        Click("Password/Submit");
    }
    void ExpectNewStartAs(const std::string& address, const std::string& guest) {
        ASSERT_TRUE(Waits([&] { return backend.RequestCount("/api/check_logindetails") > 0; }));
        Step(40);
        EXPECT_EQ(data->EmailId(), address);
        EXPECT_NE(data->Gid(), guest);
        EXPECT_FALSE(data->playerData->guestUser);
        EXPECT_TRUE(data->playerData->_isGarageOnBoardingComplete); // the guest's tour
        EXPECT_FALSE(Preferences::Has("fcmUpdated"));
        EXPECT_EQ(Post("check_logindetails", {{"device_id", DeviceId()}}, data->Token())["od_login"].ToText(), "N");
        EXPECT_FALSE(popup); // it has gone with its scene
    }

    void Open(ScreenName screen, const char* name) {
        popup = screens->Find(name);
        ScreensManager::instance->ShowScreen(screen);
        Step(40);
    }
    SceneObject& Part(const std::string& path) { return *popup->Find("Body/Content/" + path); }
    bool IsShown(const char* path) { return Part(path).IsActive(); }
    std::string Text(const char* path) { return Part(path).Get<Label>()->Text(); }
    void Type(const char* path, const std::string& text) { Part(path).Get<InputField>()->SetText(text); }
    void Click(const char* path) { Part(path).Get<Button>()->Click(); }
    bool CanClick(const char* path) { return Part(path).Get<Button>()->TakesInput(); }
    bool Waits(std::function<bool()> condition) { return StepUntil(condition); }
    void Answer(void (PopupManager::*button)()) {
        ASSERT_TRUE(Waits([] { return PopupManager::instance->isActive(); }));
        (PopupManager::instance->*button)();
        Step(40);
    }
};

TEST_F(AccountTest, GuestKeepsTheAccountUnderANewAddress) {
    Open(ScreenName::VerifyAccountPopUp, "VerifyAccount");
    const std::string account = data->Gid();
    bool isLinked = false;
    popup->Get<VerifyAccount>()->AssignRegisterSuccessAction([&] { isLinked = true; });

    Type("Email/Address", "ann@zento.e");
    EXPECT_FALSE(CanClick("Email/Submit"));
    Type("Email/Address", "Ann@Zento.com");
    Click("Email/Submit");
    ASSERT_TRUE(Waits([&] { return IsShown("Password"); }));
    EXPECT_EQ(Text("Password/SentTo"), "ann@zento.com");
    EXPECT_TRUE(Text("Password/Seconds").ends_with("s"));
    EXPECT_FALSE(CanClick("Password/Resend"));

    const std::string password = backend.MailedPassword("ann@zento.com");
    Type("Password/Code", "12345");
    EXPECT_FALSE(CanClick("Password/Submit"));
    Type("Password/Code", password == "000000" ? "000001" : "000000");
    Click("Password/Submit");
    ASSERT_TRUE(Waits([&] { return Text("Password/Invalid") == "INVALID OTP"; }));
    Step(250);
    EXPECT_EQ(Text("Password/Invalid"), "");
    EXPECT_TRUE(data->playerData->guestUser);

    // Whose answer gets lost stays a guest, and can try again.
    Type("Password/Code", password);
    backend.Fault({{"path", "/api/validate_otp"}, {"cutAfter", "0"}});
    Click("Password/Submit");
    Answer(&PopupManager::OnClick_No);
    EXPECT_EQ(Post("check_logindetails", {{"device_id", DeviceId()}}, data->Token())["g_u"].ToText(), "Y");

    Click("Password/Submit");
    ASSERT_TRUE(Waits([&] { return IsShown("Done"); }));
    Post("validate_otp", {{"device_id", DeviceId()}, {"email_id", "ann@zento.com"}, {"otp", password}}); // one that was held up arrives after all
    EXPECT_EQ(Post("check_logindetails", {{"device_id", DeviceId()}}, data->Token())["g_u"].ToText(), "N");
    EXPECT_FALSE(data->playerData->guestUser);
    EXPECT_EQ(data->EmailId(), "ann@zento.com");
    EXPECT_EQ(data->Gid(), account);
    ScreensManager::instance->ManualDeviceBack();
    Step(40);
    EXPECT_TRUE(IsShown("Done")); // only its button leads on
    Click("Done/Continue");
    Step(40);
    EXPECT_TRUE(isLinked);
    EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::MainMenu);
}

TEST_F(AccountTest, GuestChangesToTheAccountThatAnAddressHas) {
    const std::string guest = data->Gid();
    const Value login = RegisterElsewhere("bob@zento.com");
    Post("logout", {{"device_id", "phone"}}, login["token"].ToText());
    VerifyAs("bob@zento.com");
    ASSERT_TRUE(Waits([&] { return IsShown("Done"); }));
    Click("Done/Continue");
    ExpectNewStartAs("bob@zento.com", guest);
}

TEST_F(AccountTest, GuestTakesTheAccountOverFromAnotherDevice) {
    const std::string guest = data->Gid();
    RegisterElsewhere("bob@zento.com");
    VerifyAs("bob@zento.com");
    Answer(&PopupManager::OnClick_Yes);
    ExpectNewStartAs("bob@zento.com", guest);
}

TEST_F(AccountTest, NobodyElseGetsIn) {
    const std::string address = "bob@zento.com";
    RegisterElsewhere(address);
    const auto ask = [&](const char* device) { return Post("login_user", {{"device_id", device}, {"email_id", address}})["response_code"].ToInt(); };
    const auto enter = [&](const char* device, const std::string& password) {
        return Post("validate_otp", {{"device_id", device}, {"email_id", address}, {"otp", password}})["response_code"].ToInt();
    };
    EXPECT_EQ(ask("phone"), 1);
    EXPECT_EQ(enter("phone", backend.MailedPassword(address)), 1);
    EXPECT_EQ(Post("update_otherdevicelogin", {{"device_id", "phone"}, {"email_id", address}})["status"].ToText(), "UA");

    // Neither a new password nor another device gives more tries, or more mails.
    for (const char* device : {"a", "b"}) {
        EXPECT_EQ(ask(device), 1);
        for (int i = 0; i < 5; ++i) EXPECT_EQ(enter(device, "none"), 0);
    }
    EXPECT_EQ(ask("c"), 1);
    EXPECT_EQ(enter("c", backend.MailedPassword(address)), 0);
    int mails = 5;
    while (mails < 20 && ask(std::to_string(mails).c_str()) == 1) ++mails;
    EXPECT_EQ(mails, 10);

    for (const char* name : {"Ann\u202Etxt", "Ann\nLee", "ab"})
        EXPECT_EQ(Post("update_referralandnickname", {{"nickname", name}}, data->Token())["response_code"].ToInt(), 0) << name;
}

TEST_F(AccountTest, GuestDeletesWithoutAPassword) {
    Open(ScreenName::DeleteAccountScreen, "DeleteAccount");
    EXPECT_FALSE(CanClick("Terms/Delete"));
    const auto remove = [&] {
        Part("Terms/Agree").Get<Toggle>()->SetOn(true);
        Click("Terms/Delete");
        Answer(&PopupManager::OnClick_Yes);
    };
    // Neither a refusal nor a broken line leaves the player with an empty popup.
    for (const char* fault : {R"({"response_code": 0, "msg": "Not now"})", R"({"status": "E", "msg": "No luck"})"}) {
        backend.Fault({{"path", "/api/account_delete_confirm"}, {"reply", fault}});
        remove();
        Answer(&PopupManager::HidePopup);
        EXPECT_TRUE(IsShown("Terms")) << fault;
        EXPECT_FALSE(CanClick("Terms/Delete"));
    }
    remove();
    ASSERT_TRUE(Waits([&] { return IsShown("Done"); }));
    EXPECT_FALSE(IsShown("Password"));
    EXPECT_TRUE(data->Token().empty());
}

TEST_F(AccountTest, OwnerDeletesWithAPassword) {
    RegisterElsewhere("eve@zento.com");
    Post("login_user", {{"device_id", DeviceId()}, {"email_id", "eve@zento.com"}});
    const Value proof = Post("validate_otp", {{"device_id", DeviceId()}, {"email_id", "eve@zento.com"}, {"otp", backend.MailedPassword("eve@zento.com")}});
    const Value login = Post("update_otherdevicelogin", {{"device_id", DeviceId()}}, proof["token"].ToText());
    data->playerData->guestUser = false;
    data->playerData->UpdatePlayerDetails("eve@zento.com", login["token"].ToText(), "g");

    backend.Fault({{"path", "/api/account_delete_request"}, {"reply", R"({"otp_retry": 1, "otp_expiry": 5})"}}); // sends none
    Open(ScreenName::DeleteAccountScreen, "DeleteAccount");
    Part("Terms/Agree").Get<Toggle>()->SetOn(true);
    Click("Terms/Delete");
    Answer(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(Waits([&] { return IsShown("Password"); }));
    EXPECT_FALSE(CanClick("Password/Resend"));
    Step(300);
    Click("Password/Resend");
    ASSERT_TRUE(Waits([&] { return Text("Password/Invalid").find("one-time password to eve@zento.com") != std::string::npos; }));
    Step(250);
    EXPECT_EQ(Text("Password/Invalid"), "");
    EXPECT_FALSE(IsShown("Password/Resend")); // that was the last one

    Type("Password/Code", "1");
    Click("Password/Submit");
    ASSERT_TRUE(Waits([&] { return Text("Password/Invalid") == "Wrong password. Please try again."; }));
    Type("Password/Code", backend.MailedPassword("eve@zento.com"));
    Click("Password/Submit");
    ASSERT_TRUE(Waits([&] { return IsShown("Done"); }));
    EXPECT_EQ(data->EmailId(), "");
    EXPECT_EQ(Post("login_user", {{"device_id", "phone"}, {"email_id", "eve@zento.com"}})["response_code"].ToInt(), 0);
}

} // namespace zento
