#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "game/combat/missiles/BulletController.h"
#include "game/core/GameManager.h"
#include "game/world/props/InteractableObjectsCollisionController.h"
#include "game/world/props/StaticTrafficCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

// A road along the z axis. A prop stands at the origin, and a car drives into it.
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

    static SceneObject& CreateProp(const std::string& templatePath) { return *Template::Load(templatePath)->Instantiate(); }

    // Places the car at this distance before the prop, and lets it drive towards the prop. The speed is in km/h, the distance in metres.
    void StartCar(const char* tag, float speed, float distance = 3) {
        if (!car) car = &CreateCar();
        car->object.tag = tag;
        car->object.transform.SetPose({0, 0, -distance}, {});
        car->SetVelocity({0, 0, speed / 3.6f});
        constexpr float speedPerShownSpeed = 0.6f; // the game shows higher speeds than the physics uses
        game.currentSpeed = int(speed / speedPerShownSpeed);
    }

    struct Movement {
        float farthestZ = 0, lowestY = 0; // m
    };
    static constexpr float minFlightDistance = 0.4f; // metres; a prop that moves less hasn't flown away

    // Runs frames for two seconds, and returns how far the prop has moved in this time.
    Movement StepAndMeasureMovement(const Ref<SceneObject>& prop) {
        Movement movement;
        for (int frame = 0; frame < 100 && prop; ++frame) {
            Step();
            const Vector3 position = prop->transform.Position();
            movement.farthestZ = std::max(movement.farthestZ, position.z);
            movement.lowestY = std::min(movement.lowestY, position.y);
        }
        return movement;
    }

private:
    static RigidBody& CreateCar() {
        SceneObject& object = World::CreateObject("Car");
        BoxCollider& collider = object.Add<BoxCollider>();
        collider.size = {1.9f, 1, 4.4f};
        collider.centre = {0, 0.75f, 0};
        collider.friction = 0;
        RigidBody& body = object.Add<RigidBody>();
        body.mass = 1400;
        return body;
    }
};

TEST_F(PropsTest, PropsFlyAwayWhenACarHitsThem) {
    const struct {
        const char* prop;
        float speed; // km/h
        bool isAiControlled;
    } cases[] = {
        {.prop = "cone_1", .speed = 100, .isAiControlled = false},
        {.prop = "cone_1", .speed = 12, .isAiControlled = false},
        {.prop = "lamp_1", .speed = 100, .isAiControlled = false},
        // Heavy props don't stop slow cars that the AI drives.
        {.prop = "lamp_1", .speed = 20, .isAiControlled = true},
        {.prop = "postBox_1", .speed = 200, .isAiControlled = false},
        {.prop = "tree_1", .speed = 90, .isAiControlled = false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Join(test.prop, " at ", test.speed, " km/h"));
        game.isAiControlled = test.isAiControlled;
        const Ref<SceneObject> prop = &CreateProp(Join("tracks/loose/", test.prop, ".json"));
        StartCar("Player", test.speed);

        const Movement movement = StepAndMeasureMovement(prop);
        EXPECT_GT(movement.farthestZ, minFlightDistance);
        EXPECT_GT(movement.lowestY, -0.5f); // it hasn't fallen through the road

        Step(400); // 8 s; props disappear after a while
        EXPECT_FALSE(prop);
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(PropsTest, LampStopsASlowCarButFliesAwayWhenTheCarReturnsFaster) {
    const Ref<SceneObject> lamp = &CreateProp("tracks/loose/lamp_1.json");
    StartCar("Player", 20);
    const Movement movement = StepAndMeasureMovement(lamp);
    EXPECT_LE(movement.farthestZ, minFlightDistance);
    EXPECT_GT(movement.lowestY, -0.5f);
    EXPECT_LT(car->Position().z, -2);

    StartCar("Player", -20); // the car drives back
    Step(50);                // 1 s
    StartCar("Player", 100);
    Step(50); // 1 s
    EXPECT_GT(lamp->transform.Position().z, 2);

    Step(400); // 8 s
    EXPECT_FALSE(lamp);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(PropsTest, PropsThatBreakIntoPartsAreRemovedCompletely) {
    const auto breakProp = [this](const Template& propTemplate) {
        const SceneObject& prop = *propTemplate.Instantiate();
        StartCar("Player", 90);
        Step(8);
        ASSERT_FALSE(prop.Get<Collider>()); // only the parts have colliders now
        Step(3, 2);                         // 6 s, until all parts are removed
    };
    const auto crates = Template::Load("tracks/loose/crates_1.json"), popper = Template::Load("tracks/loose/popper_1.json");
    const auto breakProps = [&](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            breakProp(*popper);
            breakProp(*crates);
        }
    };
    const auto countComponents = [] { return World::FindComponents<Component>(true).size(); };

    breakProps(5); // the first props also create objects that stay, such as the car
    const size_t componentCountAfterFirstProps = countComponents();
    breakProps(95);
    EXPECT_EQ(countComponents(), componentCountAfterFirstProps);
}

TEST_F(PropsTest, OnlyThePlayersHitsCountForMissions) {
    MissionTrackValues hitThreePostBoxes;
    hitThreePostBoxes.o = {int(Interactables::PostBox)};
    hitThreePostBoxes.c = 3;
    const auto progressAfterHitBy = [&](const char* carTag) {
        MissionsTrackingScript::instance->CacheCurrentRaceMissionsList({{{MissionsType::obs, hitThreePostBoxes}}});
        CreateProp("tracks/loose/postBox_1.json");
        StartCar(carTag, 90);
        Step(30);
        const std::string progress = MissionsTrackingScript::instance->GetMissionsSyncJson();
        Step(300); // 6 s, until the post box has disappeared
        return progress;
    };
    EXPECT_EQ(progressAfterHitBy("Bot"), "");
    EXPECT_NE(progressAfterHitBy("Player"), "");
}

TEST_F(PropsTest, ParkedCarOnlyHasARigidBodyWhileItMoves) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    SceneObject& parkedObject = CreateProp("traffic/parked_city_1.json");
    parkedObject.transform.SetPosition({0, 0.3f, 0}); // it falls a little at first
    const StaticTrafficCar& parkedCar = *parkedObject.Get<StaticTrafficCar>();
    const Collider& collider = *parkedObject.Get<Collider>();

    // It loses its rigid body when it has come to rest.
    Step(10);
    EXPECT_TRUE(parkedCar.hasRigidbody);
    Step(200); // 4 s
    EXPECT_FALSE(parkedCar.hasRigidbody || parkedObject.Get<RigidBody>());
    EXPECT_TRUE(collider.isTrigger);
    EXPECT_NEAR(parkedObject.transform.Position().y, 0, 0.05f);

    // The player's car pushes it away and loses speed.
    constexpr float initialSpeed = 80, distance = 8; // km/h, m
    StartCar("Player", initialSpeed, distance);
    Step(60); // 1.2 s
    EXPECT_TRUE(parkedCar.hasRigidbody);
    EXPECT_GT(parkedObject.transform.Position().z, 3);
    EXPECT_LT(car->Velocity().z, (initialSpeed - 10) / 3.6f);

    // It comes to rest again.
    Step(600); // 12 s
    EXPECT_FALSE(parkedCar.hasRigidbody);
    EXPECT_TRUE(collider.isTrigger);
}

TEST_F(PropsTest, SecondBlastKeepsTheRigidBodyOfTheFirst) {
    SceneObject& prop = CreateProp("tracks/loose/oilCan_1.json");
    Step(2);
    ASSERT_FALSE(prop.Get<RigidBody>());

    const Blast blast{.settings = BulletController::missileBlast, .centre = {1, 0, 0}, .radius = 5, .source = {1, 0, 0}, .pushRadius = 5};
    blast.Explode();
    RigidBody* body = prop.Get<RigidBody>();
    ASSERT_TRUE(body);
    constexpr float changedMass = 77;
    body->mass = changedMass;
    blast.Explode();
    EXPECT_EQ(body->mass, changedMass);
    EXPECT_FALSE(prop.Get<Collider>()->isTrigger);
}

} // namespace
} // namespace zento
