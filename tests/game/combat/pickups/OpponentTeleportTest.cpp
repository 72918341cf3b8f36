/*
 * Simulates an opponent's car entering a teleport and checks its scale: nearly zero after half a
 * second, then exactly 1 again, whether the car arrives at the exit or stays at the entrance.
 */
#include "game/combat/pickups/PowerupManager.h"
#include "tests/game/multiplayer/MultiplayerRaceWorld.h"

namespace zento {

class OpponentTeleportTest : public MultiplayerRaceWorld {};

TEST_F(OpponentTeleportTest, CarIsHiddenUntilItAppearsAtTheExitOrDrivesOn) {
    constexpr int opponent = 1; // join order
    StartRace("CITY", 0, {MakePlayer(0, 1), MakePlayer(opponent, 2)});
    PowerupManager* pickups = PowerupManager::FindOrCreate();
    ASSERT_TRUE(pickups);
    Transform& car = players->GetOpponentTransform(opponent)->transform;
    const Vector3 entrance = car.Position(), exit = entrance + Vector3{0, 0, 100};
    pickups->teleportExitPosition = exit;

    for (const bool isRefused : {false, true}) { // for example, the teleport refuses cars that enter it backwards
        // The first pass leaves the car at the exit, so the second has to start from the entrance
        // again.
        car.SetPosition(entrance);
        pickups->OnOpponentCollectedPowerUp(-1, opponent, PowerUpType::Teleport, 0);
        constexpr int halfASecond = 25; // frames
        Step(halfASecond);
        EXPECT_LT(car.Scale().x, 0.1f);

        if (!isRefused) car.SetPosition(exit);
        // An arriving car must be full size one frame later, while a refused car, still 100 m from
        // the exit, gets 50 more frames.
        Step(isRefused ? 2 * halfASecond : 1);
        EXPECT_EQ(car.Scale().x, 1) << isRefused;
    }
}

} // namespace zento
