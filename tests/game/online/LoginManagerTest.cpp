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

// The login screen with the real backend.
class LoginManagerTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    NetworkManager* network = nullptr;
    LoginManager* login = nullptr;
    SceneObject* screens = nullptr; // parent of all screens

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Preferences::SetInt("WelcomeScreen", 0); // skips the welcome screen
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

    SceneObject& Find(const std::string& path) { return *screens->Find("Login/Stage/" + path); }
    InputField& FindField(const std::string& path) { return *Find(path).Get<InputField>(); }
    std::string TextOf(const std::string& path) { return Find(path).Get<Label>()->Text(); }
    bool IsButtonEnabled(const std::string& path) { return Find(path).Get<Button>()->IsInteractable(); }
    bool StepUntilShown(const std::string& path) {
        return StepUntil([&] { return Find(path).IsActive(); });
    }
    // Enters the text key by key.
    void TypeText(const std::string& path, const std::string& text) {
        FindField(path).SetText("");
        FindField(path).Focus();
        for (const char character : text) {
            Input::SimulateText(std::string(1, character));
            Step();
        }
    }
    void Register() {
        login->OnClick_InitialButtons(true);
        EnterAddressAndPassword();
    }
    void LogIn() {
        login->OnClick_InitialButtons(false);
        EnterAddressAndPassword();
    }
    // Enters the address ann@example.com, and the password that the backend mails there.
    void EnterAddressAndPassword() {
        FindField("Email/Content/Address").SetText("Ann@Example.com");
        login->OnClick_EmailIDSubmitButton();
        ASSERT_TRUE(StepUntilShown("Password"));
        FindField("Password/Content/Code").SetText(backend.MailedPassword("ann@example.com"));
        login->OnClick_OTPSubmit();
    }
};

TEST_F(LoginManagerTest, OnlyValidAddressesNamesAndReferralCodesAreAccepted) {
    login->OnClick_InitialButtons(true);
    const struct {
        const char* address;
        bool isAccepted;
    } addressCases[] = {
        {"ann@zento.a", false}, {"ann@zento.info", true}, {"ann@zento.co.uk", true}, {"ANN.B+c@ZENTO.COM", true}, {"ann@zento.com ", false}, {"", false},
    };
    for (const auto& test : addressCases) {
        FindField("Email/Content/Address").SetText(test.address);
        EXPECT_EQ(IsButtonEnabled("Email/Content/Submit"), test.isAccepted) << test.address;
    }

    data->playerData->guestUser = true;
    login->OnReceiveMessage({true});
    login->Show();
    ASSERT_TRUE(StepUntilShown("Name"));
    const struct {
        const char* typedText;
        const char* shownText;
        bool isAccepted;
    } nameCases[] = {
        {"ab", "ab", false},
        {"a b", "ab", false},
        {" a b c", "abc", true},
        {"abc  d", "abc d", true},
    };
    for (const auto& test : nameCases) {
        TypeText("Name/Content/Nickname", test.typedText);
        EXPECT_EQ(FindField("Name/Content/Nickname").Text(), test.shownText) << test.typedText;
        EXPECT_EQ(IsButtonEnabled("Name/Content/Submit"), test.isAccepted) << test.typedText;
    }
    for (const char* number : {"1234", "123456789012345"}) {
        FindField("Name/Content/Nickname").SetText(number);
        login->OnClick_UserNameAndReferralSubmitButton();
        EXPECT_EQ(TextOf("Name/Content/Warning"), "Name should not be numeric");
    }

    Find("Name/Content/HasReferral").Get<CustomToggle>()->SetIsOn(true);
    TypeText("Name/Content/Referral/Code", "a1b");
    EXPECT_EQ(FindField("Name/Content/Referral/Code").Text(), "AB");
}

TEST_F(LoginManagerTest, PlayerCanLogInWhileTheAccountIsInUseOnAnotherDevice) {
    Register();
    ASSERT_TRUE(StepUntilShown("Name"));
    const std::string firstToken = data->Token();
    ASSERT_FALSE(firstToken.empty());

    GameManager::instance->Device_Id = "another";
    data->playerData->UpdatePlayerDetails("", "", "");
    login->Show();
    Step(30);
    LogIn();
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); })); // asks whether to end the login of the other device
    EXPECT_NE(data->Token(), firstToken);

    PopupManager::instance->OnClick_Yes();
    ASSERT_TRUE(StepUntilShown("Name")); // the account has no name yet
    bool isAuthorised = false;
    network->GetApiData("get_currentut", {}, [&](const ResponseData*) { isAuthorised = true; });
    EXPECT_TRUE(StepUntil([&] { return isAuthorised; }));
    EXPECT_EQ(data->EmailId(), "ann@example.com");
}

} // namespace zento
