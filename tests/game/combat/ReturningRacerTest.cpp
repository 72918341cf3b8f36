#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/combat/MissileWeapon.h"
#include "game/combat/RocketWeapon.h"
#include "tests/game/multiplayer/MultiplayerRaceWorld.h"

namespace zento {

class ReturningRacerTest : public MultiplayerRaceWorld {};

// The opponent disconnects right after their car was destroyed. When they return, they get a new car.
TEST_F(ReturningRacerTest, OpponentWhoReturnsHasFullHealthAndIsATargetAgain) {
    for (const int weaponId : {1, 2, 4, 5}) { // missiles, rockets and the two guns
        PlayersData localPlayer = MakePlayer(0, 1);
        PlayersData opponent = MakePlayer(1, 2);
        localPlayer.car.wp_id = opponent.car.wp_id = weaponId;
        StartRace("CITY", 0, {localPlayer, opponent});
        players->InitHealthData({.c_h = {100, 100}, .m_h = 100});
        SceneObject& localCar = *players->GetOpponentTransform(localPlayer.jo);
        const auto& localWeapon = *localCar.GetInChildren<BaseWeaponHandler>();

        for (const GameStatus status : {GameStatus::Intro, GameStatus::Race, GameStatus::Race}) {
            GameManager::_gameStatus = status;
            players->OnReceiveWeaponImpact(opponent.jo, 0);
            players->ShowCarShieldEffect(opponent.jo, 100);
            players->OpponentDisconnected(opponent.jo);
            EXPECT_TRUE(localWeapon.Enemies().empty());

            SceneObject* newCar = JoinRunningRace(opponent);
            ASSERT_TRUE(newCar);
            EXPECT_EQ(newCar->GetInChildren<BaseWeaponHandler>()->CurrentPlayerHealth(), 100);
        }

        SceneObject& opponentCar = *players->GetOpponentTransform(opponent.jo);
        EXPECT_EQ(opponentCar.GetInChildren<HealthBarHandler>()->xOffset.x, 1); // the health bar is full
        EXPECT_EQ(opponentCar.GetInChildren<BaseWeaponHandler>()->Enemies().front(), &localCar);
        EXPECT_EQ(localWeapon.Enemies().front(), &opponentCar);
        EndRace();
    }
}

} // namespace zento
