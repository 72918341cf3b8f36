/*
 * Three independent components connect a race's touch controls with their visuals and with
 * InputController. One follows the events of an OnScreenButton on its own object, while the other
 * two offer named operations that write straight into the InputController singleton. They do
 * without the singleton if it doesn't exist.
 */
#include "engine/ui/Label.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/controls/InputController.h"

// Small components for the touch controls of a race.
namespace zento {

// Shows whether an OnScreenButton is pressed. An image can also fill up while the button is held.
class HandleGamePlayUIEvents : public Component {
public:
    Ref<SceneObject> defaultState, pressedState;
    bool shouldFill = false;
    Ref<Picture> fillImage;
    float baseFillAmount = 0, topFillAmount = 1;
    float fillDuration = 1.5f; // seconds

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("defaultState", defaultState)("pressedState", pressedState)("shouldFill", shouldFill)("fillImage", fillImage);
        fields("baseFillAmount", baseFillAmount)("topFillAmount", topFillAmount)("fillDuration", fillDuration);
    }
    // Starts from the released look even if the object has no OnScreenButton. The handlers are
    // registered under `this`, and Deactivated removes them by the same key, so switching the
    // object off and on doesn't register them twice.
    void Activated() override {
        SetPressed(false);
        OnScreenButton* button = object.Get<OnScreenButton>();
        if (!button) return;
        button->pressed.Add(this, [this] { SetPressed(true); });
        button->released.Add(this, [this] { SetPressed(false); });
    }
    void Deactivated() override {
        SetPressed(false);
        OnScreenButton* button = object.Get<OnScreenButton>();
        if (!button) return;
        button->pressed.Remove(this);
        button->released.Remove(this);
    }
    void ApplicationPaused(bool isPaused) override {
        // Returns to the released look at once, without waiting for an event from the button.
        if (isPaused) SetPressed(false);
    }

private:
    // Stops a running fill before it resets the amount, as the old tween would otherwise keep
    // changing the image. Each press thus starts again at baseFillAmount: with the default values,
    // the image fills from 0 to 1 in 1.5 seconds, and a release after 0.5 seconds hides it and
    // discards the progress.
    void SetPressed(bool isPressed) {
        if (defaultState) defaultState->SetActive(!isPressed);
        if (pressedState) pressedState->SetActive(isPressed);
        if (!shouldFill || !fillImage) return;
        fillSequence.Stop();
        fillImage->SetFillAmount(baseFillAmount);
        fillImage->object.SetActive(isPressed);
        if (!isPressed) return;
        fillSequence = TweenSequence(this);
        fillSequence.Append(TweenFill(*fillImage, topFillAmount, fillDuration));
    }
    Sequence fillSequence;
};
static const RegisterComponent<HandleGamePlayUIEvents> handleGamePlayUIEvents("HandleGamePlayUIEvents");

// A slider that sets how strongly the car reacts when the device is tilted. It is for developers, so players don't see it.
class AccelInput : public Component {
public:
    Ref<Slider> slider;
    Ref<Label> valueText;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("slider", slider)("valueText", valueText);
        fields.Operation("AccelMultiplier", &AccelInput::AccelMultiplier, this);
    }
    void FirstFrame() override {
        if (slider) slider->object.SetActive(false);
    }
    // The value scales the smoothed tilt in InputController::DeviceAccelerometerX. With a
    // multiplier of 3, a smoothed tilt of 0.2 becomes 0.6, and 0.55 is left once the tremor range
    // of 0.05 is taken off.
    void AccelMultiplier() {
        if (!slider) return;
        if (InputController* input = InputController::instance) input->accelerometerMultiplier = slider->Value();
        if (valueText) valueText->SetText(NumberText(slider->Value()));
    }
};
static const RegisterComponent<AccelInput> accelInput("AccelInput");

// Tells InputController when the player touches the controls for steering or accelerating.
class InputCheck : public Component {
public:
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("SteerDown", &InputCheck::SteerDown, this).Operation("SteerUp", &InputCheck::SteerUp, this);
        fields.Operation("AccelDown", &InputCheck::AccelDown, this).Operation("AccelUp", &InputCheck::AccelUp, this);
    }
    void SteerDown() { SetFlag(&InputController::isSteering, true); }
    void SteerUp() { SetFlag(&InputController::isSteering, false); }
    // During a race, InputController::Frame also sets isaccelerating in each frame, from the
    // throttle. It doesn't write isSteering, which keeps the value set here.
    void AccelDown() { SetFlag(&InputController::isaccelerating, true); }
    void AccelUp() { SetFlag(&InputController::isaccelerating, false); }

private:
    static void SetFlag(bool InputController::*flag, bool value) {
        if (InputController* input = InputController::instance) input->*flag = value;
    }
};
static const RegisterComponent<InputCheck> inputCheck("InputCheck");

} // namespace zento
