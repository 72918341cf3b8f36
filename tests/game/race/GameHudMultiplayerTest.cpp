#include "engine/object/Template.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/RaceClock.h"
#include "game/race/RaceMiniMap.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Four checkpoints on a square of 400 m, driven anticlockwise seen from above: right, up, left, down.
class GameHudMultiplayerTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    MySocketManager& socket = World::CreateObject("Socket").Add<TestRaceSocket>();
    GameHUD_Multiplayer& hud = World::CreateObject("Hud").Add<GameHUD_Multiplayer>();

    void SetUp() override {
        game.SetEnabled(false);
        hud.SetEnabled(false);
        MySocketManager::instance = &socket;
        GameManager::_gameMode = GameMode::QUICKRACE;
        game.totalLap = 2;
        socket.player_JoinOrder = 1;
        const struct {
            Vector3 place;
            CheckPointType type;
        } corners[] = {{{0, 0, 0}, CheckPointType::Z_AXIS},
                       {{400, 0, 0}, CheckPointType::X_AXIS},
                       {{400, 0, 400}, CheckPointType::Z_AXIS},
                       {{0, 0, 400}, CheckPointType::X_AXIS}};
        for (const auto& corner : corners) {
            CheckPoint& point = World::CreateObject("CheckPoint").Add<CheckPoint>();
            point.checkPointType = corner.type;
            point.transform.SetPosition(corner.place);
            hud.checkPoints.emplace_back(&point);
        }
        for (int i = 0; i < 4; ++i) hud.AddPlayer(std::to_string(i), "Racer", i, &World::CreateObject("Car"), nullptr);
        racers = hud.playerPositions;
    }
    void TearDown() override { GameManager::_gameMode = GameMode::QUICKRACE; }
    void Locate(int jo) {
        hud.AddToTrackPointsRetrieveList(jo);
        hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(jo, -1);
    }
    std::string Order() {
        hud.CalculatePlayerRanking();
        std::string order;
        for (const auto& racer : hud.playerPositions) order += racer->playerId;
        return order;
    }
    std::string OrderAfter(std::vector<Vector3> places) {
        for (size_t i = 0; i < places.size(); ++i) racers[i]->playerTransform->transform.SetPosition(places[i]);
        hud.CheckAndUpdatePlayersTrackPoint();
        return Order();
    }
    std::vector<std::shared_ptr<PlayerPosition>> racers;
};

TEST_F(GameHudMultiplayerTest, PlacesFollowTheWayDriven) {
    for (const auto& racer : racers) racer->playerTransform->transform.SetPosition({50, 0, 0});
    EXPECT_EQ(Order(), "1023"); // whom nobody has located yet is behind
    for (const int jo : {0, 2, 3}) Locate(jo);
    EXPECT_EQ(racers[2]->checkPointIndex, 1);
    OrderAfter({{100, 0, 0}, {100.005f, 0, 0}, {150, 0, 0}, {60, 0, 0}});
    EXPECT_EQ(Order(), "2013"); // the lower join order when there is next to nothing between them
    EXPECT_EQ(hud.playerRank, 3);

    // Back after a lost line, the places stay until the others are heard.
    hud.OnUserReconnectedGetTrackPointIndices();
    EXPECT_EQ(Order(), "2013");

    // A foreign checkpoint number is not taken over.
    hud.AddToTrackPointsRetrieveList(3);
    hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(3, 4000);
    EXPECT_EQ(racers[3]->checkPointIndex, 1);

    // Nor does somebody lose a lap who is put over the line, or isn't heard for long, or whose line loses his own.
    const auto hear = [&](int jo, int checkPoint, int lap) {
        hud.AddToTrackPointsRetrieveList(jo);
        hud.CheckAndUpdateTrackPointIndexAfterUpdatePosition(jo, checkPoint);
        hud.CorrectProgress(jo, checkPoint, lap);
        return racers[size_t(jo)]->currentLapIndex;
    };
    EXPECT_EQ(hear(0, 3, 1), 1);
    EXPECT_EQ(hear(0, 0, 1), 2); // he has not counted it yet
    EXPECT_EQ(hear(2, 1, 2), 2);
    EXPECT_EQ(Order().substr(0, 2), "20");
    game.currentLap = 2;
    hud.UpdateLapData(1, 0, 1);
    EXPECT_EQ(racers[1]->currentLapIndex, 2);
}

TEST_F(GameHudMultiplayerTest, FinishersKeepTheirPlaces) {
    for (const int jo : {0, 2, 3}) Locate(jo);
    LapData finished;
    finished.jo = 3;
    finished.l_c = 2;
    finished.rc_t = 80;
    hud.UpdateLapData(finished);
    hud.UpdateLapData(0, 0, 0); // a lap that is not told is the first
    EXPECT_EQ(racers[0]->currentLapIndex, 1);
    EXPECT_EQ(Order().front(), '3');
    hud.UpdateLapData(2, 79, 2);
    EXPECT_EQ(Order().substr(0, 2), "23");

    // Somebody who is not there yet finds the lap again.
    hud.UpdateLapData(7, 0, 2);
    hud.AddPlayer("7", "Late", 7, nullptr, nullptr);
    EXPECT_EQ(hud.playerPositions.back()->currentLapIndex, 2);

    RaceCompletedPlayers first, second;
    first.jo = 1, first.c_time = 70;
    second.jo = 2, second.c_time = 79;
    hud.OnRaceCompleteAcknowledgementReceivedSorting(std::vector{first, second});
    EXPECT_EQ(hud.playerRank, 1);
    EXPECT_EQ(Order().substr(0, 3), "123");
}

TEST_F(GameHudMultiplayerTest, EliminationCountsTheDistance) {
    GameManager::_gameMode = GameMode::ELIMINATION;
    const float distances[] = {300, 200, 500, 400};
    for (int jo = 0; jo < 4; ++jo) hud.GetDistanceFromStart(distances[jo], jo);
    EXPECT_EQ(Order(), "2301");
    racers[0]->raceCompleted = racers[1]->raceCompleted = true; // both are out
    hud.GetDistanceFromStart(350, 1);
    EXPECT_EQ(Order(), "2301");
}

// The desert's pictures cover more than the city's, and come after the cars have been registered.
TEST_F(GameHudMultiplayerTest, TheMapFitsTheCars) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    World::CreateObject("Terrain").tag = "Terrain";
    constexpr float unitsAMetre = 0.85f;
    for (const char* name : {"CITY", "DESERT"}) {
        game.map_name = name;
        RaceMiniMap& map = *Template::Load("ui/race/map.json")->Instantiate()->Get<RaceMiniMap>();
        map.CalculateTransformationMatrix();
        map.LoadMapPictures();
        const Vector2 apart = map.WorldPositionToMapPosition({300, 0, 700}) - map.WorldPositionToMapPosition({200, 0, 500});
        EXPECT_NEAR(apart.x, 100 * unitsAMetre, 0.2f) << name;
        EXPECT_NEAR(apart.y, 200 * unitsAMetre, 0.4f) << name;
    }
}

TEST(RaceClockTest, TimesAreWritten) {
    EXPECT_EQ(ClockText(125), "02:05");
    EXPECT_EQ(ClockText(7), "00:07");
    EXPECT_EQ(ClockText(-3), "00:00");
    EXPECT_EQ(FinishTimeText(83.4567f), "01:23:457");
    EXPECT_EQ(FinishTimeText(59.9998f), "01:00:000"); // never 1000 milliseconds
    EXPECT_EQ(FinishTimeText(0), "00:00:000");
}

} // namespace zento
