#pragma once
#include "game/Game.h"

namespace zento {

class ZentoControls;

// Turns the player's controls into what drives the local car. It lives for the whole run.
class InputController : public Component {
public:
    static constexpr int frameOrder = -20; // before the car reads it
    static inline Ref<InputController> instance;
    static inline Event<int> NitrousAction;        // 1 one tap, 2 several within the tap window
    static inline Event<> onboardingNitrousAction; // at every press
    static inline Event<int> rearCamAction;        // 1 pressed, 0 released
    static inline Event<> camChangeAction;

    int nitrousTapCount = 0; // in the running window; 0: none runs
    float inputVector = 0;   // steering as it comes in
    Vector2 rotationVector;  // for the showroom
    float accel = 0;         // -1 to 1
    bool brake = false;      // the hand brake
    bool isaccelerating = false, isSteering = false;
    bool isReset = false, horn = false;
    bool shootOnce = false, shootRepeat = false;
    bool isGamepadConnected = false;
    float handling = 0.1f; // s that steering and throttle take to follow
    float accelerometerMultiplier = 3;
    float currentSteerVector = 0, currentAccelVector = 0; // what the car gets, -1 to 1
    float deviceAccelerometerX = 0, accelCurrent = 0;

    void ResetValues();
    void SetRaceInputEnabled(bool isEnabled);
    float DeviceAccelerometerX(); // a sample of the tilt

    void Created() override;
    void Activated() override;
    void Frame() override;
    void Deactivated() override;

private:
    void NitrousPressed();
    Routine NitrousTapCount();
    static void Follow(float& value, float target, float& velocity, float smoothTime);

    std::shared_ptr<ZentoControls> controls;
    float smoothInputVelocity = 0, smoothAccelVelocity = 0;
};

} // namespace zento
