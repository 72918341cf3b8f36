#include "game/core/ui/DeviceNotchManager.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SafeArea.h"
#include "engine/ui/UiRect.h"

namespace zento {

static const RegisterComponent<DeviceNotchManager> registration("DeviceNotchManager");

ScreenOrientation CurrentScreenOrientation() {
    if (Window::Width() >= Window::Height()) return Window::IsUpsideDown() ? ScreenOrientation::LandscapeRight : ScreenOrientation::LandscapeLeft;
    return Window::IsUpsideDown() ? ScreenOrientation::PortraitUpsideDown : ScreenOrientation::Portrait;
}

static Vector2 LowerLeft(const Rect& rect) { return {rect.x, rect.y}; }
static Vector2 UpperRight(const Rect& rect) { return {rect.x + rect.width, rect.y + rect.height}; }
static Rect Between(Vector2 minimum, Vector2 maximum) { return {minimum.x, minimum.y, maximum.x - minimum.x, maximum.y - minimum.y}; }

void DeviceNotchManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    const Canvas* canvas = object.Get<Canvas>();
    if (!canvas) LogError(object.Path(), ": the notch manager needs a canvas on its object; 1920 x 1080 is assumed.");
    fixedResolution = canvas ? canvas->referenceSize : Vector2{1920, 1080};
    CurrentOrientation = CurrentScreenOrientation();
    SafeArea::changed.Add(this, &DeviceNotchManager::CalculateSafeArea);
    CalculateSafeArea();
}

void DeviceNotchManager::CalculateSafeArea() {
    const float width = float(std::max(1, Window::Width())), height = float(std::max(1, Window::Height()));
    targetAspect = IsLandscape ? fixedResolution.x / fixedResolution.y : fixedResolution.y / fixedResolution.x;
    windowAspect = width / height;
    scaleHeight = windowAspect / targetAspect;
    scaleWidth = 1 / scaleHeight;
    screenAspectRect = scaleHeight < 1 ? Rect{0, (1 - scaleHeight) / 2, 1, scaleHeight} : Rect{(1 - scaleWidth) / 2, 0, scaleWidth, 1};
    screenAspectAnchorMin = LowerLeft(screenAspectRect);
    screenAspectAnchorMax = UpperRight(screenAspectRect);

    const Rect pixels = SafeArea::Pixels();
    const float widened = 2 - safeAreaPadding;
    const auto near = [&](bool isRespected, float inset) { return isRespected ? Clamp(widened * Clamp(inset, 0.0f, 1.0f), 0.0f, 1.0f) : 0; };
    safeAreaAnchorMin = {near(leftEdge, pixels.x / width), near(bottomEdge, pixels.y / height)};
    safeAreaAnchorMax = {1 - near(rightEdge, 1 - (pixels.x + pixels.width) / width), 1 - near(topEdge, 1 - (pixels.y + pixels.height) / height)};
    safeAreaRect = Between(safeAreaAnchorMin, safeAreaAnchorMax);

    safeScreenAspectAnchorMin = {std::min(screenAspectAnchorMin.x, safeAreaAnchorMin.x), std::min(screenAspectAnchorMin.y, safeAreaAnchorMin.y)};
    safeScreenAspectAnchorMax = {std::max(screenAspectAnchorMax.x, safeAreaAnchorMax.x), std::max(screenAspectAnchorMax.y, safeAreaAnchorMax.y)};
    safeScreenAspectRect = Between(safeScreenAspectAnchorMin, safeScreenAspectAnchorMax);
    OnSafeAreaChange.Raise(safeAreaAnchorMin, safeAreaAnchorMax);
}

void DeviceNotchManager::OnOrientationChanged(ScreenOrientation orientation) {
    CurrentOrientation = orientation;
    IsLandscape = orientation == ScreenOrientation::LandscapeLeft || orientation == ScreenOrientation::LandscapeRight;
    OnScreenOrientationChanged.Raise(orientation);
    CalculateSafeArea();
}

void DeviceNotchManager::ApplyRectToSafeArea(UiRect& rect) { rect.SetAnchors(safeAreaAnchorMin, safeAreaAnchorMax); }
void DeviceNotchManager::ApplyRectToSafeScreenAspect(UiRect& rect) { rect.SetAnchors(safeScreenAspectAnchorMin, safeScreenAspectAnchorMax); }

static void PutBarsAround(const Rect& area, UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    const Vector2 from = LowerLeft(area), to = UpperRight(area);
    left.SetAnchors({0, from.y}, {from.x, to.y});
    right.SetAnchors({to.x, from.y}, {1, to.y});
    bottom.SetAnchors({from.x, 0}, {to.x, from.y});
    top.SetAnchors({from.x, to.y}, {to.x, 1});
}

void DeviceNotchManager::ApplyToScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    PutBarsAround(screenAspectRect, left, right, top, bottom);
}
void DeviceNotchManager::ApplyToSafeScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    PutBarsAround(safeScreenAspectRect, left, right, top, bottom);
}

void DeviceNotchManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("topEdge", topEdge)("leftEdge", leftEdge)("rightEdge", rightEdge)("bottomEdge", bottomEdge);
    fields.Property(
        "safeAreaPadding", [this] { return safeAreaPadding; }, [this](float value) { safeAreaPadding = Clamp(value, 0.0f, 1.0f); });
}

} // namespace zento
