/*
 * Fires the two guns in a simulated world and checks ammunition, bullet flight, hit effects and
 * aiming. MakeGun prepares a gun, which is then fired either through FireBullet, which obeys the
 * state of the gun, or through ReplayBurst, which repeats a burst of another racer. Step moves the
 * bullets, and CheckHitEffects reads where they struck. Guns and targets are destroyed between
 * cases, and several tests wait until old effects have ended, because effects left over would
 * count as hits of the next case.
 */
#include "engine/render/Camera.h"
#include "engine/ui/Picture.h"
#include "game/combat/DoubleBarrelWeapon.h"
#include "game/combat/FreeGun.h"
#include "game/combat/GunBullet.h"
#include "game/combat/GunTarget.h"
#include "tests/game/combat/CombatWorld.h"

namespace zento {
namespace {

class GunsTest : public CombatWorld {
public:
    static constexpr int gunIds[] = {4, 5};   // the double-barrelled gun and the free gun
    static constexpr float roofHeight = 1.4f; // metres above the road; guns are mounted on the roof of a car

    // The gun is placed before it is enabled, and one frame runs before it is returned. Init isn't
    // called, so FireBullet still refuses to fire, but ReplayBurst works.
    GunWeapon& MakeGun(int gunId) {
        GunWeapon& gun = InstantiateWeapon<GunWeapon>(gunId);
        gun.InitWeapon({.availableAmmo = 20, .availableBulletsInMag = 10, .magReloadTime = 1, .bulletCoolDownTime = 0.2f});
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

    // Returns the positions of the hit effects that are playing, and checks that none of them is scaled.
    static std::vector<Vector3> CheckHitEffects() {
        std::vector<Vector3> positions;
        for (const ParticlesItemPool* effect : World::FindComponents<ParticlesItemPool>()) {
            // The effects are pooled. Inactive ones are waiting to be used again and still have an
            // old position.
            if (!effect->object.IsActive()) continue;
            positions.push_back(effect->transform.Position());
            EXPECT_NEAR(effect->transform.Scale().x, 1, 1e-3f);
        }
        return positions;
    }
};

TEST_F(GunsTest, GunFiresOnlyWhenReadyAndReloadsWhenEmpty) {
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);
        const int burstSize = gun.maxFireCapacity;
        EXPECT_FALSE(gun.FireBullet()) << "the race hasn't started";

        gun.Init();
        EXPECT_FALSE(gun.FireBullet()) << "the gun isn't ready yet";
        // A frame lasts 0.02 s, and 5 frames are added as a margin. A cooldown of 1 s would give
        // 50 + 5 frames.
        Step(int(gun.initialCooldownTimer / 0.02f) + 5);
        ASSERT_EQ(gun.weaponState, WeaponState::Aiming);

        ASSERT_TRUE(gun.FireBullet());
        Step(10);
        EXPECT_FALSE(gun.FireBullet()) << "the gun is still firing the previous burst";
        ASSERT_TRUE(StepUntilState(gun, WeaponState::BulletCoolDown));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, 10 - burstSize);

        gun.ValidataWeaponData(burstSize, 20); // the server reports that the magazine only holds one more burst
        ASSERT_TRUE(StepUntilState(gun, WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, burstSize);

        ASSERT_TRUE(gun.FireBullet());
        // Arrives while the last burst of the magazine is being fired. The gun must still finish
        // the burst and reload, and only then hold these 7 rounds.
        gun.ValidataWeaponData(7, 0); // 7 rounds for the magazine, and none in reserve
        ASSERT_TRUE(StepUntilState(gun, WeaponState::MagReloading));
        EXPECT_FALSE(gun.FireBullet()) << "the magazine is empty";
        ASSERT_TRUE(StepUntilState(gun, WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, 7);
        EXPECT_EQ(gun.temp_AvlAmmo, 0);

        World::DestroyNow(&gun.object);
    }
}

TEST_F(GunsTest, BulletsOfOpponentsFlyThroughOtherOpponentsAndLiftTheLocalCar) {
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);
        gun.transform.SetPosition({0, roofHeight, -40});
        CarControl& localCar = MakeCar(1);
        // The box is in the line of fire. If it stopped the bullets, the local car would not be
        // lifted.
        SceneObject& otherOpponent = MakeBox("Opponent", {0, 1, -20}, {3, 3, 3}).object; // between the gun and the local car
        Step(30);

        ReplayBurst(gun);
        float maxUpwardSpeed = 0;
        for (int frame = 0; frame < 60; ++frame) {
            Step();
            // The push is short, so the highest speed is kept. At the end of the 60 frames the car
            // may be falling again.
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
            // The gun and the target are turned about the same point on the road, so their
            // positions relative to each other are equal on all slopes. At 8 degrees the target,
            // 45 m ahead, is at a height of about 94.4 m instead of 100.7 m.
            gun.transform.SetPose(Vector3{0, height, 0} + slopeRotation * Vector3{0, roofHeight, 0}, slopeRotation * gun.transform.Rotation());
            const Vector3 targetPosition = Vector3{0, height, 0} + slopeRotation * Vector3{0, 0.7f, 45};
            SceneObject& target = MakeBox("Walls", targetPosition, {1.8f, 1.4f, 4}, {slope, 0, 0}).object;
            Step();

            ReplayBurst(gun);
            Step(20);

            EXPECT_FALSE(CheckHitEffects().empty()) << "gun " << gunId << ", slope " << slope;

            World::DestroyNow(&gun.object);
            World::DestroyNow(&target);
            // Waits for 6 s, so that effects of this case aren't found in the next one.
            Step(300);
        }
}

TEST_F(GunsTest, BulletsHitEnemyStraightAheadWhenTheGunPointsUpOrDown) {
    auto& enemies = World::CreateObject("Others").Add<TestEnemies>();
    for (const int gunId : gunIds)
        for (const float pitch : {-3.0f, 0.0f, 6.0f}) // degrees; positive is down
            for (const float enemyDistance : {12.0f, 50.0f}) {
                GunWeapon& gun = MakeGun(gunId);
                // The barrel doesn't point at the enemy in most cases. At 6 degrees down, a
                // straight shot from 1.4 m would meet the road after about 13 m, so an enemy at 50
                // m is reached only if the bullets are steered towards it.
                gun.transform.SetRotation(Quaternion::FromEuler(pitch, 0, 0));
                SceneObject& enemy = MakeBox("Walls", {0, 0.65f, enemyDistance}, {1.8f, 1.3f, 4}).object;
                enemies.cars = {&enemy};
                Step();

                ReplayBurst(gun);
                Step(20);

                const std::vector<Vector3> hits = CheckHitEffects();
                // The box is 4 m long, so its ends are 2 m from its centre. The other 0.5 m is a
                // margin.
                EXPECT_TRUE(std::ranges::any_of(hits, [&](Vector3 hit) { return std::abs(hit.z - enemyDistance) < 2.5f; }))
                    << "gun " << gunId << ", pitch " << pitch << ", distance " << enemyDistance << " m";

                World::DestroyNow(&gun.object);
                World::DestroyNow(&enemy);
                Step(300);
            }
}

TEST_F(GunsTest, HitEffectsAppearOnTheWallAndNoObjectsRemainAfterThousandShots) {
    constexpr float wallSurface = 40; // metres ahead of the gun
    // The wall is 2 m thick, so its centre is 1 m behind the surface that is hit.
    MakeBox("Walls", {0, 5, wallSurface + 1}, {50, 20, 2});
    for (const int gunId : gunIds) {
        GunWeapon& gun = MakeGun(gunId);

        // The first burst is fired while the gun is shrunk, like the gun of a car that is teleporting.
        gun.transform.SetLocalScale(0.05f);
        ReplayBurst(gun);
        Step(18);
        // CheckHitEffects also proves here that the effects don't take over the small scale of the
        // gun.
        const std::vector<Vector3> hits = CheckHitEffects();
        ASSERT_FALSE(hits.empty());
        for (const Vector3& hit : hits) EXPECT_NEAR(hit.z, wallSurface, 0.5f);
        Step(60);
        // Counted after the first burst, because pooled objects may be created by then. The 18 +
        // 60 frames equal the 78 frames after each later burst, so both counts are taken at the
        // same point.
        const size_t objectCountAfterFirstBurst = CountObjects();

        gun.transform.SetLocalScale(1);
        // Starts with one burst because that one has been fired already. With 5 shots per burst,
        // the loop would run 199 times and bring the total to 1000.
        for (int shotCount = gun.maxFireCapacity; shotCount < 1000; shotCount += gun.maxFireCapacity) {
            ReplayBurst(gun);
            Step(78);
        }
        EXPECT_EQ(CountObjects(), objectCountAfterFirstBurst);

        ReplayBurst(gun);
        // After 5 frames the bullets are still on their way, so they lose their gun in flight and
        // must remove themselves.
        Step(5);
        World::DestroyNow(&gun.object);
        Step(1000);
        EXPECT_TRUE(World::FindComponents<GunBullet>().empty()) << "the gun was destroyed while its bullets were flying";
        EXPECT_TRUE(CheckHitEffects().empty());
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GunsTest, HitPositionIsOnTheSideOfTheVehicleThatFacesTheShot) {
    constexpr float halfWidth = 1, halfLength = 2;
    Transform& vehicle = World::CreateObject("Car").transform;
    // After this turn the length of 4 m lies along x and the width of 2 m along z. A shot from x =
    // 30 therefore hits at 10 + 2 = 12, and one from z = 50 hits at 20 + 1 = 21. The result has
    // the height of the vehicle, even if the shot comes from above.
    vehicle.SetPose({10, 1, 20}, Quaternion::FromEuler(0, 90, 0)); // faces along the x axis

    const struct {
        Vector3 shotOrigin, hitPosition;
    } cases[] = {
        {{30, 5, 20}, {12, 1, 20}},
        {{-9, 0, 20}, {8, 1, 20}},
        {{10, 1, 50}, {10, 1, 21}},
        {{15, 1, 15}, {11, 1, 19}},
    };
    for (const auto& test : cases) {
        const Vector3 hitPosition = BaseBulletHandler::GetHitPosition(vehicle, test.shotOrigin, halfWidth, halfLength);
        EXPECT_LT(Distance(hitPosition, test.hitPosition), 1e-3f);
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

    // An enemy 5 m to the side at 50 m is locked, but one 20 m to the side is not, nor is one 101
    // m ahead. The extra 5 m are added straight ahead, so {5, 0, 50} gives {5, 0, 55}. An enemy
    // behind the car is ignored even if it is nearer, and the first in the list wins at equal
    // distance.
    const struct {
        std::vector<Vector3> enemyPositions;
        bool isLocked;
        Vector3 aimPoint; // 5 m beyond the locked enemy, or 100 m ahead of the car
    } cases[] = {
        {{}, false, {0, 0, 100}},
        {{{5, 0, 50}}, true, {5, 0, 55}},
        {{{20, 0, 50}}, false, {0, 0, 100}},
        {{{0, 0, 101}}, false, {0, 0, 100}},
        {{{0, 0, 60}, {0, 0, -20}}, true, {0, 0, 65}},
        {{{3, 0, 40}, {-3, 0, 40}}, true, {3, 0, 45}},
    };
    for (const auto& test : cases) {
        // Enemies of earlier cases stay in the world, but they can't be locked once they are out
        // of this list.
        enemies.cars.clear();
        for (const Vector3& position : test.enemyPositions) {
            SceneObject& enemy = World::CreateObject("Enemy");
            enemy.transform.SetPosition(position);
            enemies.cars.push_back(&enemy);
        }
        Step();
        EXPECT_LT(Distance(gunTarget.cachedTargetPos, test.aimPoint), 1e-3f);
        EXPECT_EQ(gunTarget.isAutoAim, test.isLocked);
        // The crosshair stays visible without a locked enemy, too.
        EXPECT_TRUE(crossHairImage.IsEnabled());
    }
}

} // namespace
} // namespace zento
