/*
 * Checks how people beside the road react to cars, how a pedestrian walks, and how the on-screen
 * stick turns a finger's position into input. CreatePerson builds the ground, a slot with two walk
 * targets and a person in that slot. HitPersonWithCar must come after it, because it places the
 * car relative to this person. The tests then advance the world in frames of 0.02 s and look at
 * the Refs slot and person, which become false once their objects are destroyed.
 */
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Animator.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/world/CharacterHandler.h"
#include "game/world/CharacterJoystickController.h"
#include "game/world/RagDollContainer.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class PeopleTest : public TestWorld {
public:
    Ref<CharacterHandler> slot; // the place beside the road where the person is
    Ref<RagDollContainer> person;

    void CreatePerson(CharacterType type) {
        AssetFiles::SetBuiltInFolder("build/content/all");
        SceneObject& ground = World::CreateObject("Ground");
        ground.tag = "Road";
        BoxCollider& floor = ground.Add<BoxCollider>();
        // The box is 1 m high and its centre is at -0.5 m, so the surface of the ground is at y =
        // 0. The height checks in the tests rely on this.
        floor.centre = {0, -0.5f, 0};
        floor.size = {200, 1, 200};
        SceneObject& slotObject = World::CreateObject("Slot");
        // The targets are 6 m apart. The walking test derives its number of frames from this
        // distance.
        for (const float z : {-3.0f, 3.0f}) World::CreateObject("WalkTarget", &slotObject).transform.SetLocalPosition({0, 0.01f, z});
        slot = &slotObject.Add<CharacterHandler>();
        slot->characterType = type;
        SceneObject* personObject = Template::Load("people/person_0.json")->Instantiate();
        ASSERT_TRUE(personObject);
        person = personObject->Get<RagDollContainer>();
        slot->AssignCharacters(*personObject);
    }
    // Creates a car that drives into the person, along the x axis. The speed is in m/s.
    void HitPersonWithCar(const char* tag, float speed) {
        SceneObject& car = World::CreateObject("Car");
        car.tag = tag;
        // The box is 2 m long, so its front starts 0.6 m before the person's centre.
        car.transform.SetPosition(person->transform.Position() + Vector3{-1.6f, 0.6f, 0});
        car.Add<BoxCollider>().size = {2, 0.8f, 2};
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1200;
        // Without gravity the car stays above the ground, so friction doesn't slow it down before
        // the hit. This matters for speeds just above and below the limit.
        body.usesGravity = false;
        body.SetVelocity({speed, 0, 0});
    }
};

TEST_F(PeopleTest, FastCarsKnockPeopleOverAndThePlayersHitsCountForMissions) {
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    game.SetEnabled(false);
    MissionTrackValues hitThreePeople;
    hitThreePeople.o = {int(Interactables::HumanCharacter)};
    hitThreePeople.c = 3;
    constexpr const char* noProgress = "";
    constexpr const char* onePersonHit = R"([{"i":0,"obs":{"progress":1}}])";
    const struct {
        float speed; // m/s; people fall from 1.43 m/s on
        const char* carTag;
        bool staysAlive;
        const char* missionProgress;
    } cases[] = {
        {.speed = 1.35f, .carTag = "Player", .staysAlive = true, .missionProgress = noProgress},
        {.speed = 1.55f, .carTag = "Player", .staysAlive = false, .missionProgress = onePersonHit},
        {.speed = 12, .carTag = "AIVehicle", .staysAlive = false, .missionProgress = noProgress},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.speed);
        // A new tracker starts without progress. Otherwise the hit of the second case would still
        // count in the third, which expects none.
        MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
        MissionsTrackingScript& missions = *MissionsTrackingScript::instance;
        missions.CacheCurrentRaceMissionsList({{{MissionsType::obs, hitThreePeople}}});
        CreatePerson(CharacterType::Random);

        HitPersonWithCar(test.carTag, test.speed);
        Step(100); // 2 s

        ASSERT_TRUE(person);
        EXPECT_EQ(person->isCharacterAlive, test.staysAlive);
        // Knocking the person over also removes the slot, so the slot only remains if the person
        // stays alive.
        EXPECT_EQ(bool(slot), test.staysAlive);
        EXPECT_EQ(missions.GetMissionsSyncJson(), test.missionProgress);
        // The next case creates objects with the same names, so the old ones are removed at once.
        // Otherwise World::Find could return an object of an earlier case.
        for (const char* name : {"Ground", "Car", "person_0", "Slot"}) World::DestroyNow(World::Find(name));
    }
    MissionsTrackingScript::instance.reset();
    EXPECT_EQ(complaints, std::vector<std::string>());
}

TEST_F(PeopleTest, PersonHitByACarFliesAwayInOnePieceAndDisappearsLater) {
    CreatePerson(CharacterType::Random);
    Step(50);
    HitPersonWithCar("Opponent", 20);
    Step(15);
    World::DestroyNow(World::Find("Car")); // otherwise the person might land on its roof
    Step(125);                             // 2.8 s since the hit

    // The person lies on the road, and the limbs are still together.
    SceneObject* hips = person->object.Find("Hips");
    EXPECT_GT(hips->transform.Position().x, 4);
    // This allows heights from -0.1 to 0.5 m, so hips that are still high in the air or have sunk
    // into the road fail.
    EXPECT_NEAR(hips->transform.Position().y, 0.2f, 0.3f);
    for (const Ref<RigidBody>& limb : person->characterRigidbodies) {
        EXPECT_LT(Distance(limb->transform.Position(), hips->transform.Position()), 1.3f) << limb->object.name;
        EXPECT_GT(limb->transform.Position().y, -0.1f) << limb->object.name;
    }

    // The person disappears after 7 s.
    Step(125); // 5.3 s since the hit
    EXPECT_TRUE(person);
    Step(100); // 7.3 s
    EXPECT_FALSE(person);
}

TEST_F(PeopleTest, PedestrianWalksBackAndForthWithBreaks) {
    CreatePerson(CharacterType::WalkOnly);
    Animator& animator = *person->object.Get<Animator>();
    const auto expectPerson = [&](float z, AnimationStats animation) {
        EXPECT_NEAR(person->transform.Position().z, z, 0.35f);
        EXPECT_NEAR(person->transform.Position().y, 0, 0.03f);
        EXPECT_EQ(AnimationStats(animator.state), animation);
    };
    constexpr int walkFrames = 150;  // 6 m at 2 m/s
    constexpr int breakFrames = 410; // a little more than 8 s

    expectPerson(-3, AnimationStats::Walk);
    Step(walkFrames);
    expectPerson(3, AnimationStats::Texting);
    Step(breakFrames);
    // 410 frames are 8.2 s, about 0.2 s more than the break. At 2 m/s the person may already be
    // 0.4 m away from the target, which is more than expectPerson allows.
    EXPECT_EQ(AnimationStats(animator.state), AnimationStats::Walk);
    EXPECT_LT(person->transform.Forward().z, -0.99f); // has turned around during the break
    Step(walkFrames);
    expectPerson(-3, AnimationStats::Idle);
}

TEST_F(PeopleTest, JoystickFollowsTheFingerAndTheKeyboardWorksWithoutIt) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    constexpr const char* canvasJson = R"({
        "name": "Canvas",
        "components": [{"type": "Canvas"}],
        "children": [{
            "name": "Stick",
            "components": [{"type": "UiRect", "size": [300, 300]}, {"type": "CharacterJoystickController"}],
            "children": [{"name": "Knob", "components": [{"type": "UiRect", "size": [100, 100]}]}]
        }]
    })";
    const auto canvasTemplate = Template::FromJson(canvasJson, "test");
    CharacterJoystickController& joystick = *canvasTemplate->Instantiate()->GetInChildren<CharacterJoystickController>();
    Step();
    const Rect rect = joystick.bgImg->ScreenRect();
    const Vector2 size{rect.width, rect.height};

    // The finger touches the upper right corner of the stick.
    PointerEvent event;
    event.position = rect.Centre() + size / 2;
    joystick.OnPointerDown(event);
    // The corner is half the stick's size away from the centre on both axes, so each axis gives
    // 0.5. The length of this input is 0.71, so it isn't limited to 1.
    EXPECT_NEAR(joystick.Horizontal(), 0.5f, 0.01f);

    // The finger moves farther than the knob can follow. The length of the input is now 1.
    event.position = rect.Centre() + size;
    joystick.OnDrag(event);
    // An offset of a whole stick size would give (1, 1), whose length is 1.41. Shortened to length
    // 1, each axis is sqrt(0.5) = 0.71, and the knob moves 0.71 * 100 = 71 units to the side.
    const float diagonal = std::sqrt(0.5f);
    constexpr float knobRange = 100; // units of the canvas; a third of the stick's size
    EXPECT_NEAR(joystick.Horizontal(), diagonal, 0.01f);
    EXPECT_NEAR(joystick.Vertical(), diagonal, 0.01f);
    EXPECT_NEAR(joystick.joystickImg->transform.LocalPosition().x, diagonal * knobRange, 0.5f);

    // Without the finger, the keyboard works.
    joystick.OnPointerUp(event);
    EXPECT_EQ(joystick.Vertical(), 0);
    Input::SimulateKey("s", true);
    Step();
    EXPECT_EQ(joystick.Vertical(), -1);
    // The key is released so that it doesn't stay pressed after this test.
    Input::SimulateKey("s", false);
    Step();
}

} // namespace
} // namespace zento
