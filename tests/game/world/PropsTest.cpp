/*
 * Drives a car into props on a road and checks whether they fly away, break up, count for
 * missions, come to rest and get removed. The fixture provides the road, the GameManager and a
 * mission tracker. StartCar creates the car at its first call and afterwards puts the same car
 * back with a new speed. A test usually creates a prop at the origin, calls StartCar and then
 * steps the world, while the last test uses blasts instead of a car.
 */
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "game/combat/BulletController.h"
#include "game/core/GameManager.h"
#include "game/world/InteractableObjectsCollisionController.h"
#include "game/world/StaticTrafficCar.h"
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
        // Complaints from the setup are dropped, so a test that checks the list only sees later
        // ones.
        complaints.clear();
    }
    // The instance is static, so without this the tracker and its progress would outlast the test.
    ~PropsTest() override { MissionsTrackingScript::instance.reset(); }

    static SceneObject& CreateProp(const std::string& templatePath) { return *Template::Load(templatePath)->Instantiate(); }

    // Places the car at this distance before the prop, and lets it drive towards the prop. The speed is in km/h, the distance in metres.
    void StartCar(const char* tag, float speed, float distance = 3) {
        if (!car) car = &CreateCar();
        car->object.tag = tag;
        // The car's box is 4.4 m long, so with the default distance its front is at z = -3 + 2.2 =
        // -0.8, just before the prop.
        car->object.transform.SetPose({0, 0, -distance}, {});
        car->SetVelocity({0, 0, speed / 3.6f});
        constexpr float speedPerShownSpeed = 0.6f; // the game shows higher speeds than the physics uses
        // For 100 km/h, the body moves at 27.8 m/s and the shown speed is int(100 / 0.6) = 166.
        game.currentSpeed = int(speed / speedPerShownSpeed);
    }
    static RigidBody& CreateCar() {
        SceneObject& object = World::CreateObject("Car");
        BoxCollider& collider = object.Add<BoxCollider>();
        collider.size = {1.9f, 1, 4.4f};
        collider.centre = {0, 0.75f, 0};
        // Without friction, sliding on the road doesn't take speed from the car.
        collider.friction = 0;
        RigidBody& body = object.Add<RigidBody>();
        body.mass = 1400;
        return body;
    }
};

TEST_F(PropsTest, PropsFlyAwayWhenHitUnlessTheyStopASlowCar) {
    const struct {
        const char* prop;
        float speed; // km/h
        bool isAiControlled, fliesAway;
    } cases[] = {
        {"cone_1", 100, false, true}, {"cone_1", 12, false, true},     {"lamp_1", 100, false, true}, {"lamp_1", 20, false, false},
        {"lamp_1", 20, true, true},   {"postBox_1", 200, false, true}, {"tree_1", 90, false, true},
    };
    for (const auto& [prop, speed, isAiControlled, fliesAway] : cases) {
        SCOPED_TRACE(std::string(prop) + " at " + std::to_string(speed));
        game.isAiControlled = isAiControlled;
        const Ref<SceneObject> object = &CreateProp(std::string("tracks/loose/") + prop + ".json");
        StartCar("Player", speed);
        float farthestZ = 0, lowestY = 0;
        // The loop ends early if the prop is removed, because its position can't be read after
        // that.
        for (int i = 0; i < 100 && object; ++i) {
            Step();
            farthestZ = std::max(farthestZ, object->transform.Position().z);
            lowestY = std::min(lowestY, object->transform.Position().y);
        }
        const bool hasFlownAway = farthestZ > 0.4f;
        EXPECT_EQ(hasFlownAway, fliesAway);
        EXPECT_GT(lowestY, -0.5f); // it hasn't fallen through the road

        // A prop that has stopped a car still flies away when the car comes back faster.
        if (!fliesAway) {
            // The car started at z = -3. At 5.6 m/s it would have driven about 11 m in these 2 s,
            // so a position behind -2 shows that the prop has stopped it.
            EXPECT_LT(car->Position().z, -2);
            StartCar("Player", -20);
            Step(50);
            StartCar("Player", 100);
            Step(50);
            EXPECT_GT(object->transform.Position().z, 2);
        }
        Step(400);
        EXPECT_FALSE(object);
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(PropsTest, PropsThatBreakIntoPartsAreRemovedCompletely) {
    const auto countComponents = [] { return World::FindComponents<Component>(true).size(); };
    size_t initialComponentCount = 0;
    const auto crates = Template::Load("tracks/loose/crates_1.json"), popper = Template::Load("tracks/loose/popper_1.json");
    for (int i = 0; i < 200; ++i) {
        // The first props also create objects that stay, such as the car.
        if (i == 10) initialComponentCount = countComponents();
        const SceneObject& prop = *(i % 2 ? crates : popper)->Instantiate();
        StartCar("Player", 90);
        // At 25 m/s the car covers 4 m in these 8 frames, and the prop is less than 1 m from its
        // front.
        Step(8);
        ASSERT_FALSE(prop.Get<Collider>()); // only the parts have colliders now
        // Three long frames of 2 s give the parts time to disappear. The final count is taken at
        // the same point of the cycle as the one at i = 10, so anything left behind by a later
        // prop would raise it.
        Step(3, 2);
    }
    EXPECT_EQ(countComponents(), initialComponentCount);
}

TEST_F(PropsTest, OnlyThePlayersHitsCountForMissions) {
    MissionTrackValues hitThreePostBoxes;
    hitThreePostBoxes.o = {int(Interactables::PostBox)};
    hitThreePostBoxes.c = 3;
    // Both cars hit a post box at the same speed, so only the tag can make the difference. One hit
    // of the three is enough, because any progress makes the text non-empty.
    for (const auto& [carTag, countsForMission] : {std::pair{"Bot", false}, {"Player", true}}) {
        MissionsTrackingScript::instance->CacheCurrentRaceMissionsList({{{MissionsType::obs, hitThreePostBoxes}}});
        CreateProp("tracks/loose/postBox_1.json");
        StartCar(carTag, 90);
        Step(30);
        const std::string progress = MissionsTrackingScript::instance->GetMissionsSyncJson();
        EXPECT_EQ(!progress.empty(), countsForMission) << carTag << progress;
        Step(300);
    }
}

TEST_F(PropsTest, ParkedCarOnlyHasARigidBodyWhileItMoves) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    SceneObject& parkedObject = CreateProp("traffic/parked_city_1.json");
    parkedObject.transform.SetPosition({0, 0.3f, 0}); // it falls a little at first
    const StaticTrafficCar& parkedCar = *parkedObject.Get<StaticTrafficCar>();
    const Collider& collider = *parkedObject.Get<Collider>();
    // After 0.2 s the parked car is still falling from its height of 0.3 m, so it needs its body.
    // After 4.2 s it rests: the body is gone and the collider is only a trigger.
    Step(10);
    EXPECT_TRUE(parkedCar.hasRigidbody);
    Step(200);
    EXPECT_FALSE(parkedCar.hasRigidbody || parkedObject.Get<RigidBody>());
    EXPECT_TRUE(collider.isTrigger);
    EXPECT_NEAR(parkedObject.transform.Position().y, 0, 0.05f);

    StartCar("Player", 80, 8);
    Step(60);
    EXPECT_TRUE(parkedCar.hasRigidbody);
    EXPECT_GT(parkedObject.transform.Position().z, 3);
    // The player's car started at 80 km/h. The loss of more than 10 km/h shows that the parked car
    // acts as a solid body again and not just as a trigger.
    EXPECT_LT(car->Velocity().z, 70 / 3.6f); // the player's car has lost speed
    Step(600);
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
    // The changed mass marks this body. If the second blast replaced the body or set it up again,
    // the 77 would be lost.
    body->mass = changedMass;
    blast.Explode();
    EXPECT_EQ(body->mass, changedMass);
    EXPECT_FALSE(prop.Get<Collider>()->isTrigger);
}

} // namespace
} // namespace zento
