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

// Somebody of the content on a place beside a road.
class PeopleTest : public TestWorld {
public:
    Ref<CharacterHandler> slot;
    Ref<RagDollContainer> person;

    void Place(CharacterType type) {
        AssetFiles::SetBuiltInFolder("build/content/all");
        SceneObject& ground = World::CreateObject("Ground");
        ground.tag = "Road";
        BoxCollider& floor = ground.Add<BoxCollider>();
        floor.centre = {0, -0.5f, 0};
        floor.size = {200, 1, 200};
        SceneObject& place = World::CreateObject("Slot");
        for (const float z : {-3.0f, 3.0f}) World::CreateObject("End", &place).transform.SetLocalPosition({0, 0.01f, z});
        slot = &place.Add<CharacterHandler>();
        slot->characterType = type;
        SceneObject* made = Template::Load("people/person_0.json")->Instantiate();
        ASSERT_TRUE(made);
        person = made->Get<RagDollContainer>();
        slot->AssignCharacters(*made);
    }
    // Comes from -x. Its middle is as high as a bumper.
    void HitBy(const char* tag, float speed) {
        SceneObject& car = World::CreateObject("Car");
        car.tag = tag;
        car.transform.SetPosition(person->transform.Position() + Vector3{-1.6f, 0.6f, 0});
        car.Add<BoxCollider>().size = {2, 0.8f, 2};
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1200;
        body.usesGravity = false;
        body.SetVelocity({speed, 0, 0});
    }
};

TEST_F(PeopleTest, OnlyHardHitsKnockThemOverAndThePlayersCount) {
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    game.SetEnabled(false);
    const struct {
        float speed; // m/s
        const char* tag;
        bool isAlive, counts;
    } cases[] = {{1.35f, "Player", true, false}, {1.55f, "Player", false, true}, {12, "AIVehicle", false, false}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.speed);
        MissionsTrackingScript::instance = std::make_shared<MissionsTrackingScript>();
        MissionsTrackingScript& missions = *MissionsTrackingScript::instance;
        MissionsTrackingScript::Missions list;
        ReadRecord(ParseJson(R"([{"obs": {"c": 3, "o": [18]}}])").value, list, "test");
        missions.CacheCurrentRaceMissionsList(list);
        Place(CharacterType::Random);
        HitBy(one.tag, one.speed);
        Step(100);
        ASSERT_TRUE(person);
        EXPECT_EQ(person->isCharacterAlive, one.isAlive);
        EXPECT_EQ(slot.Get() != nullptr, one.isAlive);
        EXPECT_EQ(missions.GetMissionsSyncJson(), one.counts ? R"([{"i":0,"obs":{"progress":1}}])" : "");
        for (const char* name : {"Ground", "Car", "person_0", "Slot"}) World::DestroyNow(World::Find(name));
    }
    MissionsTrackingScript::instance.reset();
    EXPECT_EQ(complaints, std::vector<std::string>());
}

TEST_F(PeopleTest, WhoIsHitFliesStaysInOnePieceAndVanishes) {
    Place(CharacterType::Random);
    Step(50);
    HitBy("Opponent", 20);
    Step(15);
    World::DestroyNow(World::Find("Car")); // else it may carry them on its roof
    Step(125);                             // 2.8 s in all
    SceneObject* hips = person->object.Find("Hips");
    EXPECT_GT(hips->transform.Position().x, 4);
    EXPECT_NEAR(hips->transform.Position().y, 0.2f, 0.3f);
    for (const Ref<RigidBody>& limb : person->characterRigidbodies) {
        EXPECT_LT(Distance(limb->transform.Position(), hips->transform.Position()), 1.3f) << limb->object.name;
        EXPECT_GT(limb->transform.Position().y, -0.1f) << limb->object.name;
    }
    Step(125); // it lies still, then blinks
    EXPECT_TRUE(person);
    Step(100);
    EXPECT_FALSE(person);
}

TEST_F(PeopleTest, StrollersGoToAndFro) {
    Place(CharacterType::WalkOnly);
    Animator& animator = *person->object.Get<Animator>();
    const auto expect = [&](float z, AnimationStats does) {
        EXPECT_NEAR(person->transform.Position().z, z, 0.35f);
        EXPECT_NEAR(person->transform.Position().y, 0, 0.03f);
        EXPECT_EQ(AnimationStats(animator.state), does);
    };
    expect(-3, AnimationStats::Walk);
    Step(150); // 6 m take 3 s
    expect(3, AnimationStats::Texting);
    Step(int(8 / 0.02f) + 10);
    EXPECT_EQ(AnimationStats(animator.state), AnimationStats::Walk);
    Step(150);
    expect(-3, AnimationStats::Idle);
}

TEST_F(PeopleTest, AStickOnTheScreenSteersSomebodyOnFoot) {
    AssetFiles::SetBuiltInFolder("build/content/all");
    const auto canvas = Template::FromJson(R"({"name": "Canvas", "components": [{"type": "Canvas"}], "children": [
        {"name": "Stick", "components": [{"type": "UiRect", "size": [300, 300]}, {"type": "CharacterJoystickController"}],
         "children": [{"name": "Knob", "components": [{"type": "UiRect", "size": [100, 100]}]}]}]})",
                                           "test");
    CharacterJoystickController& stick = *canvas->Instantiate()->GetInChildren<CharacterJoystickController>();
    Step();
    const Rect shown = stick.bgImg->ScreenRect();
    const Vector2 middle = shown.Centre(), edge = middle + Vector2{shown.width, shown.height};
    PointerEvent event;
    event.position = (middle + edge) / 2;
    stick.OnPointerDown(event);
    EXPECT_NEAR(stick.Horizontal(), 0.5f, 0.01f);
    event.position = edge; // further than it goes
    stick.OnDrag(event);
    EXPECT_NEAR(stick.Horizontal(), 0.707f, 0.01f);
    EXPECT_NEAR(stick.Vertical(), 0.707f, 0.01f);
    EXPECT_NEAR(stick.joystickImg->transform.LocalPosition().x, 70.7f, 0.5f);
    stick.OnPointerUp(event);
    EXPECT_EQ(stick.Vertical(), 0);
    Input::SimulateKey("s", true);
    Step();
    EXPECT_EQ(stick.Vertical(), -1);
    Input::SimulateKey("s", false);
    Step();
}

} // namespace
} // namespace zento
