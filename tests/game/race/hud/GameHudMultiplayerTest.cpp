#include "engine/object/Template.h"
#include "engine/physics/RigidBody.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/RaceClock.h"
#include "game/race/hud/RaceMiniMap.h"
#include "tests/game/race/SquareTrack.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

// A race of four cars on a square track. The racers have the join orders 0 to 3.
class GameHudMultiplayerTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    MySocketManager& socket = World::CreateObject("Socket").Add<TestRaceSocket>();
    GameHUD_Multiplayer& hud = World::CreateObject("Hud").Add<GameHUD_Multiplayer>();
    std::vector<std::shared_ptr<PlayerPosition>> racers; // by join order
    static constexpr int localPlayer = 1;                // join order
    using Ranking = std::vector<int>;                    // join orders, from the first rank to the last

    void SetUp() override {
        game.SetEnabled(false);
        hud.SetEnabled(false);
        MySocketManager::instance = &socket;
        GameManager::_gameMode = GameMode::QUICKRACE;
        game.totalLap = 2;
        socket.player_JoinOrder = localPlayer;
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

    struct Progress {
        int joinOrder, checkPoint, lap;
    };
    // Processes the progress that an opponent's client reports.
    void ReceiveProgress(const Progress& progress) {
        hud.AddToTrackPointsRetrieveList(progress.joinOrder);
        hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(progress.joinOrder, progress.checkPoint);
        hud.CorrectProgress(progress.joinOrder, progress.checkPoint, progress.lap);
    }

    struct Lap {
        int joinOrder, lap;
        float finishTime = 0; // seconds; 0 if the racer hasn't finished
    };
    // Processes a lap that the server reports.
    void ReceiveLap(const Lap& data) { hud.UpdateLapData(data.joinOrder, data.finishTime, data.lap); }

    // Moves the cars of the racers 0 to 3 to these distances from the start, in metres.
    void MoveCars(const std::array<float, 4>& distances) {
        for (size_t i = 0; i < distances.size(); ++i) racers[i]->playerTransform->transform.SetPosition(PositionOnSquareTrack(distances[i]));
    }
    Ranking CurrentRanking() {
        hud.CalculatePlayerRanking();
        Ranking ranking;
        for (const auto& racer : hud.playerPositions) ranking.push_back(racer->playerJoinOrder);
        return ranking;
    }
    // Returns only the racers with the first ranks.
    Ranking CurrentLeaders(size_t count) {
        Ranking ranking = CurrentRanking();
        ranking.resize(count);
        return ranking;
    }
};

TEST_F(GameHudMultiplayerTest, RankingFollowsThePositionsOfTheCars) {
    MoveCars({50, 50, 50, 50});
    EXPECT_EQ(CurrentRanking(), (Ranking{localPlayer, 0, 2, 3})); // the progress of the opponents isn't known yet
    for (const int opponent : {0, 2, 3}) FindCheckPointOf(opponent);
    EXPECT_EQ(racers[2]->checkPointIndex, 1);

    MoveCars({100, 100.005f, 150, 60});
    hud.CheckAndUpdatePlayersTrackPoint();
    const Ranking newRanking{2, 0, 1, 3}; // racers 0 and 1 are almost side by side, so the lower join order counts
    EXPECT_EQ(CurrentRanking(), newRanking);
    EXPECT_EQ(hud.playerRank, 3);

    // After reconnecting, the ranks stay until new positions arrive.
    hud.OnUserReconnectedGetTrackPointIndices();
    EXPECT_EQ(CurrentRanking(), newRanking);
}

TEST_F(GameHudMultiplayerTest, CloseRaceIsRankedAsOnTheScreenOfTheOpponent) {
    constexpr int opponent = 0;
    constexpr float speed = 40; // m/s
    RigidBody& body = racers[opponent]->playerTransform->Add<RigidBody>();
    body.isKinematic = true;
    body.kinematicVelocity = PositionOnSquareTrack(50 + speed) - PositionOnSquareTrack(50);
    MoveCars({50, 50, 0, 0});
    FindCheckPointOf(opponent);

    // The opponent is shown slightly late, so they are ahead even if they seem to be a little behind.
    MoveCars({49.5f, 50, 0, 0});
    hud.CheckAndUpdatePlayersTrackPoint();
    EXPECT_EQ(CurrentLeaders(2), (Ranking{opponent, localPlayer}));
    MoveCars({48, 50, 0, 0});
    hud.CheckAndUpdatePlayersTrackPoint();
    EXPECT_EQ(CurrentLeaders(2), (Ranking{localPlayer, opponent}));
}

TEST_F(GameHudMultiplayerTest, InvalidCheckPointIsReplacedByTheNearestOne) {
    constexpr int opponent = 3, invalidCheckPoint = 4000;
    MoveCars({50, 50, 50, 60});
    hud.AddToTrackPointsRetrieveList(opponent);
    hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(opponent, invalidCheckPoint);
    EXPECT_EQ(racers[opponent]->checkPointIndex, 1);
}

TEST_F(GameHudMultiplayerTest, MissedProgressOfOpponentsIsCorrected) {
    MoveCars({50, 50, 50, 50});
    for (const int opponent : {0, 2, 3}) FindCheckPointOf(opponent);
    hud.OnUserReconnectedGetTrackPointIndices();

    // Racer 0 crosses the line, although their client still reports the old lap.
    ReceiveProgress({.joinOrder = 0, .checkPoint = 3, .lap = 1});
    EXPECT_EQ(racers[0]->currentLapIndex, 1);
    ReceiveProgress({.joinOrder = 0, .checkPoint = 0, .lap = 1});
    EXPECT_EQ(racers[0]->currentLapIndex, 2);

    // Racer 2 has driven a whole lap since the last report.
    ReceiveProgress({.joinOrder = 2, .checkPoint = 1, .lap = 2});
    EXPECT_EQ(racers[2]->currentLapIndex, 2);
    EXPECT_EQ(CurrentLeaders(2), (Ranking{2, 0}));
}

TEST_F(GameHudMultiplayerTest, LapsFromTheServerCanBeOlderOrEarlierThanThoseOfTheHud) {
    // The server doesn't know yet that the local player has completed a lap.
    game.currentLap = 2;
    ReceiveLap({.joinOrder = localPlayer, .lap = 1});
    EXPECT_EQ(racers[localPlayer]->currentLapIndex, 2);

    // Without a lap number, the racer is in the first lap.
    ReceiveLap({.joinOrder = 0, .lap = 0});
    EXPECT_EQ(racers[0]->currentLapIndex, 1);

    // The lap of a racer arrives before the racer is added.
    constexpr int lateRacer = 7;
    ReceiveLap({.joinOrder = lateRacer, .lap = 2});
    hud.AddPlayer("7", "Late", lateRacer, nullptr, nullptr);
    EXPECT_EQ(hud.playerPositions.back()->currentLapIndex, 2);
}

TEST_F(GameHudMultiplayerTest, FinishersAreRankedByTheirTimes) {
    for (const int opponent : {0, 2, 3}) FindCheckPointOf(opponent);
    ReceiveLap({.joinOrder = 3, .lap = 2, .finishTime = 80});
    EXPECT_EQ(CurrentLeaders(1), Ranking{3});
    ReceiveLap({.joinOrder = 2, .lap = 2, .finishTime = 79});
    EXPECT_EQ(CurrentLeaders(2), (Ranking{2, 3}));

    // The local player finishes. The server sends the times of the two fastest racers.
    const RaceCompletedPlayers winner{.jo = localPlayer, .c_time = 70}, second{.jo = 2, .c_time = 79};
    hud.OnRaceCompleteAcknowledgementReceivedSorting(std::vector{winner, second});
    EXPECT_EQ(hud.playerRank, 1);
    EXPECT_EQ(CurrentLeaders(3), (Ranking{localPlayer, 2, 3}));
}

TEST_F(GameHudMultiplayerTest, EliminationRaceIsRankedByDistance) {
    GameManager::_gameMode = GameMode::ELIMINATION;
    const float distances[] = {300, 200, 500, 400}; // metres, by join order
    for (int joinOrder = 0; joinOrder < 4; ++joinOrder) hud.GetDistanceFromStart(distances[joinOrder], joinOrder);
    EXPECT_EQ(CurrentRanking(), (Ranking{2, 3, 0, 1}));

    // Racers 0 and 1 are eliminated. They keep their ranks, even if racer 1 drives farther.
    racers[0]->raceCompleted = true;
    racers[1]->raceCompleted = true;
    hud.GetDistanceFromStart(350, 1);
    EXPECT_EQ(CurrentRanking(), (Ranking{2, 3, 0, 1}));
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
        const Vector3 start{200, 0, 500}, movement{100, 0, 200};
        const Vector2 movementOnMap = miniMap.WorldPositionToMapPosition(start + movement) - miniMap.WorldPositionToMapPosition(start);
        EXPECT_NEAR(movementOnMap.x, movement.x * unitsPerMetre, 0.2f) << mapName;
        EXPECT_NEAR(movementOnMap.y, movement.z * unitsPerMetre, 0.4f) << mapName;
    }
}

TEST(RaceClockTest, RaceTimesAreFormattedAndRounded) {
    EXPECT_EQ(ClockText(125), "02:05");
    EXPECT_EQ(ClockText(7), "00:07");
    EXPECT_EQ(ClockText(-3), "00:00");
    constexpr int threeDays = 3 * 24 * 3600;
    EXPECT_EQ(ClockText(threeDays + 62, true), "72h:01m:02s");
    EXPECT_EQ(ClockTextWithHours(threeDays + 62), "72:01:02");
    EXPECT_EQ(FinishTimeText(83.4567f), "01:23:457");
    EXPECT_EQ(FinishTimeText(59.9998f), "01:00:000"); // not "00:59:1000"
    EXPECT_EQ(FinishTimeText(0), "00:00:000");
}

} // namespace zento
