#include "engine/ui/OnScreenStick.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<OnScreenStick> onScreenStick("OnScreenStick");

void OnScreenStick::Describe(Fields& fields) {
    OnScreenControl::Describe(fields);
    fields("knob", knob)("radius", radius);
}

void OnScreenStick::OnPointerDown(PointerEvent& event) {
    if (pointer != nobody) return;
    pointer = event.id;
    Follow(event.position);
}

void OnScreenStick::OnDrag(PointerEvent& event) {
    if (event.id == pointer) Follow(event.position);
}

void OnScreenStick::OnPointerUp(PointerEvent& event) {
    if (event.id == pointer) LetGo();
}

void OnScreenStick::Deactivated() { LetGo(); }

void OnScreenStick::Follow(Vector2 screenPoint) {
    const UiRect* rect = UiRect::On(object);
    if (!rect || radius <= 0) return;
    Vector2 offset = rect->ToLocalPoint(screenPoint) - rect->LocalRect().Centre();
    offset = offset * (radius / std::max(radius, offset.Length()));
    MoveKnob(offset);
    Move(offset / radius);
}

void OnScreenStick::LetGo() {
    pointer = nobody;
    MoveKnob({});
    Release();
}

void OnScreenStick::MoveKnob(Vector2 offset) {
    if (!knob) return;
    const UiRect* rect = UiRect::On(object);
    const Vector2 place = (rect ? rect->LocalRect().Centre() : Vector2{}) + offset;
    knob->transform.SetLocalPosition({place.x, place.y, 0});
}

} // namespace engine
