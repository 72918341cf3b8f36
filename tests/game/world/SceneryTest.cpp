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

TEST_F(SceneryTest, TheHandOfAnArmRestsAtItsEnds) {
    const auto made =
        Template::FromJson(R"({"name": "Arm", "components": [{"type": "RobotArm", "_handJoint": "Hand"}], "children": [{"name": "Hand"}]})", "test");
    SceneObject& hand = *made->Instantiate()->Find("Hand");
    const auto angleAfter = [&](float seconds) {
        Step(int(seconds / 0.02f));
        const float angle = hand.transform.LocalEuler().x;
        return angle > 180 ? angle - 360 : angle;
    };
    EXPECT_NEAR(angleAfter(1), -40, 1.5f);
    const float lowest = angleAfter(1);
    EXPECT_NEAR(lowest, -45, 1);
    EXPECT_EQ(angleAfter(3.5f), lowest);
    EXPECT_NEAR(angleAfter(3), 10, 1);
    EXPECT_NEAR(angleAfter(2.5f), -10, 5);
}

TEST_F(SceneryTest, ASearchLightSwingsOverTheTopAndNeverIntoTheGround) {
    SceneObject& light = World::CreateObject("SearchLight");
    light.transform.SetEuler({-140, 30, 0});
    light.Add<LightBeam>().time = 2;
    float lowest = 1, highest = 0;
    for (int i = 0; i < 300; ++i) {
        Step();
        lowest = std::min(lowest, light.transform.Forward().y);
        highest = std::max(highest, light.transform.Forward().y);
    }
    EXPECT_NEAR(lowest, 0.643f, 0.02f); // 40 degrees over the horizon, on both sides
    EXPECT_GT(highest, 0.999f);
}

TEST_F(SceneryTest, ALampWaitsForThePlayersCar) {
    struct {
        bool isWeak;
        DeviceQualitySettings graphics;
        const char* tag;
        bool shines;
    } const cases[] = {
        {false, DeviceQualitySettings::Low, "Player", true},
        {false, DeviceQualitySettings::High, "Bot", false},
        {true, DeviceQualitySettings::VeryHigh, "Player", false},
        {true, DeviceQualitySettings::High, "Player", true},
    };
    for (const auto& test : cases) {
        game.lowEndDevice = test.isWeak;
        data.userSettings->graphics = test.graphics;
        SceneObject& post = World::CreateObject("Post");
        SceneObject& light = World::CreateObject("Lamp", &post);
        light.SetActive(false);
        post.Add<BoxCollider>().isTrigger = true;
        post.Add<StreetLampDesert>();
        SceneObject& car = World::CreateObject("Car");
        car.tag = test.tag;
        car.transform.SetPosition({0, 0, 30});
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        body.usesGravity = false;
        Step(3);
        EXPECT_FALSE(light.IsActive());
        body.Teleport({}, {});
        Step(3);
        EXPECT_EQ(light.IsActive(), test.shines) << test.tag << int(test.graphics);
        body.Teleport({0, 0, 30}, {});
        Step(3);
        EXPECT_FALSE(light.IsActive());
        World::DestroyNow(&post);
        World::DestroyNow(&car);
    }
}

TEST_F(SceneryTest, ABeachIsLaidOutAsTheServerSays) {
    const auto made = Template::FromJson(R"({"name": "Beach", "components": [{"type": "BeachProps", "slots": ["A", "B"], "props": ["Ball"]}], "children": [
        {"name": "A", "children": [{"name": "Place", "position": [1, 0, 0]}]}, {"name": "B", "children": [{"name": "Place", "position": [2, 0, 0]}]}, {"name": "Ball"}]})",
                                         "test");
    for (const auto& [chosen, x] : {std::pair{1, 2.0f}, {0, 1.0f}, {7, 1.0f}, {-1, 1.0f}}) {
        game.beachPropsSlotID = chosen;
        SceneObject& beach = *made->Instantiate();
        Step(2);
        EXPECT_EQ(beach.Find("Ball")->transform.Position().x, x) << chosen;
        EXPECT_EQ(beach.ChildCount(), 1);
    }
}

} // namespace
} // namespace zento
