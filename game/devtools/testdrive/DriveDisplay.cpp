#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/devtools/testdrive/AutoDriver.h"

namespace zento::testdrive {

// The instruments, and the pause panel that Escape opens.
class DriveDisplay : public Component {
public:
    Ref<SampleCar> car;
    Ref<AutoDriver> laps;
    Ref<Label> speed, gear, lap;
    Ref<Picture> revolutions;
    Ref<SceneObject> pausePanel;
    float fullRevolutions = 7200;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("laps", laps)("speed", speed)("gear", gear)("lap", lap)("revolutions", revolutions);
        fields("pausePanel", pausePanel)("fullRevolutions", fullRevolutions);
        fields.Operation("Pause", &DriveDisplay::Pause, this).Operation("Resume", &DriveDisplay::Resume, this);
        fields.Operation("Quit", &DriveDisplay::Quit, this);
    }
    void Frame() override {
        if (Input::WasKeyReleased("escape")) pausePanel->IsActive() ? Resume() : Pause();
        if (!car || Time::Scale() == 0) return;
        const RigidBody* body = car->object.Get<RigidBody>(); // over the ground, also sideways
        speed->SetText(std::to_string(body ? int(body->Velocity().Length() * 3.6f + 0.5f) : 0));
        gear->SetText(car->Gear() == 0 ? "R" : std::to_string(car->Gear()));
        lap->SetText("LAP " + std::to_string(laps->Laps() + 1));
        const float share = Clamp01(car->Rpm() / fullRevolutions);
        revolutions->SetFillAmount(share);
        revolutions->SetColour(share > 0.88f ? Colour{0.94f, 0.22f, 0.29f} : Colour{0.11f, 0.78f, 0.72f});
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
