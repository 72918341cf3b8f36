/*
 * Each frame copies the action map's values into the input fields of the car, unless the autopilot
 * drives, and then sets the sounds from the state of the car. The car reads these fields in its
 * own fixed steps, so a value stays in force until something writes it again. The action map is
 * loaded on creation and follows the component's activation.
 */
#include "engine/audio/EngineSound.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/devtools/testdrive/AutoDriver.h"
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// Lets the player drive a SampleCar with the keyboard or a gamepad, and plays the sounds of the car.
class DriveControls : public Component {
public:
    static constexpr int frameOrder = -10; // before AutoDriver, so that the P key takes effect in the same frame
    Ref<SampleCar> car;
    Ref<AutoDriver> autoDriver; // optional; the P key switches it on and off
    Ref<EngineSound> engineSound;
    Ref<AudioSource> screech; // the sound of sliding tyres
    Ref<AudioSource> horn;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("autoDriver", autoDriver)("engineSound", engineSound)("screech", screech)("horn", horn);
        fields.Operation("PutBack", &DriveControls::PutCarOnTrack, this);
    }
    void Created() override { actions = InputActionAsset::Load("input/driving.json"); }
    void Activated() override {
        if (actions) actions->Enable();
    }
    void Deactivated() override {
        if (actions) actions->Disable();
    }
    void Frame() override {
        // A time scale of 0 is the pause of DriveDisplay. Keys are then ignored, and the sounds
        // keep their last settings.
        if (!car || !actions || Time::Scale() == 0) return;
        if (Input::WasKeyPressed("p") && autoDriver) autoDriver->isDriving = !autoDriver->isDriving;
        const bool isPlayerDriving = !autoDriver || !autoDriver->isDriving;
        if (isPlayerDriving) ApplyPlayerInput();
        if (actions->FindAction("Player/Reset")->WasPressedThisFrame()) PutCarOnTrack();
        UpdateSounds();
    }
    // Does nothing without an autoDriver, because the car itself knows no way points.
    void PutCarOnTrack() {
        if (autoDriver) autoDriver->PutOnTrack();
    }

private:
    void ApplyPlayerInput() {
        // One axis serves both pedals: 0.7 gives throttle 0.7 and brake 0, while -0.4 gives
        // throttle 0 and brake 0.4.
        const float acceleration = actions->FindAction("Player/Acceleration")->Value();
        car->throttle = std::max(acceleration, 0.0f);
        car->brake = std::max(-acceleration, 0.0f);
        car->steering = actions->FindAction("Player/Steer")->Value();
        car->handBrake = actions->FindAction("Player/Brake")->IsPressed();
    }
    void UpdateSounds() {
        if (engineSound) {
            engineSound->rpm = car->Rpm();
            engineSound->load = car->throttle;
        }
        const bool isScreeching = car->IsSliding() && std::abs(car->Speed()) > 10;
        const float targetVolume = isScreeching ? 0.6f : 0.0f;
        // At 5 per second, the change between silence and 0.6 takes 0.12 seconds.
        if (screech) screech->volume = MoveTowards(screech->volume, targetVolume, Time::Delta() * 5);
        if (horn && actions->FindAction("Player/Horn")->WasPressedThisFrame()) horn->Play();
    }
    std::shared_ptr<InputActionAsset> actions;
};
const RegisterComponent<DriveControls> driveControls("DriveControls");

} // namespace zento::testdrive
