#include "engine/ui/OnScreenButton.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiRect.h"

namespace engine {

static const RegisterComponent<OnScreenButton> onScreenButton("OnScreenButton");

void OnScreenButton::Describe(Fields& fields) {
    OnScreenControl::Describe(fields);
    fields("isTap", isTap)("acceptsSlide", acceptsSlide)("takesResting", takesResting)("onPress", pressed)("onRelease", released);
}

void OnScreenButton::OnPointerDown(PointerEvent& event) {
    if (!UiGroup::AllowsInput(object)) return;
    fingers.push_back(event.id);
    const bool wasAlreadyPressed = fingers.size() > 1;
    if (wasAlreadyPressed) return;
    if (isTap) StartRoutine(HoldForOneFrame());
    else if (!control.empty()) Press();
    pressed.Raise();
}

void OnScreenButton::OnPointerUp(PointerEvent& event) {
    const bool wasHolding = std::erase(fingers, event.id) > 0;
    if (wasHolding && fingers.empty()) EndPress();
}

void OnScreenButton::OnPointerEnter(PointerEvent& event) {
    if (CanTakeOverPress(event)) TakeOverPress(event);
}

bool OnScreenButton::CanTakeOverPress(const PointerEvent& event) const {
    const SceneObject* pressedObject = event.pressed;
    const OnScreenButton* otherButton = pressedObject && pressedObject != &object ? pressedObject->Get<OnScreenButton>() : nullptr;
    const bool hasSlidFromOtherButton = acceptsSlide && otherButton && otherButton->acceptsSlide;
    if (hasSlidFromOtherButton) return true;
    if (!takesResting) return false;

    // A button without a control is a large area around the others, for example to turn the camera. A press that begins there just beside this button was
    // probably meant for this button.
    const bool hasMissedThisButton = otherButton && otherButton->control.empty() && IsNear(event.startPosition);
    const bool isHoldingThisButton = std::ranges::find(fingers, event.id) != fingers.end();
    return hasMissedThisButton || (event.hasTargetAppeared && !isHoldingThisButton);
}

// Ends the press on the previous object and begins one here. All components that react to presses are notified, for example to show the button as pressed.
void OnScreenButton::TakeOverPress(PointerEvent& event) {
    const Ref<SceneObject> previousObject = event.pressed;
    if (previousObject)
        for (PressListener* listener : previousObject->GetAll<PressListener>()) listener->OnPointerUp(event);
    event.pressed = &object;
    for (PressListener* listener : object.GetAll<PressListener>()) listener->OnPointerDown(event);
}

bool OnScreenButton::IsNear(Vector2 screenPoint) const {
    constexpr float thumbWidth = 0.1f; // fraction of the window's height
    const UiRect* rect = UiRect::On(object);
    if (!rect) return false;
    const Rect area = rect->ScreenRect();
    const Vector2 nearestPoint{Clamp(screenPoint.x, area.x, area.x + area.width), Clamp(screenPoint.y, area.y, area.y + area.height)};
    return Distance(screenPoint, nearestPoint) < thumbWidth * float(Window::Height());
}

void OnScreenButton::Deactivated() {
    Release();
    const bool wasPressed = !fingers.empty();
    fingers.clear();
    if (wasPressed) EndPress();
}

Routine OnScreenButton::HoldForOneFrame() {
    Press();
    co_await NextFrame();
    Release();
}

void OnScreenButton::EndPress() {
    if (!isTap) Release();
    released.Raise();
}

} // namespace engine
