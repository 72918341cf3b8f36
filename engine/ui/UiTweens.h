#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiGroup.h"

// Animations of user interface components. Each function returns a tween that changes a property from its current value to `to`. Tween.h contains the
// animations of scale and rotation.
namespace engine {

inline Tween TweenAnchoredPosition(UiRect& rect, Vector2 to, float seconds) {
    return TweenTo(rect, &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, to, seconds);
}
inline Tween TweenAnchoredPosition(UiRect& rect, Axis axis, float to, float seconds) {
    return TweenAxis(rect, &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, axis, to, seconds);
}
// Lets a rectangle swing around its position, first in the direction of `amount`, and then less and less.
inline Tween PunchAnchoredPosition(UiRect& rect, Vector2 amount, float seconds, int vibrato = 10, float elasticity = 1) {
    return TweenPunch(rect, &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, amount, seconds, vibrato, elasticity);
}
inline Tween TweenSize(UiRect& rect, Vector2 to, float seconds) { return TweenTo(rect, &UiRect::Size, &UiRect::SetSize, to, seconds); }
inline Tween TweenColour(Graphic& graphic, const Colour& to, float seconds) { return TweenTo(graphic, &Graphic::GetColour, &Graphic::SetColour, to, seconds); }
inline Tween TweenAlpha(Graphic& graphic, float to, float seconds) { return TweenTo(graphic, &Graphic::GetAlpha, &Graphic::SetAlpha, to, seconds); }
inline Tween TweenAlpha(UiGroup& group, float to, float seconds) { return TweenTo(group, &UiGroup::GetAlpha, &UiGroup::SetAlpha, to, seconds); }
inline Tween TweenFill(Picture& picture, float to, float seconds) { return TweenTo(picture, &Picture::FillAmount, &Picture::SetFillAmount, to, seconds); }
inline Tween TweenHorizontalPosition(ScrollView& view, float to, float seconds) {
    return TweenTo(view, &ScrollView::HorizontalPosition, &ScrollView::SetHorizontalPosition, to, seconds);
}
inline Tween TweenVerticalPosition(ScrollView& view, float to, float seconds) {
    return TweenTo(view, &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition, to, seconds);
}

} // namespace engine
