/*
 * Exercises small prototype components by building scenes, mostly from JSON, stepping the world in
 * frames of 0.02 s and reading the components' public state. Projectiles are tested in two ways:
 * by calculation, where a returned velocity or point is compared with one worked out here, and by
 * flight, where frames pass until shots arrive, vanish or return to their pool. Key presses go
 * through the fixture and take one frame themselves, so the waits that follow come on top of that
 * frame.
 */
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
    // Static, so that CreateMissile can use it outside a test. The object lives in the world; the
    // caller gets a reference to its root.
    static SceneObject& CreateFromJson(const char* json) { return *Template::FromJson(json, "the test")->Instantiate(); }
    // The key is down for exactly one step, so a component sees a single short press. The release
    // takes effect in the next step that the test makes.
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
    constexpr int almostTwoSeconds = 95; // frames
    // 95 frames are 1.9 s. Without the look away, the two stretches would add up to 3.8 s and give
    // an impression, so the second zero proves the restart.
    Step(almostTwoSeconds);
    EXPECT_EQ(board.impressionCount, 0);
    camera.transform.SetRotation(Quaternion::FromEuler(27, 0, 0)); // the board is now at the edge of the screen
    Step(2);
    camera.transform.SetRotation({});
    Step(almostTwoSeconds);
    EXPECT_EQ(board.impressionCount, 0);

    // A long look counts several times.
    Step(110); // 4.1 s since the look away
    // 95 + 110 frames make 4.1 s, which holds two full spells of 2 s.
    EXPECT_EQ(board.impressionCount, 2);

    // The back of the board doesn't count.
    camera.transform.SetPose({0, 0, 8}, Quaternion::FromEuler(0, 180, 0));
    // The camera now looks at the board from the other side. 3 s would be enough for a third
    // impression if the back counted.
    Step(150); // 3 s
    EXPECT_EQ(board.impressionCount, 2);
}

TEST_F(PrototypesTest, QtlProjectilerFiresASeriesThatHitsItsTarget) {
    constexpr const char* sceneJson = R"({
        "name": "Range",
        "children": [
            {"name": "Projectile", "active": false, "components": [{"type": "QtlBallisticMotion"}]},
            {"name": "Target", "position": [0, 0, 20], "components": [{"type": "QtlProtectileTarget", "aimPos": "."}]},
            {
                "name": "Launcher",
                "components": [{
                    "type": "QtlProjectiler",
                    "projPrefab": "../Projectile",
                    "muzzleTrans": ".",
                    "muzzleToFirePos": ["."],
                    "curTarget": "../Target",
                    "projMaxFireCount": 3,
                    "projSpeed": 18
                }]
            }
        ]
    })";
    const auto findProjectiles = [] { return World::FindComponents<QtlBallisticMotion>(); };
    // The scene is built anew for each mode and removed at the end, so that the launcher and
    // projectiles of the first pass can't join the counts of the second.
    for (const bool hasFixedSpeed : {true, false}) {
        SCOPED_TRACE(hasFixedSpeed ? "fixed speed" : "fixed gravity");
        SceneObject& scene = CreateFromJson(sceneJson);
        auto& launcher = *scene.Find("Launcher")->Get<QtlProjectiler>();
        launcher.freezedAimMode = hasFixedSpeed;
        // A reference, so each check reads the current value. It counts down from
        // projMaxFireCount: 3 becomes 2 with the first shot and 1 with the second.
        const auto& projectilesLeft = launcher.firedCount; // its name is misleading

        // There are 0.2 s between two projectiles.
        PressKey("space");
        // Copied now, because fireVel holds the velocity of the latest shot and the second one
        // replaces it.
        const Vector3 firstVelocity = launcher.fireVel;
        EXPECT_EQ(projectilesLeft, 2);
        Step(8); // 0.16 s
        EXPECT_EQ(projectilesLeft, 2);
        Step(4); // 0.24 s
        EXPECT_EQ(projectilesLeft, 1);
        const Vector3 secondVelocity = launcher.fireVel;

        // Without a fixed speed, low and high arcs take turns.
        if (hasFixedSpeed) EXPECT_EQ(firstVelocity.y, secondVelocity.y);
        else EXPECT_NE(firstVelocity.y, secondVelocity.y);

        Step(12); // 0.48 s since the first shot
        // The inactive template has the same component but isn't among the results, so three shots
        // give 3 and not 4. The loop below relies on this too, as it waits for an empty list.
        EXPECT_EQ(findProjectiles().size(), 3u);

        // The projectiles fly to the target and disappear.
        const Vector3 targetPosition = scene.Find("Target")->transform.Position();
        float minDistance = 100; // metres between the target and any projectile
        constexpr int maxFrames = 400;
        // Ends early once no projectile is left. The limit of 400 frames is 8 s; projectiles that
        // are still there then make the next check fail instead of keeping the test running.
        for (int frame = 0; frame < maxFrames && !findProjectiles().empty(); ++frame) {
            for (const QtlBallisticMotion* projectile : findProjectiles())
                minDistance = std::min(minDistance, Distance(projectile->transform.Position(), targetPosition));
            // Comes after the measuring, since a projectile that disappears in this step can't be
            // measured any more.
            Step();
        }
        EXPECT_TRUE(findProjectiles().empty());
        EXPECT_LT(minDistance, 1);
        World::DestroyNow(&scene);
    }
}

TEST_F(PrototypesTest, MissileExplosionFindsTheSideOfACarThatFacesIt) {
    constexpr float halfWidth = 0.9f, halfLength = 2.15f; // m
    Transform& car = World::CreateObject("Car").transform;
    // Each expected point lies where the line from the car's centre to the explosion leaves the
    // car's outline. For (1, 0, 5) the line reaches the side at 0.9 / 1 = 0.9 of its length and
    // the front at 2.15 / 5 = 0.43; the smaller share counts, which gives (0.43, 0, 2.15). For (5,
    // 0, 5) the side comes first, at 0.18, which gives (0.9, 0, 0.9). Points are in world space,
    // so at a heading of 90 degrees the front lies along x.
    const struct {
        const char* side;
        float carHeading; // degrees
        Vector3 explosion, expectedPoint;
    } cases[] = {
        {.side = "front", .carHeading = 0, .explosion = {0, 0, 5}, .expectedPoint = {0, 0, halfLength}},
        {.side = "front, car turned to the right", .carHeading = 90, .explosion = {5, 0, 0}, .expectedPoint = {halfLength, 0, 0}},
        {.side = "front, beside the middle", .carHeading = 0, .explosion = {1, 0, 5}, .expectedPoint = {halfLength / 5, 0, halfLength}},
        {.side = "front, beside the middle, car turned round", .carHeading = 180, .explosion = {-1, 0, -5}, .expectedPoint = {-halfLength / 5, 0, -halfLength}},
        {.side = "rear", .carHeading = 0, .explosion = {0, 0, -5}, .expectedPoint = {0, 0, -halfLength}},
        {.side = "right", .carHeading = 0, .explosion = {5, 0, 0}, .expectedPoint = {halfWidth, 0, 0}},
        {.side = "right, diagonally", .carHeading = 0, .explosion = {5, 0, 5}, .expectedPoint = {halfWidth, 0, halfWidth}},
    };
    for (const auto& test : cases) {
        car.SetRotation(Quaternion::FromEuler(0, test.carHeading, 0));
        EXPECT_LT(Distance(MissileExplosionTest::OutlinePointTowards(car, test.explosion), test.expectedPoint), 0.01f) << test.side;
    }
}

static ProjectileMotionTest& CreateMissile() {
    SceneObject& missile = PrototypesTest::CreateFromJson(R"({"name": "Missile", "components": [{"type": "RigidBody"}, {"type": "ProjectileMotionTest"}]})");
    return *missile.Get<ProjectileMotionTest>();
}

TEST_F(PrototypesTest, LaunchVelocityOfProjectileMotionHitsTheTarget) {
    ProjectileMotionTest& missile = CreateMissile(); // at the origin
    Transform& target = World::CreateObject("Target").transform;
    for (const float targetHeight : {0.0f, 10.0f, 40.0f}) { // 40 m is higher than the default arc
        const Vector3 targetPosition{30, targetHeight, -12};
        target.SetPosition(targetPosition);

        const Vector3 launchVelocity = missile.CalculateLaunchVelocity(target);

        // Nothing changes the horizontal speed in flight, so x alone gives the time. The same time
        // then has to bring y and z to the target as well, which the comparison checks. The
        // target's x must not be zero here.
        const float flightTime = targetPosition.x / launchVelocity.x;                         // s
        const Vector3 movementByGravity{0, missile.gravity * flightTime * flightTime / 2, 0}; // downwards, because the gravity is negative
        EXPECT_LT(Distance(launchVelocity * flightTime + movementByGravity, target.Position()), 0.01f) << targetHeight;
    }
}

TEST_F(PrototypesTest, SimulatedFlightOfProjectileMotionEndsAtTheTarget) {
    ProjectileMotionTest& missile = CreateMissile();
    Transform& projectile = World::CreateObject("Projectile").transform;
    const Vector3 start{0, 1, 0}, end{30, 4, -12};
    Step(); // the simulation uses the length of the last frame

    // The call runs the whole flight at once, with no world steps in between, so the end position
    // can be checked right away.
    missile.SimulateProjectileCR(projectile, start, end);
    EXPECT_LT(Distance(projectile.Position(), end), 1);

    // Without gravity the flight would never end, so the projectile stays at its start.
    missile.gravity = 0;
    // The first flight left the projectile near the end, so a distance of zero also shows that the
    // call puts it back at the start.
    missile.SimulateProjectileCR(projectile, start, end);
    EXPECT_EQ(Distance(projectile.Position(), start), 0);
}

TEST_F(PrototypesTest, TurretKeepsItsAngleAndStillFiresIfTheTargetIsTooFarAway) {
    SceneObject& scene = CreateFromJson(R"({
        "name": "Range",
        "children": [
            {"name": "Bullet", "active": false, "components": [{"type": "RigidBody"}]},
            {"name": "Target", "position": [0, 0, 15]},
            {
                "name": "Turret",
                "components": [{
                    "type": "TurretMissle",
                    "bulletPrefab": "../Bullet",
                    "muzzlePos": "Base",
                    "targetTrans": "../Target",
                    "turretBase": "Base"
                }],
                "children": [{"name": "Base"}]
            }
        ]
    })");
    const Transform& base = scene.Find("Turret/Base")->transform;
    constexpr int bulletDelay = 15; // frames; a bullet appears 0.2 s after the key was pressed

    // The turret aims 18.8 degrees upwards. This is the lower of two arcs that reach the target at 15 m/s.
    PressKey("space");
    const float angle = base.Euler().x;
    // Upwards is a negative pitch, and the angle is read in the range up to 360 degrees, so 18.8
    // degrees upwards appears as 341.2.
    EXPECT_NEAR(angle, 360 - 18.8f, 0.2f);
    Step(bulletDelay);

    // On the level, 18.8 degrees gives 15 m, so the best angle at the same speed gives 15 /
    // sin(37.6 degrees), about 25 m. No arc reaches 80 m.
    const Vector3 outOfRange{0, 0, 80};
    scene.Find("Target")->transform.SetPosition(outOfRange);
    PressKey("space");
    // Compared exactly, because the turret must not turn at all when there is no arc to aim along.
    EXPECT_EQ(base.Euler().x, angle);
    Step(bulletDelay);
    // The inactive template isn't counted, so 2 means that the second shot was fired too.
    EXPECT_EQ(World::FindComponents<RigidBody>().size(), 2u); // the two bullets
}

TEST_F(PrototypesTest, BulletsReturnToTheirPoolAfterAHitOrFiveSeconds) {
    CreateFromJson(R"({
        "name": "Range",
        "children": [
            {"name": "Idle"},
            {"name": "InUse"},
            {
                "name": "Bullet",
                "active": false,
                "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "SphereCollider"}, {"type": "BulletObject"}]
            },
            {"name": "Wall", "position": [0, 0, 20], "components": [{"type": "BoxCollider", "size": [60, 60, 1]}]},
            {
                "name": "Thrower",
                "components": [{
                    "type": "SimplePoolDemo",
                    "prePoolTrans": "../Idle",
                    "onPoolTrans": "../InUse",
                    "bulletPrefab": "../Bullet",
                    "grenadePrefab": "../Bullet"
                }]
            }
        ]
    })");
    const SceneObject& flyingBullets = *World::Find("Range/InUse");
    // The pool is looked up by its name, which gives the one that the thrower uses. One bullet
    // already waits in it before a key is pressed.
    SimplePool<Transform>& pool = SimplePoolHelper::GetPool<Transform>("Bullets");
    EXPECT_EQ(pool.IdleCount(), 1);

    // The first bullet hits the wall.
    PressKey("b");
    // Bullets in use are children of InUse, so its child count tells how many are out of the pool.
    EXPECT_EQ(flyingBullets.ChildCount(), 1);
    Step(20); // 0.4 s
    EXPECT_EQ(flyingBullets.ChildCount(), 0);

    // Without the wall, the bullet flies for 5 s.
    World::DestroyNow(World::Find("Range/Wall"));
    PressKey("b");
    // Together with the frame of the key press this is 4.62 s, still short of five; 30 more frames
    // make 5.22 s.
    Step(230); // 4.6 s
    EXPECT_EQ(flyingBullets.ChildCount(), 1);
    Step(30); // 5.2 s
    EXPECT_EQ(flyingBullets.ChildCount(), 0);
    // Still one after two shots, so the second shot used the same bullet again; a new one would
    // have made it two.
    EXPECT_EQ(pool.IdleCount(), 1);

    // The pool is emptied together with the scene.
    World::DestroyNow(World::Find("Range"));
    // The idle bullet went with the scene, so an entry left behind would hand a destroyed
    // Transform to the next user of the pool.
    EXPECT_EQ(pool.IdleCount(), 0);
}

TEST_F(PrototypesTest, SceneOpenerSaysWhichSceneCouldNotBeLoaded) {
    SceneObject& list = CreateFromJson(R"({"name": "List", "components": [{"type": "Label"}, {"type": "SceneOpener", "message": "."}]})");
    // Components keep the order of the JSON, so index 0 is the label and 1 the opener. The message
    // path "." points to their own object, which is why the text appears in that label.
    Component& sceneOpener = *list.Components()[1];
    sceneOpener.CallOperation("Open", "nowhere_demo");
    Step(3);
    EXPECT_EQ(list.Get<Label>()->Text(), "nowhere_demo could not be loaded; the log says why.");
    EXPECT_EQ(complaints.size(), 1u);
}

} // namespace
} // namespace zento
