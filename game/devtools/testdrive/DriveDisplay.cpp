#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/devtools/testdrive/AutoDriver.h"

namespace zento::testdrive {

// Shows speed, gear, lap and engine speed during the test drive. The escape key opens and closes the pause panel.
class DriveDisplay : public Component {
public:
    Ref<SampleCar> car;
    Ref<AutoDriver> laps; // counts the laps
    Ref<Label> speed, gear, lap;
    Ref<Picture> revolutions; // gauge of the engine speed
    Ref<SceneObject> pausePanel;
    float fullRevolutions = 7200; // rpm at which the gauge is full

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("laps", laps)("speed", speed)("gear", gear)("lap", lap)("revolutions", revolutions);
        fields("pausePanel", pausePanel)("fullRevolutions", fullRevolutions);
        fields.Operation("Pause", &DriveDisplay::Pause, this).Operation("Resume", &DriveDisplay::Resume, this);
        fields.Operation("Quit", &DriveDisplay::Quit, this);
    }
    void Frame() override {
        if (Input::WasKeyReleased("escape")) {
            if (pausePanel->IsActive()) Resume();
            else Pause();
        }
        if (!car || Time::Scale() == 0) return;
        // The speed of the body also includes sideways movement, unlike SampleCar::Speed().
        const RigidBody* body = car->object.Get<RigidBody>();
        const int kmPerHour = body ? int(body->Velocity().Length() * 3.6f + 0.5f) : 0;
        speed->SetText(std::to_string(kmPerHour));
        gear->SetText(car->Gear() == 0 ? "R" : std::to_string(car->Gear()));
        lap->SetText("LAP " + std::to_string(laps->Laps() + 1));
        constexpr Colour red{0.94f, 0.22f, 0.29f}, green{0.11f, 0.78f, 0.72f};
        const float gaugeLevel = Clamp01(car->Rpm() / fullRevolutions);
        revolutions->SetFillAmount(gaugeLevel);
        revolutions->SetColour(gaugeLevel > 0.88f ? red : green);
    }
    void Pause() {
        pausePanel->SetActive(true);
        Time::SetScale(0);
    }
    void Resume() {
        pausePanel->SetActive(false);
        Time::SetScale(1);
    }
    void Quit() { App::Quit(); }
    void Destroyed() override { Time::SetScale(1); }
};
const RegisterComponent<DriveDisplay> driveDisplay("DriveDisplay");

} // namespace zento::testdrive
