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
    if (fingers.size() > 1) return;
    if (isTap) StartRoutine(Tap());
    else if (!control.empty()) Press();
    pressed.Raise();
}

void OnScreenButton::OnPointerUp(PointerEvent& event) {
    if (std::erase(fingers, event.id) > 0 && fingers.empty()) LetGo();
}

// The press moves here with everything that shows it.
void OnScreenButton::OnPointerEnter(PointerEvent& event) {
    const Ref<SceneObject> before = event.pressed;
    const OnScreenButton* other = before && before != &object ? before->Get<OnScreenButton>() : nullptr;
    const bool hasSlid = acceptsSlide && other && other->acceptsSlide;
    const bool hasMissed = takesResting && other && other->control.empty() && IsBeside(event.startPosition);
    const bool isHeld = std::ranges::find(fingers, event.id) != fingers.end();
    if (!hasSlid && !hasMissed && (!takesResting || !event.isResting || isHeld)) return;
    if (before)
        for (PressListener* listener : before->GetAll<PressListener>()) listener->OnPointerUp(event);
    event.pressed = &object;
    for (PressListener* listener : object.GetAll<PressListener>()) listener->OnPointerDown(event);
}

// Who comes from farther away does something else there, and only passes.
bool OnScreenButton::IsBeside(Vector2 point) const {
    constexpr float thumb = 0.1f; // of the window's height
    const UiRect* area = UiRect::On(object);
    if (!area) return false;
    const Rect place = area->ScreenRect();
    const Vector2 nearest{Clamp(point.x, place.x, place.x + place.width), Clamp(point.y, place.y, place.y + place.height)};
    return Distance(point, nearest) < thumb * float(Window::Height());
}

void OnScreenButton::Deactivated() {
    Release();
    if (!std::exchange(fingers, {}).empty()) LetGo();
}

Routine OnScreenButton::Tap() {
    Press();
    co_await NextFrame();
    Release();
}

void OnScreenButton::LetGo() {
    if (!isTap) Release();
    released.Raise();
}

} // namespace engine
