#include "engine/object/Template.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/RaceClock.h"
#include "game/race/RaceMiniMap.h"
#include "tests/game/race/SquareTrack.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

// A race of four cars on a square track. The local player has join order 1. The tests describe a ranking by the racers' join orders: "1023" if
// racer 1 leads.
class GameHudMultiplayerTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    MySocketManager& socket = World::CreateObject("Socket").Add<TestRaceSocket>();
    GameHUD_Multiplayer& hud = World::CreateObject("Hud").Add<GameHUD_Multiplayer>();
    std::vector<std::shared_ptr<PlayerPosition>> racers; // by join order

    void SetUp() override {
        game.SetEnabled(false);
        hud.SetEnabled(false);
        MySocketManager::instance = &socket;
        GameManager::_gameMode = GameMode::QUICKRACE;
        game.totalLap = 2;
        socket.player_JoinOrder = 1;
        hud.checkPoints = MakeSquareTrack();
        for (int joinOrder = 0; joinOrder < 4; ++joinOrder) hud.AddPlayer(std::to_string(joinOrder), "Racer", joinOrder, &World::CreateObject("Car"), nullptr);
        racers = hud.playerPositions;
    }
    void TearDown() override { GameManager::_gameMode = GameMode::QUICKRACE; }

    // Lets the HUD find the next checkpoint of an opponent, as after the first position record.
    void FindCheckPointOf(int joinOrder) {
        hud.AddToTrackPointsRetrieveList(joinOrder);
        hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(joinOrder, -1);
    }
    // Processes the progress that an opponent's client reports. Returns the opponent's lap.
    int ReceiveProgress(int joinOrder, int checkPoint, int lap) {
        hud.AddToTrackPointsRetrieveList(joinOrder);
        hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(joinOrder, checkPoint);
        hud.CorrectProgress(joinOrder, checkPoint, lap);
        return racers[size_t(joinOrder)]->currentLapIndex;
    }
    void MoveCars(const std::vector<Vector3>& positions) {
        for (size_t i = 0; i < positions.size(); ++i) racers[i]->playerTransform->transform.SetPosition(positions[i]);
    }
    std::string Ranking() {
        hud.CalculatePlayerRanking();
        std::string joinOrders;
        for (const auto& racer : hud.playerPositions) joinOrders += racer->playerId;
        return joinOrders;
    }
};

TEST_F(GameHudMultiplayerTest, RankingFollowsTheProgressOfTheRacers) {
    MoveCars({{50, 0, 0}, {50, 0, 0}, {50, 0, 0}, {50, 0, 0}});
    EXPECT_EQ(Ranking(), "1023"); // the progress of the opponents isn't known yet
    for (const int opponent : {0, 2, 3}) FindCheckPointOf(opponent);
    EXPECT_EQ(racers[2]->checkPointIndex, 1);

    MoveCars({{100, 0, 0}, {100.005f, 0, 0}, {150, 0, 0}, {60, 0, 0}});
    hud.CheckAndUpdatePlayersTrackPoint();
    EXPECT_EQ(Ranking(), "2013"); // racers 0 and 1 are almost side by side, so the lower join order counts
    EXPECT_EQ(hud.playerRank, 3);

    hud.OnUserReconnectedGetTrackPointIndices();
    EXPECT_EQ(Ranking(), "2013") << "after reconnecting, the ranks must stay until new positions arrive";

    constexpr int invalidCheckPoint = 4000;
    hud.AddToTrackPointsRetrieveList(3);
    hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(3, invalidCheckPoint);
    EXPECT_EQ(racers[3]->checkPointIndex, 1);

    EXPECT_EQ(ReceiveProgress(0, 3, 1), 1);
    EXPECT_EQ(ReceiveProgress(0, 0, 1), 2) << "racer 0 has crossed the line, although their client still reports the old lap";
    EXPECT_EQ(ReceiveProgress(2, 1, 2), 2) << "racer 2 has driven a whole lap since the last report";
    EXPECT_EQ(Ranking().substr(0, 2), "20");

    game.currentLap = 2;
    hud.UpdateLapData(1, 0, 1);
    EXPECT_EQ(racers[1]->currentLapIndex, 2) << "the server doesn't know yet that the local player has completed a lap";
}

TEST_F(GameHudMultiplayerTest, FinishersAreRankedByTheirTimes) {
    for (const int opponent : {0, 2, 3}) FindCheckPointOf(opponent);
    LapData finisher;
    finisher.jo = 3;
    finisher.l_c = 2;
    finisher.rc_t = 80;
    hud.UpdateLapData(finisher);
    hud.UpdateLapData(0, 0, 0); // without a lap number, the racer is in the first lap
    EXPECT_EQ(racers[0]->currentLapIndex, 1);
    EXPECT_EQ(Ranking().front(), '3');
    hud.UpdateLapData(2, 79, 2);
    EXPECT_EQ(Ranking().substr(0, 2), "23");

    // The lap of a racer can arrive before the racer is added.
    hud.UpdateLapData(7, 0, 2);
    hud.AddPlayer("7", "Late", 7, nullptr, nullptr);
    EXPECT_EQ(hud.playerPositions.back()->currentLapIndex, 2);

    RaceCompletedPlayers winner;
    winner.jo = 1;
    winner.c_time = 70;
    RaceCompletedPlayers second;
    second.jo = 2;
    second.c_time = 79;
    hud.OnRaceCompleteAcknowledgementReceivedSorting(std::vector{winner, second});
    EXPECT_EQ(hud.playerRank, 1);
    EXPECT_EQ(Ranking().substr(0, 3), "123");
}

TEST_F(GameHudMultiplayerTest, EliminationRaceIsRankedByDistance) {
    GameManager::_gameMode = GameMode::ELIMINATION;
    const float distances[] = {300, 200, 500, 400};
    for (int joinOrder = 0; joinOrder < 4; ++joinOrder) hud.GetDistanceFromStart(distances[joinOrder], joinOrder);
    EXPECT_EQ(Ranking(), "2301");

    racers[0]->raceCompleted = racers[1]->raceCompleted = true; // both are eliminated
    hud.GetDistanceFromStart(350, 1);
    EXPECT_EQ(Ranking(), "2301") << "eliminated racers must keep their ranks";
}

// The pictures of the desert show a larger area than those of the city. They load after the scale has first been calculated.
TEST_F(GameHudMultiplayerTest, MiniMapHasTheSameScaleOnAllMaps) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    World::CreateObject("Terrain").tag = "Terrain";
    constexpr float unitsPerMetre = 0.85f;
    for (const char* mapName : {"CITY", "DESERT"}) {
        game.map_name = mapName;
        RaceMiniMap& miniMap = *Template::Load("ui/race/map.json")->Instantiate()->Get<RaceMiniMap>();
        miniMap.CalculateTransformationMatrix();
        miniMap.LoadMapPictures();
        const Vector2 difference = miniMap.WorldPositionToMapPosition({300, 0, 700}) - miniMap.WorldPositionToMapPosition({200, 0, 500});
        EXPECT_NEAR(difference.x, 100 * unitsPerMetre, 0.2f) << mapName;
        EXPECT_NEAR(difference.y, 200 * unitsPerMetre, 0.4f) << mapName;
    }
}

TEST(RaceClockTest, RaceTimesAreFormattedAndRounded) {
    EXPECT_EQ(ClockText(125), "02:05");
    EXPECT_EQ(ClockText(7), "00:07");
    EXPECT_EQ(ClockText(-3), "00:00");
    EXPECT_EQ(FinishTimeText(83.4567f), "01:23:457");
    EXPECT_EQ(FinishTimeText(59.9998f), "01:00:000"); // not "00:59:1000"
    EXPECT_EQ(FinishTimeText(0), "00:00:000");
}

} // namespace zento
