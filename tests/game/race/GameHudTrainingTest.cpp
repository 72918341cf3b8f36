#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/CheckPointsManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"
#include "game/race/ScoreManager.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Four checkpoints on a square of 400 m, driven anticlockwise seen from above: right, up, left, down.
class GameHudTrainingTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameHud_Training& hud = World::CreateObject("Hud").Add<GameHud_Training>();

    void SetUp() override {
        game.SetEnabled(false);
        game.totalLap = 1;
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
        for (int i = 0; i < 3; ++i) {
            hud.AddPlayer(std::to_string(i), "Racer", i, World::CreateObject("Car"), nullptr);
            hud.playerPositions.back()->isTrackPointIndexUpdated = true;
            hud.playersCurrentLap[i] = 1;
        }
        cars = hud.playerPositions;
    }
    std::string PlacesAfter(std::vector<Vector3> places) {
        for (size_t i = 0; i < places.size(); ++i) cars[i]->playerTransform->transform.SetPosition(places[i]);
        hud.CalculatePlayerRanking();
        std::string order;
        for (const auto& racer : hud.playerPositions) order += racer->playerId;
        return order;
    }
    std::vector<std::shared_ptr<PlayerPosition>> cars;
};

TEST_F(GameHudTrainingTest, PlacesFollowTheWayDrivenAndFinishersKeepTheirs) {
    EXPECT_EQ(PlacesAfter({{50, 0, 0}, {100, 0, 0}, {50.03f, 0, 0}}), "102"); // a difference of centimetres changes nothing
    EXPECT_EQ(hud.playerRank, 2);
    EXPECT_EQ(PlacesAfter({{340, 0, 0}, {330, 0, 0}, {400, 0, 100}}), "201"); // round the corner
    PlacesAfter({{400, 0, 200}, {400, 0, 50}, {200, 0, 400}});
    PlacesAfter({{200, 0, 400}, {400, 0, 300}, {0, 0, 200}}); // the last one ends its lap
    EXPECT_TRUE(cars[2]->raceCompleted);
    EXPECT_FALSE(cars[0]->raceCompleted);
    EXPECT_EQ(PlacesAfter({{0, 0, 200}, {200, 0, 400}, {0, 0, 390}}), "201");
    EXPECT_TRUE(cars[0]->raceCompleted);
    EXPECT_EQ(hud.playerRank, 2);
}

TEST_F(GameHudTrainingTest, WhoIsPutBackLosesPlacesToThoseWhoDriveOn) {
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    screens.SetEnabled(false); // it has no other screens
    ScreensManager::instance = &screens;
    screens.RegisterScreen(ScreenName::GameHudTraining, &hud);
    World::CreateObject("Players").Add<MultiplayerPlayersController>();
    EXPECT_EQ(PlacesAfter({{200, 0, 0}, {100, 0, 0}, {50, 0, 0}}), "012");
    // Passed in front of the line, before the next look at the places.
    ScoreManager& scores = World::CreateObject("Scores").Add<ScoreManager>();
    scores.racerScript = &scores.object.Add<PerfectRacerScript>();
    SceneObject& car = *cars[0]->playerTransform;
    car.tag = "Player";
    game.carControl = &car.Add<TestCarControl>();
    game.totalLap = 2;
    GameManager::_gameStatus = GameStatus::Race;
    cars[1]->playerTransform->transform.SetPosition({201, 0, 0});
    FinishLine& line = World::CreateObject("Line").Add<FinishLine>();
    line.TriggerEntered(car.Add<BoxCollider>());
    EXPECT_EQ(line.playerRank, 2);

    hud.object.SetActive(false);
    GameManager::_gameStatus = GameStatus::Recovery;
    for (const Vector3 rival : {Vector3{300, 0, 0}, {400, 0, 200}, {200, 0, 400}}) {
        cars[1]->playerTransform->transform.SetPosition(rival);
        Step();
    }
    GameManager::_gameStatus = GameStatus::None;
    EXPECT_EQ(PlacesAfter({{200, 0, 0}, {0, 0, 300}, {50, 0, 0}}), "102");
}

} // namespace zento
