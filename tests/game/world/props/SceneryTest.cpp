/*
 * Runs small pieces of scenery in an otherwise bare world and compares what they do with numbers
 * worked out by hand. Each test builds its objects in code or from a short JSON template, advances
 * time with Step, and then reads angles, positions or active states. The fixture publishes the two
 * managers that the tests use to set the device, the graphics quality and the beach layout. Tests
 * that go through several cases build new objects for each one, because a case changes or uses up
 * its scene.
 */
#include "engine/object/Template.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/world/props/BeachProps.h"
#include "game/world/props/LightBeam.h"
#include "game/world/props/RobotArm.h"
#include "game/world/props/StreetLampDesert.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class SceneryTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();

    SceneryTest() {
        GameManager::instance = &game;
        GameDataManager::instance = &data;
    }
};

TEST_F(SceneryTest, RobotArmPausesAtBothEndsOfItsMovement) {
    constexpr const char* armJson = R"({
        "name": "Arm",
        "components": [{"type": "RobotArm", "_handJoint": "Hand"}],
        "children": [{"name": "Hand"}]
    })";
    SceneObject& hand = *Template::FromJson(armJson, "test")->Instantiate()->Find("Hand");
    // Time adds up over the calls, because each one continues where the last one ended: one second
    // is 50 steps of 20 ms. Angles above 180 are shifted to negative ones, so 320 becomes -40 and
    // can be compared with the limits.
    const auto angleAfter = [&](float seconds) {
        Step(int(seconds / 0.02f));
        const float angle = hand.transform.LocalEuler().x;
        return angle > 180 ? angle - 360 : angle;
    };

    // The hand starts at 0 degrees and moves by 40 degrees per second.
    constexpr float minAngle = -45, maxAngle = 10;
    EXPECT_NEAR(angleAfter(1), -40, 1.5f);
    // At 40 degrees per second the arm reaches -45 after 1.125 s, so at 2 s it is already pausing.
    // The pause lasts until about 6.1 s, which is why the angle at 5.5 s has to be exactly the
    // same.
    const float angleInPause = angleAfter(1);
    EXPECT_NEAR(angleInPause, minAngle, 1);

    // The first pause takes 5 s, and the second one 3 s.
    EXPECT_EQ(angleAfter(3.5f), angleInPause);
    // This is at 8.5 s. The way up covers 55 degrees in about 1.4 s, so the arm has stood at 10
    // degrees since 7.5 s.
    EXPECT_NEAR(angleAfter(3), maxAngle, 1);
    // The second pause ends at 10.5 s. At 11 s the arm has moved back for half a second, which is
    // 20 degrees: 10 - 20 = -10.
    EXPECT_NEAR(angleAfter(2.5f), -10, 5); // on the way back
}

TEST_F(SceneryTest, SearchlightSwingsAcrossTheSkyAndStaysAboveTheHorizon) {
    constexpr float minElevation = 40; // degrees above the horizon
    SceneObject& light = World::CreateObject("SearchLight");
    // A pitch of -140 degrees points over the zenith to the far side, 40 degrees above the horizon
    // there. The height of the direction is sin(40°), about 0.64.
    light.transform.SetEuler({minElevation - 180, 30, 0});
    light.Add<LightBeam>().time = 2; // s

    // Both start at the opposite end of their range, so the first frame already replaces them.
    float lowestDirection = 1, highestDirection = 0; // 0 is horizontal, 1 is straight up
    for (int frame = 0; frame < 300; ++frame) {
        Step();
        lowestDirection = std::min(lowestDirection, light.transform.Forward().y);
        highestDirection = std::max(highestDirection, light.transform.Forward().y);
    }
    EXPECT_NEAR(lowestDirection, std::sin(minElevation * degreesToRadians), 0.02f);
    // 0.999 means less than three degrees away from straight up.
    EXPECT_GT(highestDirection, 0.999f);
}

TEST_F(SceneryTest, StreetLampIsOnWhileThePlayersCarIsNear) {
    using enum DeviceQualitySettings;
    // The second case differs in the tag of the car, and the last two differ from each other only
    // in the quality.
    const struct {
        bool isLowEndDevice;
        DeviceQualitySettings graphics;
        const char* carTag;
        bool isLampUsed;
    } cases[] = {
        {.isLowEndDevice = false, .graphics = Low, .carTag = "Player", .isLampUsed = true},
        {.isLowEndDevice = false, .graphics = High, .carTag = "Bot", .isLampUsed = false},
        // A low-end device only uses the lamps with the quality High.
        {.isLowEndDevice = true, .graphics = VeryHigh, .carTag = "Player", .isLampUsed = false},
        {.isLowEndDevice = true, .graphics = High, .carTag = "Player", .isLampUsed = true},
    };
    for (const auto& test : cases) {
        game.lowEndDevice = test.isLowEndDevice;
        data.userSettings->graphics = test.graphics;
        SceneObject& lamp = World::CreateObject("Lamp");
        SceneObject& light = World::CreateObject("Light", &lamp);
        light.SetActive(false);
        lamp.Add<BoxCollider>().isTrigger = true;
        lamp.Add<StreetLampDesert>();
        // The lamp stands at the origin, so the boxes overlap there, and 30 m away they don't.
        const Vector3 farAway{0, 0, 30}, besideLamp{};
        SceneObject& car = World::CreateObject("Car");
        car.tag = test.carTag;
        car.transform.SetPosition(farAway);
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        // This test creates no ground, so with gravity the car would fall away from the lamp.
        body.usesGravity = false;

        Step(3);
        EXPECT_FALSE(light.IsActive());
        body.Teleport(besideLamp, {});
        Step(3);
        EXPECT_EQ(light.IsActive(), test.isLampUsed) << test.carTag << ", graphics " << int(test.graphics);
        body.Teleport(farAway, {});
        Step(3);
        EXPECT_FALSE(light.IsActive());

        // The next case uses the same places, so its car must not meet this lamp, nor its lamp
        // this car.
        World::DestroyNow(&lamp);
        World::DestroyNow(&car);
    }
}

TEST_F(SceneryTest, BeachUsesTheLayoutThatTheServerHasChosen) {
    // The ball itself has no position, so an x of 1 or 2 can only come from one of the layouts.
    constexpr const char* beachJson = R"({
        "name": "Beach",
        "components": [{"type": "BeachProps", "slots": ["Layout0", "Layout1"], "props": ["Ball"]}],
        "children": [
            {"name": "Layout0", "children": [{"name": "BallPosition", "position": [1, 0, 0]}]},
            {"name": "Layout1", "children": [{"name": "BallPosition", "position": [2, 0, 0]}]},
            {"name": "Ball"}
        ]
    })";
    const auto beachTemplate = Template::FromJson(beachJson, "test");
    const struct {
        int layoutIndex;
        float expectedBallX;
    } cases[] = {
        {.layoutIndex = 0, .expectedBallX = 1},
        {.layoutIndex = 1, .expectedBallX = 2},
        // An invalid index stands for the first layout.
        {.layoutIndex = 7, .expectedBallX = 1},
        {.layoutIndex = -1, .expectedBallX = 1},
    };
    for (const auto& test : cases) {
        // The index is set before the beach is created, so it is there from the beach's first
        // frame.
        game.beachPropsSlotID = test.layoutIndex;
        SceneObject& beach = *beachTemplate->Instantiate();
        Step(2);
        EXPECT_EQ(beach.Find("Ball")->transform.Position().x, test.expectedBallX) << test.layoutIndex;
        EXPECT_EQ(beach.ChildCount(), 1); // the layouts are removed
    }
}

} // namespace
} // namespace zento
