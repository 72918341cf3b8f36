#include "engine/ui/SafeArea.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<SafeArea> safeArea("SafeArea");

Event<> SafeArea::changed;
static float insets[4]; // left, top, right, bottom; in window pixels

Rect SafeArea::PixelRect() {
    const float width = float(Window::Width()), height = float(Window::Height());
    return {insets[0], insets[3], std::max(0.0f, width - insets[0] - insets[2]), std::max(0.0f, height - insets[1] - insets[3])};
}

void SafeArea::SetInsets(float left, float top, float right, float bottom) {
    const float newInsets[4] = {std::max(0.0f, left), std::max(0.0f, top), std::max(0.0f, right), std::max(0.0f, bottom)};
    if (std::equal(std::begin(newInsets), std::end(newInsets), std::begin(insets))) return;
    std::copy(std::begin(newInsets), std::end(newInsets), std::begin(insets));
    changed.Raise();
}

void SafeArea::FitIntoSafeArea() {
    UiRect* rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    const Rect safePixels = PixelRect();
    const float windowWidth = std::max(1.0f, float(Window::Width())), windowHeight = std::max(1.0f, float(Window::Height()));
    const float left = keepsLeft ? safePixels.x / windowWidth : 0;
    const float right = keepsRight ? (safePixels.x + safePixels.width) / windowWidth : 1;
    const float bottom = keepsBottom ? safePixels.y / windowHeight : 0;
    const float top = keepsTop ? (safePixels.y + safePixels.height) / windowHeight : 1;
    rect->SetAnchors({Clamp01(left), Clamp01(bottom)}, {Clamp01(right), Clamp01(top)});
    rect->SetOffsets({}, {});
}

void SafeArea::Activated() {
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
