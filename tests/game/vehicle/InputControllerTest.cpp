#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/vehicle/InputController.h"
#include "game/vehicle/ZentoControls.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Worked by simulated devices, at 50 frames a second.
class InputControllerTest : public TestWorld {
public:
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    InputController& input = World::CreateObject("Input").Add<InputController>();
    std::vector<int> nitrous;

    void SetUp() override {
        InputController::NitrousAction.Add(&input, [this](int type) { nitrous.push_back(type); });
        GameManager::_gameStatus = GameStatus::Race;
        Step();
    }
    void TearDown() override {
        Input::SimulateAcceleration({});
        for (const char* key : {"a", "w", "space", "h", "q", "upArrow"}) Input::SimulateKey(key, false);
        Step();
        GameManager::_gameStatus = GameStatus::None;
    }
    void Tap(const char* control, int frames = 2) {
        Input::SimulateControl(control, 1);
        Step(frames);
        Input::SimulateControl(control, 0);
        Step(2);
    }
};

TEST_F(InputControllerTest, SteeringAndThrottleFollowSmoothlyAndOnlyInTheRace) {
    Input::SimulateKey("a", true);
    Input::SimulateKey("w", true);
    Step();
    EXPECT_LT(input.currentSteerVector, 0);
    EXPECT_GT(input.currentSteerVector, -0.5f);
    Step(50);
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 1);
    EXPECT_TRUE(input.isaccelerating);
    GameManager::_gameStatus = GameStatus::Recovery;
    Step();
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 0);
    input.ResetValues();
    EXPECT_EQ(input.currentSteerVector, 0);

    GameManager::_gameStatus = GameStatus::Race;
    data.userSettings->touchControls = TouchControls::TILT;
    Input::SimulateAcceleration({0.5f, -0.5f, 0}); // far to the right, whatever the key says
    Step(50);
    EXPECT_EQ(input.currentSteerVector, 1);
    Input::SimulateAcceleration({}); // without a sensor the keys steer, or the car could not be turned at all
    Step(50);
    EXPECT_EQ(input.currentSteerVector, -1);
}

TEST_F(InputControllerTest, PressesWithinAWindowAreOneRequest) {
    const struct {
        int taps, frames;
        std::vector<int> expected;
    } cases[] = {{1, 2, {1}}, {2, 2, {2}}, {3, 2, {2}}, {1, 15, {1}}};
    for (const char* control : {"<Keyboard>/n", "<Gamepad>/buttonWest"})
        for (const auto& each : cases) {
            nitrous.clear();
            for (int i = 0; i < each.taps; ++i) Tap(control, each.frames);
            Step(10); // the window is over
            EXPECT_EQ(nitrous, each.expected) << control << " " << each.taps << " " << each.frames;
        }
}

TEST_F(InputControllerTest, HeldControlsEndWithTheRace) {
    std::vector<int> rear;
    InputController::rearCamAction.Add(&input, [&](int isOn) { rear.push_back(isOn); });
    for (const char* key : {"space", "h", "q"}) Input::SimulateKey(key, true);
    Step(3);
    EXPECT_TRUE(input.brake && input.horn);
    input.SetRaceInputEnabled(false);
    EXPECT_FALSE(input.brake || input.horn);
    EXPECT_EQ(rear, (std::vector<int>{1, 0}));
}

TEST_F(InputControllerTest, TheSecondSetOfControlsIsWhole) {
    SkydashControls controls;
    EXPECT_EQ(controls.Player.map.actions.size(), 11u);
    EXPECT_EQ(controls.UI.map.actions.size(), 11u);
    EXPECT_EQ(controls.XRScheme().devices.size(), 1u);
    controls.Enable();
    Input::SimulateKey("upArrow", true);
    Step();
    EXPECT_EQ(controls.Player.Move.Value2D(), (Vector2{0, 1}));
}

} // namespace zento
