#pragma once
#include "game/Game.h"

namespace zento {

class ZentoControls;

// Reads the player's input for the local car from keyboard, gamepad, touch controls and tilt sensor. Exists until the game is closed.
class InputController : public Component {
public:
    static constexpr int frameOrder = -20; // runs before CarControl, which uses the input in the same frame
    static inline Ref<InputController> instance;
    static inline Event<int> NitrousAction;        // 1: single tap on the nitrous button; 2: several taps in quick succession
    static inline Event<> onboardingNitrousAction; // raised at every tap on the nitrous button
    static inline Event<int> rearCamAction;        // 1: the button for the rear view was pressed; 0: it was released
    static inline Event<> camChangeAction;

    int nitrousTapCount = 0; // taps on the nitrous button that NitrousAction hasn't reported yet
    float inputVector = 0;   // steering before it is smoothed
    Vector2 rotationVector;  // not set yet: gamepad stick that turns the showroom camera
    float accel = 0;         // throttle before it is smoothed, -1 to 1
    bool brake = false;      // true while the handbrake button is held
    bool isaccelerating = false, isSteering = false;
    bool isReset = false, horn = false; // true while the button is held
    bool shootOnce = false;             // true in the frame in which the trigger was pulled
    bool shootRepeat = false;           // true while the trigger is held
    bool isGamepadConnected = false;    // not set yet
    float handling = 0.1f;              // seconds that the car's steering and throttle take to follow the input
    float accelerometerMultiplier = 3;
    float currentSteerVector = 0, currentAccelVector = 0; // smoothed steering and throttle for the car, -1 to 1
    float deviceAccelerometerX = 0;                       // sideways tilt of the device, -1 (left) to 1 (right)
    float accelCurrent = 0;                               // smoothed deviceAccelerometerX

    void ResetValues();
    void SetRaceInputEnabled(bool isEnabled);
    float DeviceAccelerometerX(); // reads the tilt sensor and returns the new smoothed tilt

    void Created() override;
    void Activated() override;
    void Frame() override;
    void Deactivated() override;

private:
    void UpdateSteeringInput();
    void NitrousPressed();
    Routine NitrousTapCount();

    std::shared_ptr<ZentoControls> controls;
    float smoothInputVelocity = 0, smoothAccelVelocity = 0;
};

} // namespace zento
