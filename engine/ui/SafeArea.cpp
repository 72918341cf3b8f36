/*
 * Fits a rectangle into the part of the window that the insets leave free, by turning that part
 * into anchors, which are fractions of the window size. The insets are shared by all instances.
 * SetInsets raises `changed`, and active components respond to it, and to a new window size, by
 * fitting again.
 */
#include "engine/ui/SafeArea.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<SafeArea> safeArea("SafeArea");

Event<> SafeArea::changed;

namespace {
struct Insets {
    float left = 0, top = 0, right = 0, bottom = 0; // window pixels
    bool operator==(const Insets&) const = default;
};
Insets insets;
} // namespace

Rect SafeArea::PixelRect() {
    const float width = float(Window::Width()), height = float(Window::Height());
    // Insets that together exceed the window give a size of 0 instead of a negative one.
    const float safeWidth = std::max(0.0f, width - insets.left - insets.right);
    const float safeHeight = std::max(0.0f, height - insets.top - insets.bottom);
    // y points up, so the rectangle starts at the bottom inset. A 1000 x 2000 window with insets
    // of 100 at the top and 50 at the bottom gives {0, 50, 1000, 1850}.
    return {insets.left, insets.bottom, safeWidth, safeHeight};
}

void SafeArea::SetInsets(float left, float top, float right, float bottom) {
    const Insets newInsets{std::max(0.0f, left), std::max(0.0f, top), std::max(0.0f, right), std::max(0.0f, bottom)};
    if (newInsets == insets) return;
    insets = newInsets;
    changed.Raise();
}

void SafeArea::FitIntoSafeArea() {
    UiRect* rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    const Rect safePixels = PixelRect();
    // Avoids a division by zero if the window has no size.
    const float windowWidth = std::max(1.0f, float(Window::Width())), windowHeight = std::max(1.0f, float(Window::Height()));
    const float left = keepsLeft ? safePixels.x / windowWidth : 0;
    const float right = keepsRight ? (safePixels.x + safePixels.width) / windowWidth : 1;
    const float bottom = keepsBottom ? safePixels.y / windowHeight : 0;
    const float top = keepsTop ? (safePixels.y + safePixels.height) / windowHeight : 1;
    rect->SetAnchors({Clamp01(left), Clamp01(bottom)}, {Clamp01(right), Clamp01(top)});
    rect->SetOffsets({}, {});
}

void SafeArea::Activated() {
    // Events raised while the component wasn't subscribed were missed, so catch up first.
    FitIntoSafeArea();
    changed.Add(this, &SafeArea::FitIntoSafeArea);
    Window::sizeChanged.Add(this, &SafeArea::FitIntoSafeArea);
}

void SafeArea::Deactivated() {
    changed.Remove(this);
    Window::sizeChanged.Remove(this);
}

void SafeArea::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("keepsLeft", keepsLeft)("keepsTop", keepsTop)("keepsRight", keepsRight)("keepsBottom", keepsBottom);
}

} // namespace engine
