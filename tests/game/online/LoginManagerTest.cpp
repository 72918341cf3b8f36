/*
 * Drives the login screen through its button handlers and input fields while a backend answers the
 * requests, then checks what the player would see and what GameDataManager has stored. SetUp
 * builds the managers and the screen and points the network at the backend. Register, LogIn and
 * AskGuestForName each bring the screen to a certain step, from which a test goes on. Replies and
 * animations need frames to pass, so the tests call Step or StepUntil before they look at the
 * result.
 */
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

    // The network gets the backend's address before the login screen is shown and before a test
    // sends a request. If an ASSERT fails here, GoogleTest skips the test body, so the tests use
    // login without checking it for null.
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
        Step(30); // the screen slides in
    }
    // The override outlives the fixture, so it would still apply to later tests in the same
    // process.
    void TearDown() override { StartupOverride::startAction = nullptr; }

    // Paths start below Login/Stage: Find("Name") looks up Login/Stage/Name. The result is
    // dereferenced at once, so the object must exist.
    SceneObject& Find(const std::string& path) { return *screens->Find("Login/Stage/" + path); }
    InputField& FindField(const std::string& path) { return *Find(path).Get<InputField>(); }
    std::string TextOf(const std::string& path) { return Find(path).Get<Label>()->Text(); }
    bool IsButtonEnabled(const std::string& path) { return Find(path).Get<Button>()->IsInteractable(); }
    bool StepUntilShown(const std::string& path) {
        return StepUntil([&] { return Find(path).IsActive(); });
    }
    // Enters the text key by key.
    void TypeText(const std::string& path, const std::string& text) {
        // The field needs the focus to receive the simulated keys. Each character gets a frame of
        // its own, so the field judges it by the text that is already there.
        FindField(path).SetText("");
        FindField(path).Focus();
        for (const char character : text) {
            Input::SimulateText(std::string(1, character));
            Step();
        }
    }
    void Register() {
        constexpr bool isRegistration = true;
        login->OnClick_InitialButtons(isRegistration);
        EnterAddressAndPassword();
    }
    void LogIn() {
        constexpr bool isRegistration = false;
        login->OnClick_InitialButtons(isRegistration);
        EnterAddressAndPassword();
    }
    // Shows a guest the last step of the login, in which players choose their name.
    void AskGuestForName() {
        constexpr bool hasNoName = true;
        data->playerData->guestUser = true;
        login->OnReceiveMessage({hasNoName});
        login->Show();
        ASSERT_TRUE(StepUntilShown("Name"));
    }
    // Enters the address ann@example.com, and the password that the backend mails there.
    void EnterAddressAndPassword() {
        // The capitals must not matter: the mail is looked up under the address in lower case, and
        // EmailId() is later expected in lower case, too.
        FindField("Email/Content/Address").SetText("Ann@Example.com");
        login->OnClick_EmailIDSubmitButton();
        // Submitting the address makes the backend mail a password, so this step must be awaited
        // before the mail is read.
        ASSERT_TRUE(StepUntilShown("Password"));
        FindField("Password/Content/Code").SetText(backend.MailedPassword("ann@example.com"));
        login->OnClick_OTPSubmit();
    }
};

TEST_F(LoginManagerTest, OnlyValidAddressesAreAccepted) {
    constexpr bool isRegistration = true;
    login->OnClick_InitialButtons(isRegistration);
    for (const char* validAddress : {"ann@zento.info", "ann@zento.co.uk", "ANN.B+c@ZENTO.COM"}) {
        FindField("Email/Content/Address").SetText(validAddress);
        EXPECT_TRUE(IsButtonEnabled("Email/Content/Submit")) << validAddress;
    }
    for (const char* invalidAddress : {"ann@zento.a", "ann@zento.com ", ""}) {
        FindField("Email/Content/Address").SetText(invalidAddress);
        EXPECT_FALSE(IsButtonEnabled("Email/Content/Submit")) << invalidAddress;
    }
}

TEST_F(LoginManagerTest, OnlyValidNamesAndReferralCodesAreAccepted) {
    AskGuestForName();

    // A space is only accepted after at least three characters, and not after another space.
    const struct {
        const char* typedText;
        const char* shownText;
        bool isAccepted;
    } cases[] = {
        {.typedText = "ab", .shownText = "ab", .isAccepted = false},
        {.typedText = "a b", .shownText = "ab", .isAccepted = false},
        {.typedText = " a b c", .shownText = "abc", .isAccepted = true},
        {.typedText = "abc  d", .shownText = "abc d", .isAccepted = true},
    };
    // For " a b c", the spaces come after zero, one and two characters, so all three are dropped
    // and "abc" is left. For "abc  d", the first space follows three characters and stays, while
    // the second follows a space and is dropped. Two characters are too few for a name, three are
    // enough.
    for (const auto& test : cases) {
        TypeText("Name/Content/Nickname", test.typedText);
        EXPECT_EQ(FindField("Name/Content/Nickname").Text(), test.shownText) << test.typedText;
        EXPECT_EQ(IsButtonEnabled("Name/Content/Submit"), test.isAccepted) << test.typedText;
    }

    // The second number doesn't fit into 32 bits, so the check can't rely on a conversion to such
    // an integer.
    for (const char* number : {"1234", "123456789012345"}) {
        FindField("Name/Content/Nickname").SetText(number);
        login->OnClick_UserNameAndReferralSubmitButton();
        EXPECT_EQ(TextOf("Name/Content/Warning"), "Name should not be numeric");
    }

    // Referral codes consist of capital letters.
    Find("Name/Content/HasReferral").Get<CustomToggle>()->SetIsOn(true);
    TypeText("Name/Content/Referral/Code", "a1b");
    EXPECT_EQ(FindField("Name/Content/Referral/Code").Text(), "AB");
}

TEST_F(LoginManagerTest, PlayerCanLogInWhileTheAccountIsInUseOnAnotherDevice) {
    Register();
    ASSERT_TRUE(StepUntilShown("Name"));
    const std::string firstToken = data->Token();
    ASSERT_FALSE(firstToken.empty());

    // The player logs in again, as if on another device.
    GameManager::instance->Device_Id = "another";
    // The second argument is the token. Without it, the client has no login, while the backend
    // still knows the first one.
    data->playerData->UpdatePlayerDetails("", "", "");
    login->Show();
    Step(30); // the screen slides in
    LogIn();
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); })); // asks whether to end the login of the other device
    EXPECT_NE(data->Token(), firstToken);

    // The new login must be valid now.
    PopupManager::instance->OnClick_Yes();
    ASSERT_TRUE(StepUntilShown("Name")); // the account has no name yet
    bool isAuthorised = false;
    // Without ignoreError, a failed request doesn't call back, so the flag only becomes true if
    // the backend accepts the new token.
    network->GetApiData("get_currentut", {}, [&](const ResponseData*) { isAuthorised = true; });
    EXPECT_TRUE(StepUntil([&] { return isAuthorised; }));
    EXPECT_EQ(data->EmailId(), "ann@example.com");
}

} // namespace zento
