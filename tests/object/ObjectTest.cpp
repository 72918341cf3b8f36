#include "engine/object/Template.h"
#include "tests/support/TestWorld.h"

namespace engine {

namespace {

using Lines = std::vector<std::string>;
Lines recordedSteps; // "OBJECT:STEP", in the order in which the steps were called

void RecordStep(const SceneObject& object, const std::string& step) { recordedSteps.push_back(object.name + ":" + step); }
// Returns the steps since the last call.
Lines TakeSteps() { return std::exchange(recordedSteps, {}); }

class StepRecorder : public Component {
public:
    bool hidesItself = false; // true: makes its object inactive in Created
    Ref<StepRecorder> partner;
    std::vector<Ref<SceneObject>> objects;
    Ref<Transform> target;
    Event<> testEvent;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("hidesItself", hidesItself)("partner", partner)("objects", objects)("target", target)("onTestEvent", testEvent);
        fields.Operation("Record", &StepRecorder::Record, this);
    }
    void Record(std::string text) { RecordStep(object, text); }
    void Created() override {
        Record("created");
        if (hidesItself) object.SetActive(false);
    }
    void Activated() override { Record("activated"); }
    void FirstFrame() override { Record("first"); }
    void Frame() override { Record("frame"); }
    void Deactivated() override { Record("deactivated"); }
    void Destroyed() override { Record("destroyed"); }
};
const RegisterComponent<StepRecorder> stepRecorder("StepRecorder");

} // namespace

class ObjectTest : public TestWorld {
    void SetUp() override { recordedSteps.clear(); }
};

TEST_F(ObjectTest, StepsRunInOrderAndOnlyWhileTheObjectIsActive) {
    SceneObject& parent = World::CreateObject("Parent");
    parent.SetActive(false);
    SceneObject& child = World::CreateObject("Child", &parent);
    Ref<StepRecorder> component = &child.Add<StepRecorder>();
    Step();
    EXPECT_TRUE(TakeSteps().empty());

    parent.SetActive(true);
    EXPECT_EQ(TakeSteps(), (Lines{"Child:created", "Child:activated"}));
    Step(2);
    EXPECT_EQ(TakeSteps(), (Lines{"Child:first", "Child:frame", "Child:frame"}));

    component->SetEnabled(false);
    parent.SetActive(false);
    World::Destroy(&parent);
    EXPECT_TRUE(component); // the component exists until the end of the frame
    Step();
    EXPECT_FALSE(component);
    EXPECT_EQ(TakeSteps(), (Lines{"Child:deactivated", "Child:destroyed"}));
}

TEST_F(ObjectTest, ObjectCanHideItselfWhileItIsCreated) {
    const char* json = R"({
        "name": "Screen",
        "components": [{"type": "StepRecorder", "hidesItself": true}],
        "children": [{"name": "Inner", "components": [{"type": "StepRecorder"}]}]
    })";
    const auto screen = Template::FromJson(json, "screen.json");
    SceneObject* object = screen->Instantiate();
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{"Screen:created"}));

    object->SetActive(true);
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{"Screen:activated", "Inner:created", "Inner:activated", "Screen:first", "Inner:first", "Screen:frame", "Inner:frame"}));
}

TEST_F(ObjectTest, ReferencesInACopyPointToTheCopiedObjects) {
    const char* json = R"({
        "name": "Top",
        "position": [1, 2, 3],
        "components": [{
            "type": "StepRecorder",
            "partner": "A/B",
            "objects": ["A", "/A/B"],
            "target": "A",
            "onTestEvent": [{"target": "A/B", "call": "Record", "argument": "test event"}]
        }],
        "children": [{
            "name": "A",
            "children": [{
                "name": "B",
                "components": [{"type": "StepRecorder", "partner": "/"}]
            }]
        }]
    })";
    const auto topTemplate = Template::FromJson(json, "top.json");
    SceneObject* original = topTemplate->Instantiate();
    ASSERT_TRUE(original);

    SceneObject& copy = World::Copy(*original);

    EXPECT_EQ(copy.transform.Position(), (Vector3{1, 2, 3}));
    SceneObject* a = copy.Find("A");
    SceneObject* b = copy.Find("A/B");
    StepRecorder* componentOfTop = copy.Get<StepRecorder>();
    StepRecorder* componentOfB = b->Get<StepRecorder>();
    EXPECT_EQ(componentOfTop->partner.Get(), componentOfB);
    EXPECT_EQ(componentOfTop->objects[1].Get(), b);
    EXPECT_EQ(componentOfTop->target.Get(), &a->transform);
    EXPECT_EQ(componentOfB->partner.Get(), componentOfTop);

    // The event of the copy calls B in the copy, so it also works without the original.
    World::DestroyNow(original);
    recordedSteps.clear();
    componentOfTop->testEvent.Raise();
    EXPECT_EQ(TakeSteps(), (Lines{"B:test event"}));
}

TEST_F(ObjectTest, InvalidTemplateLogsWhereTheErrorIsAndCreatesNothing) {
    const struct {
        const char* json;
        const char* expectedError;
    } cases[] = {
        {R"({"name": "X", "components": [{"type": "StepRecorder", "hidez": 1}]})", "t.json: /X: StepRecorder: there is no field \"hidez\""},
        {R"({"name": "X", "components": [{"type": "StepRecorder", "partner": "Y"}]})", "t.json: /X: StepRecorder.partner: there is no object \"Y\""},
        {R"({"name": "X", "components": [{"type": "Ghost"}]})", "t.json: /X: there is no component type \"Ghost\""},
        {R"({"name": "X", "components": [{"type": "StepRecorder", "onTestEvent": [{"target": ".", "call": "Recorb"}]}]})",
         "t.json: /X: StepRecorder.onTestEvent: no component of /X has the operation \"Recorb\""},
        {R"({"name": "X", "position": [1, "a", 2]})", "t.json: /X.position[1]: expected a number, found a text \"a\""},
        {"{\n\"name\": }", "t.json: line 2, column 9: syntax error while parsing value - unexpected '}'; expected '[', '{', or a literal"},
    };
    for (const auto& [json, expectedError] : cases) {
        complaints.clear();
        const auto invalidTemplate = Template::FromJson(json, "t.json");
        EXPECT_FALSE(invalidTemplate && invalidTemplate->Instantiate());
        ASSERT_EQ(complaints.size(), 1u) << json;
        EXPECT_EQ(complaints[0], expectedError);
        EXPECT_FALSE(World::Find("X"));
    }
}

// Runs actions in its steps, after recording them.
class ActionRunner : public Component {
public:
    std::map<std::string, std::function<void()>> actions; // by the name of the step; each action runs only once

    static ActionRunner& Make(const char* objectName, SceneObject* parent = nullptr) { return World::CreateObject(objectName, parent).Add<ActionRunner>(); }

    void RunStep(const std::string& step) {
        RecordStep(object, step);
        const auto found = actions.find(step);
        if (found == actions.end()) return;
        const std::function<void()> action = found->second;
        actions.erase(found);
        action();
    }
    void Created() override { RunStep("created"); }
    void FirstFrame() override { RunStep("first"); }
    void Frame() override { RunStep("frame"); }
    void Deactivated() override { RunStep("deactivated"); }
    void Destroyed() override { RunStep("destroyed"); }
};

TEST_F(ObjectTest, ObjectsCanBeMovedAndDestroyedWhileTheirParentBecomesActive) {
    SceneObject& top = World::CreateObject("Top");
    top.SetActive(false);
    ActionRunner& a = ActionRunner::Make("A", &top);
    ActionRunner& b = ActionRunner::Make("B", &top);
    ActionRunner& c = ActionRunner::Make("C", &b.object);
    ActionRunner& d = ActionRunner::Make("D", &top);
    a.actions["created"] = [&] { c.object.SetParent(nullptr); };
    d.actions["created"] = [&] { World::Destroy(&d.object); };

    // C loses its inactive parent, so it becomes active while A is still being created.
    top.SetActive(true);
    EXPECT_EQ(TakeSteps(), (Lines{"A:created", "C:created", "B:created", "D:created"}));

    // Components run in the order in which they became active, so C comes before A. D is destroyed at the end of the frame.
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{"C:first", "A:first", "B:first", "C:frame", "A:frame", "B:frame", "D:deactivated", "D:destroyed"}));
}

TEST_F(ObjectTest, ObjectCanDestroyItselfWhileOneOfItsChildrenMovesAway) {
    ActionRunner& c = ActionRunner::Make("C");
    ActionRunner& a = ActionRunner::Make("A");
    ActionRunner& b = ActionRunner::Make("B");
    Step();
    recordedSteps.clear();

    // A destroys itself in its own Frame, and then tries to become active again. Its child C moves to another parent and survives.
    c.object.SetParent(&a.object);
    ActionRunner::Make("E", &a.object);
    a.actions["frame"] = [&] {
        World::DestroyNow(&a.object);
        recordedSteps.push_back(a.object.name + " still readable in " + a.object.GetScene().name);
        EXPECT_FALSE(Ref<ActionRunner>(&a));
    };
    a.actions["deactivated"] = [&] { a.object.SetActive(true); };
    a.actions["destroyed"] = [&] {
        c.object.SetParent(&b.object);
        World::CreateObject("Child of a destroyed object", &a.object).Add<ActionRunner>();
    };
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{
                               "E:created",
                               "E:first",
                               "C:frame",
                               "A:frame", // destroys A
                               "A:deactivated",
                               "C:deactivated",
                               "E:deactivated",
                               "A:destroyed", // C moves to B, so only E is destroyed together with A
                               "E:destroyed",
                               "A still readable in Main", // the rest of A's action
                               "B:frame",
                           }));
    EXPECT_EQ(complaints.size(), 1u); // destroyed objects can't get children
    EXPECT_EQ(c.object.Parent(), &b.object);
}

TEST_F(ObjectTest, ObjectCanRemoveItsOwnScene) {
    ActionRunner& remover = ActionRunner::Make("Remover");
    Scene& scene = World::AddScene("Second");
    World::MoveToScene(remover.object, scene);
    World::SetActiveScene(scene);
    remover.actions["frame"] = [&] { World::RemoveScene(scene); };
    remover.actions["destroyed"] = [] { World::CreateObject("New"); };

    Step(2);
    EXPECT_FALSE(World::Find("Remover"));
    EXPECT_EQ(World::Find("New")->GetScene().name, "Main"); // not in the scene that is being removed
}

TEST_F(ObjectTest, ObjectCanBeCopiedIntoItsOwnChild) {
    SceneObject& top = World::CreateObject("Top");
    SceneObject& child = World::CreateObject("Child", &top);
    StepRecorder& component = child.Add<StepRecorder>();
    component.partner = &component;
    top.SetActive(false);

    SceneObject& copy = World::Copy(top, &child);

    // The copy has a child, but doesn't contain another copy of itself.
    ASSERT_EQ(copy.ChildCount(), 1);
    SceneObject* childOfCopy = copy.Child(0);
    EXPECT_EQ(childOfCopy->ChildCount(), 0);
    StepRecorder* copiedComponent = childOfCopy->Get<StepRecorder>();
    EXPECT_EQ(copiedComponent->partner.Get(), copiedComponent);

    // The copy doesn't run, because Top is still inactive.
    recordedSteps.clear();
    copy.SetActive(true);
    EXPECT_TRUE(recordedSteps.empty());
}

TEST_F(ObjectTest, ListenersCanBeAddedAndRemovedWhileTheirEventIsRaised) {
    Event<int> event;
    Lines calls;
    int removedListener = 0;
    event.Add([&](int value) {
        calls.push_back("first " + std::to_string(value));
        event.Remove(removedListener);
        event.Add([&](int) { calls.push_back("added"); });
    });
    removedListener = event.Add([&](int) { calls.push_back("removed"); });

    event.Raise(1);
    EXPECT_EQ(calls, (Lines{"first 1"}));

    // The added listener is called from the next time on.
    calls.clear();
    event.Raise(2);
    EXPECT_EQ(calls, (Lines{"first 2", "added"}));
}

TEST_F(ObjectTest, ListenerIsOnlyCalledWhileItsOwnerExists) {
    Event<> event;
    SceneObject& owner = World::CreateObject("Owner");
    int calls = 0;
    event.Add(&owner, [&] { ++calls; });

    event.Raise();
    EXPECT_EQ(calls, 1);

    World::DestroyNow(&owner);
    event.Raise();
    EXPECT_EQ(calls, 1);
}

TEST_F(ObjectTest, ChildrenMoveWithTheirParentInLeftHandedCoordinates) {
    constexpr float parentX = 10, parentScale = 2;
    SceneObject& parent = World::CreateObject("Parent");
    parent.transform.SetPosition({parentX, 0, 0});
    parent.transform.SetEuler({0, 90, 0}); // the front of the parent points along the x axis, and its right side along -z
    parent.transform.SetLocalScale(parentScale);
    SceneObject& child = World::CreateObject("Child", &parent);
    child.transform.SetLocalPosition({0, 0, 1});
    constexpr float childX = parentX + 1 * parentScale;
    EXPECT_NEAR(child.transform.Position().x, childX, 1e-5);

    // Without its parent, the child keeps its position and size in the world.
    child.SetParent(nullptr);
    EXPECT_NEAR(child.transform.Position().x, childX, 1e-5);
    EXPECT_NEAR(child.transform.LocalScale().x, parentScale, 1e-5);

    // Now its position becomes a position relative to the parent. So the child is at the parent's right side.
    child.SetParent(&parent, SceneObject::KeepPose::Local);
    EXPECT_NEAR(child.transform.Position().z, -childX * parentScale, 1e-4);
}

TEST_F(ObjectTest, EulerAnglesAreConvertedToRotationsAndBack) {
    for (const Vector3 euler : {Vector3{10, 200, 350}, {330, 5, 45}, {80, 300, 10}, {0, 0, 180}}) {
        const Vector3 converted = Quaternion::FromEuler(euler).ToEuler();
        const float differenceX = std::abs(DeltaAngle(converted.x, euler.x));
        const float differenceY = std::abs(DeltaAngle(converted.y, euler.y));
        const float differenceZ = std::abs(DeltaAngle(converted.z, euler.z));
        EXPECT_NEAR(differenceX + differenceY + differenceZ, 0, 0.01);
    }

    // A positive x angle looks down.
    const Vector3 direction = Quaternion::FromEuler(30, 0, 0) * Vector3::Forward();
    EXPECT_NEAR(direction.y, -0.5, 0.01);
}

} // namespace engine
