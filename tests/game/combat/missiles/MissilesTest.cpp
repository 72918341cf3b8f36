#include "game/combat/Blast.h"
#include "game/combat/missiles/BulletController.h"
#include "game/combat/missiles/MissileLauncher.h"
#include "game/combat/missiles/MissileWeapon.h"
#include "game/combat/missiles/MissileWeaponTarget.h"
#include "game/combat/missiles/ProjectileText.h"
#include "game/combat/missiles/RocketBullet.h"
#include "game/combat/missiles/RocketLauncher.h"
#include "game/combat/missiles/RocketWeapon.h"
#include "game/combat/missiles/WeaponHandler.h"
#include "game/combat/missiles/qtl.h"
#include "tests/game/combat/CombatWorld.h"

namespace zento {
namespace {

// ---- computations ----

// Returns the position of a projectile that was launched `time` seconds ago.
Vector3 PositionAfter(float time, Vector3 start, Vector3 launchVelocity, float gravity) {
    return start + launchVelocity * time - Vector3{0, gravity * time * time / 2, 0};
}

// Returns the smallest distance between a projectile and its moving target during the first 12 seconds of the flight.
float ClosestDistanceToTarget(Vector3 start, Vector3 launchVelocity, float gravity, Vector3 target, Vector3 targetVelocity) {
    float closest = 1000;
    for (float time = 0; time < 12; time += 0.002f)
        closest = std::min(closest, Distance(PositionAfter(time, start, launchVelocity, gravity), target + targetVelocity * time));
    return closest;
}

struct Shot {
    Vector3 start, target, targetVelocity;
};
const Shot shots[] = {
    {.start = {0, 0, 0}, .target = {0, 0, 60}},
    {.start = {10, 3, -5}, .target = {-40, 12, 80}},
    {.start = {0, 8, 0}, .target = {50, -6, 0}},
    {.start = {0, 0, 0}, .target = {30, 0, 40}, .targetVelocity = {6, 0, -4}},
    {.start = {0, 1, 0}, .target = {-70, 0, 0}, .targetVelocity = {0, 2, 9}},
};

BallisticArc FindArcWithHorizontalSpeed(const Shot& shot, float horizontalSpeed, float heightAboveHigherEnd) {
    BallisticArc arc{.gravity = 1}; // must be replaced, even if the target can't be reached
    arc.isReachable = qtl::solve_ballistic_arc_lateral(shot.start, horizontalSpeed, shot.target, shot.targetVelocity, heightAboveHigherEnd, arc.fireVelocity,
                                                       arc.gravity, arc.impactPoint);
    return arc;
}

TEST(ArcTest, ArcWithGivenHorizontalSpeedAndHeightHitsItsTarget) {
    constexpr float horizontalSpeed = 45;     // m/s
    constexpr float heightAboveHigherEnd = 5; // m
    for (const Shot& shot : shots) {
        const BallisticArc arc = FindArcWithHorizontalSpeed(shot, horizontalSpeed, heightAboveHigherEnd);
        ASSERT_TRUE(arc.isReachable);

        const Vector3 horizontalDistance{arc.impactPoint.x - shot.start.x, 0, arc.impactPoint.z - shot.start.z};
        const float flightTime = horizontalDistance.Length() / horizontalSpeed;
        const Vector3 endPosition = PositionAfter(flightTime, shot.start, arc.fireVelocity, arc.gravity);
        const Vector3 targetPosition = shot.target + shot.targetVelocity * flightTime;
        EXPECT_LT(Distance(endPosition, targetPosition), 0.05f);

        const Vector3 halfwayPosition = PositionAfter(flightTime / 2, shot.start, arc.fireVelocity, arc.gravity);
        const float higherEnd = std::max(shot.start.y, arc.impactPoint.y);
        EXPECT_NEAR(halfwayPosition.y, higherEnd + heightAboveHigherEnd, 0.05f);
    }

    // This target moves away faster than the projectile flies.
    constexpr float slowSpeed = 10; // m/s
    const Shot atFasterTarget{.target = {0, 0, 50}, .targetVelocity = {0, 0, 20}};
    const BallisticArc impossibleArc = FindArcWithHorizontalSpeed(atFasterTarget, slowSpeed, heightAboveHigherEnd);
    EXPECT_FALSE(impossibleArc.isReachable);
    EXPECT_EQ(impossibleArc.gravity, 0);
}

// Returns the launch velocities of all arcs with this launch speed.
std::vector<Vector3> FindArcsWithLaunchSpeed(const Shot& shot, float launchSpeed, float gravity) {
    std::vector<Vector3> launchVelocities(2);
    int arcCount = 0;
    const bool isTargetMoving = shot.targetVelocity != Vector3{};
    if (isTargetMoving)
        arcCount = qtl::solve_ballistic_arc(shot.start, launchSpeed, shot.target, shot.targetVelocity, gravity, launchVelocities[0], launchVelocities[1]);
    else arcCount = qtl::solve_ballistic_arc(shot.start, launchSpeed, shot.target, gravity, launchVelocities[0], launchVelocities[1]);
    launchVelocities.resize(size_t(arcCount));
    return launchVelocities;
}

TEST(ArcTest, LowAndHighArcWithGivenLaunchSpeedHitTheirTarget) {
    constexpr float launchSpeed = 45; // m/s
    constexpr float gravity = 9.81f;  // m/s²
    for (const Shot& shot : shots) {
        const std::vector<Vector3> launchVelocities = FindArcsWithLaunchSpeed(shot, launchSpeed, gravity);
        ASSERT_EQ(launchVelocities.size(), 2u);
        for (const Vector3& launchVelocity : launchVelocities) {
            EXPECT_NEAR(launchVelocity.Length(), launchSpeed, 0.05f);
            EXPECT_LT(ClosestDistanceToTarget(shot.start, launchVelocity, gravity, shot.target, shot.targetVelocity), 0.3f);
        }
    }

    constexpr float slowSpeed = 10; // m/s; too slow for 50 m
    EXPECT_TRUE(FindArcsWithLaunchSpeed({.target = {0, 0, 50}}, slowSpeed, gravity).empty());
}

TEST(BlastTest, BlastForceDependsOnMassAndDistance) {
    const BlastSettings missile{
        .liftSpeed = 1.5f, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 0.125f, .immovableMass = 6500, .parkedCarMass = 900};
    const BlastSettings rocket{.liftSpeed = 7, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 1, .immovableMass = 6500, .parkedCarMass = 900};
    const BlastSettings &launcherMissile = BulletController::missileBlast, &launcherRocket = BulletController::rocketBlast;
    constexpr float missileFactor = 0.125f; // forceFactor of both missiles; that of the rockets is 1
    // The force per kilogram at a distance of 5 m: forcePerKilogram, minus forceLossPerMetre for each metre.
    constexpr float rocketForceAt5Metres = 200 - 5 * 10, launcherForceAt5Metres = 1900 - 5 * 20; // N/kg
    constexpr float tolerance = 0.1f;                                                            // N

    // Below 1000 kg, the force is proportional to the mass.
    const struct {
        const BlastSettings& blast;
        float mass, distance;   // kg, m
        float forcePerKilogram; // N/kg; at this distance
        float forceFactor;
    } lightBodies[] = {
        {.blast = missile, .mass = 999, .distance = 0, .forcePerKilogram = 200, .forceFactor = missileFactor},
        {.blast = rocket, .mass = 500, .distance = 5, .forcePerKilogram = rocketForceAt5Metres, .forceFactor = 1},
        {.blast = launcherMissile, .mass = 500, .distance = 5, .forcePerKilogram = launcherForceAt5Metres, .forceFactor = missileFactor},
        {.blast = launcherRocket, .mass = 500, .distance = 5, .forcePerKilogram = launcherForceAt5Metres, .forceFactor = 1},
    };
    for (const auto& test : lightBodies) {
        const float expectedForce = test.mass * test.forcePerKilogram * test.forceFactor;
        EXPECT_NEAR(test.blast.ForceOnBody(test.mass, test.distance), expectedForce, tolerance) << test.mass << " kg";
    }

    // From 1000 kg on, the force decreases with the mass: there are 100 N for each kilogram below immovableMass. The force per kilogram of light
    // bodies is subtracted once.
    constexpr float immovableMass = 6500, launcherImmovableMass = 18000; // kg
    EXPECT_NEAR(missile.ForceOnBody(1000, 0), ((immovableMass - 1000) * 100 - 200) * missileFactor, tolerance);
    EXPECT_NEAR(launcherMissile.ForceOnBody(3000, 5), ((launcherImmovableMass - 3000) * 100 - launcherForceAt5Metres) * missileFactor, tolerance);

    // From immovableMass on, the force is only 1 N/kg, at any distance.
    EXPECT_NEAR(missile.ForceOnBody(7000, 0), 7000 * missileFactor, tolerance);
    EXPECT_NEAR(rocket.ForceOnBody(7000, 2), 7000, tolerance);
}

TEST(BlastTest, HighSpeedsOfThrownBodiesAreDampened) {
    // A high sideways speed becomes 10 m/s plus a tenth of the speed. A high upward speed becomes 10 m/s plus a fifteenth.
    const Vector3 tooFastSidewaysAndUpwards{-40, 45, 20};
    EXPECT_EQ(ThrownBodies::DampenHighVelocity(tooFastSidewaysAndUpwards), (Vector3{-10 - 4, 10 + 3, 20}));
}

TEST(ProjectileTextTest, NumbersOfAShotAreWrittenInThousandths) {
    ProjectileText rocket;
    rocket.Add({1.5f, 0.25f, -2}).Add({10, 0, 30.125f}).Add({3.2f, 4.5f, 9.75f}).Add(9.807f);
    rocket.AddInteger(2); // this number is written unchanged
    EXPECT_EQ(rocket.Text(), "1500,250,-2000,10000,0,30125,3200,4500,9750,9807,2");

    // Further decimals are cut off, also those of negative numbers.
    EXPECT_EQ(ProjectileText().Add(4.444f).StartNewGroup().Add(0.0005f).Add(-0.0009f).Add(-1.2345f).Text(), "4444|0,0,-1234");
}

// ---- weapons in the world ----

class MissilesTest : public CombatWorld {
public:
    static constexpr int missileWeaponId = 1, rocketWeaponId = 2, worldDominationId = 3;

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
        weapon.weaponState = state;
        weapon.temp_AvlBulletsInMag = 1;
    }

    // Fires a shot as if the race server had reported it for another racer.
    static void ReplayShot(BaseWeaponHandler& weapon, const std::string& shot) {
        weapon.StartRoutine(weapon.ReceiveProjectileStringData(SplitIntoGroups(shot)));
    }

    static std::vector<std::string> SplitIntoGroups(const std::string& shot) {
        std::vector<std::string> groups{""};
        for (const char character : shot)
            if (character == '|') groups.emplace_back();
            else groups.back() += character;
        return groups;
    }

    // Creates a launcher for salvos of missiles. It has no ammunition yet.
    static MissileLauncher& CreateMissileLauncher() {
        SceneObject& mount = World::CreateObject("Mount");
        mount.Add<WeaponHandler>().equippedWeapon = Weapons::MissileLauncher;
        SceneObject& missile = World::CreateObject("Bullet");
        missile.SetActive(false);
        MissileLauncher& launcher = World::CreateObject("Launcher", &mount).Add<MissileLauncher>();
        launcher.bulletTrans = &missile.Add<BulletController>();
        launcher.missileHitPositionParticle = &World::CreateObject("Mark", &mount);
        launcher.transform.SetPosition({0, 2, 0});
        return launcher;
    }
    // Creates a launcher with three rockets.
    static RocketLauncher& CreateRocketLauncher() {
        SceneObject& mount = World::CreateObject("Mount");
        mount.Add<WeaponHandler>().equippedWeapon = Weapons::RocketLauncher;
        SceneObject& rocket = World::CreateObject("Bullet");
        rocket.SetActive(false);
        rocket.Add<RigidBody>().isKinematic = true;
        rocket.Add<BoxCollider>().isTrigger = true;
        RocketLauncher& launcher = World::CreateObject("Launcher", &mount).Add<RocketLauncher>();
        launcher.bulletTrans = &rocket.Add<BulletController>();
        launcher.bulletsInMag = 3;
        launcher.transform.SetPosition({0, 1, 0});
        return launcher;
    }

    // Runs frames and returns the greatest height that the object reaches. T is a Transform or a RigidBody.
    template <class T> float StepAndFindMaxHeight(int frames, const T& object) {
        float maxHeight = 0;
        for (int frame = 0; frame < frames; ++frame) {
            Step();
            maxHeight = std::max(maxHeight, object.Position().y);
        }
        return maxHeight;
    }
};

TEST_F(MissilesTest, MissilesStartFromTheTubesOfTheWeapon) {
    const auto& weapon = MakeWeapon<MissileWeapon>(missileWeaponId);
    const float tubePositions[] = {-0.435f, -0.35f, -0.265f, -0.18f, 0.18f, 0.265f, 0.35f, 0.435f}; // metres to the right of the weapon's centre
    ASSERT_EQ(weapon.muzzlePosArray.size(), std::size(tubePositions));
    for (size_t i = 0; i < std::size(tubePositions); ++i) EXPECT_NEAR(weapon.muzzlePosArray[i]->transform.Position().x, tubePositions[i], 1e-3f);
}

TEST_F(MissilesTest, SalvoThrowsParkedCarForTheShooterAndForOtherPlayers) {
    constexpr float minThrownHeight = 0.3f; // m
    const Vector3 parkedCarPosition{1, 0, 85};
    auto& weapon = MakeWeapon<MissileWeapon>(missileWeaponId);
    SceneObject& parkedCar = *Template::Load("traffic/parked_city_1.json")->Instantiate(parkedCarPosition, {});
    Step(200); // wait until the parked car stands still and has lost its rigid body

    EXPECT_FALSE(weapon.FireBullet()) << "the weapon isn't ready yet";
    LoadRound(weapon, WeaponState::Aiming);
    ASSERT_TRUE(weapon.FireBullet());
    EXPECT_FALSE(weapon.FireBullet()) << "the weapon is still firing the previous salvo";

    // The text for the other players contains the target of the salvo and the flights of eight missiles.
    const std::string salvo = weapon.SendProjectileStringData(weapon.missileData);
    const std::vector<std::string> groups = SplitIntoGroups(salvo);
    ASSERT_EQ(groups.size(), 1 + 8u);
    constexpr size_t numbersOfTarget = 3, numbersOfFlight = 10;
    EXPECT_TRUE(ProjectileGroup::Parse(groups[0], numbersOfTarget)) << groups[0];
    for (size_t i = 1; i < groups.size(); ++i) EXPECT_TRUE(ProjectileGroup::Parse(groups[i], numbersOfFlight)) << groups[i];

    // The shooter sees the parked car fly up.
    EXPECT_GT(StepAndFindMaxHeight(200, parkedCar.transform), minThrownHeight);
    EXPECT_EQ(weapon.spawnBulletsCount, 0);
    Step(500); // wait until the parked car stands still again
    parkedCar.transform.SetPose(parkedCarPosition, {});

    // Another player's client replays the salvo. The race server doesn't send the properties of other racers' weapons. So this weapon works
    // without InitWeapon.
    auto& otherRacersWeapon = InstantiateWeapon<MissileWeapon>(missileWeaponId);
    otherRacersWeapon.SetEnabled(true);
    Step();
    ReplayShot(otherRacersWeapon, salvo);
    EXPECT_GT(StepAndFindMaxHeight(200, parkedCar.transform), minThrownHeight);
}

TEST_F(MissilesTest, SalvoHitsMovingEnemies) {
    auto& enemies = World::CreateObject("Enemies").Add<TestEnemies>();
    auto& weapon = MakeWeapon<MissileWeapon>(missileWeaponId);
    constexpr float initialHeight = 1; // metres; the centre of the enemy's car
    for (const Vector3 velocity : {Vector3{0, 0, 30}, Vector3{8, 0, 12}, Vector3{}}) {
        RigidBody& enemy = MakeBox("Bot", {4, initialHeight, 50}, {2, 2, 4}).object.Add<RigidBody>();
        enemy.mass = 1500;
        enemy.usesGravity = false;
        enemy.SetVelocity(velocity);
        enemies.cars = {&enemy.object};

        LoadRound(weapon, WeaponState::Aiming);
        ASSERT_TRUE(weapon.FireBullet());
        Step(150); // 3 s; all missiles have landed

        EXPECT_GT(enemy.Position().y, initialHeight + 0.2f) << velocity.z << " m/s";

        World::Destroy(&enemy.object);
        Step();
    }
}

// While the trigger is held, the weapon fires again during its cool-down. It had no frame to aim in since the last shot.
TEST_F(MissilesTest, RocketIsAimedAheadWhenFiredDuringTheCoolDown) {
    auto& weapon = MakeWeapon<RocketWeapon>(rocketWeaponId);
    for (const float heading : {0.0f, 30.0f}) { // degrees
        weapon.transform.SetEuler({0, heading, 0});
        LoadRound(weapon, WeaponState::BulletCoolDown);

        ASSERT_TRUE(weapon.FireBullet());

        EXPECT_LT(Angle(weapon.rocketData.endPos - weapon.transform.Position(), weapon.transform.Forward()), 3) << heading << " degrees";
    }
}

TEST_F(MissilesTest, InvalidShotsFromOtherPlayersAreIgnored) {
    auto& missiles = MakeWeapon<MissileWeapon>(missileWeaponId);
    auto& rockets = MakeWeapon<RocketWeapon>(rocketWeaponId);

    // A salvo consists of its target and the flights of eight missiles. A flight consists of gravity, start, target and launch velocity.
    const std::string salvoTarget = "0,0,50000";
    const std::string missile = "|9000,0,0,0,0,0,50000,0,5000,50000";
    std::string sevenMissiles = salvoTarget;
    for (int i = 0; i < 7; ++i) sevenMissiles += missile;
    // A rocket's flight consists of start, target, launch velocity and gravity. The index of the tube, 0 to 3, has to follow.
    const std::string rocketWithoutTube = "0,1000,0,0,0,50000,0,5000,50000,9000";

    const struct {
        const char* fault;
        BaseWeaponHandler& weapon;
        std::string shot;
    } cases[] = {
        {.fault = "empty salvo", .weapon = missiles, .shot = ""},
        {.fault = "no missiles", .weapon = missiles, .shot = salvoTarget},
        {.fault = "seven missiles", .weapon = missiles, .shot = sevenMissiles},
        {.fault = "nine missiles", .weapon = missiles, .shot = sevenMissiles + missile + missile},
        {.fault = "incomplete missile", .weapon = missiles, .shot = sevenMissiles + "|1,2,3"},
        {.fault = "not a number", .weapon = missiles, .shot = sevenMissiles + "|9000,0,0,0,0,0,50000,0,5000,nan"},
        {.fault = "number too large", .weapon = missiles, .shot = sevenMissiles + "|9000,0,0,0,0,0,50000,0,5000,99999999999"},
        {.fault = "comma at the end", .weapon = missiles, .shot = sevenMissiles + missile + ","},
        {.fault = "empty rocket", .weapon = rockets, .shot = ""},
        {.fault = "no tube", .weapon = rockets, .shot = rocketWithoutTube},
        {.fault = "negative tube", .weapon = rockets, .shot = rocketWithoutTube + ",-1"},
        {.fault = "tube doesn't exist", .weapon = rockets, .shot = rocketWithoutTube + ",4"},
        {.fault = "largest integer as tube", .weapon = rockets, .shot = rocketWithoutTube + ",2147483647"},
        {.fault = "additional number", .weapon = rockets, .shot = rocketWithoutTube + ",1,1"},
        {.fault = "additional group", .weapon = rockets, .shot = rocketWithoutTube + ",1|1"},
        {.fault = "fraction as tube", .weapon = rockets, .shot = rocketWithoutTube + ",1.5"},
    };
    const size_t initialObjectCount = CountObjects();
    for (const auto& test : cases) {
        complaints.clear();
        ReplayShot(test.weapon, test.shot);
        Step(5);
        EXPECT_EQ(complaints.size(), 1u) << test.fault;
    }
    EXPECT_EQ(CountObjects(), initialObjectCount);

    // Valid shots still work afterwards.
    complaints.clear();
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
    missiles.targetPos = {0, 0, 50};
    const MissileData missile{._fireVel = {0, 13, 50}, ._startPos = {0, 1.5f, 0}, ._tempTargetPos = {0, 0, 50}, ._gravity = 30};
    const std::string salvo = missiles.SendProjectileStringData(std::vector(8, missile));
    const std::string rocket =
        rockets.SendProjectileStringData({.startPos = {5, 1, 0}, .endPos = {5, 0, 50}, .fireVel = {0, 5, 50}, .bulletTransPos = 1, .gravity = 9});
    const auto fireSalvoAndRocket = [&] {
        ReplayShot(missiles, salvo);
        ReplayShot(rockets, rocket);
        Step(100, 0.05f); // 5 s, until all projectiles and effects have returned to their weapons
    };

    // After the first two rounds, all projectiles and effects exist. The other rounds use them again.
    constexpr int shotsPerRound = 9; // eight missiles and a rocket
    constexpr int roundCount = 1000 / shotsPerRound + 1;
    fireSalvoAndRocket();
    fireSalvoAndRocket();
    const size_t objectCountAfterTwoRounds = CountObjects();
    for (int round = 2; round < roundCount; ++round) fireSalvoAndRocket();
    EXPECT_EQ(CountObjects(), objectCountAfterTwoRounds);
    EXPECT_TRUE(complaints.empty());

    World::DestroyNow(&missiles.object);
    World::DestroyNow(&rockets.object);
    Step(100, 0.05f); // 5 s
    EXPECT_LT(CountObjects(), 10u) << "some projectiles or effects weren't destroyed with their weapon";
}

TEST_F(MissilesTest, LauncherReloadsAndItsMissilesThrowCrate) {
    MissileLauncher& launcher = CreateMissileLauncher();
    constexpr int magazineSize = 2, reserve = 3; // salvos
    launcher.bulletsInMag = 1;
    launcher.totalAmmoCount = reserve;
    launcher.magCapacity = magazineSize;
    launcher.magReloadTime = 1; // s
    GameManager::_gameStatus = GameStatus::Race;
    constexpr float crateHeight = 1; // metres; the centre of the crate
    RigidBody& crate = MakeBox("Bot", {0, crateHeight, 60}, {2, 2, 2}).object.Add<RigidBody>();
    crate.mass = 1500;

    // The launcher can't shoot in the first 2 s.
    Step(50); // 1 s
    launcher.OnClickShoot();
    EXPECT_EQ(launcher.bulletsInMag, 1);
    Step(60); // 2.2 s since the start
    launcher.OnClickShoot();
    EXPECT_EQ(launcher.bulletsInMag, 0);

    // A salvo consists of eight missiles. Reloading the empty magazine takes 1 s.
    Step(45); // 0.9 s since the shot
    EXPECT_EQ(launcher.spawnBulletsCount, 8);
    Step(10); // 1.1 s since the shot
    EXPECT_EQ(launcher.bulletsInMag, magazineSize);
    EXPECT_EQ(launcher.totalAmmoCount, reserve - magazineSize);
    EXPECT_EQ(World::FindComponents<BulletController>().size(), 8u);

    EXPECT_GT(StepAndFindMaxHeight(250, crate), crateHeight + 0.3f);
    EXPECT_TRUE(World::FindComponents<BulletController>().empty());
    EXPECT_FALSE(launcher.missileShotAlready);
}

TEST_F(MissilesTest, LauncherRocketHitsCarAheadButFliesOnlyDuringTheRace) {
    RocketLauncher& launcher = CreateRocketLauncher();
    RigidBody& enemyCar = MakeBox("Bot", {0, 1, 60}, {2, 2, 4}).object.Add<RigidBody>();
    enemyCar.mass = 1500;

    // During the countdown, the rocket appears, but doesn't fly.
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    Step(110); // 2.2 s; the launcher can't shoot in the first 2 s
    launcher.OnClickShoot();
    Step(50); // 1 s
    ASSERT_TRUE(launcher.bulletController);
    EXPECT_NEAR(launcher.bulletController->transform.Position().z, 0, 0.1f);

    GameManager::_gameStatus = GameStatus::Race;
    launcher.OnClickShoot();
    float maxHeight = 0, maxTurningSpeed = 0; // m, radians per second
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
    constexpr float initialDistance = 12; // metres from the bot to the parked car on its right and to the cone on its left
    const Transform& parkedCar = Template::Load("traffic/parked_city_1.json")->Instantiate({initialDistance, 0, 40}, {})->transform;
    const Transform& cone = Template::Load("tracks/loose/cone_1.json")->Instantiate({-initialDistance, 0, 40}, {})->transform;
    GameManager::_gameStatus = GameStatus::Race;
    Step(200); // 4 s; the launcher can't shoot in the first 2 s

    ASSERT_TRUE(handler->weapon);
    handler->weapon->OnClickShoot();
    const Ref<BulletController> sphere = handler->weapon->bulletController;
    ASSERT_TRUE(sphere);
    const float initialSize = sphere->transform.Scale().x;
    Step(60); // 1.2 s; the sphere is rolling towards the bot
    EXPECT_GT(sphere->transform.Scale().x, initialSize * 1.2f);

    Step(90); // 3 s since the shot; the sphere has hit the bot
    EXPECT_LT(parkedCar.Position().x, initialDistance - 2);
    EXPECT_GT(cone.Position().x, -initialDistance + 2);
    Step(200); // 4 s
    EXPECT_FALSE(sphere);
}

TEST_F(MissilesTest, LauncherMissileReachesItsPeakHeightAndLandsOnTarget) {
    BulletController& missile = World::CreateObject("Bullet").Add<BulletController>();
    const struct {
        float distance, peakHeight; // m
    } cases[] = {
        {.distance = 100, .peakHeight = 100 / 4}, // a quarter of the distance
        {.distance = 30, .peakHeight = 20},       // the minimum
    };
    for (const auto& test : cases) {
        const Vector3 target{0, 0, test.distance};
        missile.MissileBulletProjectile({}, target);

        const Vector3 launchVelocity = missile.LaunchVelocity();
        const float peakHeight = launchVelocity.y * launchVelocity.y / (2 * missile.gravity);
        EXPECT_NEAR(peakHeight, test.peakHeight, 0.01f);
        EXPECT_LT(Distance(PositionAfter(missile.FlightTime(), {}, launchVelocity, missile.gravity), target), 0.01f);
    }
}

} // namespace
} // namespace zento
