#include "engine/ui/WorldText.h"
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

// A race of three cars on a square track. Car 0 belongs to the player.
class GameHudTrainingTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameHud_Training& hud = World::CreateObject("Hud").Add<GameHud_Training>();
    std::vector<std::shared_ptr<PlayerPosition>> racers; // by the numbers of their cars
    using Ranking = std::vector<int>;                    // the numbers of the cars, from the first rank to the last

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

    void MoveCar(size_t number, float distance) { racers[number]->playerTransform->transform.SetPosition(PositionOnSquareTrack(distance)); }

    // Moves the cars 0, 1 and 2 to these distances from the start, in metres. Returns the new ranking.
    Ranking RankingAt(const std::array<float, 3>& distances) {
        for (size_t number = 0; number < distances.size(); ++number) MoveCar(number, distances[number]);
        hud.CalculatePlayerRanking();
        Ranking ranking;
        for (const auto& racer : hud.playerPositions) ranking.push_back(racer->playerJoinOrder);
        return ranking;
    }
};

TEST_F(GameHudTrainingTest, RankingFollowsTheTrackAndFinishersKeepTheirRanks) {
    EXPECT_EQ(RankingAt({50, 100, 50.03f}), (Ranking{1, 0, 2})); // a lead of 3 cm doesn't change the order of the cars 0 and 2
    EXPECT_EQ(hud.playerRank, 2);
    EXPECT_EQ(RankingAt({340, 330, 500}), (Ranking{2, 0, 1}));

    // Car 2 finishes. The HUD counts a lap as soon as a car has passed the last corner, which is at 1200 m.
    RankingAt({600, 450, 1000});
    RankingAt({1000, 700, 1400});
    EXPECT_TRUE(racers[2]->raceCompleted);
    EXPECT_FALSE(racers[0]->raceCompleted);

    // The player's car finishes, too. It is ahead of car 2 now, but car 2 keeps its rank.
    EXPECT_EQ(RankingAt({1400, 1000, 1210}), (Ranking{2, 0, 1}));
    EXPECT_TRUE(racers[0]->raceCompleted);
    EXPECT_EQ(hud.playerRank, 2);
}

TEST_F(GameHudTrainingTest, LabelsAboveRivalsShowTheirRankAndTheNumberOfRacers) {
    WorldText& label = World::CreateObject("Label").Add<WorldText>();
    racers[1]->playerRank3DText = &label;
    RankingAt({50, 100, 150});
    EXPECT_EQ(label.Text(), "2/3");
}

TEST_F(GameHudTrainingTest, FinishLineUsesTheNewRankingIfARivalHasJustOvertaken) {
    StartRace();
    EXPECT_EQ(RankingAt({200, 100, 50}), (Ranking{0, 1, 2}));
    SceneObject& playersCar = *racers[0]->playerTransform;
    playersCar.tag = "Player";

    MoveCar(1, 201);
    FinishLine& finishLine = World::CreateObject("Line").Add<FinishLine>();
    finishLine.TriggerEntered(playersCar.Add<BoxCollider>());

    EXPECT_EQ(finishLine.playerRank, 2);
}

// During the respawn, the HUD is hidden. It must still follow the rivals past the checkpoints.
TEST_F(GameHudTrainingTest, RankingIncludesRivalsWhoOvertakeDuringARespawn) {
    StartRace();
    EXPECT_EQ(RankingAt({200, 100, 50}), (Ranking{0, 1, 2}));

    hud.object.SetActive(false);
    GameManager::_gameStatus = GameStatus::Recovery;
    for (const float rivalsDistance : {300.0f, 600.0f, 1000.0f}) {
        MoveCar(1, rivalsDistance);
        Step();
    }

    GameManager::_gameStatus = GameStatus::None;
    EXPECT_EQ(RankingAt({200, 1300, 50}), (Ranking{1, 0, 2}));
}

} // namespace zento
