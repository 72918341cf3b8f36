#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "game/combat/BulletController.h"
#include "game/core/GameManager.h"
#include "game/world/InteractableObjectsCollisionController.h"
#include "game/world/StaticTrafficCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

// A road to the north, what stands on it, and a car that comes from the south.
class PropsTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    RigidBody* car = nullptr;

    PropsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameManager::instance = &game;
        World::CreateObject("Road").Add<BoxCollider>().size = {400, 2, 400};
        World::Find("Road")->transform.SetPosition({0, -1, 0});
        MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
        complaints.clear();
    }
    ~PropsTest() override { MissionsTrackingScript::instance.reset(); }

    SceneObject& Put(const std::string& name) {
        const auto made = Template::Load(name);
        return *made->Instantiate();
    }
    void Drive(const char* tag, float kilometresAnHour, float distance = 3) {
        if (!car) {
            SceneObject& object = World::CreateObject("0");
            object.Add<BoxCollider>().size = {1.9f, 1, 4.4f};
            object.Get<BoxCollider>()->centre = {0, 0.75f, 0};
            object.Get<BoxCollider>()->friction = 0;
            car = &object.Add<RigidBody>();
            car->mass = 1400;
        }
        car->object.tag = tag;
        car->object.transform.SetPose({0, 0, -distance}, {});
        car->SetVelocity({0, 0, kilometresAnHour / 3.6f});
        game.currentSpeed = int(kilometresAnHour / 0.6f);
    }
    void AwaitHitOf(Interactables kind) {
        MissionTrackValues values;
        values.o = {int(kind)};
        values.c = 3;
        MissionsTrackingScript::instance->CacheCurrentRaceMissionsList({{{MissionsType::obs, values}}});
    }
};

TEST_F(PropsTest, FlyAheadOfTheCarUnlessItIsSlow) {
    const struct {
        const char* prop;
        float speed; // km/h
        bool isAiControlled, flies;
    } cases[] = {
        {"cone_1", 100, false, true}, {"cone_1", 12, false, true},     {"lamp_1", 100, false, true}, {"lamp_1", 20, false, false},
        {"lamp_1", 20, true, true},   {"postBox_1", 200, false, true}, {"tree_1", 90, false, true},
    };
    for (const auto& [prop, speed, isAiControlled, flies] : cases) {
        SCOPED_TRACE(std::string(prop) + " at " + std::to_string(speed));
        game.isAiControlled = isAiControlled;
        const Ref<SceneObject> object = &Put(std::string("tracks/loose/") + prop + ".json");
        Drive("Player", speed);
        float highest = 0, lowest = 0;
        for (int i = 0; i < 100 && object; ++i) {
            Step();
            highest = std::max(highest, object->transform.Position().z);
            lowest = std::min(lowest, object->transform.Position().y);
        }
        EXPECT_EQ(highest > 0.4f, flies);
        EXPECT_GT(lowest, -0.5f); // not through the road
        if (!flies) {
            EXPECT_LT(car->Position().z, -2); // it stands before it,
            Drive("Player", -20);
            Step(50);
            Drive("Player", 100);
            Step(50);
            EXPECT_GT(object->transform.Position().z, 2); // and flies when the car has taken a run
        }
        Step(400);
        EXPECT_FALSE(object);
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(PropsTest, BreakIntoPartsAndLeaveNothing) {
    size_t before = 0;
    const auto crates = Template::Load("tracks/loose/crates_1.json"), popper = Template::Load("tracks/loose/popper_1.json");
    for (int i = 0; i < 200; ++i) {
        if (i == 10) before = World::FindComponents<Component>(true).size();
        const SceneObject& prop = *(i % 2 ? crates : popper)->Instantiate();
        Drive("Player", 90);
        Step(8);
        ASSERT_FALSE(prop.Get<Collider>());
        Step(3, 2);
    }
    EXPECT_EQ(World::FindComponents<Component>(true).size(), before);
}

TEST_F(PropsTest, OnlyThePlayersHitsCountForMissions) {
    for (const auto& [tag, hits] : {std::pair{"Bot", 0}, {"Player", 1}}) {
        AwaitHitOf(Interactables::PostBox);
        Put("tracks/loose/postBox_1.json");
        Drive(tag, 90);
        Step(30);
        const std::string sent = MissionsTrackingScript::instance->GetMissionsSyncJson();
        EXPECT_EQ(!sent.empty(), hits == 1) << tag << sent;
        Step(300);
    }
}

TEST_F(PropsTest, ParkedCarsRestAndArePushed) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    SceneObject& parked = Put("traffic/parked_city_1.json");
    parked.transform.SetPosition({0, 0.3f, 0});
    const StaticTrafficCar& state = *parked.Get<StaticTrafficCar>();
    const Collider& hull = *parked.Get<Collider>();
    Step(10);
    EXPECT_TRUE(state.hasRigidbody);
    Step(200);
    EXPECT_FALSE(state.hasRigidbody || parked.Get<RigidBody>());
    EXPECT_TRUE(hull.isTrigger);
    EXPECT_NEAR(parked.transform.Position().y, 0, 0.05f);

    Drive("Player", 80, 8);
    Step(60);
    EXPECT_TRUE(state.hasRigidbody);
    EXPECT_GT(parked.transform.Position().z, 3);
    EXPECT_LT(car->Velocity().z, 70 / 3.6f);
    Step(600);
    EXPECT_FALSE(state.hasRigidbody);
    EXPECT_TRUE(hull.isTrigger);
}

TEST_F(PropsTest, BlastsMakeABodyOnce) {
    SceneObject& prop = Put("tracks/loose/oilCan_1.json");
    Step(2);
    ASSERT_FALSE(prop.Get<RigidBody>());
    const Blast blast{.settings = BulletController::missileBlast, .centre = {1, 0, 0}, .radius = 5, .source = {1, 0, 0}, .pushRadius = 5};
    blast.Explode();
    RigidBody* body = prop.Get<RigidBody>();
    ASSERT_TRUE(body);
    body->mass = 77;
    blast.Explode();
    EXPECT_EQ(body->mass, 77);
    EXPECT_FALSE(prop.Get<Collider>()->isTrigger);
}

} // namespace
} // namespace zento
