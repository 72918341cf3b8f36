#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/combat/missiles/MissileWeapon.h"
#include "game/combat/missiles/RocketWeapon.h"
#include "tests/game/multiplayer/MultiplayerRaceWorld.h"

namespace zento {

class ReturningRacerTest : public MultiplayerRaceWorld {};

// The opponent disconnects right after their car was destroyed. When they return, they get a new car.
TEST_F(ReturningRacerTest, OpponentWhoReturnsHasFullHealthAndIsATargetAgain) {
    constexpr float fullHealth = 100, noHealth = 0;
    for (const int weaponId : {1, 2, 4, 5}) { // missiles, rockets and the two guns
        PlayersData localPlayer = MakePlayer(0, 1);
        PlayersData opponent = MakePlayer(1, 2);
        localPlayer.car.wp_id = weaponId;
        opponent.car.wp_id = weaponId;
        StartRace("CITY", 0, {localPlayer, opponent});
        players->InitHealthData({.c_h = {fullHealth, fullHealth}, .m_h = fullHealth});
        SceneObject& localCar = *players->GetOpponentTransform(localPlayer.jo);
        const auto& localWeapon = *localCar.GetInChildren<BaseWeaponHandler>();

        // The opponent disconnects and returns once before the start and twice during the race.
        for (const GameStatus status : {GameStatus::Intro, GameStatus::Race, GameStatus::Race}) {
            GameManager::_gameStatus = status;
            players->OnReceiveWeaponImpact(opponent.jo, noHealth);
            players->ShowCarShieldEffect(opponent.jo, fullHealth);
            players->OpponentDisconnected(opponent.jo);
            EXPECT_TRUE(localWeapon.Enemies().empty());

            SceneObject* newCar = JoinRunningRace(opponent);
            ASSERT_TRUE(newCar);
            EXPECT_EQ(newCar->GetInChildren<BaseWeaponHandler>()->CurrentPlayerHealth(), fullHealth);
        }

        SceneObject& opponentCar = *players->GetOpponentTransform(opponent.jo);
        EXPECT_EQ(opponentCar.GetInChildren<HealthBarHandler>()->xOffset.x, 1); // the health bar is full
        EXPECT_EQ(opponentCar.GetInChildren<BaseWeaponHandler>()->Enemies().front(), &localCar);
        EXPECT_EQ(localWeapon.Enemies().front(), &opponentCar);
        EndRace();
    }
}

} // namespace zento
