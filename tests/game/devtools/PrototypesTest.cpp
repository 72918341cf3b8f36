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
    static SceneObject& CreateFromJson(const char* json) { return *Template::FromJson(json, "the test")->Instantiate(); }
    void PressKey(const std::string& key) {
        Input::SimulateKey(key, true);
        Step();
        Input::SimulateKey(key, false);
    }
};

TEST_F(PrototypesTest, InCameraDetectorCountsAnImpressionForEachTwoSecondsInView) {
    SceneObject& camera = CreateFromJson(R"({"name": "Camera", "position": [0, 0, -8], "components": [{"type": "Camera"}]})");
    SceneObject& boardObject = World::CreateObject("Board");
    boardObject.Add<MeshView>().SetMesh(MeshData::Box({1, 1, 1}));
    auto& board = boardObject.Add<InCameraDetector>();

    // A short look away starts the two seconds again.
    Step(95);
    EXPECT_EQ(board.impressionCount, 0);
    camera.transform.SetRotation(Quaternion::FromEuler(27, 0, 0)); // the board is now at the edge of the screen
    Step(2);
    camera.transform.SetRotation({});
    Step(95);
    EXPECT_EQ(board.impressionCount, 0);
    Step(110);
    EXPECT_EQ(board.impressionCount, 2);

    // The back of the board doesn't count.
    camera.transform.SetPose({0, 0, 8}, Quaternion::FromEuler(0, 180, 0));
    Step(150);
    EXPECT_EQ(board.impressionCount, 2);
}

TEST_F(PrototypesTest, QtlProjectilerFiresASeriesThatHitsItsTarget) {
    for (const bool hasFixedSpeed : {true, false}) {
        SceneObject& scene = CreateFromJson(R"({"name": "Range", "children": [
            {"name": "Projectile", "active": false, "components": [{"type": "QtlBallisticMotion"}]},
            {"name": "Target", "position": [0, 0, 20], "components": [{"type": "QtlProtectileTarget", "aimPos": "."}]},
            {"name": "Launcher", "components": [{"type": "QtlProjectiler", "projPrefab": "../Projectile", "muzzleTrans": ".", "muzzleToFirePos": ["."],
                "curTarget": "../Target", "projMaxFireCount": 3, "projSpeed": 18}]}]})");
        const Vector3 targetPosition{0, 0, 20};
        auto& launcher = *scene.Find("Launcher")->Get<QtlProjectiler>();
        launcher.freezedAimMode = hasFixedSpeed;
        const auto& projectilesLeft = launcher.firedCount; // its name is misleading

        PressKey("space");
        const Vector3 firstVelocity = launcher.fireVel;
        EXPECT_EQ(projectilesLeft, 2);
        Step(8);
        EXPECT_EQ(projectilesLeft, 2); // there are 0.2 s between two projectiles
        Step(4);
        EXPECT_EQ(projectilesLeft, 1);

        // Without a fixed speed, low and high arcs take turns.
        const Vector3 secondVelocity = launcher.fireVel;
        const bool isSameArc = firstVelocity.y == secondVelocity.y;
        EXPECT_EQ(isSameArc, hasFixedSpeed);

        Step(12);
        const auto findProjectiles = [] { return World::FindComponents<QtlBallisticMotion>(); };
        EXPECT_EQ(findProjectiles().size(), 3u);
        float minDistance = 100; // m between the target and any projectile
        for (int i = 0; i < 400 && !findProjectiles().empty(); ++i) {
            for (const QtlBallisticMotion* projectile : findProjectiles())
                minDistance = std::min(minDistance, Distance(projectile->transform.Position(), targetPosition));
            Step();
        }
        EXPECT_TRUE(findProjectiles().empty());
        EXPECT_LT(minDistance, 1);
        World::DestroyNow(&scene);
    }
}

TEST_F(PrototypesTest, MissileExplosionFindsTheSideOfACarThatFacesIt) {
    Transform& car = World::CreateObject("Car").transform;
    const struct {
        float carHeading; // degrees
        Vector3 explosion, expectedPoint;
    } cases[] = {{0, {0, 0, 5}, {0, 0, 2.15f}},   {0, {5, 0, 0}, {0.9f, 0, 0}},      {0, {0, 0, -5}, {0, 0, -2.15f}},        {90, {5, 0, 0}, {2.15f, 0, 0}},
                 {0, {5, 0, 5}, {0.9f, 0, 0.9f}}, {0, {1, 0, 5}, {0.43f, 0, 2.15f}}, {180, {-1, 0, -5}, {-0.43f, 0, -2.15f}}};
    for (const auto& [carHeading, explosion, expectedPoint] : cases) {
        car.SetRotation(Quaternion::FromEuler(0, carHeading, 0));
        EXPECT_LT(Distance(MissileExplosionTest::OutlinePointTowards(car, explosion), expectedPoint), 0.01f)
            << explosion.x << ", " << explosion.z << " at " << carHeading;
    }
}

TEST_F(PrototypesTest, ProjectileMotionHitsItsTarget) {
    auto& missile =
        *CreateFromJson(R"({"name": "Missile", "components": [{"type": "RigidBody"}, {"type": "ProjectileMotionTest"}]})").Get<ProjectileMotionTest>();
    Transform& target = World::CreateObject("Target").transform;
    for (const float targetHeight : {0.0f, 10.0f, 40.0f}) { // 40 m is higher than the default arc
        target.SetPosition({30, targetHeight, -12});
        const Vector3 launchVelocity = missile.CalculateLaunchVelocity(target);
        const float flightTime = 30 / launchVelocity.x; // seconds
        const float fall = missile.gravity * flightTime * flightTime / 2;
        EXPECT_LT(Distance(launchVelocity * flightTime + Vector3{0, fall, 0}, target.Position()), 0.01f) << targetHeight;
    }

    Step();
    Transform& projectile = World::CreateObject("Projectile").transform;
    const Vector3 start{0, 1, 0}, end{30, 4, -12};
    missile.SimulateProjectileCR(projectile, start, end);
    EXPECT_LT(Distance(projectile.Position(), end), 1);

    // Without gravity the flight would never end, so the projectile stays at its start.
    missile.gravity = 0;
    missile.SimulateProjectileCR(projectile, start, end);
    EXPECT_EQ(Distance(projectile.Position(), start), 0);
}

TEST_F(PrototypesTest, TurretKeepsItsAngleAndStillFiresIfTheTargetIsTooFarAway) {
    SceneObject& scene = CreateFromJson(R"({"name": "Range", "children": [
        {"name": "Bullet", "active": false, "components": [{"type": "RigidBody"}]},
        {"name": "Target", "position": [0, 0, 15]},
        {"name": "Turret",
            "components": [{"type": "TurretMissle", "bulletPrefab": "../Bullet", "muzzlePos": "Base", "targetTrans": "../Target", "turretBase": "Base"}],
            "children": [{"name": "Base"}]}]})");
    const Transform& base = scene.Find("Turret/Base")->transform;
    PressKey("space");
    const float angle = base.Euler().x;
    EXPECT_NEAR(angle, 360 - 18.8f, 0.2f);

    scene.Find("Target")->transform.SetPosition({0, 0, 80});
    Step(15);
    PressKey("space");
    EXPECT_EQ(base.Euler().x, angle);
    Step(15);
    EXPECT_EQ(World::FindComponents<RigidBody>().size(), 2u);
}

TEST_F(PrototypesTest, BulletsReturnToTheirPoolAfterAHitOrFiveSeconds) {
    CreateFromJson(R"({"name": "Range", "children": [
        {"name": "Idle"},
        {"name": "InUse"},
        {"name": "Bullet", "active": false, "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "SphereCollider"}, {"type": "BulletObject"}]},
        {"name": "Wall", "position": [0, 0, 20], "components": [{"type": "BoxCollider", "size": [60, 60, 1]}]},
        {"name": "Thrower", "components": [{"type": "SimplePoolDemo",
            "prePoolTrans": "../Idle", "onPoolTrans": "../InUse", "bulletPrefab": "../Bullet", "grenadePrefab": "../Bullet"}]}]})");
    const SceneObject& flyingBullets = *World::Find("Range/InUse");
    SimplePool<Transform>& pool = SimplePoolHelper::GetPool<Transform>("Bullets");
    EXPECT_EQ(pool.IdleCount(), 1);

    PressKey("b");
    EXPECT_EQ(flyingBullets.ChildCount(), 1);
    Step(20); // it hits the wall
    EXPECT_EQ(flyingBullets.ChildCount(), 0);

    World::DestroyNow(World::Find("Range/Wall"));
    PressKey("b");
    Step(230);
    EXPECT_EQ(flyingBullets.ChildCount(), 1);
    Step(30);
    EXPECT_EQ(flyingBullets.ChildCount(), 0);
    EXPECT_EQ(pool.IdleCount(), 1);

    World::DestroyNow(World::Find("Range"));
    EXPECT_EQ(pool.IdleCount(), 0);
}

TEST_F(PrototypesTest, SceneOpenerSaysWhichSceneCouldNotBeLoaded) {
    SceneObject& list = CreateFromJson(R"({"name": "List", "components": [{"type": "Label"}, {"type": "SceneOpener", "message": "."}]})");
    Component& sceneOpener = *list.Components()[1];
    sceneOpener.CallOperation("Open", "nowhere_demo");
    Step(3);
    EXPECT_EQ(list.Get<Label>()->Text(), "nowhere_demo could not be loaded; the log says why.");
    EXPECT_EQ(complaints.size(), 1u);
}

} // namespace
} // namespace zento
