/*
 * Turns the position of one finger into the deflection of a gamepad stick and moves a knob to
 * match. The first finger that presses takes the stick. Presses, drags and releases of other
 * fingers are ignored until it is lifted or the stick is deactivated.
 */
#include "engine/ui/OnScreenStick.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<OnScreenStick> onScreenStick("OnScreenStick");

void OnScreenStick::Describe(Fields& fields) {
    OnScreenControl::Describe(fields);
    fields("knob", knob)("radius", radius);
}

void OnScreenStick::OnPointerDown(PointerEvent& event) {
    if (holdingFinger != noFinger) return;
    holdingFinger = event.id;
    MoveTowardsFinger(event.position);
}

void OnScreenStick::OnDrag(PointerEvent& event) {
    if (IsHeldBy(event.id)) MoveTowardsFinger(event.position);
}

void OnScreenStick::OnPointerUp(PointerEvent& event) {
    if (IsHeldBy(event.id)) ReturnToCentre();
}

void OnScreenStick::Deactivated() { ReturnToCentre(); }

void OnScreenStick::MoveTowardsFinger(Vector2 screenPoint) {
    const UiRect* rect = UiRect::On(object);
    if (!rect || radius <= 0) return;
    const Vector2 fingerOffset = rect->ToLocalPoint(screenPoint) - rect->LocalRect().Centre();
    // With a radius of 100, a finger at (300, 400) is 500 away from the centre. The factor is then
    // 0.2, the knob goes to (60, 80) and Move receives (0.6, 0.8).
    const Vector2 knobOffset = fingerOffset * (radius / std::max(radius, fingerOffset.Length())); // keeps the knob within the radius
    PlaceKnob(knobOffset);
    Move(knobOffset / radius);
}

void OnScreenStick::ReturnToCentre() {
    holdingFinger = noFinger;
    PlaceKnob({});
    Release();
}

void OnScreenStick::PlaceKnob(Vector2 offsetFromCentre) {
    if (!knob) return;
    const UiRect* rect = UiRect::On(object);
    const Vector2 centre = rect ? rect->LocalRect().Centre() : Vector2{};
    const Vector2 position = centre + offsetFromCentre;
    knob->transform.SetLocalPosition({position.x, position.y, 0});
}

} // namespace engine
