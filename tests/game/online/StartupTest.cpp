#include "engine/content/Content.h"
#include "engine/data/Preferences.h"
#include "engine/device/PushMessages.h"
#include "engine/device/Reminders.h"
#include "engine/object/SceneLoading.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/notifications/PushNotificationController.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The real start of the game: the landing scene from its first frame, with the real backend.
class StartupTest : public TestWorld {
public:
    Backend backend;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Preferences::SetInt("WelcomeScreen", 0); // skips the welcome screen
        GameConfigSO::Instance().baseApiUrl = backend.Url() + "/";
        Content::Start(backend.Url() + "/content/catalog.json");
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        ScreensManager::deepLinkScreen = {}; // may be left over from another test, like the mode
        GameManager::_gameMode = GameMode::QUICKRACE;
        StartGame();
    }
    void StartGame() {
        ASSERT_TRUE(SceneLoading::LoadNow("Skydashrs_X"));
        Step();
    }
    void RestartGame() {
        World::Clear();
        StartGame();
    }

    // ---- screens ----
    static bool IsOpen(ScreenName name) {
        const ScreensManager* screens = ScreensManager::instance;
        return screens && screens->currentScreen == name && !screens->isLoadingOpened;
    }
    bool StepUntilScreenIs(ScreenName name) {
        const auto hasLoaded = [name] { return IsOpen(name) && ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; };
        const bool isOpen = StepUntil(hasLoaded, 30);
        Step(25); // wait until the screen has slid in
        return isOpen;
    }
    static bool StepUntilMessageBoxOpens() {
        return StepUntil([] { return PopupManager::instance && PopupManager::instance->isActive(); });
    }
    static std::string MessageBoxText() { return PopupManager::instance->object.Find("Panel/Message")->Get<Label>()->Text(); }

    // ---- parts of the login screen ----
    static SceneObject& Find(const std::string& path) { return *ScreensManager::instance->GetScreen(ScreenName::LoginScreen)->object.Find("Stage/" + path); }
    static bool StepUntilShown(const std::string& path) {
        return StepUntil([&] { return Find(path).IsActive(); });
    }
    static void EnterText(const char* path, const std::string& text) { Find(path).Get<InputField>()->SetText(text); }
    static std::string TextOf(const char* path) { return Find(path).Get<Label>()->Text(); }
    void PressButton(const char* path) {
        Step(2, 0.3f); // buttons ignore a press right after the previous one
        Find(path).Get<Button>()->Click();
    }
    void EnterPassword(const std::string& password) {
        EnterText("Password/Content/Code", password);
        PressButton("Password/Content/Submit");
    }
    void EnterNickname(const std::string& name) {
        EnterText("Name/Content/Nickname", name);
        PressButton("Name/Content/Submit");
    }

    // ---- registering a player ----
    // Enters the address on the login screen. The backend then mails a password there.
    void EnterAddress(const std::string& address) {
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
        PressButton("Start/Content/Register");
        EnterText("Email/Content/Address", address);
        PressButton("Email/Content/Submit");
        ASSERT_TRUE(StepUntilShown("Password"));
    }
    // Enters the player's name, accepts the free car, and waits for the main menu.
    void FinishRegistration(const std::string& nickname) {
        ASSERT_TRUE(StepUntilShown("Name"));
        EnterNickname(nickname);
        ASSERT_TRUE(StepUntilShown("Success"));
        PressButton("Success/Content/Continue");
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoanOrFreeCarOptionScreen)); // registered players get a free car
        App::Frame(0.3f);                                                      // buttons ignore a press right after the previous one
        ScreensManager::instance->GetScreen(ScreenName::LoanOrFreeCarOptionScreen)->object.Find("Free/Accept")->Get<Button>()->Click();
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
    }
    void RegisterAnn() {
        EnterAddress("ann@zento.com");
        EnterPassword(backend.MailedPassword("ann@zento.com"));
        FinishRegistration("Ann Lee");
    }
    // Waits until the device has the player's settings from the backend.
    static bool StepUntilSettingsAreUpToDate() {
        const GameDataManager& data = *GameDataManager::instance;
        return StepUntil([&] { return data.gameData->staticApiData.settingsVersion == data._apiDataVersion.settingsVersion; });
    }

    static PlayerDetails& Player() { return *GameDataManager::instance->playerData; }
};

TEST_F(StartupTest, PlayerRegistersAndGetsAFreeCar) {
    EnterAddress("Ann@zento.com");
    const std::string password = backend.MailedPassword("ann@zento.com");
    const std::string wrongPassword = password == "000000" ? "000001" : "000000";
    EnterPassword(wrongPassword);
    ASSERT_TRUE(StepUntil([] { return TextOf("Password/Content/Invalid") == "Wrong one-time password. Please try again."; }));
    EXPECT_EQ(Player()._token, "");
    EnterPassword(password);
    ASSERT_TRUE(StepUntilShown("Name"));

    for (const char* number : {"99999999999", "-12"}) {
        EnterNickname(number);
        EXPECT_EQ(TextOf("Name/Content/Warning"), "Name should not be numeric") << number;
    }
    FinishRegistration("Ann Lee");
    EXPECT_EQ(GameDataManager::instance->profileDetails->nickname(), "Ann Lee");
    EXPECT_EQ(GameDataManager::instance->profileDetails->zc_balance_display, "1000 ZC");
    EXPECT_TRUE(StepUntil([] { return Preferences::Has("fcmUpdated"); }));
    EXPECT_EQ(Preferences::GetText("fcmToken").find(Player()._fcmToken), std::string::npos) << "the token must be encrypted";
}

TEST_F(StartupTest, PlayerStaysLoggedInAndMissingSettingsAreRequestedAtTheNextStart) {
    backend.AddFault({{"path", "/api/get_gamesettings"}, {"reply", R"({"response_code": 0, "msg": "Not now"})"}}); // only affects one request
    RegisterAnn();
    const GameDataManager* data = GameDataManager::instance;
    EXPECT_TRUE(StepUntil([&] { return data->gameData->staticApiData.communityVersion == data->_apiDataVersion.communityVersion; }));
    EXPECT_TRUE(data->userSettings->Music) << "the sound must stay on without settings from the backend";
    EXPECT_TRUE(data->userSettings->Sound);

    const std::string token = Player()._token;
    RestartGame();
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
    EXPECT_EQ(Player()._token, token);
    EXPECT_TRUE(StepUntilSettingsAreUpToDate());
    EXPECT_FALSE(GameDataManager::instance->gameData->settingApiContent.info.empty());
}

TEST_F(StartupTest, PlayerCanTakeTheAccountBackFromAnotherDeviceWithoutLosingSettings) {
    RegisterAnn();
    ASSERT_TRUE(StepUntilSettingsAreUpToDate());
    const std::string firstToken = Player()._token;
    AudioManager::instance->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    AudioManager::instance->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.4f);
    GameDataManager::instance->userSettings->changes = 1; // earlier versions only stored that there are changes, not which ones

    // Another device logs in to the account.
    const auto postFromOtherDevice = [&](const char* endpoint, HttpFields fields, const std::string& token = {}) {
        fields.emplace_back("device_id", "another");
        const HttpCall call = Http::Send({.url = backend.Url() + "/api/" + endpoint, .headers = {{"Authorization", token}}, .form = fields});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    };
    postFromOtherDevice("login_user", {{"email_id", "ann@zento.com"}});
    const Value login = postFromOtherDevice("validate_otp", {{"email_id", "ann@zento.com"}, {"otp", backend.MailedPassword("ann@zento.com")}});
    EXPECT_EQ(login["od_login"].ToText(), "Y");
    EXPECT_NE(postFromOtherDevice("update_otherdevicelogin", {}, login["token"].ToText())["token"].ToText(), "");

    // This device takes the account back. It gets a new token and sends the changed settings.
    RestartGame();
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    Step(30); // the message box slides in
    PopupManager::instance->OnClick_Yes();
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
    EXPECT_FALSE(AudioManager::instance->IsSoundOn());
    EXPECT_EQ(AudioManager::instance->MusicVolume(), 0.4f);
    EXPECT_NE(Player()._token, firstToken);
    EXPECT_NE(Player()._token, "");
    EXPECT_TRUE(StepUntil([] { return !GameDataManager::instance->userSettings->updateUserSettingsToServer(); }));
    const Value backendSettings = postFromOtherDevice("get_gamesettings", {}, Player()._token)["settings"];
    EXPECT_EQ(backendSettings["s"].ToInt(1), 0) << "the sound must be off in the backend, too";
}

// A link can invite the player to another race. If it opened at once, the player would lose the race that is still running.
TEST_F(StartupTest, LinkIsOnlyOpenedWhenTheLastRaceIsOver) {
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    PressButton("Start/Content/Guest");
    ASSERT_TRUE(StepUntilShown("Name"));
    EnterNickname("Ann");
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));

    const HttpCall raceModes = Http::Send({.url = backend.Url() + "/api/get_racemodes", .headers = {{"Authorization", Player()._token}}, .isPost = true});
    ASSERT_TRUE(StepUntil([&] { return raceModes.IsDone(); }));
    const Value raceDetails = ParseJson(raceModes.Reply().body).value["events"][0]["rd"];
    const Value lastRace = Value::Members{{"r_id", "ABCDEF"}, {"rd", raceDetails}};
    const auto confirmMessage = [&](const std::string& text) {
        ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive() && MessageBoxText() == text; })) << text;
        Step(30); // the message box slides in
        PopupManager::instance->OnClick_Yes();
        Step(30); // it slides out
    };

    // The player opens a link while the last race is still running.
    GameManager::instance->AddReferralsToTheList("pr", "ROOM");                  // a link to a private race
    ScreensManager::deepLinkScreen = {ScreenName::GameModesSelectionScreen, {}}; // from a push message
    ScreensManager::instance->OnCarLoaded(lastRace);
    Step(30); // long enough for the link to open, if it did so at once
    EXPECT_TRUE(IsOpen(ScreenName::MainMenu));

    // The race is over, but the backend reports it once more when the link is opened. So the player sees these messages twice.
    const Value raceModesReply = Value::Members{{"response_code", 1}, {"last_session", lastRace}};
    backend.AddFault({{"path", "/api/get_racemodes"}, {"reply", WriteJson(raceModesReply)}});
    for (int i = 0; i < 2; ++i) {
        confirmMessage("Last race is still active. Please continue the race");
        confirmMessage("This race is over.");
    }
    confirmMessage("There is no open room with this ID. Check it with your friend.");

    // A link to the last race itself is removed when the player returns to this race.
    ScreensManager::instance->ShowLastSessionContinuePopup(lastRace);
    GameManager::instance->AddReferralsToTheList("pr", "ABCDEF");
    confirmMessage("Last race is still active. Please continue the race");
    confirmMessage("This race is over.");
    EXPECT_TRUE(GameManager::instance->dynamicReferrals.empty());
    EXPECT_EQ(GameManager::_gameMode, GameMode::PRIVATERACE);
}

TEST_F(StartupTest, MessageShowsWhyTheGameCannotStart) {
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    const struct {
        HttpFields fault; // what goes wrong; see Backend::AddFault
        const char* message;
        bool canRetry;
    } cases[] = {
        {
            .fault = {{"status", "503"}},
            .message = "Unable to connect server",
            .canRetry = true,
        },
        {
            .fault = {{"cutAfter", "0"}},
            .message = "Check your Internet connection and try again.",
            .canRetry = true,
        },
        {
            .fault = {{"reply", R"({"msg": "Update the game", "app_config": {"f_u": "Y", "url": "market://details?id=zento"}})"}},
            .message = "Update the game",
            .canRetry = false,
        },
        {
            .fault = {{"reply", R"({"msg": "Closed", "app_config": {"m": "Y", "i_d": "Y", "m_t": 1}})"}},
            .message = "Closed\nENDS IN 1 DAY",
            .canRetry = false,
        },
        {
            .fault = {{"reply", R"({"status": "UA", "msg": "This version is unknown"})"}},
            .message = "This version is unknown",
            .canRetry = false,
        },
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.message);
        HttpFields fault = test.fault;
        fault.emplace_back("path", "/api/get_remoteconfig");
        backend.AddFault(fault);
        RestartGame();
        ASSERT_TRUE(StepUntilMessageBoxOpens());
        Step(30); // the message box slides in
        EXPECT_EQ(MessageBoxText(), test.message);
        EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 0) << "the loading overlay must be hidden";
        if (!test.canRetry) continue;
        PopupManager::instance->OnClick_Yes();
        EXPECT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    }
}

TEST_F(StartupTest, PushMessagesChooseTheScreenThatOpensAfterTheLogin) {
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    const struct {
        const char* data; // of the push message
        ScreenName nextScreen;
        std::optional<GameMode> nextGameMode = {};
    } messages[] = {
        {.data = R"({"type": "PN", "navigation": 11})", .nextScreen = ScreenName::None},
        {.data = R"({"type": "PN", "navigation": "3", "data": null})",
         .nextScreen = ScreenName::GameModesSelectionScreen,
         .nextGameMode = GameMode::TOURNAMENTS},
        {.data = R"({"type": "PN", "navigation": 0, "data": "2"})", .nextScreen = ScreenName::ShopScreen},
        // The game ignores these messages, so it still opens the shop.
        {.data = R"({"type": "WEB", "data": "file:///etc/passwd"})", .nextScreen = ScreenName::ShopScreen},
        {.data = "no json", .nextScreen = ScreenName::ShopScreen},
    };
    for (const auto& message : messages) {
        SCOPED_TRACE(message.data);
        PushMessages::Deliver({{"dataString", message.data}});
        Step(2);
        EXPECT_EQ(ScreensManager::deepLinkScreen.first, message.nextScreen);
        EXPECT_EQ(PushNotificationController::gameModeFromMessage, message.nextGameMode);
        EXPECT_EQ(GameManager::_gameMode, GameMode::QUICKRACE) << "a message must not change the mode of the current race";
    }
    EXPECT_EQ(ScreensManager::deepLinkScreen.second, "2"); // "data" of the message for the shop
}

TEST_F(StartupTest, PushMessageCanContainTheCodeOfAPrivateRace) {
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    PushMessages::Deliver({{"dataString", R"({"type": "PN", "navigation": 9, "data": "{\"value\": \"ROOM\"}"})"}});
    Step(2);
    EXPECT_EQ(GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen), "ROOM");
}

// The preferences "LN0" and "LN1" contain the IDs of the first two reminders.
TEST_F(StartupTest, EachStartSchedulesTheSameRemindersAgain) {
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::LoginScreen));
    const int firstReminder = Preferences::GetInt("LN0");
    const int secondReminder = Preferences::GetInt("LN1");
    EXPECT_EQ(Reminders::StatusOf(firstReminder), Reminders::Status::Scheduled);
    Reminders::Cancel(secondReminder);
    RestartGame();
    EXPECT_EQ(Preferences::GetInt("LN0"), firstReminder);
    EXPECT_EQ(Reminders::StatusOf(Preferences::GetInt("LN1")), Reminders::Status::Scheduled);
}

} // namespace zento
