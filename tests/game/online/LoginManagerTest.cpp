#include "engine/data/Preferences.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/online/account/LoginManager.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The login screen as players get it, against the real backend.
class LoginManagerTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    NetworkManager* network = nullptr;
    LoginManager* login = nullptr;
    SceneObject* screens = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Preferences::SetInt("WelcomeScreen", 0); // was seen
        StartupOverride::startAction = [] {};
        World::CreateObject("Game").Add<GameManager>();
        World::CreateObject("Timers").Add<EventTimer>();
        data = &World::CreateObject("Data").Add<GameDataManager>();
        network = &World::CreateObject("Network").Add<NetworkManager>();
        screens = MakeScreens({"LoginScreen"});
        Step();
        ScreensManager::instance->HideLoading();
        network->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        login = screens->GetInChildren<LoginManager>();
        ASSERT_TRUE(login);
        ScreensManager::instance->ShowScreen(ScreenName::LoginScreen);
        Step(30);
    }
    void TearDown() override { StartupOverride::startAction = nullptr; }

    SceneObject& At(const std::string& path) { return *screens->Find("Login/Stage/" + path); }
    InputField& Field(const std::string& path) { return *At(path).Get<InputField>(); }
    std::string Text(const std::string& path) { return At(path).Get<Label>()->Text(); }
    bool CanPress(const std::string& path) { return At(path).Get<Button>()->IsInteractable(); }
    bool WaitFor(const std::string& path) {
        return StepUntil([&] { return At(path).IsActive(); });
    }
    void Type(const std::string& path, const std::string& text) {
        Field(path).SetText("");
        Field(path).Focus();
        for (const char letter : text) {
            Input::SimulateText(std::string(1, letter));
            Step();
        }
    }
    void AskForPassword(bool registers) {
        login->OnClick_InitialButtons(registers);
        Field("Email/Content/Address").SetText("Ann@Example.com");
        login->OnClick_EmailIDSubmitButton();
        ASSERT_TRUE(WaitFor("Password"));
        Field("Password/Content/Code").SetText(backend.MailedPassword("ann@example.com"));
        login->OnClick_OTPSubmit();
    }
};

TEST_F(LoginManagerTest, TakesOnlyAddressesAndNamesThatCanBe) {
    login->OnClick_InitialButtons(true);
    const struct {
        const char* address;
        bool isTaken;
    } addresses[] = {{"ann@zento.a", false},      {"ann@zento.info", true},  {"ann@zento.co.uk", true},
                     {"ANN.B+c@ZENTO.COM", true}, {"ann@zento.com ", false}, {"", false}};
    for (const auto& each : addresses) {
        Field("Email/Content/Address").SetText(each.address);
        EXPECT_EQ(CanPress("Email/Content/Submit"), each.isTaken) << each.address;
    }

    data->playerData->guestUser = true;
    login->OnReceiveMessage({true});
    login->Show();
    ASSERT_TRUE(WaitFor("Name"));
    const struct {
        const char *typed, *shown;
        bool isTaken;
    } names[] = {{"ab", "ab", false}, {"a b", "ab", false}, {" a b c", "abc", true}, {"abc  d", "abc d", true}};
    for (const auto& each : names) {
        Type("Name/Content/Nickname", each.typed);
        EXPECT_EQ(Field("Name/Content/Nickname").Text(), each.shown) << each.typed;
        EXPECT_EQ(CanPress("Name/Content/Submit"), each.isTaken) << each.typed;
    }
    for (const char* number : {"1234", "123456789012345"}) {
        Field("Name/Content/Nickname").SetText(number);
        login->OnClick_UserNameAndReferralSubmitButton();
        EXPECT_EQ(Text("Name/Content/Warning"), "Name should not be numeric");
    }
    At("Name/Content/HasReferral").Get<CustomToggle>()->SetIsOn(true);
    Type("Name/Content/Referral/Code", "a1b");
    EXPECT_EQ(Field("Name/Content/Referral/Code").Text(), "AB");
}

TEST_F(LoginManagerTest, TakesAnAccountOverFromAnotherDevice) {
    AskForPassword(true);
    ASSERT_TRUE(WaitFor("Name"));
    const std::string first = data->Token();
    ASSERT_FALSE(first.empty());

    GameManager::instance->Device_Id = "another";
    data->playerData->UpdatePlayerDetails("", "", "");
    login->Show();
    Step(30);
    AskForPassword(false);
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }));
    EXPECT_TRUE(data->Token().empty() || data->Token() != first);
    PopupManager::instance->OnClick_Yes();
    ASSERT_TRUE(WaitFor("Name")); // none was given yet
    bool isAllowed = false;
    network->GetApiData("get_currentut", {}, [&](const ResponseData*) { isAllowed = true; });
    EXPECT_TRUE(StepUntil([&] { return isAllowed; }));
    EXPECT_EQ(data->EmailId(), "ann@example.com");
}

} // namespace zento
