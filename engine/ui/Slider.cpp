#include "engine/ui/Slider.h"

#include "engine/math/Scalar.h"

namespace engine {

static const RegisterComponent<Slider> slider("Slider");
static const RegisterComponent<ScrollBar> scrollBar("ScrollBar");

// ---- slider ----

void Slider::Set(float newValue, bool notifies) {
    newValue = Clamp(isWhole ? RoundHalfToEven(newValue) : newValue, minimum, maximum);
    if (newValue == value) return;
    value = newValue;
    ShowValue();
    if (notifies) changed.Raise(value);
}

void Slider::SetRange(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = newMaximum;
    Set(value, true);
    ShowValue();
}

void Slider::ShowValue() {
    const float fraction = Clamp01(Fraction());
    if (bar) bar->SetFillAmount(fraction);
    if (!handle) return;
    Vector2 anchorMin = handle->AnchorMin(), anchorMax = handle->AnchorMax();
    SetAxisValue(anchorMin, isVertical, fraction);
    SetAxisValue(anchorMax, isVertical, fraction);
    handle->SetAnchors(anchorMin, anchorMax);
}

void Slider::Follow(Vector2 screenPoint) {
    const UiRect* track = handle ? handle->Parent() : UiRect::On(object);
    if (!track || !TakesInput()) return;
    const Vector2 local = track->ToLocalPoint(screenPoint);
    const Rect area = track->LocalRect();
    const float fraction = isVertical ? InverseLerp(area.y, area.y + area.height, local.y) : InverseLerp(area.x, area.x + area.width, local.x);
    SetValue(minimum + (maximum - minimum) * fraction);
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event.position);
}
void Slider::OnDrag(PointerEvent& event) { Follow(event.position); }

void Slider::Activated() {
    Selectable::Activated();
    ShowValue();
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
    ShowValue();
}

void ScrollBar::SetValue(float newValue) {
    const float before = value;
    SetValueWithoutNotify(newValue);
    if (value != before) changed.Raise(value);
}

void ScrollBar::SetHandleSize(float fraction) {
    fraction = Clamp01(fraction);
    if (size == fraction) return;
    size = fraction;
    ShowValue();
}

void ScrollBar::ShowValue() {
    if (!handle) return;
    Vector2 anchorMin = handle->AnchorMin(), anchorMax = handle->AnchorMax();
    const float start = value * (1 - size);
    if (AxisValue(anchorMin, isVertical) == start && AxisValue(anchorMax, isVertical) == start + size) return;
    SetAxisValue(anchorMin, isVertical, start);
    SetAxisValue(anchorMax, isVertical, start + size);
    handle->SetAnchors(anchorMin, anchorMax);
}

float ScrollBar::ValueAt(Vector2 screenPoint) const {
    const UiRect* track = handle ? handle->Parent() : UiRect::On(object);
    if (!track || size >= 1) return value;
    const Vector2 local = track->ToLocalPoint(screenPoint);
    const Rect area = track->LocalRect();
    const float length = isVertical ? area.height : area.width;
    const float place = length > 0 ? ((isVertical ? local.y - area.y : local.x - area.x) / length) : 0;
    return (place - size / 2) / (1 - size);
}

void ScrollBar::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    const bool isOnHandle = handle && handle->LocalRect().Contains(handle->ToLocalPoint(event.position));
    grip = isOnHandle ? value - ValueAt(event.position) : 0;
    if (TakesInput()) SetValue(ValueAt(event.position) + grip);
}

void ScrollBar::OnDrag(PointerEvent& event) {
    if (TakesInput()) SetValue(ValueAt(event.position) + grip);
}

void ScrollBar::Activated() {
    Selectable::Activated();
    ShowValue();
}

void ScrollBar::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("value", value)("handleSize", size)("isVertical", isVertical)("handle", handle)("onChange", changed);
}

} // namespace engine
