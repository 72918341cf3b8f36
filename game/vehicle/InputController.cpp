/*
 * Turns the player's actions into the fields and events that drive the local car. Held buttons and
 * the cameras come through events that Activated hooks up, while steering, throttle and nitrous
 * are polled in Frame. Follow eases steering and throttle towards their targets, and
 * NitrousTapCount gathers taps for a moment before it reports them. A newly loaded scene resets
 * the values and enables the actions only if it is the race.
 */
#include "game/vehicle/InputController.h"

#include "engine/input/Input.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/vehicle/ZentoControls.h"

namespace zento {

static const RegisterComponent<InputController> inputController("InputController");

void InputController::Created() {
    // A second instance stops here without controls, which is why other methods check for them.
    if (!RegisterSingleton(*this, instance)) return;
    controls = std::make_shared<ZentoControls>();
    World::sceneLoaded.Add(this, [this](Scene&) {
        ResetValues();
        SetRaceInputEnabled(ManageScenes::CurrentScene == Scenes::Game_Play);
    });
}

void InputController::Activated() {
    if (!controls) return;
    auto& actions = controls->Player;
    actions.Enable();
    const auto on = [this](Event<const ActionContext&>& event, auto effect) { event.Add(this, [effect](const ActionContext&) { effect(); }); };
    const auto hold = [&](InputAction& action, bool& isHeld) {
        on(action.started, [&isHeld] { isHeld = true; });
        on(action.canceled, [&isHeld] { isHeld = false; });
    };
    on(actions.CamChange.performed, [] { camChangeAction.Raise(); });
    hold(actions.Brake, brake);
    hold(actions.Horn, horn);
    hold(actions.Reset, isReset);
    hold(actions.Shoot, shootRepeat);
    on(actions.RearCam.started, [] { rearCamAction.Raise(1); });
    on(actions.RearCam.canceled, [] { rearCamAction.Raise(0); });
}

void InputController::Deactivated() {
    if (!controls) return;
    for (const auto& action : controls->Player.map.actions)
        for (auto* event : {&action->started, &action->performed, &action->canceled}) event->Remove(this);
    controls->Player.Disable();
    // A count left above 0 would keep NitrousPressed from starting a window again.
    nitrousTapCount = 0; // its window ends with this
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

// Hand and sensor are never quite still.
static float WithoutTremor(float tilt) {
    constexpr float tremor = 0.05f;
    // Taking the tremor off avoids a jump at its edge: 0.03 gives 0, 0.06 gives 0.01 and 0.2 gives
    // 0.15.
    return tilt - Clamp(tilt, -tremor, tremor);
}

void InputController::Frame() {
    if (!controls) return;
    if (controls->Player.Nitrous.WasPressedThisFrame()) NitrousPressed(); // an event would wait for what may become a double tap
    if (GameManager::_gameStatus != GameStatus::Race) {
        // The steering keeps its last value here. ResetValues clears it when a scene is loaded.
        currentAccelVector = 0;
        return;
    }
    const GameDataManager* data = GameDataManager::instance;
    const TouchControls steering = data ? data->userSettings->touchControls : TouchControls::BUTTON;
    const bool canTilt = Input::Acceleration() != Vector3{}; // a desktop has no sensor
    if (steering == TouchControls::TILT && canTilt) inputVector = WithoutTremor(DeviceAccelerometerX());
    else if (steering == TouchControls::TILT || steering == TouchControls::BUTTON) inputVector = controls->Player.Steer.Value();
    Follow(currentSteerVector, inputVector, smoothInputVelocity, handling);
    accel = controls->Player.Acceleration.Value();
    shootOnce = controls->Player.Shoot.WasPressedThisFrame();
    Follow(currentAccelVector, accel, smoothAccelVelocity, handling);
    isaccelerating = accel > 0;
}

// Small steps are taken as they are, so that a still finger gives a still value.
void InputController::Follow(float& value, float target, float& velocity, float smoothTime) {
    target = Clamp(target, -1.0f, 1.0f);
    // A step is small up to the frame time, about 0.017 at 60 frames a second.
    if (std::abs(value - target) <= Time::Delta()) value = target;
    else value = Clamp(SmoothDamp(value, target, velocity, smoothTime, Time::Delta()), -1.0f, 1.0f);
}

float InputController::DeviceAccelerometerX() {
    deviceAccelerometerX = Input::Acceleration().Normalized().x;
    // New sample and old average count half each: from 0, two samples of 0.4 give 0.2 and then
    // 0.3. A second call in one frame would move the average on again.
    accelCurrent = 0.5f * deviceAccelerometerX + 0.5f * accelCurrent;
    return accelCurrent * accelerometerMultiplier;
}

void InputController::NitrousPressed() {
    onboardingNitrousAction.Raise();
    // Just the first tap opens a window. Later ones are counted in it and do not lengthen it.
    if (++nitrousTapCount == 1) StartRoutine(NitrousTapCount());
}

Routine InputController::NitrousTapCount() {
    constexpr float window = 0.25f; // s
    co_await Seconds(window);
    // Cleared before the event is raised, so that the next tap opens a new window. Three taps are
    // reported as 2.
    const int taps = std::exchange(nitrousTapCount, 0);
    NitrousAction.Raise(taps == 1 ? 1 : 2);
}

} // namespace zento
