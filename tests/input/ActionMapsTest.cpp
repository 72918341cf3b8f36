/*
 * Feeds simulated keys, sticks, touches and a mouse into the input system and checks what the
 * actions report. A simulated control only takes effect in the next Step, after which a test reads
 * the value of an action or the events that were recorded as text. Most tests use the driving
 * controls that ship with the game, so a changed binding in that file can make them fail. The last
 * two use small JSON assets of their own, for wildcard paths and for a faulty binding.
 */
#include "engine/app/Window.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "engine/input/OnScreenControl.h"
#include "tests/support/TestWorld.h"

#include <fstream>
#include <sstream>

namespace engine {

// Tests the game's driving controls with simulated devices.
class ActionMapsTest : public TestWorld {
public:
    std::shared_ptr<InputActionAsset> asset;
    std::string events; // the events of all observed actions; TakeEvents clears them

    // This isn't done in a constructor, because ASSERT_TRUE leaves the function with a return,
    // which a constructor doesn't allow. The old keys are released before the new asset exists, so
    // its actions don't report these releases.
    void SetUp() override {
        Window::focusChanged.Raise(false); // releases the keys that the previous test held
        Step(2);
        // The path is relative, so the tests have to run in the folder that contains the content
        // folder.
        std::ifstream file("content/input/driving.json");
        std::ostringstream json;
        json << file.rdbuf();
        asset = InputActionAsset::FromJson(json.str(), "driving.json");
        ASSERT_TRUE(asset);
        asset->Enable();
    }
    InputAction& Action(const char* name) { return *asset->FindAction(name); }
    // Adds a word with a space after it for each event, and joins the name of the interaction to
    // "performed": a tap gives "performedTap ", and no interaction gives "performed ". The name of
    // the action isn't recorded, so a test that observes several actions has to use them one after
    // another.
    void Observe(const char* actionName) {
        Action(actionName).started.Add([this](const ActionContext&) { events += "started "; });
        Action(actionName).performed.Add([this](const ActionContext& context) { events += "performed" + context.interaction + " "; });
        Action(actionName).canceled.Add([this](const ActionContext&) { events += "canceled "; });
    }
    // Returns the events since the last call.
    std::string TakeEvents() { return std::exchange(events, {}); }
    // Presses a control, and releases it after some frames of 20 ms.
    void PressFor(int frames, const char* control) {
        // The release takes one more frame, so two calls in a row leave a gap of 20 ms between the
        // presses.
        Input::SimulateControl(control, 1);
        Step(frames);
        Input::SimulateControl(control, 0);
        Step();
    }
};

TEST_F(ActionMapsTest, AxisActionsCombineKeysAndSticks) {
    struct Case {
        std::vector<std::pair<const char*, float>> heldControls; // with their values
        float expectedSteer = 0, expectedAcceleration = 0;
    };
    // Opposite keys of one axis cancel each other out: -1 + 1 = 0. Between different controls the
    // size counts and not the sign, so -1 from the d-pad beats 0.4 from the stick.
    const Case cases[] = {
        {.heldControls = {{"<Keyboard>/a", 1}}, .expectedSteer = -1},
        {.heldControls = {{"<Keyboard>/a", 1}, {"<Keyboard>/rightArrow", 1}}, .expectedSteer = 0},
        {.heldControls = {{"leftStick/x", -0.4f}, {"rightTrigger", 0.7f}}, .expectedSteer = -0.4f, .expectedAcceleration = 0.7f},
        // The control with the largest value wins.
        {.heldControls = {{"leftStick/x", 0.4f}, {"dpad/left", 1}, {"<Keyboard>/s", 1}}, .expectedSteer = -1, .expectedAcceleration = -1},
    };
    for (const auto& [heldControls, expectedSteer, expectedAcceleration] : cases) {
        // All controls are set before the same Step, so that the action has to combine them in one
        // frame.
        for (const auto& [control, value] : heldControls) Input::SimulateControl(control, value);
        Step();
        EXPECT_FLOAT_EQ(Action("Steer").Value(), expectedSteer);
        EXPECT_FLOAT_EQ(Action("Acceleration").Value(), expectedAcceleration);

        // The controls are released because their state would carry over into the next case.
        for (const auto& [control, value] : heldControls) Input::SimulateControl(control, 0);
        Step();
        EXPECT_EQ(Action("Steer").Value(), 0);
    }
}

TEST_F(ActionMapsTest, HeldButtonIsCanceledWhenTheWindowLosesFocus) {
    Observe("Horn");
    Input::SimulateKey("h", true);
    Step();
    EXPECT_TRUE(Action("Horn").IsPressed());
    EXPECT_TRUE(Action("Horn").WasPressedThisFrame());
    Step();
    EXPECT_TRUE(Action("Horn").IsPressed());
    EXPECT_FALSE(Action("Horn").WasPressedThisFrame());
    EXPECT_EQ(TakeEvents(), "started performed ");

    // The key is never released here. Losing the focus alone has to cancel the action.
    Window::focusChanged.Raise(false);
    Step();
    EXPECT_EQ(TakeEvents(), "canceled ");
}

TEST_F(ActionMapsTest, HeldButtonHasToBePressedAgainAfterActionsWereDisabled) {
    Observe("Horn");
    Input::SimulateKey("h", true);
    Input::SimulateKey("w", true);
    Step();
    asset->Disable();
    // No frame has run since Disable, so the cancellation has to be reported within that call.
    EXPECT_EQ(TakeEvents(), "started performed canceled ");
    EXPECT_FALSE(Action("Horn").IsPressed());

    // The keys are still held. An axis such as the throttle continues, but a button such as the horn doesn't.
    asset->Enable();
    Step();
    EXPECT_EQ(Action("Acceleration").Value(), 1);
    // The horn hasn't started again, so releasing its key has nothing to cancel. The check below
    // covers both the frame after Enable and this release.
    Input::SimulateKey("h", false);
    Step();
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(ActionMapsTest, DistinguishesTapsDoubleTapsAndHolds) {
    // With frames of 20 ms, a tap lasts 60 ms and a hold 300 ms.
    constexpr int tap = 3, hold = 15; // frames for which the control is pressed
    const char* cameraKey = "<Keyboard>/c";
    const char* nitrousKey = "<Keyboard>/n"; // reports each press at once, because it has no interactions
    const char* nitrousButton = "buttonWest";
    // The nitrous button has to wait before it reports a tap, because a second one may follow. Two
    // taps therefore give one "started" and one "performedMultiTap", while the key reports two
    // complete presses.
    const struct {
        const char* control;
        std::vector<int> pressDurations;
        const char* expectedEvents;
    } cases[] = {
        {cameraKey, {tap}, "started performedTap "},
        {cameraKey, {hold}, "started canceled "},
        {nitrousKey, {1, 1}, "started performed canceled started performed canceled "},
        {nitrousButton, {tap}, "started performedTap "},
        {nitrousButton, {tap, tap}, "started performedMultiTap "},
        {nitrousButton, {hold}, "started canceled "},
    };
    // Both actions write to the same text. This works because each case uses a single control,
    // which belongs to one of them.
    Observe("CamChange");
    Observe("Nitrous");
    for (const auto& [control, pressDurations, expectedEvents] : cases) {
        for (const int frames : pressDurations) PressFor(frames, control);
        Step(15); // long enough to know that no second tap follows
        EXPECT_EQ(TakeEvents(), expectedEvents) << control << ", pressed " << pressDurations.size() << " times";
    }
}

TEST_F(ActionMapsTest, OnScreenControlActsLikeAKeyUntilItIsHidden) {
    Observe("Brake");
    OnScreenControl& button = World::CreateObject("Brake").Add<OnScreenControl>();
    button.control = "<Keyboard>/space";
    button.CallOperation("Press");
    Step();
    EXPECT_EQ(TakeEvents(), "started performed ");
    // "Press" was never followed by a release, so hiding the button has to let go of the key.
    button.object.SetActive(false);
    Step();
    EXPECT_EQ(TakeEvents(), "canceled ");
}

TEST_F(ActionMapsTest, BindsActionsToMouseTouchesAndCancelKeys) {
    const char* json = R"({
        "name": "UI",
        "maps": [{
            "name": "UI",
            "actions": [
                {"name": "Point", "type": "PassThrough"},
                {"name": "Click", "type": "PassThrough"},
                {"name": "Back", "type": "Button"}
            ],
            "bindings": [
                {"path": "*/{Cancel}", "action": "Back"},
                {"path": "<Mouse>/position", "action": "Point"},
                {"path": "<Touchscreen>/touch*/position", "action": "Point"},
                {"path": "<Touchscreen>/touch*/press", "action": "Click"}
            ]
        }]
    })";
    const auto ui = InputActionAsset::FromJson(json, "ui.json");
    ui->Enable();

    const Vector2 mousePosition{640, 360};
    Input::SimulateMouse(mousePosition);
    Step();
    EXPECT_EQ(ui->FindAction("UI/Point")->Value2D(), mousePosition);

    const Vector2 touchPosition{20, 10};
    // The mouse still reports its position, which is the larger vector. Even so, the action has to
    // take the value of the touch, because the touch has changed last.
    Input::SimulateTouch(2, Touch::Phase::Began, touchPosition);
    Step();
    EXPECT_EQ(ui->FindAction("UI/Point")->Value2D(), touchPosition);
    EXPECT_TRUE(ui->FindAction("Click")->WasPressedThisFrame());

    for (const char* cancelControl : {"<Keyboard>/escape", "buttonEast"}) {
        Input::SimulateControl(cancelControl, 1);
        Step();
        EXPECT_TRUE(ui->FindAction("Back")->WasPressedThisFrame()) << cancelControl;
        // Without this release the action would still be held when the next control is pressed,
        // and that wouldn't count as a new press.
        Input::SimulateControl(cancelControl, 0);
        Step();
    }
}

TEST_F(ActionMapsTest, BindingToAnUnknownActionIsRejected) {
    // The map only has the action "A", but its binding asks for "B".
    const char* json = R"({
        "maps": [{
            "name": "M",
            "actions": [{"name": "A"}],
            "bindings": [{"path": "<Keyboard>/w", "action": "B"}]
        }]
    })";
    EXPECT_FALSE(InputActionAsset::FromJson(json, "bad.json"));
    // This has to be an ASSERT, because the next line reads the first complaint. That text has to
    // name the map, the path and the action, so that the faulty binding can be found.
    ASSERT_EQ(complaints.size(), 1u);
    EXPECT_NE(complaints[0].find("map \"M\": \"<Keyboard>/w\" is bound to the unknown action \"B\""), std::string::npos) << complaints[0];
}

} // namespace engine
