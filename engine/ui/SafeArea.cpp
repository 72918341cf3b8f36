#include "engine/ui/SafeArea.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<SafeArea> safeArea("SafeArea");

Event<> SafeArea::changed;
static float insets[4]; // left, top, right, bottom

Rect SafeArea::Pixels() {
    const float width = float(Window::Width()), height = float(Window::Height());
    return {insets[0], insets[3], std::max(0.0f, width - insets[0] - insets[2]), std::max(0.0f, height - insets[1] - insets[3])};
}

void SafeArea::SetInsets(float left, float top, float right, float bottom) {
    const float wanted[4] = {std::max(0.0f, left), std::max(0.0f, top), std::max(0.0f, right), std::max(0.0f, bottom)};
    if (std::equal(std::begin(wanted), std::end(wanted), std::begin(insets))) return;
    std::copy(std::begin(wanted), std::end(wanted), std::begin(insets));
    changed.Raise();
}

void SafeArea::Follow() {
    UiRect* rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    const Rect safe = Pixels();
    const float width = std::max(1.0f, float(Window::Width())), height = std::max(1.0f, float(Window::Height()));
    const Vector2 minimum{keepsLeft ? safe.x / width : 0, keepsBottom ? safe.y / height : 0};
    const Vector2 maximum{keepsRight ? (safe.x + safe.width) / width : 1, keepsTop ? (safe.y + safe.height) / height : 1};
    rect->SetAnchors({Clamp01(minimum.x), Clamp01(minimum.y)}, {Clamp01(maximum.x), Clamp01(maximum.y)});
    rect->SetOffsets({}, {});
}

void SafeArea::Activated() {
    Follow();
    changed.Add(this, &SafeArea::Follow);
    Window::sizeChanged.Add(this, &SafeArea::Follow);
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
