#include "engine/render/Camera.h"
#include "engine/ui/Picture.h"
#include "game/combat/DoubleBarrelWeapon.h"
#include "game/combat/FreeGun.h"
#include "game/combat/GunBullet.h"
#include "game/combat/GunTarget.h"
#include "tests/game/combat/OtherCars.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {
namespace {

// The guns of the sample content, on a road; they aim at what is 40 m ahead.
class GunsTest : public RaceCarWorld {
public:
    GunsTest() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        game->isAiControlled = false;
    }
    GunWeapon& MakeGun(int id) {
        GunWeapon& gun = *Template::Load(Join("cars/templates/Weapon_", id, ".json"))->Instantiate()->Get<GunWeapon>();
        gun.InitWeapon({.availableAmmo = 20, .availableBulletsInMag = 10, .magReloadTime = 1, .bulletCoolDownTime = 0.2f});
        gun.transform.SetPosition({0, 1.4f, 0}); // as high as a roof
        gun.SetEnabled(true);
        Step();
        return gun;
    }
    // As another racer's client tells of a shot.
    static void Replay(GunWeapon& gun) { gun.StartRoutine(gun.ReceiveProjectileStringData({""})); }
    static std::vector<Vector3> HitsShown() {
        std::vector<Vector3> places;
        for (ParticlesItemPool* hit : World::FindComponents<ParticlesItemPool>())
            if (hit->object.IsActive()) {
                places.push_back(hit->transform.Position());
                EXPECT_NEAR(hit->transform.Scale().x, 1, 1e-3f);
            }
        return places;
    }
    static size_t ObjectCount() {
        size_t count = 0;
        for (const Scene* scene : World::Scenes())
            for (SceneObject* root : scene->Roots()) root->ForEachDescendant([&](SceneObject&) { ++count; });
        return count;
    }
};

TEST_F(GunsTest, RoundsPausesAndReloads) {
    for (const int id : {4, 5}) {
        GunWeapon& gun = MakeGun(id);
        const int burst = gun.maxFireCapacity;
        EXPECT_FALSE(gun.FireBullet()) << "the race has not begun";
        gun.Init();
        EXPECT_FALSE(gun.FireBullet()) << "it isn't ready";
        Step(int(gun.initialCooldownTimer / 0.02f) + 5);
        ASSERT_EQ(gun.weaponState, WeaponState::Aiming);
        ASSERT_TRUE(gun.FireBullet());
        Step(10);
        EXPECT_FALSE(gun.FireBullet()) << "the burst is on its way";
        const auto until = [&](WeaponState state) {
            for (int i = 0; i < 200 && gun.weaponState != state; ++i) Step();
            return gun.weaponState == state;
        };
        ASSERT_TRUE(until(WeaponState::BulletCoolDown));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, 10 - burst);
        gun.ValidataWeaponData(burst, 20);
        ASSERT_TRUE(until(WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, burst);

        ASSERT_TRUE(gun.FireBullet());
        gun.ValidataWeaponData(7, 0); // the last ones
        ASSERT_TRUE(until(WeaponState::MagReloading));
        EXPECT_FALSE(gun.FireBullet()) << "it is empty";
        ASSERT_TRUE(until(WeaponState::Aiming));
        EXPECT_EQ(gun.temp_AvlBulletsInMag, 7);
        EXPECT_EQ(gun.temp_AvlAmmo, 0);
        World::DestroyNow(&gun.object);
    }
}

TEST_F(GunsTest, AnothersShotsThrowTheLocalCarAndPassOtherRacers) {
    for (const int id : {4, 5}) {
        GunWeapon& gun = MakeGun(id);
        gun.transform.SetPosition({0, 1.4f, -40});
        CarControl& target = MakeCar(1);
        SceneObject& other = MakeBox("Opponent", {0, 1, -20}, {3, 3, 3}).object;
        Step(30);
        Replay(gun);
        float lift = 0;
        for (int i = 0; i < 60; ++i) {
            Step();
            lift = std::max(lift, body->Velocity().y);
        }
        EXPECT_GT(lift, 0.3f) << id;
        World::DestroyNow(&gun.object);
        World::DestroyNow(&target.object);
        World::DestroyNow(&other);
    }
}

TEST_F(GunsTest, BulletsReachACarAheadOnTheLevelAndOnASlope) {
    for (const int id : {4, 5})
        for (const float slope : {0.0f, -8.0f, 8.0f}) { // degrees, down the way when positive
            const Quaternion way = Quaternion::FromEuler(slope, 0, 0);
            constexpr float above = 100; // m, so that only the car is in the way
            GunWeapon& gun = MakeGun(id);
            gun.transform.SetPose(Vector3{0, above, 0} + way * Vector3{0, 1.4f, 0}, way * gun.transform.Rotation());
            SceneObject& target = MakeBox("Walls", Vector3{0, above, 0} + way * Vector3{0, 0.7f, 45}, {1.8f, 1.4f, 4}, {slope, 0, 0}).object;
            Step();
            Replay(gun);
            Step(20);
            EXPECT_FALSE(HitsShown().empty()) << id << " at " << slope;
            World::DestroyNow(&gun.object);
            World::DestroyNow(&target);
            Step(300);
        }
}

TEST_F(GunsTest, WhoIsStraightAheadIsHitHoweverTheNoseRisesOrDips) {
    auto& others = World::CreateObject("Others").Add<OtherCars>();
    for (const int id : {4, 5})
        for (const float nose : {-3.0f, 0.0f, 6.0f}) // degrees
            for (const float ahead : {12.0f, 50.0f}) {
                GunWeapon& gun = MakeGun(id);
                gun.transform.SetRotation(Quaternion::FromEuler(nose, 0, 0));
                SceneObject& target = MakeBox("Walls", {0, 0.65f, ahead}, {1.8f, 1.3f, 4}).object;
                others.cars = {&target};
                Step();
                Replay(gun);
                Step(20);
                const auto hits = HitsShown();
                EXPECT_TRUE(std::ranges::any_of(hits, [&](Vector3 hit) { return std::abs(hit.z - ahead) < 2.5f; }))
                    << id << ", nose " << nose << ", " << ahead << " m";
                World::DestroyNow(&gun.object);
                World::DestroyNow(&target);
                Step(300);
            }
}

TEST_F(GunsTest, HitsAreShownWhereTheyAreAndAThousandLeaveNothingBehind) {
    MakeBox("Walls", {0, 5, 41}, {50, 20, 2});
    for (const int id : {4, 5}) {
        GunWeapon& gun = MakeGun(id);
        size_t settled = 0;
        for (int shot = 0; shot < 1000; shot += gun.maxFireCapacity) {
            gun.transform.SetLocalScale(shot == 0 ? 0.05f : 1); // as a car in a teleport
            Replay(gun);
            Step(18);
            if (shot == 0) {
                const auto hits = HitsShown();
                ASSERT_FALSE(hits.empty());
                for (const Vector3& hit : hits) EXPECT_NEAR(hit.z, 40, 0.5f);
            }
            Step(60);
            if (shot == 0) settled = ObjectCount();
        }
        EXPECT_EQ(ObjectCount(), settled);
        Replay(gun);
        Step(5);
        World::DestroyNow(&gun.object);
        Step(1000);
        EXPECT_TRUE(World::FindComponents<GunBullet>().empty()) << "its car has left while they flew";
        EXPECT_TRUE(HitsShown().empty());
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GunsTest, WhereAVehiclesOutlineIsHit) {
    Transform& vehicle = World::CreateObject("Car").transform;
    vehicle.SetPose({10, 1, 20}, Quaternion::FromEuler(0, 90, 0)); // its length along x
    const struct {
        Vector3 from, hit;
    } cases[] = {{{30, 5, 20}, {12, 1, 20}}, {{-9, 0, 20}, {8, 1, 20}}, {{10, 1, 50}, {10, 1, 21}}, {{15, 1, 15}, {11, 1, 19}}};
    for (const auto& test : cases) EXPECT_LT(Distance(BaseBulletHandler::GetHitPosition(vehicle, test.from, 1, 2), test.hit), 1e-3f);
}

TEST_F(GunsTest, SightsHoldTheNearestEnemyAhead) {
    auto& others = World::CreateObject("Others").Add<OtherCars>();
    GunTarget& sight = World::CreateObject("Sight").Add<GunTarget>();
    sight.weapon = &World::CreateObject("Weapon").Add<BaseWeaponHandler>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetEuler({-6, 0, 0}); // uphill
    sight.cam = &camera;
    Picture& image = sight.object.Add<Picture>();
    sight.crossHair = &sight.object;
    sight.carTransform = &World::CreateObject("Car");
    const struct {
        std::vector<Vector3> enemies;
        bool isHeld;
        Vector3 aim;
    } cases[] = {{{}, false, {0, 0, 100}},
                 {{{5, 0, 50}}, true, {5, 0, 55}},
                 {{{20, 0, 50}}, false, {0, 0, 100}},
                 {{{0, 0, 101}}, false, {0, 0, 100}},
                 {{{0, 0, 60}, {0, 0, -20}}, true, {0, 0, 65}},
                 {{{3, 0, 40}, {-3, 0, 40}}, true, {3, 0, 45}}};
    for (const auto& test : cases) {
        others.cars.clear();
        for (const Vector3& place : test.enemies) others.cars.emplace_back(&World::CreateObject("Enemy"))->transform.SetPosition(place);
        Step();
        EXPECT_LT(Distance(sight.cachedTargetPos, test.aim), 1e-3f);
        EXPECT_EQ(sight.isAutoAim, test.isHeld);
        EXPECT_TRUE(image.IsEnabled());
    }
}

} // namespace
} // namespace zento
