#include "engine/ui/Selectable.h"
#include "engine/ui/Toggle.h"
#include "engine/video/VideoPlayer.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/online/OnlineServices.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

namespace zento {

class MainMenuTest : public TestWorld {
public:
    GameDataManager* data = nullptr;
    SceneObject* screens = nullptr; // parent of all screens

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartupOverride::startAction = [] {};
        GameManager::_gameMode = GameMode::QUICKRACE;
        World::CreateObject("Game").Add<GameManager>();
        World::CreateObject("Timers").Add<EventTimer>();
        data = &World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Network").Add<NetworkManager>();
        screens = MakeScreens({"MainMenu", "Help"});
        Step();
        data->selectedCarMaker = std::make_shared<CarMaker>(); // otherwise, the menu would build the player's car
        ScreensManager::instance->HideLoading();
    }
    void TearDown() override { StartupOverride::startAction = nullptr; }

    void OpenMenu() {
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
        Step(5);
    }
    void PressButton(const std::string& path) {
        Step(2, 0.3f); // buttons ignore a press right after the previous one
        Find(path).Get<Button>()->Click();
        Step(5);
    }
    SceneObject& Find(const std::string& path) const { return *screens->Find(path); }
    std::string TextOf(const std::string& path) const { return Find(path).Get<Label>()->Text(); }
};

TEST_F(MainMenuTest, TournamentBannerShowsTheTimeLeftAndDisappearsAtTheEnd) {
    enum { ended = 0, upcoming = 1, running = 2 }; // values of UTour::t_status
    const struct {
        const char* description;
        int status;
        int secondsUntilChange;  // time until the tournament starts, or until it ends if it is running; negative if this time has passed
        const char* isInDays;    // "Y" if the backend has sent the times in days or as text, otherwise "N"
        const char* timeToStart; // as the backend has sent it
        const char* timeToEnd;   // as the backend has sent it; for an upcoming tournament, its length
        bool isBannerShown;
        const char* shownClock = ""; // hours and minutes on the banner; empty if there is no clock
        const char* shownDays = "";  // text on the banner instead of the clock
    } cases[] = {
        {"starts in more than a day, and the clock only shows hours", upcoming, 90630, "N", "90630", "60", true, "01:10:"},
        {"has started since the last check", upcoming, -100, "N", "0", "4030", true, "01:05:"},
        {"has started and ended since the last check", upcoming, -100, "N", "0", "60", false},
        {"is running", running, 570, "N", "", "570", true, "00:09:"},
        {"ends in some days", running, 0, "Y", "", "3", true, "", "ENDS IN 3 DAYS"},
        {"ends at a time given as text", running, 0, "Y", "", "soon", true, "", "soon"},
        {"was cancelled", ended, 600, "N", "", "600", false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        UTour& tournament = data->upComingTournamentScreen.emplace();
        tournament.t_status = test.status;
        tournament.t_time = {.i_d = test.isInDays, .txt = "STARTS IN", .s_time = test.timeToStart, .e_time = test.timeToEnd};
        data->lastSavedTournamentTime = std::chrono::system_clock::now() + std::chrono::seconds(test.secondsUntilChange);
        EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer)); // the countdown of the previous case

        OpenMenu();

        const std::string banner = "MainMenu/Menu/Tournaments/Tournament";
        EXPECT_EQ(Find(banner).IsActiveSelf(), test.isBannerShown);
        const std::string clock = banner + "/Card/Timer/Clock";
        const std::string days = banner + "/Card/Days";
        if (*test.shownClock) {
            EXPECT_TRUE(TextOf(clock).starts_with(test.shownClock)) << TextOf(clock);
        }
        if (*test.shownDays) {
            EXPECT_EQ(TextOf(days), test.shownDays);
        }
    }
}

TEST_F(MainMenuTest, MultiplayerButtonSelectsQuickRaceExceptInTournamentAndEliminationMode) {
    OpenMenu();
    const struct {
        GameMode previousMode, newMode;
    } cases[] = {
        {GameMode::BATTLERACE, GameMode::QUICKRACE},
        {GameMode::SINGLERACE, GameMode::QUICKRACE},
        {GameMode::ELIMINATION, GameMode::ELIMINATION},
        {GameMode::TOURNAMENTS, GameMode::TOURNAMENTS},
    };
    for (const auto& test : cases) {
        Find("MainMenu/Menu/Race/Modes/Private").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, GameMode::PRIVATERACE);
        GameManager::_gameMode = test.previousMode;
        Find("MainMenu/Menu/Race/Modes/Multiplayer").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, test.newMode) << int(test.previousMode);
    }
}

TEST_F(MainMenuTest, HelpScreenLoadsItsTextAndPlaysVideos) {
    Backend backend;
    const HttpCall login = Http::Send({.url = backend.Url() + "/api/play_as_guest", .form = {{"device_id", "test"}}});
    ASSERT_TRUE(StepUntil([&] { return login.IsDone(); }));
    data->playerData->_token = ParseJson(login.Reply().body).value["token"].ToText();
    NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", "", "");
    data->_apiDataVersion.helpVersion = 7;
    OpenMenu();
    const auto openHelp = [&] {
        Find("MainMenu").Get<MainScreen>()->OpenHelp();
        EXPECT_TRUE(StepUntil([this] { return !Find("MainMenu/Menu").IsActive(); })) << "only the top bar may stay visible behind the help screen";
        return StepUntil([] { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; });
    };

    // A reply without text must not be stored. The text is requested again when the screen opens the next time.
    backend.AddFault({{"path", "/api/get_helpcontent"}, {"reply", "{}"}});
    ASSERT_TRUE(openHelp());
    EXPECT_NE(data->gameData->staticApiData.helpVersion, 7);
    ScreensManager::instance->ManualDeviceBack();
    Step(40);
    ASSERT_TRUE(openHelp());
    EXPECT_EQ(data->gameData->staticApiData.helpVersion, 7);
    ASSERT_FALSE(data->gameData->helpApiContent.tutorials.empty());

    const std::string content = "Help/Body/Content/";
    const std::string firstVideo = content + "Tutorials/List/Viewport/Content/Tutorial";
    const VideoPlayer& player = *Find(content + "Video").Get<VideoPlayer>();
    PressButton(content + "Text/Videos");
    PressButton(firstVideo);
    ASSERT_TRUE(StepUntil([&] { return player.IsPlaying(); }));
    ASSERT_TRUE(StepUntil([&] { return player.screen->GetSprite() != nullptr; }));
    EXPECT_TRUE(StepUntil([&] { return !player.IsPlaying(); }, 60, 0.05f));
    EXPECT_TRUE(Find(firstVideo).IsActive()) << "the list must reappear when the video has ended";

    backend.AddFault({{"path", "/pages/tutorials"}, {"status", "404"}});
    PressButton(firstVideo);
    EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); })) << "a video that can't be loaded must be reported";
}

} // namespace zento
