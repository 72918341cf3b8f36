#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "engine/ui/Label.h"
#include "game/core/SimplePool.h"
#include "game/devtools/prototypes/InCameraDetector.h"
#include "game/devtools/prototypes/MissileExplosionTest.h"
#include "game/devtools/prototypes/ProjectileMotionTest.h"
#include "game/devtools/prototypes/QtlProjectiler.h"
#include "game/devtools/prototypes/TurretMissle.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class PrototypesTest : public TestWorld {
public:
    static SceneObject& Make(const char* json) { return *Template::FromJson(json, "the test")->Instantiate(); }
    void Press(const std::string& key) {
        Input::SimulateKey(key, true);
        Step();
        Input::SimulateKey(key, false);
    }
    static std::vector<QtlBallisticMotion*> Projectiles() { return World::FindComponents<QtlBallisticMotion>(); }
};

TEST_F(PrototypesTest, CountsAnImpressionForEachTwoSecondsInView) {
    SceneObject& camera = Make(R"({"name": "Camera", "position": [0, 0, -8], "components": [{"type": "Camera"}]})");
    SceneObject& object = World::CreateObject("Board");
    object.Add<MeshView>().SetMesh(MeshData::Box({1, 1, 1}));
    auto& board = object.Add<InCameraDetector>();
    Step(95);
    EXPECT_EQ(board.impressionCount, 0);
    camera.transform.SetRotation(Quaternion::FromEuler(27, 0, 0)); // it is at the picture's rim
    Step(2);
    camera.transform.SetRotation({});
    Step(95);
    EXPECT_EQ(board.impressionCount, 0) << "the look was broken off";
    Step(110);
    EXPECT_EQ(board.impressionCount, 2);
    camera.transform.SetPose({0, 0, 8}, Quaternion::FromEuler(0, 180, 0));
    Step(150);
    EXPECT_EQ(board.impressionCount, 2) << "from its back";
}

TEST_F(PrototypesTest, VolleysMeetTheirTargetInTime) {
    for (const bool isLateral : {true, false}) {
        SceneObject& scene = Make(R"({"name": "Range", "children": [
            {"name": "Shot", "active": false, "components": [{"type": "QtlBallisticMotion"}]},
            {"name": "Target", "position": [0, 0, 20], "components": [{"type": "QtlProtectileTarget", "aimPos": "."}]},
            {"name": "Launcher", "components": [{"type": "QtlProjectiler", "projPrefab": "../Shot", "muzzleTrans": ".", "muzzleToFirePos": ["."],
                "curTarget": "../Target", "projMaxFireCount": 3, "projSpeed": 18}]}]})");
        auto& launcher = *scene.Find("Launcher")->Get<QtlProjectiler>();
        launcher.freezedAimMode = isLateral;
        Press("space");
        std::vector<Vector3> velocities{launcher.fireVel};
        EXPECT_EQ(launcher.firedCount, 2);
        Step(8);
        EXPECT_EQ(launcher.firedCount, 2) << "0.2 s from shot to shot";
        Step(4);
        EXPECT_EQ(launcher.firedCount, 1);
        velocities.push_back(launcher.fireVel);
        EXPECT_EQ(velocities[0].y == velocities[1].y, isLateral) << "low and high by turns";
        Step(12);
        EXPECT_EQ(Projectiles().size(), 3u);
        float nearest = 100;
        for (int i = 0; i < 400 && !Projectiles().empty(); ++i, Step())
            for (const QtlBallisticMotion* shot : Projectiles()) nearest = std::min(nearest, Distance(shot->transform.Position(), {0, 0, 20}));
        EXPECT_TRUE(Projectiles().empty());
        EXPECT_LT(nearest, 1);
        World::DestroyNow(&scene);
    }
}

TEST_F(PrototypesTest, FindsTheEdgeOfACarTowardsABlast) {
    Transform& car = World::CreateObject("Car").transform;
    const struct {
        float heading;
        Vector3 blast, edge;
    } cases[] = {{0, {0, 0, 5}, {0, 0, 2.15f}},   {0, {5, 0, 0}, {0.9f, 0, 0}},      {0, {0, 0, -5}, {0, 0, -2.15f}},        {90, {5, 0, 0}, {2.15f, 0, 0}},
                 {0, {5, 0, 5}, {0.9f, 0, 0.9f}}, {0, {1, 0, 5}, {0.43f, 0, 2.15f}}, {180, {-1, 0, -5}, {-0.43f, 0, -2.15f}}};
    for (const auto& test : cases) {
        car.SetRotation(Quaternion::FromEuler(0, test.heading, 0));
        EXPECT_LT(Distance(MissileExplosionTest::OutlinePointTowards(car, test.blast), test.edge), 0.01f)
            << test.blast.x << ", " << test.blast.z << " at " << test.heading;
    }
}

TEST_F(PrototypesTest, LaunchesLandOnTheirTarget) {
    auto& missile = *Make(R"({"name": "Missile", "components": [{"type": "RigidBody"}, {"type": "ProjectileMotionTest"}]})").Get<ProjectileMotionTest>();
    Transform& aim = World::CreateObject("Aim").transform;
    for (const float height : {0.0f, 10.0f, 40.0f}) { // the last is above the usual top
        aim.SetPosition({30, height, -12});
        const Vector3 launch = missile.CalculateLaunchVelocity(aim);
        const float time = 30 / launch.x;
        EXPECT_LT(Distance(launch * time + Vector3{0, missile.gravity * time * time / 2, 0}, aim.Position()), 0.01f) << height;
    }
    Step();
    Transform& flown = World::CreateObject("Flown").transform;
    missile.SimulateProjectileCR(flown, {0, 1, 0}, {30, 4, -12});
    EXPECT_LT(Distance(flown.Position(), {30, 4, -12}), 1);
    missile.gravity = 0;
    missile.SimulateProjectileCR(flown, {0, 1, 0}, {30, 4, -12});
    EXPECT_EQ(Distance(flown.Position(), {0, 1, 0}), 0) << "without gravity, it would fly for ever";
}

TEST_F(PrototypesTest, TurretKeepsItsAimWhenTheTargetIsTooFar) {
    SceneObject& scene = Make(R"({"name": "Range", "children": [
        {"name": "Bullet", "active": false, "components": [{"type": "RigidBody"}]}, {"name": "Target", "position": [0, 0, 15]},
        {"name": "Turret", "components": [{"type": "TurretMissle", "bulletPrefab": "../Bullet", "muzzlePos": "Base", "targetTrans": "../Target", "turretBase": "Base"}],
         "children": [{"name": "Base"}]}]})");
    const Transform& base = scene.Find("Turret/Base")->transform;
    Press("space");
    const float aimed = base.Euler().x;
    EXPECT_NEAR(aimed, 360 - 18.8f, 0.2f);
    scene.Find("Target")->transform.SetPosition({0, 0, 80});
    Step(15);
    Press("space");
    EXPECT_EQ(base.Euler().x, aimed);
    Step(15);
    EXPECT_EQ(World::FindComponents<RigidBody>().size(), 2u) << "it fires all the same";
}

TEST_F(PrototypesTest, BulletsComeBackToTheirPool) {
    Make(R"({"name": "Range", "children": [{"name": "Idle"}, {"name": "InUse"},
        {"name": "Bullet", "active": false, "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "SphereCollider"}, {"type": "BulletObject"}]},
        {"name": "Wall", "position": [0, 0, 20], "components": [{"type": "BoxCollider", "size": [60, 60, 1]}]},
        {"name": "Thrower", "components": [{"type": "SimplePoolDemo", "prePoolTrans": "../Idle", "onPoolTrans": "../InUse", "bulletPrefab": "../Bullet", "grenadePrefab": "../Bullet"}]}]})");
    SceneObject& used = *World::Find("Range/InUse");
    SimplePool<Transform>& pool = SimplePoolHelper::GetPool<Transform>("Bullets");
    EXPECT_EQ(pool.IdleCount(), 1);
    Press("b");
    EXPECT_EQ(used.ChildCount(), 1);
    Step(20);
    EXPECT_EQ(used.ChildCount(), 0) << "it hit the wall";
    World::DestroyNow(World::Find("Range/Wall"));
    Press("b");
    Step(230);
    EXPECT_EQ(used.ChildCount(), 1);
    Step(30);
    EXPECT_EQ(used.ChildCount(), 0) << "after 5 s";
    EXPECT_EQ(pool.IdleCount(), 1);
    World::DestroyNow(World::Find("Range"));
    EXPECT_EQ(pool.IdleCount(), 0);
}

TEST_F(PrototypesTest, SaysWhichSceneCouldNotBeLoaded) {
    SceneObject& list = Make(R"({"name": "List", "components": [{"type": "Label"}, {"type": "SceneOpener", "message": "."}]})");
    list.Components()[1]->CallOperation("Open", "nowhere_demo");
    Step(3);
    EXPECT_EQ(list.Get<Label>()->Text(), "nowhere_demo could not be loaded; the log says why.");
    EXPECT_EQ(complaints.size(), 1u);
}

} // namespace
} // namespace zento
