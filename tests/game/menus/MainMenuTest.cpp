/*
 * Tests the main menu and the help screen that opens from it. The fixture creates the managers and
 * the screens; a test then writes to the shared game data or the static game mode, opens the menu,
 * and reads the result from objects found by path. The help tests extend this fixture with a
 * backend and a guest login, so their content travels over real requests into the game data.
 */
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
#include "game/vehicle/appearance/CarMaker.h"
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
        // The empty action replaces the normal startup action while the test runs. It is static,
        // so TearDown has to clear it again.
        StartupOverride::startAction = [] {};
        // The mode is static as well and would otherwise keep its value from an earlier test.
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
    // The path must exist, because the result is dereferenced without a check. Inactive objects
    // must be found too, since tests ask whether they are active.
    SceneObject& Find(const std::string& path) const { return *screens->Find(path); }
    std::string TextOf(const std::string& path) const { return Find(path).Get<Label>()->Text(); }
};

TEST_F(MainMenuTest, TournamentBannerShowsTheTimeLeftAndDisappearsAtTheEnd) {
    enum { ended = 0, upcoming = 1, running = 2 };                  // values of UTour::t_status
    constexpr int minute = 60, hour = 60 * minute, day = 24 * hour; // s
    // 86400 + 3600 + 600 + 30 = 90630 s, which is 25:10:30 on the clock. The spare 30 s keep the
    // minutes from changing while the test steps frames, and the seconds are not compared.
    constexpr int moreThanADay = day + hour + 10 * minute + 30;     // s
    // The time since the start has to be subtracted from the length. A length of 100 + 3600 + 330
    // = 4030 s leaves 3930 s, shown as 01:05:30. A length of 60 s was over 40 s ago, so that
    // banner is hidden.
    constexpr int secondsSinceStart = 100;                          // of the tournaments that have started since the last check
    const struct {
        const char* description;
        // The status takes priority over the time: a tournament with the status "ended" has no
        // banner even if 10 minutes are left.
        int status;
        int secondsUntilChange = 0;   // time until the tournament starts, or until it ends if it is running; negative if this time has passed
        const char* isInDays = "N";   // "Y" if the backend has sent the times in days or as text; otherwise, they are in seconds
        std::string timeToStart = {}; // as the backend has sent it
        std::string timeToEnd;        // as the backend has sent it; for an upcoming tournament, its length
        bool isBannerShown = true;
        std::string shownClock = {}; // hours and minutes on the banner; empty if there is no clock
        // A number is put into a sentence, so "3" becomes "ENDS IN 3 DAYS". Other text, such as
        // "soon", is shown unchanged.
        std::string shownDays = {};  // text on the banner instead of the clock
    } cases[] = {
        {
            .description = "starts in more than a day, which the clock counts as hours",
            .status = upcoming,
            .secondsUntilChange = moreThanADay,
            .timeToStart = std::to_string(moreThanADay),
            .timeToEnd = std::to_string(minute),
            .shownClock = "25:10:",
        },
        {
            .description = "has started since the last check",
            .status = upcoming,
            .secondsUntilChange = -secondsSinceStart,
            .timeToStart = "0",
            .timeToEnd = std::to_string(secondsSinceStart + hour + 5 * minute + 30),
            .shownClock = "01:05:",
        },
        {
            .description = "has started and ended since the last check",
            .status = upcoming,
            .secondsUntilChange = -secondsSinceStart,
            .timeToStart = "0",
            .timeToEnd = std::to_string(minute),
            .isBannerShown = false,
        },
        {
            .description = "is running",
            .status = running,
            .secondsUntilChange = 9 * minute + 30,
            .timeToEnd = std::to_string(9 * minute + 30),
            .shownClock = "00:09:",
        },
        {
            .description = "ends in some days",
            .status = running,
            .isInDays = "Y",
            .timeToEnd = "3",
            .shownDays = "ENDS IN 3 DAYS",
        },
        {
            .description = "ends at a time given as text",
            .status = running,
            .isInDays = "Y",
            .timeToEnd = "soon",
            .shownDays = "soon",
        },
        {
            .description = "was cancelled",
            .status = ended,
            .secondsUntilChange = 10 * minute,
            .timeToEnd = std::to_string(10 * minute),
            .isBannerShown = false,
        },
    };
    const std::string banner = "MainMenu/Menu/Tournaments/Tournament";
    const std::string clock = banner + "/Card/Timer/Clock";
    const std::string days = banner + "/Card/Days";
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        // Replaces the whole tournament, so that no field of the previous case remains.
        UTour& tournament = data->upComingTournamentScreen.emplace();
        tournament.t_status = test.status;
        tournament.t_time = {.i_d = test.isInDays, .txt = "STARTS IN", .s_time = test.timeToStart, .e_time = test.timeToEnd};
        // This is the moment of the change as an absolute time, not the time of the last check.
        // For example, -100 means that the tournament should have started 100 s ago, although its
        // status still says upcoming.
        data->lastSavedTournamentTime = std::chrono::system_clock::now() + std::chrono::seconds(test.secondsUntilChange);
        EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer)); // the countdown of the previous case

        // From the second case on, the menu is already the current screen, and showing it again
        // must still update the banner.
        OpenMenu();

        EXPECT_EQ(Find(banner).IsActiveSelf(), test.isBannerShown);
        if (!test.shownClock.empty()) {
            EXPECT_TRUE(TextOf(clock).starts_with(test.shownClock)) << TextOf(clock);
        }
        if (!test.shownDays.empty()) {
            EXPECT_EQ(TextOf(days), test.shownDays);
        }
    }
}

TEST_F(MainMenuTest, MultiplayerButtonSelectsQuickRaceExceptInTournamentAndEliminationMode) {
    OpenMenu();
    const struct {
        GameMode previousMode, newMode;
    } cases[] = {
        {.previousMode = GameMode::BATTLERACE, .newMode = GameMode::QUICKRACE},
        {.previousMode = GameMode::SINGLERACE, .newMode = GameMode::QUICKRACE},
        {.previousMode = GameMode::ELIMINATION, .newMode = GameMode::ELIMINATION},
        {.previousMode = GameMode::TOURNAMENTS, .newMode = GameMode::TOURNAMENTS},
    };
    for (const auto& test : cases) {
        // Choosing the private mode first gives each case the same starting point, and the check
        // below proves that the toggle has taken effect.
        Find("MainMenu/Menu/Race/Modes/Private").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, GameMode::PRIVATERACE);
        // Sets the mode without touching a toggle, as if another part of the game had changed it.
        // The multiplayer toggle then has to decide from this value whether to keep the mode.
        GameManager::_gameMode = test.previousMode;
        Find("MainMenu/Menu/Race/Modes/Multiplayer").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, test.newMode) << int(test.previousMode);
    }
}

// The help screen with the real backend, which has a newer version of the help text than the device.
class HelpScreenTest : public MainMenuTest {
public:
    static constexpr int newVersion = 7;
    Backend backend;

    // The base class must run first, because it creates the data and network managers used here.
    // The menu is opened last, when the token, the addresses and the new version are in place.
    void SetUp() override {
        MainMenuTest::SetUp();
        const HttpCall login = Http::Send({.url = backend.Url() + "/api/play_as_guest", .form = {{"device_id", "test"}}});
        // If the login gets no reply, this ends SetUp, and the test body is not run.
        ASSERT_TRUE(StepUntil([&] { return login.IsDone(); }));
        data->playerData->_token = ParseJson(login.Reply().body).value["token"].ToText();
        NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", "", "");
        // This is the version that the game is told about. The version of the text it has stored
        // is in staticApiData, and the help text is requested because the two differ.
        data->_apiDataVersion.helpVersion = newVersion;
        OpenMenu();
    }
    // Returns whether loading has finished, which is the case when neither the small nor the full
    // loading display is shown. If the menu stays visible, this is recorded as a failure but
    // doesn't change the result.
    bool OpenHelp() {
        Find("MainMenu").Get<MainScreen>()->OpenHelp();
        EXPECT_TRUE(StepUntil([this] { return !Find("MainMenu/Menu").IsActive(); })) << "only the top bar may stay visible behind the help screen";
        return StepUntil([] { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; });
    }
};

TEST_F(HelpScreenTest, HelpTextIsRequestedAgainIfTheReplyIsEmpty) {
    backend.AddFault({{"path", "/api/get_helpcontent"}, {"reply", "{}"}}); // only affects one request
    ASSERT_TRUE(OpenHelp());
    // If the version were stored with the empty text, the game would take its help for up to date
    // and not request it again.
    EXPECT_NE(data->gameData->staticApiData.helpVersion, newVersion) << "the empty text must not be stored";

    ScreensManager::instance->ManualDeviceBack();
    Step(40); // the screen slides out
    ASSERT_TRUE(OpenHelp());
    EXPECT_EQ(data->gameData->staticApiData.helpVersion, newVersion);
    EXPECT_FALSE(data->gameData->helpApiContent.tutorials.empty());
}

TEST_F(HelpScreenTest, VideosArePlayedAndErrorsAreReported) {
    ASSERT_TRUE(OpenHelp());
    ASSERT_FALSE(data->gameData->helpApiContent.tutorials.empty());
    const std::string content = "Help/Body/Content/";
    const std::string firstVideo = content + "Tutorials/List/Viewport/Content/Tutorial";
    const VideoPlayer& player = *Find(content + "Video").Get<VideoPlayer>();
    PressButton(content + "Text/Videos");
    PressButton(firstVideo);
    ASSERT_TRUE(StepUntil([&] { return player.IsPlaying(); }));
    // The player can already be playing before the first picture has arrived, so the picture needs
    // its own wait.
    ASSERT_TRUE(StepUntil([&] { return player.screen->GetSprite() != nullptr; }));

    constexpr float frameLength = 0.05f; // s; the video is over sooner than in real time
    EXPECT_TRUE(StepUntil([&] { return !player.IsPlaying(); }, 60, frameLength));
    EXPECT_TRUE(Find(firstVideo).IsActive()) << "the list must reappear when the video has ended";

    // Added only now, because the first playback needs the page to load. Pressing the same video
    // again then leads to the error.
    backend.AddFault({{"path", "/pages/tutorials"}, {"status", "404"}});
    PressButton(firstVideo);
    EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); })) << "a video that can't be loaded must be reported";
}

} // namespace zento
