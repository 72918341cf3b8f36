#include "game/multiplayer/MatchMakingScreen.h"

#include "engine/ui/Label.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "tests/support/Screens.h"

#include <set>

namespace zento {

class MatchMakingScreenTest : public TestWorld {
public:
    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameManager& game = World::CreateObject("Game").Add<GameManager>();
        game.SetEnabled(false);
        GameManager::instance = &game;
        World::CreateObject("Data").Add<GameDataManager>();
        World::CreateObject("Timers").Add<EventTimer>();
        socket = &World::CreateObject("Socket").Add<MySocketManager>();
        MakeScreens({"MatchMakingScreen"});
        Step();
        GameManager::_gameMode = GameMode::QUICKRACE;
    }
    void Open(const MMData& registration) {
        ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {registration});
        ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen);
        Step();
    }
    SceneObject& Part(const std::string& path) { return *FindScreen<MatchMakingScreen>(ScreenName::MatchMakingScreen)->object.Find(path); }
    std::string Text(const std::string& path) { return Part(path).Get<Label>()->PlainText(); }
    std::string Seat(int seat) { return Text("Seats/Seat" + std::to_string(seat + 1) + "/Name"); }
    std::string Count() { return Text("Banner/Searching/Players/Moved/Count"); }
    MySocketManager* socket = nullptr;
};

TEST_F(MatchMakingScreenTest, NamesPassByInTheNextFreeSeatUntilTheRaceIsFound) {
    Open({.c = 5, .t = 61, .n = {"Ann", "Ben", "Eva", "Gus", "Ivo", "Max", "Pia"}, .e_fee_txt = "FREE"});
    EXPECT_EQ(Count(), "1/5");
    EXPECT_EQ(Text("Time/Text"), "01:00");
    socket->TriggerEvent("PlayersJoined", MMData{.c = 3, .n = {"Ann", "<b>Ben", "Max"}}, false);
    EXPECT_EQ(Seat(1), "<b>Ben");
    std::set<std::string> passed;
    for (int i = 0; i < 60; ++i) {
        Step(1, 0.25f);
        passed.insert(Seat(3));
        EXPECT_EQ(Seat(4), "...");
    }
    EXPECT_EQ(passed, (std::set<std::string>{"Ben", "Eva", "Gus", "Ivo", "Pia"}));

    socket->TriggerEvent("MatchFound", 1, true); // with two seats free
    EXPECT_EQ(Count(), "4/5");
    EXPECT_FALSE(Part("Banner/Found").IsActive());
    Step(60);
    EXPECT_EQ(Count(), "5/5");
    EXPECT_TRUE(Part("Banner/Found").IsActive());
    Step(100, 1);
    EXPECT_FALSE(PopupManager::instance->isActive()); // nobody gives up any more
}

TEST_F(MatchMakingScreenTest, TheLastToComeSeesTheOthersAtOnce) {
    ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {MMData{.c = 2, .n = {"Eva", "Gus"}}});
    socket->TriggerEvent("PlayersJoined", MMData{.c = 2, .n = {"Ann", "Ben"}}, false); // while the screen before it still closes
    ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen);
    Step(20, 0.25f);
    EXPECT_EQ(Count(), "2/2");
    EXPECT_EQ(Seat(0) + Seat(1), "AnnBen");
}

TEST_F(MatchMakingScreenTest, ALargeRoomIsCountedWholeAndGivenUpInTime) {
    Open({.c = 10, .t = 5});
    EXPECT_EQ(Count(), "1/10");
    EXPECT_EQ(Seat(4), "...");
    Step(6, 1);
    EXPECT_FALSE(PopupManager::instance->isActive()); // a race may have been found, and the news be on its way
    Step(70, 1);
    EXPECT_TRUE(PopupManager::instance->isActive());
    socket->TriggerEvent("PlayersJoined", MMData{.c = 3}, false);
    EXPECT_EQ(Count(), "1/10");
}

} // namespace zento
