/*
 * Drives an InputController with simulated keys, buttons and tilt, and checks the steering,
 * throttle, brake and horn values and the callbacks that result. A test sets the state of a
 * device, usually lets some frames pass with Step, and then reads the controller's fields or the
 * actions that its callbacks have recorded. The simulated devices and the game status are reached
 * through static members, so TearDown puts them back for the next test.
 */
#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/vehicle/controls/InputController.h"
#include "game/vehicle/controls/ZentoControls.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Controls the car with simulated devices, at 50 frames per second.
class InputControllerTest : public TestWorld {
public:
    // Members are initialized in the order of their declaration, so the settings exist before the
    // controller is added.
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    InputController& input = World::CreateObject("Input").Add<InputController>();
    std::vector<int> nitrousActions; // 1 for a single tap, 2 for several taps in quick succession

    void SetUp() override {
        InputController::NitrousAction.Add(&input, [this](int type) { nitrousActions.push_back(type); });
        GameManager::_gameStatus = GameStatus::Race;
        Step();
    }
    void TearDown() override {
        // An empty value stands for a device without a tilt sensor. Without this line, the tilt
        // from one test could steer in the next one.
        Input::SimulateAcceleration({});
        // These are the keys that the tests hold down without releasing them. A test that holds
        // another key must add it here.
        for (const char* key : {"a", "w", "space", "h", "q", "upArrow"}) Input::SimulateKey(key, false);
        Step();
        GameManager::_gameStatus = GameStatus::None;
    }
    // A press takes two frames more than the given number. These 0.04 s after the release are
    // short enough for the next press to count as a further tap.
    void PressFor(int frames, const char* control) {
        Input::SimulateControl(control, 1);
        Step(frames);
        Input::SimulateControl(control, 0);
        Step(2);
    }
};

TEST_F(InputControllerTest, SteeringAndThrottleFollowTheKeysSmoothly) {
    Input::SimulateKey("a", true);
    Input::SimulateKey("w", true);
    Step();
    EXPECT_LT(input.currentSteerVector, 0);
    EXPECT_GT(input.currentSteerVector, -0.5f);
    Step(50); // 1 s; steering and throttle have reached their maximum
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 1);
    EXPECT_TRUE(input.isaccelerating);
}

TEST_F(InputControllerTest, ThrottleIsReleasedWhileTheCarIsRespawned) {
    Input::SimulateKey("a", true);
    Input::SimulateKey("w", true);
    Step(51);
    EXPECT_EQ(input.currentAccelVector, 1);

    // Only the throttle drops to 0 within a frame of this status. The steering keeps its value
    // until ResetValues.
    GameManager::_gameStatus = GameStatus::Recovery;
    Step();
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 0);
    input.ResetValues();
    EXPECT_EQ(input.currentSteerVector, 0);
}

TEST_F(InputControllerTest, TiltSteeringNeedsATiltSensor) {
    data.userSettings->touchControls = TouchControls::TILT;
    // The key stays down during the whole test, so a value of 1 below shows that the tilt
    // overrides it.
    Input::SimulateKey("a", true); // steers to the left

    // The device is tilted to the right.
    Input::SimulateAcceleration({0.5f, -0.5f, 0});
    Step(50); // 1 s
    EXPECT_EQ(input.currentSteerVector, 1);

    // On a device without a tilt sensor, the keys still steer.
    Input::SimulateAcceleration({});
    Step(50); // 1 s
    EXPECT_EQ(input.currentSteerVector, -1);
}

TEST_F(InputControllerTest, QuickTapsOnNitrousAreASingleAction) {
    constexpr int singleTap = 1, severalTaps = 2; // see nitrousActions
    const struct {
        int taps, framesPerTap, expectedAction;
    } cases[] = {
        {.taps = 1, .framesPerTap = 2, .expectedAction = singleTap},
        {.taps = 1, .framesPerTap = 15, .expectedAction = singleTap},
        {.taps = 2, .framesPerTap = 2, .expectedAction = severalTaps},
        {.taps = 3, .framesPerTap = 2, .expectedAction = severalTaps},
    };
    for (const char* control : {"<Keyboard>/n", "<Gamepad>/buttonWest"})
        for (const auto& test : cases) {
            nitrousActions.clear();
            // Three taps of 2 frames take 3 * (2 + 2) = 12 frames, or 0.24 s, and must still give
            // one action.
            for (int tap = 0; tap < test.taps; ++tap) PressFor(test.framesPerTap, control);
            Step(10); // long enough to know that no further tap follows
            EXPECT_EQ(nitrousActions, std::vector<int>{test.expectedAction}) << control << ", " << test.taps << " taps of " << test.framesPerTap << " frames";
        }
}

TEST_F(InputControllerTest, HeldControlsAreReleasedWhenTheRaceInputIsDisabled) {
    std::vector<int> rearCameraActions;
    InputController::rearCamAction.Add(&input, [&](int isPressed) { rearCameraActions.push_back(isPressed); });
    for (const char* key : {"space", "h", "q"}) Input::SimulateKey(key, true);
    Step(3);
    EXPECT_TRUE(input.brake && input.horn);

    // The keys are still held and no frame runs before the checks, so this call itself must
    // release the controls and report 0 for the rear camera.
    input.SetRaceInputEnabled(false);
    EXPECT_FALSE(input.brake || input.horn);
    EXPECT_EQ(rearCameraActions, (std::vector<int>{1, 0}));
}

TEST_F(InputControllerTest, SkydashControlsHaveAllActions) {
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
