/*
 * Holds simulated keys, gamepad buttons and tilt, steps the world, and compares the steering,
 * throttle, brake, horn, nitrous and rear camera results with what such input should give. The
 * fixture sets the race status before each test. Its teardown releases the devices and clears the
 * status, because both are reached through static members and would otherwise carry over into the
 * next test.
 */
#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/vehicle/InputController.h"
#include "game/vehicle/ZentoControls.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Controls the car with simulated devices, at 50 frames per second.
class InputControllerTest : public TestWorld {
public:
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    InputController& input = World::CreateObject("Input").Add<InputController>();
    std::vector<int> nitrousActions; // 1 for a single tap, 2 for several taps in quick succession

    void SetUp() override {
        InputController::NitrousAction.Add(&input, [this](int type) { nitrousActions.push_back(type); });
        GameManager::_gameStatus = GameStatus::Race;
        Step();
    }
    void TearDown() override {
        Input::SimulateAcceleration({});
        // These are all the keys that the tests hold with SimulateKey; a test that holds another
        // one must add it here. The step processes the release while the status is still Race.
        for (const char* key : {"a", "w", "space", "h", "q", "upArrow"}) Input::SimulateKey(key, false);
        Step();
        GameManager::_gameStatus = GameStatus::None;
    }
    // Each tap takes frames + 2 frames. The two released frames separate it from the next tap, so
    // three taps of 2 frames last 12 frames, or 0.24 s.
    void PressFor(int frames, const char* control) {
        Input::SimulateControl(control, 1);
        Step(frames);
        Input::SimulateControl(control, 0);
        Step(2);
    }
};

TEST_F(InputControllerTest, SteeringAndThrottleFollowTheInputSmoothlyDuringTheRace) {
    Input::SimulateKey("a", true);
    Input::SimulateKey("w", true);
    Step();
    // After a single frame, steering has begun but has covered less than half of the way to -1.
    EXPECT_LT(input.currentSteerVector, 0);
    EXPECT_GT(input.currentSteerVector, -0.5f);
    Step(50);
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 1);
    EXPECT_TRUE(input.isaccelerating);

    // While the car is being respawned, the throttle is released.
    GameManager::_gameStatus = GameStatus::Recovery;
    // One step is enough here: the throttle drops at once instead of fading, while the held key
    // keeps the steering at -1.
    Step();
    EXPECT_EQ(input.currentSteerVector, -1);
    EXPECT_EQ(input.currentAccelVector, 0);
    // No step may follow before the check, because the key for the left is still held and would
    // steer again.
    input.ResetValues();
    EXPECT_EQ(input.currentSteerVector, 0);

    // Tilting the device steers to the right, although the key for the left is held.
    GameManager::_gameStatus = GameStatus::Race;
    data.userSettings->touchControls = TouchControls::TILT;
    Input::SimulateAcceleration({0.5f, -0.5f, 0});
    Step(50);
    EXPECT_EQ(input.currentSteerVector, 1);

    // On a device without a tilt sensor, the keys still steer.
    Input::SimulateAcceleration({});
    Step(50);
    EXPECT_EQ(input.currentSteerVector, -1);
}

TEST_F(InputControllerTest, QuickTapsOnNitrousAreASingleAction) {
    // A third quick tap adds no further action, and one press of 15 frames (0.3 s) still counts as
    // a single tap. Comparing the whole vector also catches an action that is raised twice.
    const struct { int taps, framesPerTap, expectedAction; } cases[] = {{1, 2, 1}, {2, 2, 2}, {3, 2, 2}, {1, 15, 1}};
    for (const char* control : {"<Keyboard>/n", "<Gamepad>/buttonWest"})
        for (const auto& [taps, framesPerTap, expectedAction] : cases) {
            nitrousActions.clear();
            for (int i = 0; i < taps; ++i) PressFor(framesPerTap, control);
            Step(10); // long enough to know that no further tap follows
            EXPECT_EQ(nitrousActions, std::vector<int>{expectedAction}) << control << " " << taps << " " << framesPerTap;
        }
}

TEST_F(InputControllerTest, HeldControlsAreReleasedWhenTheRaceInputIsDisabled) {
    std::vector<int> rearCameraActions;
    InputController::rearCamAction.Add(&input, [&](int isPressed) { rearCameraActions.push_back(isPressed); });
    for (const char* key : {"space", "h", "q"}) Input::SimulateKey(key, true);
    Step(3);
    EXPECT_TRUE(input.brake && input.horn);

    // The release must happen within this call, so no step follows it. The rear camera reports one
    // press for the three held frames and one release.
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
