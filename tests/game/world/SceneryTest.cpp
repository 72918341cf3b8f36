/*
 * Checks how a robot arm, a searchlight, a street lamp and the props on a beach behave over time
 * or with different settings. Each test builds a small scene in code or from JSON, steps the world
 * and reads transforms, active flags or child counts. The fixture first sets the static instances
 * of GameManager and GameDataManager. The tests of the lamp and the beach change values in these
 * objects before they create the object under test.
 */
#include "engine/object/Template.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/world/BeachProps.h"
#include "game/world/LightBeam.h"
#include "game/world/RobotArm.h"
#include "game/world/StreetLampDesert.h"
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
    const auto armTemplate =
        Template::FromJson(R"({"name": "Arm", "components": [{"type": "RobotArm", "_handJoint": "Hand"}], "children": [{"name": "Hand"}]})", "test");
    SceneObject& hand = *armTemplate->Instantiate()->Find("Hand");
    // Each call moves the world on, so the calls below look at 1, 2, 5.5, 8.5 and 11 s after the
    // start. An angle such as 320 is returned as -40, so that it can be compared with the range of
    // the swing.
    const auto angleAfter = [&](float seconds) {
        Step(int(seconds / 0.02f));
        const float angle = hand.transform.LocalEuler().x;
        return angle > 180 ? angle - 360 : angle;
    };

    // The hand swings between -45 and 10 degrees.
    EXPECT_NEAR(angleAfter(1), -40, 1.5f);
    const float endAngle = angleAfter(1);
    EXPECT_NEAR(endAngle, -45, 1);
    // Exact equality works here because the arm doesn't move at all between 2 s and 5.5 s.
    EXPECT_EQ(angleAfter(3.5f), endAngle); // the arm still pauses
    EXPECT_NEAR(angleAfter(3), 10, 1);
    EXPECT_NEAR(angleAfter(2.5f), -10, 5);
}

TEST_F(SceneryTest, SearchlightSwingsAcrossTheSkyAndStaysAboveTheHorizon) {
    SceneObject& light = World::CreateObject("SearchLight");
    light.transform.SetEuler({-140, 30, 0});
    light.Add<LightBeam>().time = 2;
    // The start values are the opposite ends of the range, so the first frames replace them. A
    // beam below the horizon would make lowestDirection negative.
    float lowestDirection = 1, highestDirection = 0; // 0 is horizontal, 1 is straight up
    for (int i = 0; i < 300; ++i) {
        Step();
        lowestDirection = std::min(lowestDirection, light.transform.Forward().y);
        highestDirection = std::max(highestDirection, light.transform.Forward().y);
    }
    // A pitch of -140 degrees points over the top to the other side, 40 degrees above the horizon,
    // and sin(40 degrees) is 0.64. The limit of 0.999 in the next check is less than 3 degrees
    // away from straight up.
    EXPECT_NEAR(lowestDirection, std::sin(40 * degreesToRadians), 0.02f);
    EXPECT_GT(highestDirection, 0.999f);
}

TEST_F(SceneryTest, StreetLampIsOnWhileThePlayersCarIsNear) {
    const struct {
        bool isLowEndDevice;
        DeviceQualitySettings graphics;
        const char* carTag;
        bool isLampUsed;
    } cases[] = {
        // A low-end device only uses the lamps with the quality High.
        {false, DeviceQualitySettings::Low, "Player", true},
        {false, DeviceQualitySettings::High, "Bot", false},
        {true, DeviceQualitySettings::VeryHigh, "Player", false},
        {true, DeviceQualitySettings::High, "Player", true},
    };
    for (const auto& [isLowEndDevice, graphics, carTag, isLampUsed] : cases) {
        game.lowEndDevice = isLowEndDevice;
        data.userSettings->graphics = graphics;
        SceneObject& lamp = World::CreateObject("Lamp");
        SceneObject& light = World::CreateObject("Light", &lamp);
        light.SetActive(false);
        lamp.Add<BoxCollider>().isTrigger = true;
        lamp.Add<StreetLampDesert>();
        const Vector3 farAway{0, 0, 30}, besideLamp{};
        SceneObject& car = World::CreateObject("Car");
        car.tag = carTag;
        car.transform.SetPosition(farAway);
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        // There is no ground in this scene, so gravity would pull the car away from the lamp.
        body.usesGravity = false;

        Step(3);
        EXPECT_FALSE(light.IsActive());
        body.Teleport(besideLamp, {});
        // The lamp reacts to its trigger, so the physics needs a few frames to notice the car
        // before the light is checked.
        Step(3);
        EXPECT_EQ(light.IsActive(), isLampUsed) << carTag << int(graphics);
        body.Teleport(farAway, {});
        Step(3);
        EXPECT_FALSE(light.IsActive());

        World::DestroyNow(&lamp);
        World::DestroyNow(&car);
    }
}

TEST_F(SceneryTest, BeachUsesTheLayoutThatTheServerHasChosen) {
    const auto beachTemplate = Template::FromJson(R"({"name": "Beach",
        "components": [{"type": "BeachProps", "slots": ["Layout0", "Layout1"], "props": ["Ball"]}],
        "children": [
            {"name": "Layout0", "children": [{"name": "BallPosition", "position": [1, 0, 0]}]},
            {"name": "Layout1", "children": [{"name": "BallPosition", "position": [2, 0, 0]}]},
            {"name": "Ball"}]})",
                                                  "test");
    const struct {
        int layoutIndex;
        float expectedBallX;
    } cases[] = {{1, 2}, {0, 1}, {7, 1}, {-1, 1}}; // an invalid index stands for the first layout
    for (const auto& [layoutIndex, expectedBallX] : cases) {
        game.beachPropsSlotID = layoutIndex;
        SceneObject& beach = *beachTemplate->Instantiate();
        Step(2);
        // The ball is at x = 2 in Layout1 and at x = 1 in Layout0, so the indices 7 and -1 both
        // have to give 1. The beaches of earlier cases still exist, so the search starts at the
        // beach of this case.
        EXPECT_EQ(beach.Find("Ball")->transform.Position().x, expectedBallX) << layoutIndex;
        EXPECT_EQ(beach.ChildCount(), 1); // the layouts are removed
    }
}

} // namespace
} // namespace zento
