/*
 * Checks projectiles on three levels: the arc solvers and blast forces as plain arithmetic, the
 * text form in which a shot travels between racers, and weapons and launchers that fire in a
 * simulated world. PositionAfter gives the reference flight path against which the solvers and the
 * launcher's missile are measured. The world tests share a fixture that creates a weapon, makes it
 * ready to fire and replays shots from text. Time passes there only through Step, so the results
 * are expected a certain number of frames after a shot, and the order of loading, firing and
 * stepping matters.
 */
#include "game/combat/Blast.h"
#include "game/combat/BulletController.h"
#include "game/combat/MissileLauncher.h"
#include "game/combat/MissileWeapon.h"
#include "game/combat/MissileWeaponTarget.h"
#include "game/combat/ProjectileText.h"
#include "game/combat/RocketBullet.h"
#include "game/combat/RocketLauncher.h"
#include "game/combat/RocketWeapon.h"
#include "game/combat/WeaponHandler.h"
#include "game/combat/qtl.h"
#include "tests/game/combat/CombatWorld.h"

namespace zento {
namespace {

// ---- computations ----

// Returns the position of a projectile that was launched `time` seconds ago.
Vector3 PositionAfter(float time, Vector3 start, Vector3 launchVelocity, float gravity) {
    // Gravity is a positive number that acts downwards along y, so it is subtracted. With a
    // gravity of 10, a projectile has dropped 20 m below its straight line after 2 s.
    return start + launchVelocity * time - Vector3{0, gravity * time * time / 2, 0};
}

// Returns the smallest distance between a projectile and its moving target during the first 12 seconds of the flight.
float ClosestDistanceToTarget(Vector3 start, Vector3 launchVelocity, float gravity, Vector3 target, Vector3 targetVelocity) {
    // An upper bound for the search, larger than the distance at launch in the cases below.
    float closest = 1000;
    // Even a high arc at 45 m/s lands after about 9 to 10 s, so 12 s cover it. Between two samples
    // the projectile moves about 0.09 m, which is why the caller can demand a miss of less than
    // 0.3 m.
    for (float time = 0; time < 12; time += 0.002f)
        closest = std::min(closest, Distance(PositionAfter(time, start, launchVelocity, gravity), target + targetVelocity * time));
    return closest;
}

TEST(ArcTest, BallisticArcsHitStandingAndMovingTargets) {
    constexpr float speed = 45;               // m/s
    constexpr float heightAboveHigherEnd = 5; // m
    constexpr float worldGravity = 9.81f;     // m/s²
    // An omitted targetVelocity is zero, so the first three targets stand still: one level with
    // the start, one higher and one lower. The last one also rises while it moves.
    const struct {
        Vector3 start, target, targetVelocity;
    } cases[] = {
        {.start = {0, 0, 0}, .target = {0, 0, 60}},
        {.start = {10, 3, -5}, .target = {-40, 12, 80}},
        {.start = {0, 8, 0}, .target = {50, -6, 0}},
        {.start = {0, 0, 0}, .target = {30, 0, 40}, .targetVelocity = {6, 0, -4}},
        {.start = {0, 1, 0}, .target = {-70, 0, 0}, .targetVelocity = {0, 2, 9}},
    };
    for (const auto& test : cases) {
        // The horizontal speed is given. The result includes the gravity of the arc.
        Vector3 launchVelocity, impactPoint;
        float arcGravity = 0;
        // The solver chooses the gravity to fit the height. In the first case the flight takes 60
        // / 45 = 1.33 s and has to rise 5 m in half that time, which needs a gravity of 22.5 and a
        // vertical launch speed of 15 m/s.
        ASSERT_TRUE(qtl::solve_ballistic_arc_lateral(test.start, speed, test.target, test.targetVelocity, heightAboveHigherEnd, launchVelocity, arcGravity,
                                                     impactPoint));
        // Nothing slows the projectile horizontally, so the time follows from the ground distance
        // alone. The height difference must stay out of it, because `speed` is the horizontal
        // speed here.
        const float flightTime = Vector3{impactPoint.x - test.start.x, 0, impactPoint.z - test.start.z}.Length() / speed;
        const Vector3 endPosition = PositionAfter(flightTime, test.start, launchVelocity, arcGravity);
        const Vector3 halfwayPosition = PositionAfter(flightTime / 2, test.start, launchVelocity, arcGravity);
        EXPECT_LT(Distance(endPosition, test.target + test.targetVelocity * flightTime), 0.05f);
        // The requested height is reached at half the flight time. If the ends differ in height,
        // the top of the parabola lies a little nearer to the higher end, so this point is not
        // exactly the highest one.
        EXPECT_NEAR(halfwayPosition.y, std::max(test.start.y, impactPoint.y) + heightAboveHigherEnd, 0.05f);

        // The launch speed and the gravity are given. There is a low arc and a high one.
        Vector3 launchVelocities[2];
        // Standing and moving targets have separate overloads, and the cases exercise both.
        const bool isTargetMoving = test.targetVelocity != Vector3{};
        const int solutionCount =
            isTargetMoving
                ? qtl::solve_ballistic_arc(test.start, speed, test.target, test.targetVelocity, worldGravity, launchVelocities[0], launchVelocities[1])
                : qtl::solve_ballistic_arc(test.start, speed, test.target, worldGravity, launchVelocities[0], launchVelocities[1]);
        // Both velocities are read below, so the test must stop if one is missing. Two are
        // expected because all targets are less than 100 m away, while 45 m/s reach 45² / 9.81 =
        // 206 m on level ground.
        ASSERT_EQ(solutionCount, 2);
        for (const Vector3& velocity : launchVelocities) {
            EXPECT_NEAR(velocity.Length(), speed, 0.05f);
            EXPECT_LT(ClosestDistanceToTarget(test.start, velocity, worldGravity, test.target, test.targetVelocity), 0.3f);
        }
    }

    Vector3 launchVelocities[2], impactPoint;
    // Starts at a value other than 0, so that the check below proves that the solver resets it
    // even when it finds no solution.
    float arcGravity = 1;
    // The gap of 50 m grows by 20 - 10 = 10 m each second.
    EXPECT_FALSE(qtl::solve_ballistic_arc_lateral({}, 10, {0, 0, 50}, {0, 0, 20}, heightAboveHigherEnd, launchVelocities[0], arcGravity, impactPoint))
        << "the target moves away faster than the projectile flies";
    EXPECT_EQ(arcGravity, 0);
    // At 10 m/s a projectile gets 10² / 9.81 = 10.2 m far on level ground, and the target is 50 m
    // away.
    EXPECT_EQ(qtl::solve_ballistic_arc({}, 10, {0, 0, 50}, worldGravity, launchVelocities[0], launchVelocities[1]), 0) << "the target is too far away";
}

TEST(BlastTest, BlastForceDependsOnMassAndDistance) {
    // The light rows of the table fit mass * (forcePerKilogram - forceLossPerMetre * distance) *
    // forceFactor: 999 * 200 * 0.125 = 24975, and for the rocket 500 * (200 - 50) * 1 = 75000. The
    // immovable rows fit mass * forceFactor, such as 7000 * 0.125 = 875, whatever the distance.
    const BlastSettings missile{
        .liftSpeed = 1.5f, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 0.125f, .immovableMass = 6500, .parkedCarMass = 900};
    const BlastSettings rocket{.liftSpeed = 7, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 1, .immovableMass = 6500, .parkedCarMass = 900};
    // The formula is different for light bodies (below 1000 kg), movable ones, and immovable ones (from `immovableMass` on).
    const struct {
        // A reference, so the settings must outlive the table. The local ones do, as they are
        // declared before it.
        const BlastSettings& blast;
        float mass, distance, force; // kg, m, N
    } cases[] = {
        {missile, 999, 0, 24975},
        {missile, 1000, 0, 68725},
        {missile, 7000, 0, 875},
        {rocket, 500, 5, 75000},
        {rocket, 7000, 2, 7000},
        {BulletController::missileBlast, 500, 5, 112500},
        {BulletController::rocketBlast, 500, 5, 900000},
        {BulletController::missileBlast, 3000, 5, 187275},
    };
    // The rows with 999 and 1000 kg pin the boundary between light and movable bodies, where the
    // force jumps from 24975 to 68725 N.
    for (const auto& test : cases) EXPECT_NEAR(test.blast.ForceOnBody(test.mass, test.distance), test.force, 0.1f) << test.mass << " kg";

    // The vector isn't scaled as a whole: -40 becomes -14 and 45 becomes 13, while 20 stays, so
    // the direction changes too.
    EXPECT_EQ(ThrownBodies::DampenHighVelocity({-40, 45, 20}), (Vector3{-14, 13, 20}));
}

TEST(ProjectileTextTest, NumbersOfAShotAreWrittenInThousandths) {
    // AddInteger writes its number unscaled, so 2 stays "2" while 9.807 becomes 9807. The three
    // vectors, the number and the final integer make eleven values, as many as the rocket shots
    // further down have.
    EXPECT_EQ(ProjectileText().Add({1.5f, 0.25f, -2}).Add({10, 0, 30.125f}).Add({3.2f, 4.5f, 9.75f}).Add(9.807f).AddInteger(2).Text(),
              "1500,250,-2000,10000,0,30125,3200,4500,9750,9807,2");
    // Fractions of a thousandth are cut off towards zero, not rounded: -1234.5 becomes -1234, and
    // -0.9 becomes 0 without a minus sign. A new group begins after "|" without a comma.
    EXPECT_EQ(ProjectileText().Add(4.444f).StartNewGroup().Add(0.0005f).Add(-0.0009f).Add(-1.2345f).Text(), "4444|0,0,-1234");
}

// ---- weapons in the world ----

class MissilesTest : public CombatWorld {
public:
    static constexpr int missileWeaponId = 1, rocketWeaponId = 2, worldDominationId = 3;

    // Returns the weapon enabled and one frame old. It has ammunition but isn't ready: the salvo
    // test expects FireBullet to refuse until LoadRound has been called.
    template <class T> T& MakeWeapon(int weaponId) {
        T& weapon = InstantiateWeapon<T>(weaponId);
        weapon.InitWeapon({.maxAmmoCapacity = 4, .availableAmmo = 4, .availableBulletsInMag = 1, .radiusToEffect = 5});
        weapon.temp_AvlAmmo = 4;
        weapon.SetEnabled(true);
        Step();
        return weapon;
    }

    // Prepares the weapon for a shot, without waiting until it has cooled down.
    static void LoadRound(BaseWeaponHandler& weapon, WeaponState state) {
        // The state is forced from outside, so call this directly before FireBullet. A frame in
        // between would let the weapon change the state itself. The round is put in again so that
        // a loop can fire in each pass without depending on a reload.
        weapon.weaponState = state;
        weapon.temp_AvlBulletsInMag = 1;
    }

    // Fires a shot as if the race server had reported it for another racer.
    static void ReplayShot(BaseWeaponHandler& weapon, const std::string& shot) {
        // The shot is processed in a routine that is handed the separate groups, so callers run
        // some frames before they look at the outcome.
        weapon.StartRoutine(weapon.ReceiveProjectileStringData(SplitIntoGroups(shot)));
    }

    static std::vector<std::string> SplitIntoGroups(const std::string& shot) {
        // Starting with one empty group keeps back() valid. An empty shot therefore gives one
        // empty group and not an empty list, and a "|" at the end adds an empty group.
        std::vector<std::string> groups{""};
        for (const char character : shot)
            if (character == '|') groups.emplace_back();
            else groups.back() += character;
        return groups;
    }

    // Runs frames and returns the greatest height that the object reaches. T is a Transform or a RigidBody.
    template <class T> float StepAndFindMaxHeight(int frames, const T& object) {
        // The search starts at 0, so an object that stays below the ground level yields 0. The
        // height before the first frame isn't considered.
        float maxHeight = 0;
        for (int frame = 0; frame < frames; ++frame) {
            Step();
            maxHeight = std::max(maxHeight, object.Position().y);
        }
        return maxHeight;
    }
};

// The same salvo has to throw the car twice: first when it is fired, then when its text is
// replayed by a second weapon.
TEST_F(MissilesTest, SalvoThrowsParkedCarForTheShooterAndForOtherPlayers) {
    const Vector3 parkedCarPosition{1, 0, 85};
    auto& weapon = MakeWeapon<MissileWeapon>(missileWeaponId);
    SceneObject& parkedCar = *Template::Load("traffic/parked_city_1.json")->Instantiate(parkedCarPosition, {});
    Step(200); // wait until the parked car stands still and has lost its rigid body
    ASSERT_EQ(weapon.muzzlePosArray.size(), 8u);
    // Two blocks of four muzzles, 0.085 m apart within a block and 0.36 m across the middle. The
    // weapon stands at x = 0, so the world positions can be compared directly.
    const float muzzlePositions[] = {-0.435f, -0.35f, -0.265f, -0.18f, 0.18f, 0.265f, 0.35f, 0.435f}; // metres to the right of the weapon's centre
    for (size_t i = 0; i < 8; ++i) EXPECT_NEAR(weapon.muzzlePosArray[i]->transform.Position().x, muzzlePositions[i], 1e-3f);

    EXPECT_FALSE(weapon.FireBullet()) << "the weapon isn't ready yet";
    LoadRound(weapon, WeaponState::Aiming);
    ASSERT_TRUE(weapon.FireBullet());
    // No frame has passed since the first call, so the salvo is certainly still under way.
    EXPECT_FALSE(weapon.FireBullet()) << "the weapon is still firing the previous salvo";
    const std::string salvo = weapon.SendProjectileStringData(weapon.missileData);
    const std::vector<std::string> groups = SplitIntoGroups(salvo);
    ASSERT_EQ(groups.size(), 9u); // the target of the salvo, and eight missiles
    for (size_t i = 0; i < groups.size(); ++i) {
        // The target is one position with three numbers. Each missile takes ten.
        const size_t numberCount = i == 0 ? 3 : 10;
        EXPECT_TRUE(ProjectileGroup::Parse(groups[i], numberCount)) << groups[i];
    }
    EXPECT_GT(StepAndFindMaxHeight(200, parkedCar.transform), 0.3f);
    EXPECT_EQ(weapon.spawnBulletsCount, 0);

    Step(500);
    // The replayed missiles fly to the recorded places, so the car has to stand where it stood for
    // the first salvo. Otherwise they could miss it.
    parkedCar.transform.SetPose(parkedCarPosition, {});
    // The race server doesn't send the properties of other racers' weapons. So this weapon works without InitWeapon.
    auto& otherRacersWeapon = InstantiateWeapon<MissileWeapon>(missileWeaponId);
    otherRacersWeapon.SetEnabled(true);
    Step();
    ReplayShot(otherRacersWeapon, salvo);
    EXPECT_GT(StepAndFindMaxHeight(200, parkedCar.transform), 0.3f);
}

TEST_F(MissilesTest, SalvoHitsMovingEnemies) {
    auto& enemies = World::CreateObject("Enemies").Add<TestEnemies>();
    auto& weapon = MakeWeapon<MissileWeapon>(missileWeaponId);
    // One enemy drives straight away, one drives off diagonally and one stands still, so both
    // leading a target and plain aiming are covered.
    for (const Vector3 velocity : {Vector3{0, 0, 30}, Vector3{8, 0, 12}, Vector3{}}) {
        RigidBody& enemy = MakeBox("Bot", {4, 1, 50}, {2, 2, 4}).object.Add<RigidBody>();
        enemy.mass = 1500;
        // Without gravity or a road the box keeps its height of 1 m and its course, so a rise
        // above 1.2 m can only come from the missiles.
        enemy.usesGravity = false;
        enemy.SetVelocity(velocity);
        enemies.cars = {&enemy.object};

        LoadRound(weapon, WeaponState::Aiming);
        ASSERT_TRUE(weapon.FireBullet());
        Step(150);

        EXPECT_GT(enemy.Position().y, 1.2f) << velocity.z << " m/s";

        // The box must be gone before the next one appears in the same place, or both would be
        // hit.
        World::Destroy(&enemy.object);
        Step();
    }
}

// While the trigger is held, the weapon fires again during its cool-down. It had no frame to aim in since the last shot.
TEST_F(MissilesTest, RocketIsAimedAheadWhenFiredDuringTheCoolDown) {
    auto& weapon = MakeWeapon<RocketWeapon>(rocketWeaponId);
    // The second heading shows that the aim is computed anew for the shot. An end position left
    // over from the first pass would be 30 degrees off.
    for (const float heading : {0.0f, 30.0f}) { // degrees
        weapon.transform.SetEuler({0, heading, 0});
        // No Step may come between turning the weapon and firing, since a frame would give it the
        // chance to aim.
        LoadRound(weapon, WeaponState::BulletCoolDown);

        ASSERT_TRUE(weapon.FireBullet());

        EXPECT_LT(Angle(weapon.rocketData.endPos - weapon.transform.Position(), weapon.transform.Forward()), 3) << heading << " degrees";
    }
}

TEST_F(MissilesTest, InvalidShotsFromOtherPlayersAreIgnored) {
    auto& missiles = MakeWeapon<MissileWeapon>(missileWeaponId);
    auto& rockets = MakeWeapon<RocketWeapon>(rocketWeaponId);
    const std::string missile = "|9000,0,0,0,0,0,50000,0,5000,50000";
    const std::string salvoTarget = "0,0,50000";
    std::string sevenMissiles = salvoTarget; // a complete salvo has eight
    for (int i = 0; i < 7; ++i) sevenMissiles += missile;
    const std::string rocketWithoutTube = "0,1000,0,0,0,50000,0,5000,50000,9000"; // the index of the tube, 0 to 3, has to follow
    // Each shot breaks one rule: too few or too many missiles, a group that is too short, a number
    // that isn't finite or is too large, a comma at the end, or a tube index that is missing,
    // fractional or outside 0 to 3. The index 2147483647 is the largest 32-bit integer, so adding
    // to it would overflow.
    const struct {
        BaseWeaponHandler* weapon;
        std::string shot;
    } cases[] = {
        {&missiles, ""},
        {&missiles, salvoTarget},
        {&missiles, sevenMissiles},
        {&missiles, sevenMissiles + missile + missile},
        {&missiles, sevenMissiles + "|1,2,3"},
        {&missiles, sevenMissiles + "|9000,0,0,0,0,0,50000,0,5000,nan"},
        {&missiles, sevenMissiles + "|9000,0,0,0,0,0,50000,0,5000,99999999999"},
        {&missiles, sevenMissiles + missile + ","},
        {&rockets, ""},
        {&rockets, rocketWithoutTube},
        {&rockets, rocketWithoutTube + ",-1"},
        {&rockets, rocketWithoutTube + ",4"},
        {&rockets, rocketWithoutTube + ",2147483647"},
        {&rockets, rocketWithoutTube + ",1,1"},
        {&rockets, rocketWithoutTube + ",1|1"},
        {&rockets, rocketWithoutTube + ",1.5"},
    };
    // Counted before the replays, because a refused shot must not leave a projectile or an effect
    // behind.
    const size_t initialObjectCount = CountObjects();
    for (const auto& test : cases) {
        complaints.clear();
        ReplayShot(*test.weapon, test.shot);
        Step(5);
        // Exactly one complaint per shot: the refusal has to be reported, but not again for
        // further numbers or frames.
        EXPECT_EQ(complaints.size(), 1u) << test.shot;
    }
    EXPECT_EQ(CountObjects(), initialObjectCount);

    complaints.clear();
    // Adding the last valid tube index turns the same text into a proper shot, which shows that
    // the rockets above were refused because of their endings.
    ReplayShot(rockets, rocketWithoutTube + ",3");
    Step(10);
    EXPECT_TRUE(rockets.currentBullet->canMove);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(MissilesTest, NoObjectsRemainAfterThousandMissilesAndRockets) {
    auto& missiles = MakeWeapon<MissileWeapon>(missileWeaponId);
    auto& rockets = MakeWeapon<RocketWeapon>(rocketWeaponId);
    missiles.transform.SetPosition({0, 1, 0});
    rockets.transform.SetPosition({5, 1, 0});
    std::string salvo = "0,0,50000";
    for (int i = 0; i < 8; ++i) salvo += "|30000,0,1500,0,0,0,50000,0,13000,50000";
    const std::string rocket = "5000,1000,0,5000,0,50000,0,5000,50000,9000,1";

    constexpr int shotsPerRound = 9; // eight missiles and a rocket
    size_t objectCountAfterTwoRounds = 0;
    // The count goes from 0 to 999 in steps of 9, which makes 112 rounds and 1008 projectiles.
    for (int shotCount = 0; shotCount < 1000; shotCount += shotsPerRound) {
        ReplayShot(missiles, salvo);
        ReplayShot(rockets, rocket);
        Step(100, 0.05f);
        // The baseline is taken after the second round, so objects that a weapon creates at first
        // use and then keeps are already included. From then on the number must not grow at all.
        if (shotCount == shotsPerRound) objectCountAfterTwoRounds = CountObjects();
    }
    EXPECT_EQ(CountObjects(), objectCountAfterTwoRounds);
    EXPECT_TRUE(complaints.empty());

    // Removes the weapons at once. What they own or have launched gets another hundred frames to
    // disappear, and only the few objects of the scene itself may remain.
    World::DestroyNow(&missiles.object);
    World::DestroyNow(&rockets.object);
    Step(100, 0.05f);
    EXPECT_LT(CountObjects(), 10u) << "some projectiles or effects weren't destroyed with their weapon";
}

TEST_F(MissilesTest, LauncherReloadsAndItsMissilesThrowCrate) {
    SceneObject& mount = World::CreateObject("Mount");
    auto& handler = mount.Add<WeaponHandler>();
    handler.equippedWeapon = Weapons::MissileLauncher;
    SceneObject& bullet = World::CreateObject("Bullet");
    // The model for the missiles stays inactive. The counts below rely on this: FindComponents has
    // to return nothing after the missiles are gone, although this BulletController still exists.
    bullet.SetActive(false);
    MissileLauncher& launcher = World::CreateObject("Launcher", &mount).Add<MissileLauncher>();
    launcher.bulletTrans = &bullet.Add<BulletController>();
    launcher.missileHitPositionParticle = &World::CreateObject("Mark", &mount);
    // The shot empties the magazine. The reload then moves magCapacity rounds over, so the
    // magazine holds 2 and the total falls from 3 to 1.
    launcher.bulletsInMag = 1;
    launcher.totalAmmoCount = 3;
    launcher.magCapacity = 2;
    launcher.magReloadTime = 1;
    launcher.transform.SetPosition({0, 2, 0});
    GameManager::_gameStatus = GameStatus::Race;
    RigidBody& crate = MakeBox("Bot", {0, 1, 60}, {2, 2, 2}).object.Add<RigidBody>();
    crate.mass = 1500;

    Step(50);
    launcher.OnClickShoot();
    EXPECT_EQ(launcher.bulletsInMag, 1) << "the launcher can't shoot in the first 2 s";
    Step(60);
    launcher.OnClickShoot();
    EXPECT_EQ(launcher.bulletsInMag, 0);
    // One round launches eight missiles, one after the other. After 45 frames all are out, and ten
    // frames later the reload of 1 s is over as well.
    Step(45);
    EXPECT_EQ(launcher.spawnBulletsCount, 8);
    Step(10);
    EXPECT_EQ(launcher.bulletsInMag, 2);
    EXPECT_EQ(launcher.totalAmmoCount, 1);
    EXPECT_EQ(World::FindComponents<BulletController>().size(), 8u);

    // The centre of the crate starts at 1 m, so it has to be lifted by more than 0.3 m.
    EXPECT_GT(StepAndFindMaxHeight(250, crate), 1.3f);
    EXPECT_TRUE(World::FindComponents<BulletController>().empty());
    EXPECT_FALSE(launcher.missileShotAlready);
}

TEST_F(MissilesTest, LauncherRocketHitsCarAheadButFliesOnlyDuringTheRace) {
    SceneObject& mount = World::CreateObject("Mount");
    // The launcher's own weaponHandler isn't set here, yet it is read at the end. The launcher
    // finds it by itself, so its parent needs this component.
    mount.Add<WeaponHandler>().equippedWeapon = Weapons::RocketLauncher;
    SceneObject& bullet = World::CreateObject("Bullet");
    bullet.SetActive(false);
    bullet.Add<RigidBody>().isKinematic = true;
    // A kinematic trigger doesn't push what it touches, so the height and the spin of the car
    // measured below have to come from the blast.
    bullet.Add<BoxCollider>().isTrigger = true;
    RocketLauncher& launcher = World::CreateObject("Launcher", &mount).Add<RocketLauncher>();
    launcher.bulletTrans = &bullet.Add<BulletController>();
    launcher.bulletsInMag = 3;
    launcher.transform.SetPosition({0, 1, 0});
    RigidBody& enemyCar = MakeBox("Bot", {0, 1, 60}, {2, 2, 4}).object.Add<RigidBody>();
    enemyCar.mass = 1500;

    // During the countdown a shot creates the rocket but must not move it. It is left in place on
    // purpose, and the count at the end expects it.
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    Step(110);
    launcher.OnClickShoot();
    Step(50);
    ASSERT_TRUE(launcher.bulletController);
    EXPECT_NEAR(launcher.bulletController->transform.Position().z, 0, 0.1f) << "the race hasn't started yet";

    GameManager::_gameStatus = GameStatus::Race;
    launcher.OnClickShoot();
    float maxHeight = 0, maxTurningSpeed = 0;
    // Height and spin are recorded in one run, since the car is thrown only once and both peaks
    // can fall on different frames.
    for (int frame = 0; frame < 50; ++frame) {
        Step();
        maxHeight = std::max(maxHeight, enemyCar.Position().y);
        maxTurningSpeed = std::max(maxTurningSpeed, enemyCar.AngularVelocity().Length());
    }
    EXPECT_GT(maxHeight, 4);
    EXPECT_GT(maxTurningSpeed, 3);
    EXPECT_FALSE(launcher.launcherShotAlready || launcher.weaponHandler->weaponShot);
    EXPECT_EQ(World::FindComponents<BulletController>().size(), 1u) << "only the rocket from before the race still exists";
}

TEST_F(MissilesTest, WorldDominationSphereGrowsAndPullsObjectsTowardsIt) {
    SceneObject& weapon = *Template::Load(Join("cars/templates/Weapon_", worldDominationId, ".json"))->Instantiate();
    auto* handler = weapon.GetInChildren<WeaponHandler>();
    handler->object.SetActive(true);
    MakeBox("Bot", {0, 1, 40}, {2, 2, 4}).object.Add<RigidBody>().mass = 1500;
    const Transform& parkedCar = Template::Load("traffic/parked_city_1.json")->Instantiate({12, 0, 40}, {})->transform;
    const Transform& cone = Template::Load("tracks/loose/cone_1.json")->Instantiate({-12, 0, 40}, {})->transform;
    GameManager::_gameStatus = GameStatus::Race;
    Step(200);

    ASSERT_TRUE(handler->weapon);
    handler->weapon->OnClickShoot();
    // A Ref turns false when its object is destroyed, which the last line relies on. A plain
    // pointer would dangle there.
    const Ref<BulletController> sphere = handler->weapon->bulletController;
    ASSERT_TRUE(sphere);
    const float initialSize = sphere->transform.Scale().x;
    Step(60);
    EXPECT_GT(sphere->transform.Scale().x, initialSize * 1.2f);
    Step(90);
    // Both objects start 12 m to either side of the sphere's path at x = 0, so being pulled means
    // that x falls below 10 for one and rises above -10 for the other.
    EXPECT_LT(parkedCar.Position().x, 10);
    EXPECT_GT(cone.Position().x, -10);
    Step(200);
    EXPECT_FALSE(sphere);
}

TEST_F(MissilesTest, LauncherMissileReachesItsPeakHeightAndLandsOnTarget) {
    BulletController& missile = World::CreateObject("Bullet").Add<BulletController>();
    const struct {
        // At 100 m the peak is a quarter of the distance. At 30 m that would be 7.5 m, but 20 m
        // are expected, so short shots are lobbed steeply.
        float distance, peakHeight; // m
    } cases[] = {{100, 25}, {30, 20}};
    // One missile serves both cases, so the second call must replace the whole flight of the
    // first.
    for (const auto& test : cases) {
        const Vector3 target{0, 0, test.distance};
        missile.MissileBulletProjectile({}, target);

        const Vector3 launchVelocity = missile.LaunchVelocity();
        // The vertical speed is used up at the top, hence h = v² / (2g): 20 m/s against a gravity
        // of 10 give 20 m.
        const float peakHeight = launchVelocity.y * launchVelocity.y / (2 * missile.gravity);
        EXPECT_NEAR(peakHeight, test.peakHeight, 0.01f);
        EXPECT_LT(Distance(PositionAfter(missile.FlightTime(), {}, launchVelocity, missile.gravity), target), 0.01f);
    }
}

} // namespace
} // namespace zento
