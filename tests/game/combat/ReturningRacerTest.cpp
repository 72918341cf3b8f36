#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/combat/MissileWeapon.h"
#include "game/combat/RocketWeapon.h"
#include "tests/game/multiplayer/RaceTrial.h"

namespace zento {

// Ben is knocked out, and his line is lost at once; when it is back, his car is built anew.
TEST_F(RaceTrial, WhoComesBackIsATargetAgainAndSeenAsHeIs) {
    for (const int id : {1, 2, 4, 5}) {
        PlayersData ann = MakePlayer(0, 1), ben = MakePlayer(1, 2);
        ann.car.wp_id = ben.car.wp_id = id;
        StartRace("CITY", 0, {ann, ben});
        players->InitHealthData({.c_h = {100, 100}, .m_h = 100});
        const SceneObject& car = *players->GetOpponentTransform(0);
        auto& weapon = *players->GetOpponentTransform(0)->GetInChildren<BaseWeaponHandler>();
        for (const GameStatus when : {GameStatus::Intro, GameStatus::Race, GameStatus::Race}) {
            GameManager::_gameStatus = when;
            players->OnReceiveWeaponImpact(1, 0);
            players->ShowCarShieldEffect(1, 100);
            players->OpponentDisconnected(1);
            EXPECT_TRUE(weapon.Enemies().empty());
            players->OnOpponentReconnectedAtCarsLoading(1, ben);
            ASSERT_TRUE(StepUntil([&] { return players->GetOpponentTransform(1) != nullptr; }, 60));
            EXPECT_EQ(players->GetOpponentTransform(1)->GetInChildren<BaseWeaponHandler>()->CurrentPlayerHealth(), 100);
        }
        SceneObject& his = *players->GetOpponentTransform(1);
        EXPECT_EQ(his.GetInChildren<HealthBarHandler>()->xOffset.x, 1);
        EXPECT_EQ(his.GetInChildren<BaseWeaponHandler>()->Enemies().front(), &car);
        EXPECT_EQ(weapon.Enemies().front(), &his);
        EndRace();
    }
}

} // namespace zento
