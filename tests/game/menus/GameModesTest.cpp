#include "game/menus/GameModesSelections.h"

#include "engine/device/Device.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

#include <chrono>
#include <thread>

namespace zento {

// The choice of a race with what the real backend offers to a registered player.
class GameModesTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartupOverride::startAction = [] {};
        GameManager& game = World::CreateObject("Game").Add<GameManager>();
        game.SetEnabled(false);
        GameManager::instance = &game;
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timer").Add<EventTimer>();
        World::CreateObject("Network").Add<NetworkManager>();
        World::CreateObject("Content").Add<AddressableManager>();
        screens = MakeScreens({emptyMenu, "GameModes", "PowerupSelection", "TournamentInfo"});
        Step();
        ScreensManager::instance->HideLoading();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        LogInAs("ann@zento.com");
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    void TearDown() override { StartupOverride::startAction = nullptr; }

    Value Post(const std::string& path, HttpFields form) {
        const HttpCall call = Http::Send({.url = backend.Url() + path, .headers = {{"Authorization", data->Token()}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
    void LogInAs(const std::string& address) {
        const std::string device = Device::Info().id;
        Post("/api/register_user", {{"device_id", device}, {"email_id", address}});
        const Value reply = Post("/api/validate_otp", {{"device_id", device}, {"email_id", address}, {"otp", backend.MailedPassword(address)}});
        data->playerData->_isOnBoardingComplete = true;
        data->playerData->guestUser = false;
        data->playerData->UpdatePlayerDetails(address, reply["token"].ToText(), reply["gid"].ToText());
        data->profileDetails = std::make_shared<ProfileDetails>();
    }

    void Open(GameMode mode) {
        GameManager::_gameMode = mode;
        ScreensManager::instance->ShowScreen(ScreenName::GameModesSelectionScreen);
        ASSERT_TRUE(StepUntil([] { return !ScreensManager::instance->isLoadingOpened; }));
    }
    SceneObject& Part(const std::string& path) { return *screens->Find(path); }
    std::string Text(const std::string& path) { return Part(path).Get<Label>()->PlainText(); }
    void Click(const std::string& path) {
        Step(30); // the buttons' cool-down
        Part(path).Get<Button>()->Click();
        Step();
        ASSERT_TRUE(StepUntil([] { return !ScreensManager::instance->isLoadingOpened; }));
    }
    static constexpr const char* firstTournament = "GameModes/Safe/Multiplayer/Tournaments/Items/TournamentItem";
};

TEST_F(GameModesTest, ATournamentIsJoinedAndBeginsByItself) {
    Post("/admin/tournament", {{"event", "7"}, {"startsIn", "12"}, {"lasts", "600"}});
    const auto begins = std::chrono::steady_clock::now() + std::chrono::seconds(12); // on the backend, whose clock does not run by steps
    Open(GameMode::TOURNAMENTS);
    const std::string cell = firstTournament;
    EXPECT_EQ(Text(cell + "/Status/Text"), "UPCOMING");
    EXPECT_EQ(Text(cell + "/Race/Caption"), "REGISTER");
    Click(cell + "/Race");
    EXPECT_EQ(Text(cell + "/Race/Caption"), "REGISTERED");
    EXPECT_FALSE(Part(cell + "/Race").Get<Button>()->TakesInput());

    Step(16, 1);
    EXPECT_EQ(Text(cell + "/Status/Text"), "LIVE");
    EXPECT_EQ(Text(cell + "/Race/Caption"), "RACE NOW");
    Step(2, 1);
    EXPECT_TRUE(Text(cell + "/Time/Value").starts_with("00:0")) << Text(cell + "/Time/Value");

    std::this_thread::sleep_until(begins);
    Click("GameModes/Safe/Tabs/Row/MyTournaments");
    Click("GameModes/Safe/MyTournaments/List/Items/QuickRaceItem/Panel/Race");
    EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::PowerupSelectionScreen);
    GameManager::_gameMode = GameMode::PRIVATERACE; // a friend's, that was given up
    ScreensManager::instance->ManualDeviceBack();
    Step();
    EXPECT_TRUE(Part("GameModes/Safe/MyTournaments").IsActive());
    EXPECT_FALSE(Part("GameModes/Safe/Multiplayer").IsActive());
    EXPECT_EQ(GameManager::_gameMode, GameMode::MYTOURNAMENTS); // where the way through the shop leads back to
}

TEST_F(GameModesTest, ATournamentGoesOnWhileTheDeviceSleeps) {
    Post("/admin/tournament", {{"event", "7"}, {"startsIn", "1000"}, {"lasts", "3000"}});
    Open(GameMode::TOURNAMENTS);
    const std::string cell = firstTournament;
    const auto sleep = [this](float seconds) {
        Step(1, seconds);
        Step(8, 1.1f);
    };
    sleep(1600);
    EXPECT_EQ(Text(cell + "/Status/Text"), "LIVE");
    EXPECT_TRUE(Text(cell + "/Time/Value").starts_with("00:39:")) << Text(cell + "/Time/Value");
    sleep(3600);
    EXPECT_EQ(Text(cell + "/Status/Text"), "COMPLETED");
}

TEST_F(GameModesTest, TwoCardsAtMostGoIntoARace) {
    Post("/admin/account", {{"email", "ann@zento.com"}, {"cards.it", "0"}});
    Open(GameMode::QUICKRACE);
    Click("GameModes/Safe/Multiplayer/Modes/QuickRace/Race");
    const std::string cards = "PowerupSelection/Safe/Cards/Row/", title = "PowerupSelection/Safe/Bar/Title";
    const auto choose = [&](const char* card) {
        Step(30);
        Toggle& toggle = *Part(cards + card).Get<Toggle>();
        if (toggle.TakesInput()) toggle.OnSubmit();
        Step(30);
    };
    EXPECT_EQ(Text(cards + "it/Count/Text"), "x0");
    for (const char* card : {"it", "us", "ib", "nos"}) choose(card);
    EXPECT_EQ(Text(title), "POWERUPS SELECTION (2/2)");
    choose("ib");
    choose("nos");
    EXPECT_EQ(Text(title), "POWERUPS SELECTION (2/2)");
    EXPECT_TRUE(Part(cards + "nos").Get<Toggle>()->IsOn());
    EXPECT_FALSE(Part(cards + "ib").Get<Toggle>()->IsOn());

    ScreensManager::instance->ManualDeviceBack();
    Click("GameModes/Safe/Multiplayer/Modes/QuickRace/Race");
    EXPECT_EQ(Text(title), "POWERUP SELECTION (0/2)");
    EXPECT_FALSE(Part(cards + "us").Get<Toggle>()->IsOn());
}

} // namespace zento
