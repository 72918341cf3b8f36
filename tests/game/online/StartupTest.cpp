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

// The landing scene itself, from its first frame, against the real backend.
class StartupTest : public TestWorld {
public:
    Backend backend;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Preferences::SetInt("WelcomeScreen", 0); // was seen
        GameConfigSO::Instance().baseApiUrl = backend.Url() + "/";
        Content::Start(backend.Url() + "/content/catalog.json");
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        ScreensManager::deepLinkScreen = {}; // a race before may have left one, and its mode
        GameManager::_gameMode = GameMode::QUICKRACE;
        Start();
    }
    void Start() {
        ASSERT_TRUE(SceneLoading::LoadNow("Skydashrs_X"));
        Step();
    }
    void Restart() {
        World::Clear();
        Start();
    }
    static bool IsOpen(ScreenName name) {
        const ScreensManager* screens = ScreensManager::instance;
        return screens && screens->currentScreen == name && !screens->isLoadingOpened;
    }
    static bool Reach(ScreenName name) {
        const bool isReached = StepUntil([name] { return IsOpen(name) && ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; }, 30);
        for (int i = 0; i < 25; ++i) App::Frame(0.02f); // panels slide
        return isReached;
    }
    static SceneObject& At(const std::string& path) { return *ScreensManager::instance->GetScreen(ScreenName::LoginScreen)->object.Find("Stage/" + path); }
    static void Type(const char* path, const std::string& text) { At(path).Get<InputField>()->SetText(text); }
    static std::string TextAt(const char* path) { return At(path).Get<Label>()->Text(); }
    static void Click(const char* path) {
        App::Frame(0.3f);
        App::Frame(0.3f); // the controls' cool-down
        At(path).Get<Button>()->Click();
    }
    static PlayerDetails& Player() { return *GameDataManager::instance->playerData; }
    void AskForPassword(const char* way) {
        Click(way);
        Type("Email/Content/Address", "Ann@zento.com");
        Click("Email/Content/Submit");
        ASSERT_TRUE(StepUntil([] { return At("Password").IsActive(); }));
    }
    void EnterPassword(const std::string& password) {
        Type("Password/Content/Code", password);
        Click("Password/Content/Submit");
    }
};

TEST_F(StartupTest, RegistersAndComesBackByItself) {
    ASSERT_TRUE(Reach(ScreenName::LoginScreen));
    backend.Fault({{"path", "/api/get_gamesettings"}, {"reply", R"({"response_code": 0, "msg": "Not now"})"}});
    AskForPassword("Start/Content/Register");
    const std::string password = backend.MailedPassword("ann@zento.com");
    EnterPassword(password == "000000" ? "000001" : "000000");
    ASSERT_TRUE(StepUntil([] { return TextAt("Password/Content/Invalid") == "Wrong password. Please try again."; }));
    EXPECT_EQ(Player()._token, "");
    EnterPassword(password);
    ASSERT_TRUE(StepUntil([] { return At("Name").IsActive(); }));

    for (const char* refused : {"99999999999", "-12"}) {
        Type("Name/Content/Nickname", refused);
        Click("Name/Content/Submit");
        EXPECT_EQ(TextAt("Name/Content/Warning"), "Name should not be numeric") << refused;
    }
    Type("Name/Content/Nickname", "Ann Lee");
    Click("Name/Content/Submit");
    ASSERT_TRUE(StepUntil([] { return At("Success").IsActive(); }));
    Click("Success/Content/Continue");
    ASSERT_TRUE(Reach(ScreenName::LoanOrFreeCarOptionScreen)); // a car for having an address
    App::Frame(0.3f);
    ScreensManager::instance->GetScreen(ScreenName::LoanOrFreeCarOptionScreen)->object.Find("Free/Accept")->Get<Button>()->Click();
    ASSERT_TRUE(Reach(ScreenName::MainMenu));
    EXPECT_EQ(GameDataManager::instance->profileDetails->nickname(), "Ann Lee");
    EXPECT_EQ(GameDataManager::instance->profileDetails->zc_balance_display, "1000 ZC");
    EXPECT_TRUE(StepUntil([] { return Preferences::Has("fcmUpdated"); }));
    EXPECT_EQ(Preferences::GetText("fcmToken").find(Player()._fcmToken), std::string::npos); // encrypted

    // Refused settings silence nothing, and are asked for again.
    GameDataManager* data = GameDataManager::instance;
    EXPECT_TRUE(StepUntil([&] { return data->gameData->staticApiData.communityVersion == data->_apiDataVersion.communityVersion; }));
    EXPECT_TRUE(data->userSettings->Music && data->userSettings->Sound);

    const std::string token = Player()._token;
    Restart();
    ASSERT_TRUE(Reach(ScreenName::MainMenu));
    EXPECT_EQ(Player()._token, token);
    data = GameDataManager::instance;
    EXPECT_TRUE(StepUntil([&] { return data->gameData->staticApiData.settingsVersion == data->_apiDataVersion.settingsVersion; }));
    EXPECT_FALSE(data->gameData->settingApiContent.info.empty());
    AudioManager::instance->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    AudioManager::instance->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.4f);
    data->userSettings->changes = 1; // not sent yet; earlier versions did not keep which one

    // The login of another device takes the account; this one may take it back, and keeps the new token.
    const auto post = [&](const char* endpoint, HttpFields fields, const std::string& proof = {}) {
        fields.emplace_back("device_id", "another");
        const HttpCall call = Http::Send({.url = backend.Url() + "/api/" + endpoint, .headers = {{"Authorization", proof}}, .form = fields});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    };
    post("login_user", {{"email_id", "ann@zento.com"}});
    const Value login = post("validate_otp", {{"email_id", "ann@zento.com"}, {"otp", backend.MailedPassword("ann@zento.com")}});
    EXPECT_EQ(login["od_login"].ToText(), "Y");
    EXPECT_NE(post("update_otherdevicelogin", {}, login["token"].ToText())["token"].ToText(), "");
    Restart();
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance && PopupManager::instance->isActive(); }));
    Step(30);
    PopupManager::instance->OnClick_Yes();
    ASSERT_TRUE(Reach(ScreenName::MainMenu));
    EXPECT_FALSE(AudioManager::instance->IsSoundOn());
    EXPECT_EQ(AudioManager::instance->MusicVolume(), 0.4f);
    EXPECT_NE(Player()._token, token);
    EXPECT_NE(Player()._token, "");
    EXPECT_TRUE(StepUntil([] { return !GameDataManager::instance->userSettings->updateUserSettingsToServer(); }));
    EXPECT_EQ(post("get_gamesettings", {}, Player()._token)["settings"]["s"].ToInt(1), 0);
}

// It would lead into another race, and cost this one.
TEST_F(StartupTest, ALinkWaitsForARaceThatStillRuns) {
    ASSERT_TRUE(Reach(ScreenName::LoginScreen));
    Click("Start/Content/Guest");
    ASSERT_TRUE(StepUntil([] { return At("Name").IsActive(); }));
    Type("Name/Content/Nickname", "Ann");
    Click("Name/Content/Submit");
    ASSERT_TRUE(Reach(ScreenName::MainMenu));

    const HttpCall offers = Http::Send({.url = backend.Url() + "/api/get_racemodes", .headers = {{"Authorization", Player()._token}}, .isPost = true});
    ASSERT_TRUE(StepUntil([&] { return offers.IsDone(); }));
    const std::string race = R"({"r_id": "ABCDEF", "rd": )" + WriteJson(ParseJson(offers.Reply().body).value["events"][0]["rd"]) + "}";
    const auto boxSays = [](const std::string& text) {
        PopupManager* box = PopupManager::instance;
        return box->isActive() && box->object.Find("Panel/Message")->Get<Label>()->Text() == text;
    };
    const auto answer = [&](const std::string& text) {
        ASSERT_TRUE(StepUntil([&] { return boxSays(text); })) << text;
        Step(30);
        PopupManager::instance->OnClick_Yes();
        Step(30);
    };
    GameManager::instance->AddReferralsToTheList("pr", "ROOM");
    ScreensManager::deepLinkScreen = {ScreenName::GameModesSelectionScreen, {}}; // of a push message
    ScreensManager::instance->OnCarLoaded(ParseJson(race).value);
    Step(30);
    EXPECT_TRUE(IsOpen(ScreenName::MainMenu));
    backend.Fault({{"path", "/api/get_racemodes"}, {"reply", R"({"response_code": 1, "last_session": )" + race + "}"}}); // as if it ran again
    for (int i = 0; i < 2; ++i) {
        answer("Last race is still active. Please continue the race");
        answer("This race is over.");
    }
    answer("There is no open room with this ID. Check it with your friend.");

    // One to the race itself is done with, and the menus go on as they were.
    ScreensManager::instance->ShowLastSessionContinuePopup(ParseJson(race).value);
    GameManager::instance->AddReferralsToTheList("pr", "ABCDEF");
    answer("Last race is still active. Please continue the race");
    answer("This race is over.");
    EXPECT_TRUE(GameManager::instance->dynamicReferrals.empty());
    EXPECT_EQ(GameManager::_gameMode, GameMode::PRIVATERACE);
}

TEST_F(StartupTest, SaysWhatKeepsItFromStarting) {
    ASSERT_TRUE(Reach(ScreenName::LoginScreen));
    const struct {
        HttpFields fault;
        const char* message;
        bool canRetry;
    } cases[] = {
        {{{"status", "503"}}, "Unable to connect server", true},
        {{{"cutAfter", "0"}}, "Check your Internet connection and try again.", true},
        {{{"reply", R"({"msg": "Update the game", "app_config": {"f_u": "Y", "url": "market://details?id=zento"}})"}}, "Update the game", false},
        {{{"reply", R"({"msg": "Closed", "app_config": {"m": "Y", "i_d": "Y", "m_t": 1}})"}}, "Closed\nENDS IN 1 DAY", false},
        {{{"reply", R"({"status": "UA", "msg": "This version is unknown"})"}}, "This version is unknown", false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.message);
        HttpFields fault = each.fault;
        fault.emplace_back("path", "/api/get_remoteconfig");
        backend.Fault(fault);
        Restart();
        ASSERT_TRUE(StepUntil([] { return PopupManager::instance && PopupManager::instance->isActive(); }));
        Step(30);
        EXPECT_EQ(PopupManager::instance->object.Find("Panel/Message")->Get<Label>()->Text(), each.message);
        EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 0);
        if (!each.canRetry) continue;
        PopupManager::instance->OnClick_Yes();
        EXPECT_TRUE(Reach(ScreenName::LoginScreen));
    }
}

TEST_F(StartupTest, FollowsMessagesAndKeepsReminders) {
    ASSERT_TRUE(Reach(ScreenName::LoginScreen));
    const struct {
        const char* data;
        ScreenName screen;
        std::optional<GameMode> mode = {};
    } messages[] = {
        {R"({"type": "PN", "navigation": 11})", ScreenName::None},
        {R"({"type": "PN", "navigation": "3", "data": null})", ScreenName::GameModesSelectionScreen, GameMode::TOURNAMENTS},
        {R"({"type": "PN", "navigation": 0, "data": "2"})", ScreenName::ShopScreen},
        {R"({"type": "WEB", "data": "file:///etc/passwd"})", ScreenName::ShopScreen},
        {"no json", ScreenName::ShopScreen},
    };
    for (const auto& message : messages) {
        PushMessages::Deliver({{"dataString", message.data}});
        Step(2);
        EXPECT_EQ(ScreensManager::deepLinkScreen.first, message.screen) << message.data;
        EXPECT_EQ(PushNotificationController::gameModeFromMessage, message.mode) << message.data;
        EXPECT_EQ(GameManager::_gameMode, GameMode::QUICKRACE) << "a race that is being driven keeps its own";
    }
    EXPECT_EQ(ScreensManager::deepLinkScreen.second, "2");
    ScreensManager::deepLinkScreen = {};
    PushMessages::Deliver({{"dataString", R"({"type": "PN", "navigation": 9, "data": "{\"value\": \"ROOM\"}"})"}});
    Step(2);
    EXPECT_EQ(GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen), "ROOM");

    // Each start moves the same three reminders.
    const int first = Preferences::GetInt("LN0"), second = Preferences::GetInt("LN1");
    EXPECT_EQ(Reminders::StatusOf(first), Reminders::Status::Scheduled);
    Reminders::Cancel(second);
    Restart();
    EXPECT_EQ(Preferences::GetInt("LN0"), first);
    EXPECT_EQ(Reminders::StatusOf(Preferences::GetInt("LN1")), Reminders::Status::Scheduled);
}

} // namespace zento
