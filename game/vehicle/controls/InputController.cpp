#include "game/vehicle/controls/InputController.h"

#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/vehicle/controls/ZentoControls.h"

namespace zento {

static const RegisterComponent<InputController> inputController("InputController");

void InputController::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    controls = std::make_shared<ZentoControls>();
    World::sceneLoaded.Add(this, [this](Scene&) {
        ResetValues();
        SetRaceInputEnabled(ManageScenes::CurrentScene == Scenes::Game_Play);
    });
}

// Sets a member of the controller to true while the action's button is held.
static void TrackHeldButton(InputController* controller, InputAction& action, bool InputController::*isHeld) {
    action.started.Add(controller, [controller, isHeld](const ActionContext&) { controller->*isHeld = true; });
    action.canceled.Add(controller, [controller, isHeld](const ActionContext&) { controller->*isHeld = false; });
}

void InputController::Activated() {
    if (!controls) return;
    auto& actions = controls->Player;
    actions.Enable();
    actions.CamChange.performed.Add(this, [](const ActionContext&) { camChangeAction.Raise(); });
    TrackHeldButton(this, actions.Brake, &InputController::brake);
    TrackHeldButton(this, actions.Horn, &InputController::horn);
    TrackHeldButton(this, actions.Reset, &InputController::isReset);
    TrackHeldButton(this, actions.Shoot, &InputController::shootRepeat);
    actions.RearCam.started.Add(this, [](const ActionContext&) { rearCamAction.Raise(1); });
    actions.RearCam.canceled.Add(this, [](const ActionContext&) { rearCamAction.Raise(0); });
}

void InputController::Deactivated() {
    if (!controls) return;
    for (const auto& action : controls->Player.map.actions)
        for (auto* event : {&action->started, &action->performed, &action->canceled}) event->Remove(this);
    controls->Player.Disable();
    nitrousTapCount = 0; // the routine that would reset it has ended with this component
}

void InputController::SetRaceInputEnabled(bool isEnabled) {
    if (!controls || !IsRunning()) return;
    if (isEnabled) controls->Player.Enable();
    else controls->Player.Disable();
}

void InputController::ResetValues() {
    accel = 0;
    brake = false;
    currentSteerVector = 0;
}

// ---- steering and throttle ----

// Moves an input value smoothly towards its target and returns the new value. Small differences are skipped, so that the value comes to rest.
static float SmoothInput(float value, float target, float& velocity, float smoothTime) {
    const float clampedTarget = Clamp(target, -1.0f, 1.0f);
    const bool isClose = std::abs(value - clampedTarget) <= Time::Delta();
    if (isClose) return clampedTarget;
    return Clamp(SmoothDamp(value, clampedTarget, velocity, smoothTime, Time::Delta()), -1.0f, 1.0f);
}

void InputController::Frame() {
    if (!controls) return;
    // The action's events would come too late on a gamepad, where they wait for a possible double tap.
    if (controls->Player.Nitrous.WasPressedThisFrame()) NitrousPressed();
    if (GameManager::_gameStatus != GameStatus::Race) {
        currentAccelVector = 0;
        return;
    }
    UpdateSteeringInput();
    currentSteerVector = SmoothInput(currentSteerVector, inputVector, smoothInputVelocity, handling);
    accel = controls->Player.Acceleration.Value();
    shootOnce = controls->Player.Shoot.WasPressedThisFrame();
    currentAccelVector = SmoothInput(currentAccelVector, accel, smoothAccelVelocity, handling);
    isaccelerating = accel > 0;
}

// Removes the small movements of a hand that holds the device still.
static float WithoutTremor(float tilt) {
    constexpr float maxTremor = 0.05f;
    return tilt - Clamp(tilt, -maxTremor, maxTremor);
}

void InputController::UpdateSteeringInput() {
    const GameDataManager* data = GameDataManager::instance;
    const TouchControls steering = data ? data->userSettings->touchControls : TouchControls::BUTTON;
    const bool hasTiltSensor = Input::Acceleration() != Vector3{};
    if (steering == TouchControls::TILT && hasTiltSensor) inputVector = WithoutTremor(DeviceAccelerometerX());
    else if (steering == TouchControls::TILT || steering == TouchControls::BUTTON) inputVector = controls->Player.Steer.Value();
}

float InputController::DeviceAccelerometerX() {
    deviceAccelerometerX = Input::Acceleration().Normalized().x;
    accelCurrent = 0.5f * deviceAccelerometerX + 0.5f * accelCurrent;
    return accelCurrent * accelerometerMultiplier;
}

// ---- nitrous ----

void InputController::NitrousPressed() {
    onboardingNitrousAction.Raise();
    ++nitrousTapCount;
    const bool isFirstTap = nitrousTapCount == 1;
    if (isFirstTap) StartRoutine(NitrousTapCount());
}

// Starts at the first tap. Counts further taps for a moment before it raises NitrousAction.
Routine InputController::NitrousTapCount() {
    constexpr float maxSecondsForTaps = 0.25f;
    co_await Seconds(maxSecondsForTaps);
    const bool isSingleTap = nitrousTapCount == 1;
    nitrousTapCount = 0;
    NitrousAction.Raise(isSingleTap ? 1 : 2);
}

} // namespace zento
