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
    // Opens the screen with the server's description of the room: its size, the seconds until the search ends, and names that free seats can show.
    void OpenScreen(const MMData& registration) {
        ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {registration});
        ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen);
        Step();
    }
    // Lets the server report all players in the room.
    void ReportPlayers(const std::vector<std::string>& names) const {
        socket->TriggerEvent("PlayersJoined", MMData{.c = int(names.size()), .n = names}, false);
    }
    SceneObject& FindPart(const std::string& path) { return *FindScreen<MatchMakingScreen>(ScreenName::MatchMakingScreen)->object.Find(path); }
    std::string TextOf(const std::string& path) { return FindPart(path).Get<Label>()->PlainText(); }
    std::string NameOnSeat(int seat) { return TextOf("Seats/Seat" + std::to_string(seat + 1) + "/Name"); } // seats count from 0
    std::string PlayerCount() { return TextOf("Banner/Searching/Players/Moved/Count"); }
    MySocketManager* socket = nullptr;
};

TEST_F(MatchMakingScreenTest, NextFreeSeatShowsRandomNamesUntilTheMatchIsFound) {
    OpenScreen({.c = 5, .t = 61, .n = {"Ann", "Ben", "Eva", "Gus", "Ivo", "Max", "Pia"}, .e_fee_txt = "FREE"});
    EXPECT_EQ(PlayerCount(), "1/5");
    EXPECT_EQ(TextOf("Time/Text"), "01:00");

    // Two seats are free. The first of them shows the names that no player has.
    ReportPlayers({"Ann", "<b>Ben", "Max"});
    EXPECT_EQ(NameOnSeat(1), "<b>Ben");
    std::set<std::string> randomNames;
    constexpr float secondsPerName = 0.25f;
    for (int i = 0; i < 60; ++i) {
        Step(1, secondsPerName);
        randomNames.insert(NameOnSeat(3));
        EXPECT_EQ(NameOnSeat(4), "...");
    }
    EXPECT_EQ(randomNames, (std::set<std::string>{"Ben", "Eva", "Gus", "Ivo", "Pia"}));

    // When the match is found, the free seats fill up one after the other.
    socket->TriggerEvent("MatchFound", 1, true);
    EXPECT_EQ(PlayerCount(), "4/5");
    EXPECT_FALSE(FindPart("Banner/Found").IsActive());
    Step(60); // 1.2 s
    EXPECT_EQ(PlayerCount(), "5/5");
    EXPECT_TRUE(FindPart("Banner/Found").IsActive());

    // The search must not time out any more.
    Step(100, 1); // 100 s
    EXPECT_FALSE(PopupManager::instance->isActive());
}

TEST_F(MatchMakingScreenTest, PlayersWhoJoinWhileTheScreenOpensAreShown) {
    ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {MMData{.c = 2, .n = {"Eva", "Gus"}}});
    ReportPlayers({"Ann", "Ben"}); // arrives before the screen is shown
    ScreensManager::instance->ShowScreen(ScreenName::MatchMakingScreen);
    Step(20, 0.25f); // 5 s
    EXPECT_EQ(PlayerCount(), "2/2");
    EXPECT_EQ(NameOnSeat(0), "Ann");
    EXPECT_EQ(NameOnSeat(1), "Ben");
}

TEST_F(MatchMakingScreenTest, SearchForALargeRoomEndsAfterTheCountdown) {
    OpenScreen({.c = 10, .t = 5});
    EXPECT_EQ(PlayerCount(), "1/10");
    EXPECT_EQ(NameOnSeat(4), "...");

    // The countdown takes 5 s. Afterwards, the message that a match was found may still arrive.
    Step(6, 1); // 6 s
    EXPECT_FALSE(PopupManager::instance->isActive());
    Step(70, 1); // 76 s since the search began
    EXPECT_TRUE(PopupManager::instance->isActive());

    // From now on, players who join aren't shown.
    constexpr int playerCount = 3;
    socket->TriggerEvent("PlayersJoined", MMData{.c = playerCount}, false);
    EXPECT_EQ(PlayerCount(), "1/10");
}

} // namespace zento
