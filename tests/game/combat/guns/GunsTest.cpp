#include "engine/render/Camera.h"
#include "engine/ui/Picture.h"
#include "game/combat/guns/DoubleBarrelWeapon.h"
#include "game/combat/guns/FreeGun.h"
#include "game/combat/guns/GunBullet.h"
#include "game/combat/guns/GunTarget.h"
#include "tests/game/combat/CombatWorld.h"

namespace zento {
namespace {

class GunsTest : public CombatWorld {
public:
    static constexpr int gunIds[] = {4, 5};   // the double-barrelled gun and the free gun
    static constexpr float roofHeight = 1.4f; // metres above the road; guns are mounted on the roof of a car

    // The ammunition of each gun at the start of the race, in rounds.
    static constexpr int magazineSize = 10, initialReserve = 20;

    GunWeapon& MakeGun(int gunId) {
        GunWeapon& gun = InstantiateWeapon<GunWeapon>(gunId);
        gun.InitWeapon({.availableAmmo = initialReserve, .availableBulletsInMag = magazineSize, .magReloadTime = 1, .bulletCoolDownTime = 0.2f});
        gun.transform.SetPosition({0, roofHeight, 0});
        gun.SetEnabled(true);
        Step();
        return gun;
    }

    // Fires a burst as if the race server had reported it for another racer.
    static void ReplayBurst(GunWeapon& gun) { gun.StartRoutine(gun.ReceiveProjectileStringData({""})); }

    // Runs frames until the gun enters this state. Returns false if that takes too long.
    bool StepUntilState(const GunWeapon& gun, WeaponState state) {
        constexpr int maxFrames = 200;
        for (int frame = 0; frame < maxFrames && gun.weaponState != state; ++frame) Step();
        return gun.weaponState == state;
    }

    // Returns the hit effects that are playing.
    static std::vector<const Transform*> FindHitEffects() {
        std::vector<const Transform*> effects;
        for (const ParticlesItemPool* effect : World::FindComponents<ParticlesItemPool>())
            if (effect->object.IsActive()) effects.push_back(&effect->transform);
        return effects;
    }
    static void ExpectNormalSize(const std::vector<const Transform*>& effects) {
        for (const Transform* effect : effects) EXPECT_NEAR(effect->Scale().x, 1, 1e-3f);
    }

    // Waits until the bullets and the hit effects of a destroyed gun have disappeared.
    void StepUntilEffectsAreGone() { Step(300); }
};

TEST_F(GunsTest, GunFiresOnlyWhenReadyAndReloadsWhenEmpty) {
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);
        const int burstSize = gun.maxFireCapacity;

        // The gun must be prepared for the race.
        EXPECT_FALSE(gun.FireBullet()) << "the race hasn't started";
        gun.Init();
        EXPECT_FALSE(gun.FireBullet()) << "the gun isn't ready yet";
        constexpr float frameLength = 0.02f; // s
        const int initialCooldownFrames = int(gun.initialCooldownTimer / frameLength);
        Step(initialCooldownFrames + 5);
        ASSERT_EQ(gun.weaponState, WeaponState::Aiming);

        // The first burst takes its rounds from the full magazine.
        ASSERT_TRUE(gun.FireBullet());
        Step(10);
        EXPECT_FALSE(gun.FireBullet()) << "the gun is still firing the previous burst";
        ASSERT_TRUE(StepUntilState(gun, WeaponState::BulletCoolDown));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, magazineSize - burstSize);

        // The server reports that the magazine only holds one more burst.
        gun.ValidataWeaponData(burstSize, initialReserve);
        ASSERT_TRUE(StepUntilState(gun, WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, burstSize);

        // The second burst empties the magazine. The server reports what the gun has after reloading.
        constexpr int lastRounds = 7, emptyReserve = 0;
        ASSERT_TRUE(gun.FireBullet());
        gun.ValidataWeaponData(lastRounds, emptyReserve);
        ASSERT_TRUE(StepUntilState(gun, WeaponState::MagReloading));
        EXPECT_FALSE(gun.FireBullet()) << "the magazine is empty";
        ASSERT_TRUE(StepUntilState(gun, WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, lastRounds);
        EXPECT_EQ(gun.temp_AvlAmmo, emptyReserve);

        World::DestroyNow(&gun.object);
    }
}

TEST_F(GunsTest, BulletsOfOpponentsFlyThroughOtherOpponentsAndLiftTheLocalCar) {
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);
        gun.transform.SetPosition({0, roofHeight, -40});
        CarControl& localCar = MakeCar(1);
        SceneObject& otherOpponent = MakeBox("Opponent", {0, 1, -20}, {3, 3, 3}).object; // between the gun and the local car

        Step(30); // the local car settles on its wheels
        ReplayBurst(gun);
        float maxUpwardSpeed = 0; // m/s
        for (int frame = 0; frame < 60; ++frame) {
            Step();
            maxUpwardSpeed = std::max(maxUpwardSpeed, body->Velocity().y);
        }

        EXPECT_GT(maxUpwardSpeed, 0.3f) << "gun " << gunId;

        World::DestroyNow(&gun.object);
        World::DestroyNow(&localCar.object);
        World::DestroyNow(&otherOpponent);
    }
}

TEST_F(GunsTest, BulletsHitCarAheadOnLevelAndSlopingRoads) {
    constexpr float height = 100; // metres above the road, so that bullets can't hit anything but the target
    for (const int gunId : gunIds)
        for (const float slope : {0.0f, -8.0f, 8.0f}) { // degrees; positive is downhill
            const Quaternion slopeRotation = Quaternion::FromEuler(slope, 0, 0);
            GunWeapon& gun = MakeGun(gunId);
            gun.transform.SetPose(Vector3{0, height, 0} + slopeRotation * Vector3{0, roofHeight, 0}, slopeRotation * gun.transform.Rotation());
            const Vector3 targetPosition = Vector3{0, height, 0} + slopeRotation * Vector3{0, 0.7f, 45};
            SceneObject& target = MakeBox("Walls", targetPosition, {1.8f, 1.4f, 4}, {slope, 0, 0}).object;
            Step();

            ReplayBurst(gun);
            Step(20); // 0.4 s; the burst has reached the target

            const auto hitEffects = FindHitEffects();
            EXPECT_FALSE(hitEffects.empty()) << "gun " << gunId << ", slope " << slope;
            ExpectNormalSize(hitEffects);

            World::DestroyNow(&gun.object);
            World::DestroyNow(&target);
            StepUntilEffectsAreGone();
        }
}

TEST_F(GunsTest, BulletsHitEnemyStraightAheadWhenTheGunPointsUpOrDown) {
    constexpr float enemyLength = 4; // m
    auto& enemies = World::CreateObject("Others").Add<TestEnemies>();
    for (const int gunId : gunIds)
        for (const float pitch : {-3.0f, 0.0f, 6.0f}) // degrees; positive is down
            for (const float enemyDistance : {12.0f, 50.0f}) {
                GunWeapon& gun = MakeGun(gunId);
                gun.transform.SetRotation(Quaternion::FromEuler(pitch, 0, 0));
                SceneObject& enemy = MakeBox("Walls", {0, 0.65f, enemyDistance}, {1.8f, 1.3f, enemyLength}).object;
                enemies.cars = {&enemy};
                Step();

                ReplayBurst(gun);
                Step(20); // 0.4 s; the burst has reached the enemy

                const auto hitEffects = FindHitEffects();
                const auto isAtEnemy = [&](const Transform* effect) {
                    const float distanceFromCentre = std::abs(effect->Position().z - enemyDistance);
                    return distanceFromCentre < enemyLength / 2 + 0.5f;
                };
                EXPECT_TRUE(std::ranges::any_of(hitEffects, isAtEnemy)) << "gun " << gunId << ", pitch " << pitch << ", distance " << enemyDistance << " m";
                ExpectNormalSize(hitEffects);

                World::DestroyNow(&gun.object);
                World::DestroyNow(&enemy);
                StepUntilEffectsAreGone();
            }
}

TEST_F(GunsTest, BulletsHitEnemyWhoDrivesAcrossTheLineOfFire) {
    constexpr float speed = 40;      // m/s
    constexpr float enemyLength = 4; // m
    auto& enemies = World::CreateObject("Others").Add<TestEnemies>();
    for (const int gunId : gunIds)
        for (const float yaw : {0.0f, 15.0f, -30.0f}) // degrees
            for (const float initialDistance : {20.0f, 60.0f}) {
                GunWeapon& gun = MakeGun(gunId);
                SceneObject& enemy = MakeBox("Walls", {0, 0.65f, initialDistance}, {1.8f, 1.3f, enemyLength}, {0, yaw, 0}).object;
                RigidBody& body = enemy.Add<RigidBody>();
                body.isKinematic = true;
                body.kinematicVelocity = enemy.transform.Forward() * speed;
                enemies.cars = {&enemy};
                Step();

                ReplayBurst(gun);
                bool isHit = false;
                for (int frame = 0; frame < 50; ++frame) {
                    enemy.transform.SetPosition(enemy.transform.Position() + body.kinematicVelocity * Time::Delta());
                    Step();
                    for (const Transform* effect : FindHitEffects()) isHit |= Distance(effect->Position(), enemy.transform.Position()) < enemyLength;
                }
                EXPECT_TRUE(isHit) << "gun " << gunId << ", yaw " << yaw << ", distance " << initialDistance << " m";

                World::DestroyNow(&gun.object);
                World::DestroyNow(&enemy);
                StepUntilEffectsAreGone();
            }
}

TEST_F(GunsTest, HitEffectsAppearOnTheWallAndNoObjectsRemainAfterThousandShots) {
    constexpr float wallSurface = 40; // metres ahead of the gun
    // A burst reaches the wall in 18 frames. After 60 more frames, all bullets and hit effects have returned to the gun.
    constexpr int framesUntilHit = 18, framesUntilReturn = 60;
    MakeBox("Walls", {0, 5, wallSurface + 1}, {50, 20, 2});
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);

        // The first burst is fired while the gun is shrunk, like the gun of a car that is teleporting.
        gun.transform.SetLocalScale(0.05f);
        ReplayBurst(gun);
        Step(framesUntilHit);
        const auto hitEffects = FindHitEffects();
        ASSERT_FALSE(hitEffects.empty());
        for (const Transform* effect : hitEffects) EXPECT_NEAR(effect->Position().z, wallSurface, 0.5f);
        ExpectNormalSize(hitEffects);
        Step(framesUntilReturn);
        const size_t objectCountAfterFirstBurst = CountObjects();

        // All further bursts use the same bullets and effects again.
        gun.transform.SetLocalScale(1);
        for (int shotCount = gun.maxFireCapacity; shotCount < 1000; shotCount += gun.maxFireCapacity) {
            ReplayBurst(gun);
            Step(framesUntilHit + framesUntilReturn);
        }
        EXPECT_EQ(CountObjects(), objectCountAfterFirstBurst);

        // If the gun is destroyed while its bullets are flying, they disappear, too.
        ReplayBurst(gun);
        Step(5);
        World::DestroyNow(&gun.object);
        Step(1000); // 20 s
        EXPECT_TRUE(World::FindComponents<GunBullet>().empty());
        EXPECT_TRUE(FindHitEffects().empty());
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GunsTest, HitPositionIsOnTheSideOfTheVehicleThatFacesTheShot) {
    constexpr float halfWidth = 1, halfLength = 2;
    const Vector3 centre{10, 1, 20};
    Transform& vehicle = World::CreateObject("Car").transform;
    vehicle.SetPose(centre, Quaternion::FromEuler(0, 90, 0)); // faces along the x axis

    const struct {
        const char* side;
        Vector3 shotOrigin, hitPosition; // relative to the centre of the vehicle
    } cases[] = {
        {.side = "front", .shotOrigin = {20, 4, 0}, .hitPosition = {halfLength, 0, 0}},
        {.side = "back", .shotOrigin = {-19, -1, 0}, .hitPosition = {-halfLength, 0, 0}},
        {.side = "left", .shotOrigin = {0, 0, 30}, .hitPosition = {0, 0, halfWidth}},
        {.side = "right, diagonally from the front", .shotOrigin = {5, 0, -5}, .hitPosition = {halfWidth, 0, -halfWidth}},
    };
    for (const auto& test : cases) {
        const Vector3 hitPosition = BaseBulletHandler::GetHitPosition(vehicle, centre + test.shotOrigin, halfWidth, halfLength);
        EXPECT_LT(Distance(hitPosition, centre + test.hitPosition), 1e-3f) << test.side;
    }
}

TEST_F(GunsTest, CrosshairLocksOnToNearestEnemyAhead) {
    auto& enemies = World::CreateObject("Others").Add<TestEnemies>();
    GunTarget& gunTarget = World::CreateObject("Sight").Add<GunTarget>();
    gunTarget.weapon = &World::CreateObject("Weapon").Add<BaseWeaponHandler>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetEuler({-6, 0, 0}); // looks slightly up
    gunTarget.cam = &camera;
    const Picture& crossHairImage = gunTarget.object.Add<Picture>();
    gunTarget.crossHair = &gunTarget.object;
    gunTarget.carTransform = &World::CreateObject("Car");

    // The car is at the origin and faces along the z axis. The crosshair can lock on to enemies up to 100 m away and up to 10 degrees to the side.
    constexpr float lead = 5; // metres from the locked enemy to the point to aim at
    const Vector3 straightAhead{0, 0, 100};
    const struct {
        const char* situation;
        std::vector<Vector3> enemyPositions;
        bool isLocked;
        Vector3 aimPoint;
    } cases[] = {
        {.situation = "no enemy", .enemyPositions = {}, .isLocked = false, .aimPoint = straightAhead},
        {.situation = "6 degrees to the side", .enemyPositions = {{5, 0, 50}}, .isLocked = true, .aimPoint = {5, 0, 50 + lead}},
        {.situation = "22 degrees to the side", .enemyPositions = {{20, 0, 50}}, .isLocked = false, .aimPoint = straightAhead},
        {.situation = "too far away", .enemyPositions = {{0, 0, 101}}, .isLocked = false, .aimPoint = straightAhead},
        {.situation = "a nearer enemy behind", .enemyPositions = {{0, 0, 60}, {0, 0, -20}}, .isLocked = true, .aimPoint = {0, 0, 60 + lead}},
        {.situation = "two equally near enemies", .enemyPositions = {{3, 0, 40}, {-3, 0, 40}}, .isLocked = true, .aimPoint = {3, 0, 40 + lead}},
    };
    for (const auto& test : cases) {
        enemies.cars.clear();
        for (const Vector3& position : test.enemyPositions) {
            SceneObject& enemy = World::CreateObject("Enemy");
            enemy.transform.SetPosition(position);
            enemies.cars.push_back(&enemy);
        }
        Step();
        EXPECT_LT(Distance(gunTarget.cachedTargetPos, test.aimPoint), 1e-3f) << test.situation;
        EXPECT_EQ(gunTarget.isAutoAim, test.isLocked) << test.situation;
        EXPECT_TRUE(crossHairImage.IsEnabled()) << test.situation;
    }
}

} // namespace
} // namespace zento
