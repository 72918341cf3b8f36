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

// The screen where the player chooses a race. The player is registered at the real backend.
class GameModesTest : public TestWorld {
public:
    Backend backend;
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr; // parent of all screens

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
        RegisterAndLogIn("ann@zento.com");
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    void TearDown() override { StartupOverride::startAction = nullptr; }

    Value Post(const std::string& path, HttpFields form) {
        const HttpCall call = Http::Send({.url = backend.Url() + path, .headers = {{"Authorization", data->Token()}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
    void RegisterAndLogIn(const std::string& address) {
        const std::string device = Device::Info().id;
        Post("/api/register_user", {{"device_id", device}, {"email_id", address}});
        const Value reply = Post("/api/validate_otp", {{"device_id", device}, {"email_id", address}, {"otp", backend.MailedPassword(address)}});
        data->playerData->_isOnBoardingComplete = true;
        data->playerData->guestUser = false;
        data->playerData->UpdatePlayerDetails(address, reply["token"].ToText(), reply["gid"].ToText());
        data->profileDetails = std::make_shared<ProfileDetails>();
    }

    void OpenScreen(GameMode mode) {
        GameManager::_gameMode = mode;
        ScreensManager::instance->ShowScreen(ScreenName::GameModesSelectionScreen);
        WaitForLoading();
    }
    void PressButton(const std::string& path) {
        Step(30); // buttons ignore a press right after the previous one
        Find(path).Get<Button>()->Click();
        Step();
        WaitForLoading();
    }
    void WaitForLoading() {
        ASSERT_TRUE(StepUntil([] { return !ScreensManager::instance->isLoadingOpened; }));
    }
    SceneObject& Find(const std::string& path) const { return *screens->Find(path); }
    std::string TextOf(const std::string& path) const { return Find(path).Get<Label>()->PlainText(); }

    static inline const std::string firstTournament = "GameModes/Safe/Multiplayer/Tournaments/Items/TournamentItem";
};

TEST_F(GameModesTest, PlayerRegistersForTournamentAndCanRaceWhenItStarts) {
    constexpr int secondsUntilStart = 12, duration = 600; // s
    Post("/admin/tournament", {{"event", "7"}, {"startsIn", std::to_string(secondsUntilStart)}, {"lasts", std::to_string(duration)}});
    const auto startOnBackend = std::chrono::steady_clock::now() + std::chrono::seconds(secondsUntilStart);
    const std::string status = firstTournament + "/Status/Text";
    const std::string raceButton = firstTournament + "/Race";
    const std::string caption = raceButton + "/Caption";
    const std::string timeLeft = firstTournament + "/Time/Value";
    OpenScreen(GameMode::TOURNAMENTS);
    EXPECT_EQ(TextOf(status), "UPCOMING");
    EXPECT_EQ(TextOf(caption), "REGISTER");
    PressButton(raceButton);
    EXPECT_EQ(TextOf(caption), "REGISTERED");
    EXPECT_FALSE(Find(raceButton).Get<Button>()->TakesInput());

    // The game's time advances by 16 s. This only takes a moment in real time.
    Step(16, 1);
    EXPECT_EQ(TextOf(status), "LIVE");
    EXPECT_EQ(TextOf(caption), "RACE NOW");
    Step(2, 1);
    EXPECT_TRUE(TextOf(timeLeft).starts_with("00:0")) << TextOf(timeLeft); // less than ten minutes

    // The backend only lets the player race when the tournament has started in real time.
    std::this_thread::sleep_until(startOnBackend);
    PressButton("GameModes/Safe/Tabs/Row/MyTournaments");
    PressButton("GameModes/Safe/MyTournaments/List/Items/QuickRaceItem/Panel/Race");
    EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::PowerupSelectionScreen);

    // The mode changes if the player accepts an invitation to a private race and then cancels it. Going back must restore the tab's own mode.
    GameManager::_gameMode = GameMode::PRIVATERACE;
    ScreensManager::instance->ManualDeviceBack();
    Step();
    EXPECT_TRUE(Find("GameModes/Safe/MyTournaments").IsActive());
    EXPECT_FALSE(Find("GameModes/Safe/Multiplayer").IsActive());
    EXPECT_EQ(GameManager::_gameMode, GameMode::MYTOURNAMENTS);
}

TEST_F(GameModesTest, TournamentStatusIsCorrectAfterTheDeviceHasSlept) {
    Post("/admin/tournament", {{"event", "7"}, {"startsIn", "1000"}, {"lasts", "3000"}}); // s
    OpenScreen(GameMode::TOURNAMENTS);
    const std::string status = firstTournament + "/Status/Text";
    const std::string timeLeft = firstTournament + "/Time/Value";
    const auto sleep = [this](float seconds) {
        Step(1, seconds); // the device sleeps between two frames
        Step(8, 1.1f);    // the countdowns are updated about once per second
    };
    sleep(1600); // about 600 s after the start, and 2400 s before the end
    EXPECT_EQ(TextOf(status), "LIVE");
    EXPECT_TRUE(TextOf(timeLeft).starts_with("00:39:")) << TextOf(timeLeft);
    sleep(3600);
    EXPECT_EQ(TextOf(status), "COMPLETED");
}

TEST_F(GameModesTest, PlayerCanSelectAtMostTwoPowerUpCardsThatTheyOwn) {
    // "it", "us", "ib" and "nos" are names of cards. The player has no "it" card.
    Post("/admin/account", {{"email", "ann@zento.com"}, {"cards.it", "0"}});
    const std::string quickRaceButton = "GameModes/Safe/Multiplayer/Modes/QuickRace/Race";
    const std::string cards = "PowerupSelection/Safe/Cards/Row/";
    const std::string title = "PowerupSelection/Safe/Bar/Title";
    const auto pressCard = [&](const std::string& card) {
        Step(30); // cards ignore a press right after the previous one
        Toggle& toggle = *Find(cards + card).Get<Toggle>();
        if (toggle.TakesInput()) toggle.OnSubmit();
        Step(30);
    };
    OpenScreen(GameMode::QUICKRACE);
    PressButton(quickRaceButton);
    EXPECT_EQ(TextOf(cards + "it/Count/Text"), "x0");

    pressCard("it"); // does nothing
    pressCard("us");
    pressCard("ib");
    pressCard("nos"); // is one too many
    EXPECT_EQ(TextOf(title), "POWERUPS SELECTION (2/2)");

    pressCard("ib"); // deselects this card, so that there is room for "nos"
    pressCard("nos");
    EXPECT_EQ(TextOf(title), "POWERUPS SELECTION (2/2)");
    EXPECT_TRUE(Find(cards + "nos").Get<Toggle>()->IsOn());
    EXPECT_FALSE(Find(cards + "ib").Get<Toggle>()->IsOn());

    // When the screen is opened again, no card is selected.
    ScreensManager::instance->ManualDeviceBack();
    PressButton(quickRaceButton);
    EXPECT_EQ(TextOf(title), "POWERUP SELECTION (0/2)");
    EXPECT_FALSE(Find(cards + "us").Get<Toggle>()->IsOn());
}

} // namespace zento
