#include "engine/audio/EngineSound.h"
#include "engine/input/ActionMaps.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/devtools/testdrive/AutoDriver.h"
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// Hands the player's keys or gamepad to the car, and the car's revolutions to its engine sound.
class DriveControls : public Component {
public:
    static constexpr int frameOrder = -10; // before the car is moved
    Ref<SampleCar> car;
    Ref<AutoDriver> autoDriver; // P hands the wheel over
    Ref<EngineSound> engineSound;
    Ref<AudioSource> screech, horn;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("autoDriver", autoDriver)("engineSound", engineSound)("screech", screech)("horn", horn);
        fields.Operation("PutBack", &DriveControls::PutBack, this);
    }
    void Created() override { actions = InputActionAsset::Load("input/driving.json"); }
    void Activated() override {
        if (actions) actions->Enable();
    }
    void Deactivated() override {
        if (actions) actions->Disable();
    }
    void Frame() override {
        if (!car || !actions || Time::Scale() == 0) return;
        if (Input::WasKeyPressed("p") && autoDriver) autoDriver->isDriving = !autoDriver->isDriving;
        if (!autoDriver || !autoDriver->isDriving) Drive();
        if (actions->FindAction("Player/Reset")->WasPressedThisFrame()) PutBack();
        Sound();
    }
    void PutBack() {
        if (autoDriver) autoDriver->PutOnTrack();
    }

private:
    void Drive() {
        const float drive = actions->FindAction("Player/Acceleration")->Value();
        car->throttle = std::max(drive, 0.0f);
        car->brake = std::max(-drive, 0.0f);
        car->steering = actions->FindAction("Player/Steer")->Value();
        car->handBrake = actions->FindAction("Player/Brake")->IsPressed();
    }
    void Sound() {
        if (engineSound) {
            engineSound->rpm = car->Rpm();
            engineSound->load = car->throttle;
        }
        const float wanted = car->IsSliding() && std::abs(car->Speed()) > 10 ? 0.6f : 0.0f;
        if (screech) screech->volume = MoveTowards(screech->volume, wanted, Time::Delta() * 5);
        if (horn && actions->FindAction("Player/Horn")->WasPressedThisFrame()) horn->Play();
    }
    std::shared_ptr<InputActionAsset> actions;
};
const RegisterComponent<DriveControls> driveControls("DriveControls");

} // namespace zento::testdrive
