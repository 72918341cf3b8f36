/*
 * Converts between values and handle positions for two controls. A slider maps its range to a
 * point on the track, while a scroll bar maps 0 to 1 to a handle that covers part of the track.
 * Pointer events become a value that passes through SetValue, which limits it, moves the handle
 * and then raises `changed` if the value is different. SetValueWithoutNotify does the same without
 * the event.
 */
#include "engine/ui/Slider.h"

#include "engine/math/Scalar.h"

namespace engine {

static const RegisterComponent<Slider> slider("Slider");
static const RegisterComponent<ScrollBar> scrollBar("ScrollBar");

// Moves a handle to a part of its track. `start` and `end` are fractions of the track's length.
static void PlaceHandle(UiRect& handle, bool isVertical, float start, float end) {
    const int axis = isVertical ? 1 : 0;
    Vector2 anchorMin = handle.AnchorMin(), anchorMax = handle.AnchorMax();
    // Changing only one axis keeps the handle's anchors across the track. Unchanged anchors aren't
    // set again, as scroll bars may be updated in every frame.
    if (AxisValue(anchorMin, axis) == start && AxisValue(anchorMax, axis) == end) return;
    SetAxisValue(anchorMin, axis, start);
    SetAxisValue(anchorMax, axis, end);
    handle.SetAnchors(anchorMin, anchorMax);
}

// ---- slider ----

void Slider::SetValueWithoutNotify(float newValue) {
    // Clamping comes after rounding, so the result stays within the range even if a limit isn't
    // whole.
    const float validValue = Clamp(isWhole ? RoundHalfToEven(newValue) : newValue, minimum, maximum);
    if (validValue == value) return;
    value = validValue;
    UpdateBarAndHandle();
}

void Slider::SetValue(float newValue) {
    const float previousValue = value;
    SetValueWithoutNotify(newValue);
    // Compares the stored values, so input that is rounded or clamped back to the old value raises
    // no event.
    if (value != previousValue) changed.Raise(value);
}

void Slider::SetRange(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = newMaximum;
    SetValue(value); // the old value may be outside the new range
    // SetValue skips the update if the value is still valid, but its place on the track depends on
    // the range as well.
    UpdateBarAndHandle();
}

void Slider::UpdateBarAndHandle() {
    const float fraction = Clamp01(Fraction());
    if (bar) bar->SetFillAmount(fraction);
    if (handle) PlaceHandle(*handle, isVertical, fraction, fraction);
}

void Slider::SetValueFromPointer(Vector2 screenPoint) {
    const UiRect* track = handle ? handle->Parent() : UiRect::On(object);
    if (!track || !TakesInput()) return;
    const Vector2 point = track->ToLocalPoint(screenPoint);
    const Rect area = track->LocalRect();
    const float fraction = isVertical ? InverseLerp(area.y, area.y + area.height, point.y) : InverseLerp(area.x, area.x + area.width, point.x);
    // On a track from x = -100 to 100, a pointer at -50 gives the fraction 0.25, which is 15 in a
    // range from 10 to 30.
    SetValue(minimum + (maximum - minimum) * fraction);
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    SetValueFromPointer(event.position);
}

void Slider::OnDrag(PointerEvent& event) { SetValueFromPointer(event.position); }

void Slider::Activated() {
    Selectable::Activated();
    UpdateBarAndHandle();
}

void Slider::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("minimum", minimum)("maximum", maximum)("value", value)("isWhole", isWhole)("isVertical", isVertical)("bar", bar)("handle", handle);
    fields("onChange", changed);
    fields.Operation("SetValue", &Slider::SetValue, this);
}

// ---- scroll bar ----

void ScrollBar::SetValueWithoutNotify(float newValue) {
    value = Clamp01(newValue);
    UpdateHandle();
}

void ScrollBar::SetValue(float newValue) {
    const float previousValue = value;
    SetValueWithoutNotify(newValue);
    if (value != previousValue) changed.Raise(value);
}

void ScrollBar::SetHandleSize(float fraction) {
    const float newSize = Clamp01(fraction);
    if (handleSize == newSize) return;
    handleSize = newSize;
    UpdateHandle();
}

void ScrollBar::UpdateHandle() {
    if (!handle) return;
    // The handle can only travel the part of the track that it doesn't cover. With a size of 0.2,
    // a value of 0.5 puts it at 0.4 to 0.6, and a value of 1 at 0.8 to 1.
    const float start = value * (1 - handleSize);
    PlaceHandle(*handle, isVertical, start, start + handleSize);
}

float ScrollBar::ValueAt(Vector2 screenPoint) const {
    const UiRect* track = handle ? handle->Parent() : UiRect::On(object);
    // A handle that fills the track can't move, and the division below would be by zero.
    if (!track || handleSize >= 1) return value;
    const Vector2 point = track->ToLocalPoint(screenPoint);
    const Rect area = track->LocalRect();
    const float trackLength = isVertical ? area.height : area.width;
    const float distanceFromStart = isVertical ? point.y - area.y : point.x - area.x;
    const float fraction = trackLength > 0 ? distanceFromStart / trackLength : 0;
    // The inverse of UpdateHandle for a handle centred on the pointer. With a size of 0.2, the
    // fraction 0.5 gives (0.5 - 0.1) / 0.8 = 0.5. Near the ends the result lies outside 0 to 1,
    // and SetValue clamps it.
    return (fraction - handleSize / 2) / (1 - handleSize);
}

void ScrollBar::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    const bool isOnHandle = handle && handle->LocalRect().Contains(handle->ToLocalPoint(event.position));
    // Must be measured before SetValue moves the handle. It keeps the grabbed point under the
    // pointer, while a press beside the handle centres the handle there, as far as the track
    // allows.
    grabOffset = isOnHandle ? value - ValueAt(event.position) : 0;
    if (TakesInput()) SetValue(ValueAt(event.position) + grabOffset);
}

void ScrollBar::OnDrag(PointerEvent& event) {
    if (TakesInput()) SetValue(ValueAt(event.position) + grabOffset);
}

void ScrollBar::Activated() {
    Selectable::Activated();
    UpdateHandle();
}

void ScrollBar::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("value", value)("handleSize", handleSize)("isVertical", isVertical)("handle", handle)("onChange", changed);
}

} // namespace engine
