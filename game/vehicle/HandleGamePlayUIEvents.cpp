/*
 * Holds three independent components: one shows a button as pressed, one passes a slider's value
 * on as the tilt multiplier, and one sets input flags when widgets are touched. The first listens
 * to the OnScreenButton on its own object, from Activated until Deactivated. The other two write
 * to InputController::instance and skip that when there is none.
 */
#include "engine/ui/Label.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/InputController.h"

// Small parts of the race's controls on the screen.
namespace zento {

// The pressed look of an OnScreenButton, which may fill up while it is held.
class HandleGamePlayUIEvents : public Component {
public:
    Ref<SceneObject> defaultState, pressedState;
    bool shouldFill = false;
    Ref<Picture> fillImage;
    float baseFillAmount = 0, topFillAmount = 1;
    float fillDuration = 1.5f; // s

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("defaultState", defaultState)("pressedState", pressedState)("shouldFill", shouldFill)("fillImage", fillImage);
        fields("baseFillAmount", baseFillAmount)("topFillAmount", topFillAmount)("fillDuration", fillDuration);
    }
    void Activated() override {
        Show(false);
        OnScreenButton* button = object.Get<OnScreenButton>();
        if (!button) return;
        // Both listeners are added with this as their owner, by which Deactivated removes them.
        // Otherwise switching the object off and on would add them twice.
        button->pressed.Add(this, [this] { Show(true); });
        button->released.Add(this, [this] { Show(false); });
    }
    void Deactivated() override {
        // No release is heard once the listeners are gone, so the button goes back to its released
        // look here.
        Show(false);
        OnScreenButton* button = object.Get<OnScreenButton>();
        if (!button) return;
        button->pressed.Remove(this);
        button->released.Remove(this);
    }
    void ApplicationPaused(bool isPaused) override {
        // The finger may be lifted while the application is in the background, where the release
        // could be missed.
        if (isPaused) Show(false);
    }

private:
    void Show(bool isPressed) {
        if (defaultState) defaultState->SetActive(!isPressed);
        if (pressedState) pressedState->SetActive(isPressed);
        if (!shouldFill || !fillImage) return;
        // A fill still running from the last press would go on changing the amount, so it ends
        // before the amount returns to its base.
        fillSequence.Stop();
        fillImage->SetFillAmount(baseFillAmount);
        fillImage->object.SetActive(isPressed);
        // With the default values a press fills the picture from 0 to 1 in 1.5 s. A release before
        // that puts it back to 0 and hides it.
        if (isPressed) (fillSequence = TweenSequence(this)).Append(TweenFill(*fillImage, topFillAmount, fillDuration));
    }
    Sequence fillSequence;
};
static const RegisterComponent<HandleGamePlayUIEvents> handleGamePlayUIEvents("HandleGamePlayUIEvents");

// Tunes how strongly the car answers to a tilt. Hidden from players.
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
    void AccelMultiplier() {
        if (!slider) return;
        // DeviceAccelerometerX multiplies the smoothed tilt by this: 0.2 becomes 0.6 at a factor
        // of 3, before the tremor is taken off.
        if (InputController* input = InputController::instance) input->accelerometerMultiplier = slider->Value();
        if (valueText) valueText->SetText(NumberText(slider->Value()));
    }
};
static const RegisterComponent<AccelInput> accelInput("AccelInput");

// Tells of widgets that are touched for steering or accelerating.
class InputCheck : public Component {
public:
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("SteerDown", &InputCheck::SteerDown, this).Operation("SteerUp", &InputCheck::SteerUp, this);
        fields.Operation("AccelDown", &InputCheck::AccelDown, this).Operation("AccelUp", &InputCheck::AccelUp, this);
    }
    void SteerDown() { Set(&InputController::isSteering, true); }
    void SteerUp() { Set(&InputController::isSteering, false); }
    // InputController::Frame sets isaccelerating anew from the throttle in each frame of a race,
    // so there this value lasts only until then.
    void AccelDown() { Set(&InputController::isaccelerating, true); }
    void AccelUp() { Set(&InputController::isaccelerating, false); }

private:
    // The pointer to member lets the four operations share one check for a missing controller.
    static void Set(bool InputController::*flag, bool value) {
        if (InputController* input = InputController::instance) input->*flag = value;
    }
};
static const RegisterComponent<InputCheck> inputCheck("InputCheck");

} // namespace zento
