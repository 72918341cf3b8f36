#include "engine/object/Template.h"
#include "tests/support/TestWorld.h"

namespace engine {

namespace {

std::vector<std::string> diary; // what happened, in order

class Witness : public Component {
public:
    bool hidesItself = false;
    Ref<Witness> friendOfMine;
    std::vector<Ref<SceneObject>> crowd;
    Ref<Transform> place;
    Event<> rung;
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("hidesItself", hidesItself)("friend", friendOfMine)("crowd", crowd)("place", place)("onRing", rung);
        fields.Operation("Note", &Witness::Note, this);
    }
    void Note(std::string text) { diary.push_back(object.name + ":" + text); }
    void Created() override {
        Note("created");
        if (hidesItself) object.SetActive(false);
    }
    void Activated() override { Note("activated"); }
    void FirstFrame() override { Note("first"); }
    void Frame() override { Note("frame"); }
    void Deactivated() override { Note("deactivated"); }
    void Destroyed() override { Note("destroyed"); }
};
const RegisterComponent<Witness> witness("Witness");

std::vector<std::string> TakeDiary() { return std::exchange(diary, {}); }
using Lines = std::vector<std::string>;

} // namespace

class ObjectTest : public TestWorld {
    void SetUp() override { diary.clear(); }
};

TEST_F(ObjectTest, StepsRunInOrderAndOnlyWhileActive) {
    SceneObject& parent = World::CreateObject("P");
    parent.SetActive(false);
    SceneObject& child = World::CreateObject("C", &parent);
    Ref<Witness> witness = &child.Add<Witness>();
    Step();
    EXPECT_TRUE(TakeDiary().empty());
    parent.SetActive(true); // synchronously
    EXPECT_EQ(TakeDiary(), (Lines{"C:created", "C:activated"}));
    Step(2);
    EXPECT_EQ(TakeDiary(), (Lines{"C:first", "C:frame", "C:frame"}));
    witness->SetEnabled(false);
    parent.SetActive(false);
    World::Destroy(&parent);
    EXPECT_TRUE(witness); // readable until the frame ends
    Step();
    EXPECT_FALSE(witness);
    EXPECT_EQ(TakeDiary(), (Lines{"C:deactivated", "C:destroyed"}));
}

TEST_F(ObjectTest, AnObjectMayHideItselfWhileItIsCreated) {
    const auto screen = Template::FromJson(R"({"name": "Screen", "components": [{"type": "Witness", "hidesItself": true}],
        "children": [{"name": "Inner", "components": [{"type": "Witness"}]}]})",
                                           "screen.json");
    SceneObject* object = screen->Instantiate();
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"Screen:created"}));
    object->SetActive(true);
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"Screen:activated", "Inner:created", "Inner:activated", "Screen:first", "Inner:first", "Screen:frame", "Inner:frame"}));
}

TEST_F(ObjectTest, TemplatesResolveReferencesAndCopiesKeepThemInside) {
    const auto made = Template::FromJson(R"({"name": "Top", "position": [1, 2, 3], "components": [
        {"type": "Witness", "friend": "A/B", "crowd": ["A", "/A/B"], "place": "A", "onRing": [{"target": "A/B", "call": "Note", "argument": "rung"}]}],
        "children": [{"name": "A", "children": [{"name": "B", "components": [{"type": "Witness", "friend": "/"}]}]}]})",
                                         "top.json");
    SceneObject* original = made->Instantiate();
    ASSERT_TRUE(original);
    SceneObject& copy = World::Copy(*original);
    TakeDiary();
    EXPECT_EQ(copy.transform.Position(), (Vector3{1, 2, 3}));
    Witness* top = copy.Get<Witness>();
    EXPECT_EQ(top->friendOfMine.Get(), copy.Find("A/B")->Get<Witness>());
    EXPECT_EQ(top->crowd[1].Get(), copy.Find("A/B"));
    EXPECT_EQ(top->place.Get(), &copy.Find("A")->transform);
    EXPECT_EQ(copy.Find("A/B")->Get<Witness>()->friendOfMine.Get(), top);
    World::DestroyNow(original);
    TakeDiary();
    top->rung.Raise();
    EXPECT_EQ(TakeDiary(), (Lines{"B:rung"}));
}

TEST_F(ObjectTest, BrokenTemplatesNameThePlaceAndLeaveNothingBehind) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"name": "X", "components": [{"type": "Witness", "hidez": 1}]})", "t.json: /X: Witness: there is no field \"hidez\""},
        {R"({"name": "X", "components": [{"type": "Witness", "friend": "Y"}]})", "t.json: /X: Witness.friend: there is no object \"Y\""},
        {R"({"name": "X", "components": [{"type": "Ghost"}]})", "t.json: /X: there is no component type \"Ghost\""},
        {R"({"name": "X", "components": [{"type": "Witness", "onRing": [{"target": ".", "call": "Nota"}]}]})",
         "t.json: /X: Witness.onRing: no component of /X has the operation \"Nota\""},
        {R"({"name": "X", "position": [1, "a", 2]})", "t.json: /X.position[1]: expected a number, found a text \"a\""},
        {"{\n\"name\": }", "t.json: line 2, column 9: syntax error while parsing value - unexpected '}'; expected '[', '{', or a literal"},
    };
    for (const auto& [json, complaint] : cases) {
        complaints.clear();
        const auto made = Template::FromJson(json, "t.json");
        EXPECT_FALSE(made && made->Instantiate());
        ASSERT_EQ(complaints.size(), 1u) << json;
        EXPECT_EQ(complaints[0], complaint);
        EXPECT_FALSE(World::Find("X"));
    }
}

// Does what a test wants in one of its steps, after noting it.
class Meddler : public Component {
public:
    std::map<std::string, std::function<void()>> deeds;
    void Do(const std::string& step) {
        diary.push_back(object.name + ":" + step);
        if (const auto deed = deeds.find(step); deed != deeds.end()) std::exchange(deed->second, [] {})();
    }
    void Created() override { Do("created"); }
    void FirstFrame() override { Do("first"); }
    void Frame() override { Do("frame"); }
    void Deactivated() override { Do("deactivated"); }
    void Destroyed() override { Do("destroyed"); }
};

TEST_F(ObjectTest, StepsMayMoveEndAndMakeWhateverTheyLike) {
    const auto make = [](const char* name, SceneObject* parent) -> Meddler& { return World::CreateObject(name, parent).Add<Meddler>(); };
    SceneObject& top = World::CreateObject("Top");
    top.SetActive(false);
    Meddler &a = make("A", &top), &b = make("B", &top), &c = make("C", &b.object), &twin = make("Twin", &top);

    // C leaves its parent before both had their turn; a second of a kind takes itself away.
    a.deeds["created"] = [&] { c.object.SetParent(nullptr); };
    twin.deeds["created"] = [&] { World::Destroy(&twin.object); };
    top.SetActive(true);
    EXPECT_EQ(TakeDiary(), (Lines{"A:created", "C:created", "B:created", "Twin:created"}));
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"C:first", "A:first", "B:first", "C:frame", "A:frame", "B:frame", "Twin:deactivated", "Twin:destroyed"}));

    // One ends itself in its own step, and clings to life; its child is moved to safety.
    c.object.SetParent(&a.object);
    make("D", &a.object);
    a.deeds["frame"] = [&] {
        World::DestroyNow(&a.object);
        diary.push_back(a.object.name + " still readable in " + a.object.GetScene().name);
        EXPECT_FALSE(Ref<Meddler>(&a));
    };
    a.deeds["deactivated"] = [&] { a.object.SetActive(true); };
    a.deeds["destroyed"] = [&] {
        c.object.SetParent(&b.object);
        World::CreateObject("Late", &a.object).Add<Meddler>();
    };
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"D:created", "D:first", "C:frame", "A:frame", "A:deactivated", "C:deactivated", "D:deactivated", "A:destroyed", "D:destroyed",
                                  "A still readable in Main", "B:frame"}));
    EXPECT_EQ(complaints.size(), 1u); // about the late child
    EXPECT_EQ(c.object.Parent(), &b.object);

    // Its scene ends in a step, and whatever is made meanwhile lands in another one.
    Scene& scene = World::AddScene("Second");
    World::MoveToScene(top, scene);
    World::SetActiveScene(scene);
    b.deeds["frame"] = [&] { World::RemoveScene(b.object.GetScene()); };
    b.deeds["destroyed"] = [&] { World::CreateObject("Heir"); };
    Step(2);
    EXPECT_FALSE(World::Find("Top"));
    EXPECT_EQ(World::Find("Heir")->GetScene().name, "Main");
}

TEST_F(ObjectTest, CopiesMayLandInsideTheirOriginal) {
    SceneObject& top = World::CreateObject("Top");
    SceneObject& child = World::CreateObject("Child", &top);
    Witness& witness = child.Add<Witness>();
    witness.friendOfMine = &witness;
    top.SetActive(false);
    SceneObject& copy = World::Copy(top, &child);
    EXPECT_EQ(copy.ChildCount(), 1);
    EXPECT_EQ(copy.Child(0)->ChildCount(), 0);
    TakeDiary();
    copy.SetActive(true);
    EXPECT_TRUE(TakeDiary().empty()); // below an inactive parent
    EXPECT_EQ(copy.Child(0)->Get<Witness>()->friendOfMine->object.Parent(), &copy);
}

TEST_F(ObjectTest, EventsBearListenersThatComeAndGo) {
    Event<int> event;
    SceneObject& object = World::CreateObject("Owner");
    Lines heard;
    event.Add(&object, [&](int) { heard.push_back("owned"); });
    int second = 0;
    event.Add([&](int value) {
        heard.push_back("a" + std::to_string(value));
        event.Remove(second);
        event.Add([&](int) { heard.push_back("late"); });
    });
    second = event.Add([&](int) { heard.push_back("removed"); });
    event.Raise(1);
    EXPECT_EQ(heard, (Lines{"owned", "a1"}));
    World::DestroyNow(&object);
    heard.clear();
    event.Raise(2);
    EXPECT_EQ(heard, (Lines{"a2", "late"}));
}

TEST_F(ObjectTest, PlacesFollowParentsInTheLeftHandedFrame) {
    SceneObject& parent = World::CreateObject("P");
    parent.transform.SetPosition({10, 0, 0});
    parent.transform.SetEuler({0, 90, 0});
    parent.transform.SetLocalScale(2);
    SceneObject& child = World::CreateObject("C", &parent);
    child.transform.SetLocalPosition({0, 0, 1}); // ahead of a parent that looks right
    EXPECT_NEAR(child.transform.Position().x, 12, 1e-5);
    child.SetParent(nullptr);
    EXPECT_NEAR(child.transform.Position().x, 12, 1e-5);
    EXPECT_NEAR(child.transform.LocalScale().x, 2, 1e-5);
    child.SetParent(&parent, SceneObject::KeepPose::Local);
    EXPECT_NEAR(child.transform.Position().z, -24, 1e-4);
    for (const Vector3 euler : {Vector3{10, 200, 350}, {330, 5, 45}, {80, 300, 10}, {0, 0, 180}}) {
        const Vector3 back = Quaternion::FromEuler(euler).ToEuler();
        EXPECT_NEAR(std::abs(DeltaAngle(back.x, euler.x)) + std::abs(DeltaAngle(back.y, euler.y)) + std::abs(DeltaAngle(back.z, euler.z)), 0, 0.01);
    }
    EXPECT_GT((Quaternion::FromEuler(30, 0, 0) * Vector3::Forward()).y, -0.51);
    EXPECT_LT((Quaternion::FromEuler(30, 0, 0) * Vector3::Forward()).y, -0.49); // positive x looks down
}

} // namespace engine
