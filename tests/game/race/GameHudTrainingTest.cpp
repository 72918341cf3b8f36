#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/CheckPointsManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"
#include "game/race/ScoreManager.h"
#include "tests/game/race/SquareTrack.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

// A race of three cars on a square track. The tests describe a ranking by the cars' numbers: "102" if car 1 leads. Car 0 belongs to the player.
class GameHudTrainingTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameHud_Training& hud = World::CreateObject("Hud").Add<GameHud_Training>();
    std::vector<std::shared_ptr<PlayerPosition>> racers; // by number

    void SetUp() override {
        game.SetEnabled(false);
        game.totalLap = 1;
        hud.checkPoints = MakeSquareTrack();
        for (int i = 0; i < 3; ++i) {
            hud.AddPlayer(std::to_string(i), "Racer", i, World::CreateObject("Car"), nullptr);
            hud.playerPositions.back()->isTrackPointIndexUpdated = true;
            hud.playersCurrentLap[i] = 1;
        }
        racers = hud.playerPositions;
    }

    // Connects the HUD with the parts of a race that react to the ranking.
    void StartRace() {
        ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
        screens.SetEnabled(false); // there are no other screens
        ScreensManager::instance = &screens;
        screens.RegisterScreen(ScreenName::GameHudTraining, &hud);
        World::CreateObject("Players").Add<MultiplayerPlayersController>();
        ScoreManager& scores = World::CreateObject("Scores").Add<ScoreManager>();
        scores.racerScript = &scores.object.Add<PerfectRacerScript>();
        game.carControl = &racers[0]->playerTransform->Add<TestCarControl>();
        game.totalLap = 2;
        GameManager::_gameStatus = GameStatus::Race;
    }
    void TearDown() override { GameManager::_gameStatus = GameStatus::None; }

    // Moves the cars and returns the new ranking.
    std::string RankingAt(const std::vector<Vector3>& positions) {
        for (size_t i = 0; i < positions.size(); ++i) racers[i]->playerTransform->transform.SetPosition(positions[i]);
        hud.CalculatePlayerRanking();
        std::string numbers;
        for (const auto& racer : hud.playerPositions) numbers += racer->playerId;
        return numbers;
    }
};

TEST_F(GameHudTrainingTest, RankingFollowsTheTrackAndFinishersKeepTheirRanks) {
    EXPECT_EQ(RankingAt({{50, 0, 0}, {100, 0, 0}, {50.03f, 0, 0}}), "102"); // a lead of 3 cm doesn't change the order
    EXPECT_EQ(hud.playerRank, 2);
    EXPECT_EQ(RankingAt({{340, 0, 0}, {330, 0, 0}, {400, 0, 100}}), "201"); // car 2 has passed the first corner

    // Car 2 completes its lap.
    RankingAt({{400, 0, 200}, {400, 0, 50}, {200, 0, 400}});
    RankingAt({{200, 0, 400}, {400, 0, 300}, {0, 0, 200}});
    EXPECT_TRUE(racers[2]->raceCompleted);
    EXPECT_FALSE(racers[0]->raceCompleted);

    // The player's car completes its lap, too.
    EXPECT_EQ(RankingAt({{0, 0, 200}, {200, 0, 400}, {0, 0, 390}}), "201");
    EXPECT_TRUE(racers[0]->raceCompleted);
    EXPECT_EQ(hud.playerRank, 2);
}

TEST_F(GameHudTrainingTest, FinishLineUsesTheNewRankingIfARivalHasJustOvertaken) {
    StartRace();
    EXPECT_EQ(RankingAt({{200, 0, 0}, {100, 0, 0}, {50, 0, 0}}), "012");
    SceneObject& playersCar = *racers[0]->playerTransform;
    SceneObject& rivalsCar = *racers[1]->playerTransform;
    playersCar.tag = "Player";

    rivalsCar.transform.SetPosition({201, 0, 0});
    FinishLine& finishLine = World::CreateObject("Line").Add<FinishLine>();
    finishLine.TriggerEntered(playersCar.Add<BoxCollider>());

    EXPECT_EQ(finishLine.playerRank, 2);
}

// During the respawn, the HUD is hidden. It must still follow the rivals past the checkpoints.
TEST_F(GameHudTrainingTest, RankingIncludesRivalsWhoOvertakeDuringARespawn) {
    StartRace();
    EXPECT_EQ(RankingAt({{200, 0, 0}, {100, 0, 0}, {50, 0, 0}}), "012");
    SceneObject& rivalsCar = *racers[1]->playerTransform;

    hud.object.SetActive(false);
    GameManager::_gameStatus = GameStatus::Recovery;
    for (const Vector3 rivalsPosition : {Vector3{300, 0, 0}, {400, 0, 200}, {200, 0, 400}}) {
        rivalsCar.transform.SetPosition(rivalsPosition);
        Step();
    }

    GameManager::_gameStatus = GameStatus::None;
    EXPECT_EQ(RankingAt({{200, 0, 0}, {0, 0, 300}, {50, 0, 0}}), "102");
}

} // namespace zento
