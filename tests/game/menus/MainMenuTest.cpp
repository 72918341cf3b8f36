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
    SceneObject* screens = nullptr;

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
        data->selectedCarMaker = std::make_shared<CarMaker>(); // a car stands there
        ScreensManager::instance->HideLoading();
    }
    void TearDown() override { StartupOverride::startAction = nullptr; }

    void OpenMenu() {
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
        Step(5);
    }
    SceneObject& At(const std::string& path) const { return *screens->Find(path); }
    std::string TextAt(const std::string& path) const { return At(path).Get<Label>()->Text(); }
    void Click(const std::string& path) {
        Step(2, 0.3f); // the controls' cool-down
        At(path).Get<Button>()->Click();
        Step(5);
    }
};

TEST_F(MainMenuTest, AnnouncesATournamentUntilItsEnd) {
    struct Case {
        const char* what;
        int status, startsIn; // seconds
        const char *inDays, *start, *end;
        bool isShown;
        const char *clock, *days; // hours and minutes
    };
    for (const Case& each :
         {Case{"a day and more shows hours only", 1, 90630, "N", "90630", "60", true, "01:10:", ""},
          Case{"it began while nobody looked", 1, -100, "N", "0", "4030", true, "01:05:", ""}, Case{"and is over", 1, -100, "N", "0", "60", false, "", ""},
          Case{"it goes on", 2, 570, "N", "", "570", true, "00:09:", ""}, Case{"in days", 2, 0, "Y", "", "3", true, "", "ENDS IN 3 DAYS"},
          Case{"in words", 2, 0, "Y", "", "soon", true, "", "soon"}, Case{"cancelled", 0, 600, "N", "", "600", false, "", ""}}) {
        SCOPED_TRACE(each.what);
        UTour& tournament = data->upComingTournamentScreen.emplace();
        tournament.t_status = each.status;
        tournament.t_time = {.i_d = each.inDays, .txt = "STARTS IN", .s_time = each.start, .e_time = each.end};
        data->lastSavedTournamentTime = std::chrono::system_clock::now() + std::chrono::seconds(each.startsIn);
        EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer));
        OpenMenu();
        const std::string card = "MainMenu/Menu/Tournaments/Tournament/Card/";
        EXPECT_EQ(At("MainMenu/Menu/Tournaments/Tournament").IsActiveSelf(), each.isShown);
        if (*each.clock) {
            EXPECT_TRUE(TextAt(card + "Timer/Clock").starts_with(each.clock)) << TextAt(card + "Timer/Clock");
        }
        if (*each.days) {
            EXPECT_EQ(TextAt(card + "Days"), each.days);
        }
    }
}

TEST_F(MainMenuTest, KeepsTheKindOfRaceWhereItFits) {
    OpenMenu();
    const std::pair<GameMode, GameMode> cases[] = {{GameMode::BATTLERACE, GameMode::QUICKRACE},
                                                   {GameMode::SINGLERACE, GameMode::QUICKRACE},
                                                   {GameMode::ELIMINATION, GameMode::ELIMINATION},
                                                   {GameMode::TOURNAMENTS, GameMode::TOURNAMENTS}};
    for (const auto& [before, after] : cases) {
        At("MainMenu/Menu/Race/Modes/Private").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, GameMode::PRIVATERACE);
        GameManager::_gameMode = before;
        At("MainMenu/Menu/Race/Modes/Multiplayer").Get<Toggle>()->SetOn(true);
        EXPECT_EQ(GameManager::_gameMode, after) << int(before);
    }
}

TEST_F(MainMenuTest, HelpsWithTextAndFilms) {
    Backend backend;
    const HttpCall login = Http::Send({.url = backend.Url() + "/api/play_as_guest", .form = {{"device_id", "test"}}});
    ASSERT_TRUE(StepUntil([&] { return login.IsDone(); }));
    data->playerData->_token = ParseJson(login.Reply().body).value["token"].ToText();
    NetworkManager::instance->UpdateConfigValues(backend.Url() + "/api", "", "");
    data->_apiDataVersion.helpVersion = 7;
    OpenMenu();

    // A reply without a text is not kept; the next visit asks again.
    const auto visit = [&] {
        At("MainMenu").Get<MainScreen>()->OpenHelp();
        EXPECT_TRUE(StepUntil([this] { return !At("MainMenu/Menu").IsActive(); })) << "only the top bar stays behind a box";
        return StepUntil([] { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; });
    };
    backend.Fault({{"path", "/api/get_helpcontent"}, {"reply", "{}"}});
    ASSERT_TRUE(visit());
    EXPECT_NE(data->gameData->staticApiData.helpVersion, 7);
    ScreensManager::instance->ManualDeviceBack();
    Step(40);
    ASSERT_TRUE(visit());
    EXPECT_EQ(data->gameData->staticApiData.helpVersion, 7);
    ASSERT_FALSE(data->gameData->helpApiContent.tutorials.empty());

    const std::string content = "Help/Body/Content/", list = content + "Tutorials/List/Viewport/Content/Tutorial";
    VideoPlayer& player = *At(content + "Video").Get<VideoPlayer>();
    Click(content + "Text/Videos");
    Click(list);
    ASSERT_TRUE(StepUntil([&] { return player.IsPlaying(); }));
    ASSERT_TRUE(StepUntil([&] { return player.screen->GetSprite() != nullptr; }));
    EXPECT_TRUE(StepUntil([&] { return !player.IsPlaying(); }, 60, 0.05f)) << "its end leads back to the list";
    EXPECT_TRUE(At(list).IsActive());

    backend.Fault({{"path", "/pages/tutorials"}, {"status", "404"}});
    Click(list);
    EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); })) << "a film that cannot be had is reported";
}

} // namespace zento
