#include "engine/app/Window.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "engine/input/OnScreenControl.h"
#include "tests/support/TestWorld.h"

#include <fstream>
#include <sstream>

namespace engine {

// The sample's driving controls, worked by simulated devices.
class ActionMapsTest : public TestWorld {
public:
    std::shared_ptr<InputActionAsset> asset;
    std::string heard;

    void SetUp() override {
        Window::focusChanged.Raise(false);
        Step(2);
        std::ifstream file("content/input/driving.json");
        std::ostringstream json;
        json << file.rdbuf();
        asset = InputActionAsset::FromJson(json.str(), "driving.json");
        ASSERT_TRUE(asset);
        asset->Enable();
    }
    InputAction& Action(const char* name) { return *asset->FindAction(name); }
    void Hear(const char* name) {
        Action(name).started.Add([this](const ActionContext&) { heard += "started "; });
        Action(name).performed.Add([this](const ActionContext& context) { heard += "performed" + context.interaction + " "; });
        Action(name).canceled.Add([this](const ActionContext&) { heard += "canceled "; });
    }
    std::string Heard() { return std::exchange(heard, {}); }
    // Presses a control and lets it go after some frames of 20 ms.
    void Tap(const char* control, int frames) {
        Input::SimulateControl(control, 1);
        Step(frames);
        Input::SimulateControl(control, 0);
        Step();
    }
};

TEST_F(ActionMapsTest, AxesCombineKeysAndSticks) {
    struct Case {
        std::vector<std::pair<const char*, float>> held;
        float steer, acceleration;
    };
    const Case cases[] = {
        {{{"<Keyboard>/a", 1}}, -1, 0},
        {{{"<Keyboard>/a", 1}, {"<Keyboard>/rightArrow", 1}}, 0, 0},
        {{{"leftStick/x", -0.4f}, {"rightTrigger", 0.7f}}, -0.4f, 0.7f},
        {{{"leftStick/x", 0.4f}, {"dpad/left", 1}, {"<Keyboard>/s", 1}}, -1, -1}, // the strongest wins
    };
    for (const Case& each : cases) {
        for (const auto& [control, value] : each.held) Input::SimulateControl(control, value);
        Step();
        EXPECT_FLOAT_EQ(Action("Steer").Value(), each.steer);
        EXPECT_FLOAT_EQ(Action("Acceleration").Value(), each.acceleration);
        for (const auto& [control, value] : each.held) Input::SimulateControl(control, 0);
        Step();
        EXPECT_EQ(Action("Steer").Value(), 0);
    }
}

TEST_F(ActionMapsTest, HeldButtonsAreCancelledWhenTheMapOrTheFocusGoes) {
    Hear("Horn");
    Input::SimulateKey("h", true);
    Step();
    EXPECT_TRUE(Action("Horn").WasPressedThisFrame());
    Step();
    EXPECT_TRUE(Action("Horn").IsPressed() && !Action("Horn").WasPressedThisFrame());
    EXPECT_EQ(Heard(), "started performed ");
    Window::focusChanged.Raise(false);
    Step();
    EXPECT_EQ(Heard(), "canceled ");
    Input::SimulateKey("h", true);
    Input::SimulateKey("w", true);
    Step();
    asset->Disable();
    EXPECT_EQ(Heard(), "started performed canceled ");
    EXPECT_FALSE(Action("Horn").IsPressed());
    asset->Enable(); // the throttle is taken up again, the horn wants a new press
    Step();
    EXPECT_EQ(Action("Acceleration").Value(), 1);
    Input::SimulateKey("h", false);
    Step();
    EXPECT_EQ(Heard(), "");
}

TEST_F(ActionMapsTest, TapsAreToldFromHoldsAndDoubleTaps) {
    Hear("CamChange");
    Hear("Nitrous");
    const struct {
        const char* control;
        std::vector<int> presses;
        const char* expected;
    } cases[] = {
        {"<Keyboard>/c", {3}, "started performedTap "},
        {"<Keyboard>/c", {15}, "started canceled "},
        {"<Keyboard>/n", {1, 1}, "started performed canceled started performed canceled "},
        {"buttonWest", {3}, "started performedTap "},
        {"buttonWest", {3, 3}, "started performedMultiTap "},
        {"buttonWest", {15}, "started canceled "},
    };
    for (const auto& each : cases) {
        for (int frames : each.presses) Tap(each.control, frames);
        Step(15);
        EXPECT_EQ(Heard(), each.expected) << each.control << " " << each.presses.size();
    }
}

TEST_F(ActionMapsTest, AWidgetOnTheScreenStandsInForAControl) {
    Hear("Brake");
    OnScreenControl& button = World::CreateObject("Brake").Add<OnScreenControl>();
    button.control = "<Keyboard>/space";
    button.CallOperation("Press");
    Step();
    EXPECT_EQ(Heard(), "started performed ");
    button.object.SetActive(false);
    Step();
    EXPECT_EQ(Heard(), "canceled ");
}

TEST_F(ActionMapsTest, TouchesAndPointersPassThrough) {
    const auto ui = InputActionAsset::FromJson(R"({"name": "UI", "maps": [{"name": "UI",
        "actions": [{"name": "Point", "type": "PassThrough"}, {"name": "Click", "type": "PassThrough"}, {"name": "Back", "type": "Button"}],
        "bindings": [{"path": "*/{Cancel}", "action": "Back"}, {"path": "<Mouse>/position", "action": "Point"}, {"path": "<Touchscreen>/touch*/position", "action": "Point"},
                     {"path": "<Touchscreen>/touch*/press", "action": "Click"}]}]})",
                                               "ui.json");
    ui->Enable();
    Input::SimulateMouse({640, 360});
    Step();
    EXPECT_EQ(ui->FindAction("UI/Point")->Value2D(), (Vector2{640, 360}));
    Input::SimulateTouch(2, Touch::Phase::Began, {20, 10});
    Step();
    EXPECT_EQ(ui->FindAction("UI/Point")->Value2D(), (Vector2{20, 10}));
    EXPECT_TRUE(ui->FindAction("Click")->WasPressedThisFrame());
    for (const char* control : {"<Keyboard>/escape", "buttonEast"}) {
        Input::SimulateControl(control, 1);
        Step();
        EXPECT_TRUE(ui->FindAction("Back")->WasPressedThisFrame());
        Input::SimulateControl(control, 0);
        Step();
    }

    EXPECT_FALSE(InputActionAsset::FromJson(R"({"maps": [{"name": "M", "actions": [{"name": "A"}], "bindings": [{"path": "<Keyboard>/w", "action": "B"}]}]})",
                                            "bad.json"));
    ASSERT_EQ(complaints.size(), 1u);
    EXPECT_NE(complaints[0].find("map \"M\": \"<Keyboard>/w\" is bound to the unknown action \"B\""), std::string::npos) << complaints[0];
}

} // namespace engine
