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
#include "tests/game/combat/OtherCars.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {
namespace {

Vector3 PlaceAfter(Vector3 start, Vector3 velocity, float gravity, float time) { return start + velocity * time - Vector3{0, gravity * time * time / 2, 0}; }

TEST(ArcTest, LaunchesReachTheirTargets) {
    const struct {
        Vector3 start, target, velocity;
    } cases[] = {{{0, 0, 0}, {0, 0, 60}, {}},
                 {{10, 3, -5}, {-40, 12, 80}, {}},
                 {{0, 8, 0}, {50, -6, 0}, {}},
                 {{0, 0, 0}, {30, 0, 40}, {6, 0, -4}},
                 {{0, 1, 0}, {-70, 0, 0}, {0, 2, 9}}};
    constexpr float speed = 45, peak = 5;
    for (const auto& test : cases) {
        Vector3 launch, impact;
        float gravity = 0;
        ASSERT_TRUE(qtl::solve_ballistic_arc_lateral(test.start, speed, test.target, test.velocity, peak, launch, gravity, impact));
        const float time = Vector3{impact.x - test.start.x, 0, impact.z - test.start.z}.Length() / speed;
        EXPECT_LT(Distance(PlaceAfter(test.start, launch, gravity, time), test.target + test.velocity * time), 0.05f);
        EXPECT_NEAR(PlaceAfter(test.start, launch, gravity, time / 2).y, std::max(test.start.y, impact.y) + peak, 0.05f) << "half way";

        Vector3 arcs[2];
        constexpr float pull = 9.81f;
        const bool stands = test.velocity == Vector3{};
        const int count = stands ? qtl::solve_ballistic_arc(test.start, speed, test.target, pull, arcs[0], arcs[1])
                                 : qtl::solve_ballistic_arc(test.start, speed, test.target, test.velocity, pull, arcs[0], arcs[1]);
        ASSERT_EQ(count, 2);
        for (const Vector3& arc : arcs) {
            EXPECT_NEAR(arc.Length(), speed, 0.05f);
            float nearest = 1000;
            for (float at = 0; at < 12; at += 0.002f)
                nearest = std::min(nearest, Distance(PlaceAfter(test.start, arc, pull, at), test.target + test.velocity * at));
            EXPECT_LT(nearest, 0.3f);
        }
    }
    Vector3 launch, other;
    float gravity = 1;
    EXPECT_FALSE(qtl::solve_ballistic_arc_lateral({}, 10, {0, 0, 50}, {0, 0, 20}, 5, launch, gravity, other)) << "it flees faster";
    EXPECT_EQ(gravity, 0);
    EXPECT_EQ(qtl::solve_ballistic_arc({}, 10, {0, 0, 50}, 9.81f, launch, other), 0) << "it is too far";
}

TEST(BlastTest, ForcesByMassAndDistance) {
    const BlastSettings missile{1.5f, 200, 10, 0.125f, 6500, 900}, rocket{7, 200, 10, 1, 6500, 900};
    const struct {
        const BlastSettings& blast;
        float mass, distance, force;
    } cases[] = {{missile, 999, 0, 24975},
                 {missile, 1000, 0, 68725},
                 {missile, 7000, 0, 875},
                 {rocket, 500, 5, 75000},
                 {rocket, 7000, 2, 7000},
                 {BulletController::missileBlast, 500, 5, 112500},
                 {BulletController::rocketBlast, 500, 5, 900000},
                 {BulletController::missileBlast, 3000, 5, 187275}};
    for (const auto& test : cases) EXPECT_NEAR(test.blast.ForceOnBody(test.mass, test.distance), test.force, 0.1f) << test.mass << " kg";
    EXPECT_EQ(ThrownBodies::DampenHighVelocity({-40, 45, 20}), (Vector3{-14, 13, 20}));
}

TEST(ProjectileTextTest, WholeThousandths) {
    EXPECT_EQ(ProjectileText().Add({1.5f, 0.25f, -2}).Add({10, 0, 30.125f}).Add({3.2f, 4.5f, 9.75f}).Add(9.807f).AddInteger(2).Text(),
              "1500,250,-2000,10000,0,30125,3200,4500,9750,9807,2");
    EXPECT_EQ(ProjectileText().Add(4.444f).StartNewGroup().Add(0.0005f).Add(-0.0009f).Add(-1.2345f).Text(), "4444|0,0,-1234");
}

// The weapons of the sample content, on a road.
class MissilesTest : public RaceCarWorld {
public:
    MissilesTest() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        game->isAiControlled = false;
    }
    template <class T> T& MakeWeapon(int id) {
        SceneObject& weapon = *Template::Load(Join("cars/templates/Weapon_", id, ".json"))->Instantiate();
        T& handler = *weapon.Get<T>();
        handler.InitWeapon({.maxAmmoCapacity = 4, .availableAmmo = 4, .availableBulletsInMag = 1, .radiusToEffect = 5});
        handler.temp_AvlAmmo = 4;
        handler.SetEnabled(true);
        Step();
        return handler;
    }
    static std::vector<std::string> Groups(const std::string& text) {
        std::vector<std::string> groups{""};
        for (const char letter : text)
            if (letter == '|') groups.emplace_back();
            else groups.back() += letter;
        return groups;
    }
    static size_t ObjectCount() {
        size_t count = 0;
        for (const Scene* scene : World::Scenes())
            for (SceneObject* root : scene->Roots()) root->ForEachDescendant([&](SceneObject&) { ++count; });
        return count;
    }
};

TEST_F(MissilesTest, ASalvoIsTheSameForEverybodyAndThrowsWhatIsThere) {
    auto& weapon = MakeWeapon<MissileWeapon>(1);
    SceneObject& parked = *Template::Load("traffic/parked_city_1.json")->Instantiate({1, 0, 85}, {});
    Step(200); // it has settled, and is no body any more
    ASSERT_EQ(weapon.muzzlePosArray.size(), 8u);
    const float places[] = {-0.435f, -0.35f, -0.265f, -0.18f, 0.18f, 0.265f, 0.35f, 0.435f};
    for (size_t i = 0; i < 8; ++i) EXPECT_NEAR(weapon.muzzlePosArray[i]->transform.Position().x, places[i], 1e-3f);

    EXPECT_FALSE(weapon.FireBullet()) << "it isn't ready";
    weapon.weaponState = WeaponState::Aiming;
    weapon.temp_AvlBulletsInMag = 1;
    ASSERT_TRUE(weapon.FireBullet());
    EXPECT_FALSE(weapon.FireBullet()) << "the salvo is on its way";
    const auto groups = Groups(weapon.SendProjectileStringData(weapon.missileData));
    ASSERT_EQ(groups.size(), 9u);
    for (size_t i = 0; i < groups.size(); ++i) EXPECT_TRUE(ProjectileGroup::Parse(groups[i], i ? 10 : 3)) << groups[i];
    const auto isThrown = [&] {
        float highest = 0;
        for (int i = 0; i < 200; ++i) {
            Step();
            highest = std::max(highest, parked.transform.Position().y);
        }
        return highest > 0.3f;
    };
    EXPECT_TRUE(isThrown());
    EXPECT_EQ(weapon.spawnBulletsCount, 0);

    Step(500);
    parked.transform.SetPose({1, 0, 85}, {});
    auto& ofAnother = *Template::Load("cars/templates/Weapon_1.json")->Instantiate()->Get<MissileWeapon>(); // the server tells nothing of it
    ofAnother.SetEnabled(true);
    Step();
    ofAnother.StartRoutine(ofAnother.ReceiveProjectileStringData(groups));
    EXPECT_TRUE(isThrown());
}

TEST_F(MissilesTest, ASalvoMeetsWhoDrivesOn) {
    auto& others = World::CreateObject("Others").Add<OtherCars>();
    auto& weapon = MakeWeapon<MissileWeapon>(1);
    for (const Vector3 velocity : {Vector3{0, 0, 30}, Vector3{8, 0, 12}, Vector3{}}) {
        RigidBody& enemy = MakeBox("Bot", {4, 1, 50}, {2, 2, 4}).object.Add<RigidBody>();
        enemy.mass = 1500;
        enemy.usesGravity = false;
        enemy.SetVelocity(velocity);
        others.cars = {&enemy.object};
        weapon.weaponState = WeaponState::Aiming;
        weapon.temp_AvlBulletsInMag = 1;
        ASSERT_TRUE(weapon.FireBullet());
        Step(150);
        EXPECT_GT(enemy.Position().y, 1.2f) << velocity.z << " m/s";
        World::Destroy(&enemy.object);
        Step();
    }
}

TEST_F(MissilesTest, ARocketIsAimedWhenItIsFiredThoughTheTriggerIsHeld) {
    auto& rockets = MakeWeapon<RocketWeapon>(2);
    for (const float turn : {0.0f, 30.0f}) {
        rockets.transform.SetEuler({0, turn, 0});
        rockets.weaponState = WeaponState::BulletCoolDown; // it had no frame to aim in
        rockets.temp_AvlBulletsInMag = 1;
        ASSERT_TRUE(rockets.FireBullet());
        EXPECT_LT(Angle(rockets.rocketData.endPos - rockets.transform.Position(), rockets.transform.Forward()), 3) << turn << " degrees";
    }
}

TEST_F(MissilesTest, HostileTextsAreLeftOut) {
    auto& missiles = MakeWeapon<MissileWeapon>(1);
    auto& rockets = MakeWeapon<RocketWeapon>(2);
    const std::string missile = "|9000,0,0,0,0,0,50000,0,5000,50000", centre = "0,0,50000";
    std::string seven = centre, odd = centre;
    for (int i = 0; i < 7; ++i) seven += missile, odd += missile;
    const std::string rocket = "0,1000,0,0,0,50000,0,5000,50000,9000";
    const std::pair<BaseWeaponHandler*, std::string> texts[] = {{&missiles, ""},
                                                                {&missiles, centre},
                                                                {&missiles, seven},
                                                                {&missiles, seven + missile + missile},
                                                                {&missiles, odd + "|1,2,3"},
                                                                {&missiles, odd + "|9000,0,0,0,0,0,50000,0,5000,nan"},
                                                                {&missiles, odd + "|9000,0,0,0,0,0,50000,0,5000,99999999999"},
                                                                {&missiles, odd + missile + ","},
                                                                {&rockets, ""},
                                                                {&rockets, rocket},
                                                                {&rockets, rocket + ",-1"},
                                                                {&rockets, rocket + ",4"},
                                                                {&rockets, rocket + ",2147483647"},
                                                                {&rockets, rocket + ",1,1"},
                                                                {&rockets, rocket + ",1|1"},
                                                                {&rockets, rocket + ",1.5"}};
    const size_t before = ObjectCount();
    for (const auto& [weapon, text] : texts) {
        complaints.clear();
        weapon->StartRoutine(weapon->ReceiveProjectileStringData(Groups(text)));
        Step(5);
        EXPECT_EQ(complaints.size(), 1u) << text;
    }
    EXPECT_EQ(ObjectCount(), before);
    complaints.clear();
    rockets.StartRoutine(rockets.ReceiveProjectileStringData({rocket + ",3"}));
    Step(10);
    EXPECT_TRUE(rockets.currentBullet->canMove);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(MissilesTest, AThousandShotsLeaveNothingBehind) {
    auto& missiles = MakeWeapon<MissileWeapon>(1);
    auto& rockets = MakeWeapon<RocketWeapon>(2);
    missiles.transform.SetPosition({0, 1, 0});
    rockets.transform.SetPosition({5, 1, 0});
    std::string salvo = "0,0,50000";
    for (int i = 0; i < 8; ++i) salvo += "|30000,0,1500,0,0,0,50000,0,13000,50000";
    size_t settled = 0;
    for (int shot = 0; shot < 1000; shot += 9) {
        missiles.StartRoutine(missiles.ReceiveProjectileStringData(Groups(salvo)));
        rockets.StartRoutine(rockets.ReceiveProjectileStringData({"5000,1000,0,5000,0,50000,0,5000,50000,9000,1"}));
        Step(100, 0.05f);
        if (shot == 9) settled = ObjectCount();
    }
    EXPECT_EQ(ObjectCount(), settled);
    EXPECT_TRUE(complaints.empty());
    World::DestroyNow(&missiles.object);
    World::DestroyNow(&rockets.object);
    Step(100, 0.05f);
    EXPECT_LT(ObjectCount(), 10u) << "the weapons are gone, but not all that was theirs";
}

TEST_F(MissilesTest, LaunchersReloadAndTheirBulletsComeBack) {
    SceneObject& mount = World::CreateObject("Mount");
    auto& handler = mount.Add<WeaponHandler>();
    handler.equippedWeapon = Weapons::MissileLauncher;
    SceneObject& bullet = World::CreateObject("Bullet");
    bullet.SetActive(false);
    MissileLauncher& launcher = World::CreateObject("Launcher", &mount).Add<MissileLauncher>();
    launcher.bulletTrans = &bullet.Add<BulletController>();
    launcher.missileHitPositionParticle = &World::CreateObject("Mark", &mount);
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
    EXPECT_EQ(launcher.bulletsInMag, 1) << "the first shot takes 2 s";
    Step(60);
    launcher.OnClickShoot();
    EXPECT_EQ(launcher.bulletsInMag, 0);
    Step(45);
    EXPECT_EQ(launcher.spawnBulletsCount, 8);
    Step(10);
    EXPECT_EQ(launcher.bulletsInMag, 2);
    EXPECT_EQ(launcher.totalAmmoCount, 1);
    const size_t flying = World::FindComponents<BulletController>().size();
    EXPECT_EQ(flying, 8u);
    float highest = 0;
    for (int i = 0; i < 250; ++i) {
        Step();
        highest = std::max(highest, crate.Position().y);
    }
    EXPECT_GT(highest, 1.3f);
    EXPECT_TRUE(World::FindComponents<BulletController>().empty());
    EXPECT_FALSE(launcher.missileShotAlready);
}

TEST_F(MissilesTest, ALaunchersRocketFliesStraightAndOnlyInARace) {
    SceneObject& mount = World::CreateObject("Mount");
    mount.Add<WeaponHandler>().equippedWeapon = Weapons::RocketLauncher;
    SceneObject& bullet = World::CreateObject("Bullet");
    bullet.SetActive(false);
    bullet.Add<RigidBody>().isKinematic = true;
    bullet.Add<BoxCollider>().isTrigger = true;
    RocketLauncher& launcher = World::CreateObject("Launcher", &mount).Add<RocketLauncher>();
    launcher.bulletTrans = &bullet.Add<BulletController>();
    launcher.bulletsInMag = 3;
    launcher.transform.SetPosition({0, 1, 0});
    RigidBody& car = MakeBox("Bot", {0, 1, 60}, {2, 2, 4}).object.Add<RigidBody>();
    car.mass = 1500;
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    Step(110);
    launcher.OnClickShoot();
    Step(50);
    ASSERT_TRUE(launcher.bulletController);
    EXPECT_NEAR(launcher.bulletController->transform.Position().z, 0, 0.1f) << "the race hasn't begun";
    GameManager::_gameStatus = GameStatus::Race;
    launcher.OnClickShoot();
    float highest = 0, spin = 0;
    for (int i = 0; i < 50; ++i) {
        Step();
        highest = std::max(highest, car.Position().y);
        spin = std::max(spin, car.AngularVelocity().Length());
    }
    EXPECT_GT(highest, 4);
    EXPECT_GT(spin, 3);
    EXPECT_FALSE(launcher.launcherShotAlready || launcher.weaponHandler->weaponShot);
    EXPECT_EQ(World::FindComponents<BulletController>().size(), 1u) << "only the first is still out";
}

// The launcher of the sample content, on a car that stands.
TEST_F(MissilesTest, ASphereGrowsAndDrawsCarsIn) {
    SceneObject& weapon = *Template::Load("cars/templates/Weapon_3.json")->Instantiate();
    auto* handler = weapon.GetInChildren<WeaponHandler>();
    handler->object.SetActive(true);
    MakeBox("Bot", {0, 1, 40}, {2, 2, 4}).object.Add<RigidBody>().mass = 1500;
    const Transform& parked = Template::Load("traffic/parked_city_1.json")->Instantiate({12, 0, 40}, {})->transform;
    const Transform& cone = Template::Load("tracks/loose/cone_1.json")->Instantiate({-12, 0, 40}, {})->transform;
    GameManager::_gameStatus = GameStatus::Race;
    Step(200);
    ASSERT_TRUE(handler->weapon);
    handler->weapon->OnClickShoot();
    const Ref<BulletController> sphere = handler->weapon->bulletController;
    ASSERT_TRUE(sphere);
    const float before = sphere->transform.Scale().x;
    Step(60);
    EXPECT_GT(sphere->transform.Scale().x, before * 1.2f);
    Step(90);
    EXPECT_LT(parked.Position().x, 10);
    EXPECT_GT(cone.Position().x, -10);
    Step(200);
    EXPECT_FALSE(sphere);
}

TEST_F(MissilesTest, TheArcOfALaunchersMissile) {
    BulletController& bullet = World::CreateObject("Bullet").Add<BulletController>();
    const struct { float distance, peak; } cases[] = {{100, 25}, {30, 20}};
    for (const auto& test : cases) {
        bullet.MissileBulletProjectile({}, {0, 0, test.distance});
        const float up = bullet.LaunchVelocity().y;
        EXPECT_NEAR(up * up / (2 * bullet.gravity), test.peak, 0.01f);
        EXPECT_LT(Distance(PlaceAfter({}, bullet.LaunchVelocity(), bullet.gravity, bullet.FlightTime()), {0, 0, test.distance}), 0.01f);
    }
}

} // namespace
} // namespace zento
