/*
 * Keeps three rectangles in fractions of the screen, with the origin at the lower left: the area
 * with the aspect ratio of the reference size, the area inside the notches, and the smallest
 * rectangle around both. CalculateSafeArea computes them in this order and then tells the
 * listeners. It runs at creation, when the engine reports a new safe area and when
 * OnOrientationChanged is called. The Apply functions only copy the stored results to anchors, so
 * callers must repeat them after a change.
 */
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
    const bool isLandscape = Window::Width() >= Window::Height();
    if (isLandscape) return Window::IsUpsideDown() ? ScreenOrientation::LandscapeRight : ScreenOrientation::LandscapeLeft;
    return Window::IsUpsideDown() ? ScreenOrientation::PortraitUpsideDown : ScreenOrientation::Portrait;
}

static Vector2 LowerLeft(const Rect& rect) { return {rect.x, rect.y}; }
static Vector2 UpperRight(const Rect& rect) { return {rect.x + rect.width, rect.y + rect.height}; }
static Rect RectBetween(Vector2 minimum, Vector2 maximum) { return {minimum.x, minimum.y, maximum.x - minimum.x, maximum.y - minimum.y}; }

void DeviceNotchManager::Created() {
    // A second manager stops here, before it subscribes or calculates.
    if (!RegisterSingleton(*this, instance)) return;
    const Canvas* canvas = object.Get<Canvas>();
    if (!canvas) LogError(object.Path(), ": the notch manager needs a canvas on its object; 1920 x 1080 is assumed.");
    fixedResolution = canvas ? canvas->referenceSize : Vector2{1920, 1080};
    CurrentOrientation = CurrentScreenOrientation();
    SafeArea::changed.Add(this, &DeviceNotchManager::CalculateSafeArea);
    CalculateSafeArea();
}

void DeviceNotchManager::CalculateSafeArea() {
    // At least 1 pixel, because both sizes are used as divisors.
    const float screenWidth = float(std::max(1, Window::Width())), screenHeight = float(std::max(1, Window::Height()));
    CalculateScreenAspectRect(screenWidth, screenHeight);
    CalculateSafeAreaRect(screenWidth, screenHeight);

    // The lower minimum and the higher maximum on each axis enclose both areas: 0.1 to 0.9 and
    // 0.05 to 0.85 give 0.05 to 0.9.
    safeScreenAspectAnchorMin = {std::min(screenAspectAnchorMin.x, safeAreaAnchorMin.x), std::min(screenAspectAnchorMin.y, safeAreaAnchorMin.y)};
    safeScreenAspectAnchorMax = {std::max(screenAspectAnchorMax.x, safeAreaAnchorMax.x), std::max(screenAspectAnchorMax.y, safeAreaAnchorMax.y)};
    safeScreenAspectRect = RectBetween(safeScreenAspectAnchorMin, safeScreenAspectAnchorMax);
    OnSafeAreaChange.Raise(safeAreaAnchorMin, safeAreaAnchorMax);
}

void DeviceNotchManager::CalculateScreenAspectRect(float screenWidth, float screenHeight) {
    // The reference size is taken as landscape, so portrait swaps its sides: 1920 x 1080 gives
    // 1.78 or 0.5625.
    targetAspect = IsLandscape ? fixedResolution.x / fixedResolution.y : fixedResolution.y / fixedResolution.x;
    windowAspect = screenWidth / screenHeight;
    scaleHeight = windowAspect / targetAspect;
    scaleWidth = 1 / scaleHeight;
    // For a target of 16:9, a 1024 x 768 window has scaleHeight 1.33 / 1.78 = 0.75, so the area
    // fills the width and leaves 0.125 of the height free below and above. At 2160 x 1080,
    // scaleWidth is 0.89, and about 0.056 stays free on each side.
    const bool isScreenTooNarrow = scaleHeight < 1;
    if (isScreenTooNarrow) screenAspectRect = {0, (1 - scaleHeight) / 2, 1, scaleHeight};
    else screenAspectRect = {(1 - scaleWidth) / 2, 0, scaleWidth, 1};
    screenAspectAnchorMin = LowerLeft(screenAspectRect);
    screenAspectAnchorMax = UpperRight(screenAspectRect);
}

void DeviceNotchManager::CalculateSafeAreaRect(float screenWidth, float screenHeight) {
    const Rect pixels = SafeArea::PixelRect();
    const float leftInset = pixels.x / screenWidth, rightInset = 1 - (pixels.x + pixels.width) / screenWidth;
    const float bottomInset = pixels.y / screenHeight, topInset = 1 - (pixels.y + pixels.height) / screenHeight;

    // A padding of 1 keeps the insets and 0 doubles them. With 0.5, an inset of 0.04 becomes 1.5 x
    // 0.04 = 0.06.
    const float insetScale = 2 - safeAreaPadding;
    const auto scaledInset = [insetScale](bool isEdgeRespected, float inset) {
        // The inner limit removes negative insets, and the outer one keeps the enlarged value
        // within the screen.
        return isEdgeRespected ? Clamp(insetScale * Clamp(inset, 0.0f, 1.0f), 0.0f, 1.0f) : 0;
    };
    safeAreaAnchorMin = {scaledInset(leftEdge, leftInset), scaledInset(bottomEdge, bottomInset)};
    safeAreaAnchorMax = {1 - scaledInset(rightEdge, rightInset), 1 - scaledInset(topEdge, topInset)};
    safeAreaRect = RectBetween(safeAreaAnchorMin, safeAreaAnchorMax);
}

void DeviceNotchManager::OnOrientationChanged(ScreenOrientation orientation) {
    CurrentOrientation = orientation;
    // Must be set before CalculateSafeArea, which picks the target aspect by it.
    IsLandscape = orientation == ScreenOrientation::LandscapeLeft || orientation == ScreenOrientation::LandscapeRight;
    // These listeners still see the old rectangles; the new ones follow with OnSafeAreaChange.
    OnScreenOrientationChanged.Raise(orientation);
    CalculateSafeArea();
}

void DeviceNotchManager::ApplyRectToSafeArea(UiRect& rect) { rect.SetAnchors(safeAreaAnchorMin, safeAreaAnchorMax); }
void DeviceNotchManager::ApplyRectToSafeScreenAspect(UiRect& rect) { rect.SetAnchors(safeScreenAspectAnchorMin, safeScreenAspectAnchorMax); }

static void PlaceBarsAround(const Rect& area, UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    const Vector2 lowerLeft = LowerLeft(area), upperRight = UpperRight(area);
    // The corners need no bars, because both areas passed in span the full width or the full
    // height.
    left.SetAnchors({0, lowerLeft.y}, {lowerLeft.x, upperRight.y});
    right.SetAnchors({upperRight.x, lowerLeft.y}, {1, upperRight.y});
    bottom.SetAnchors({lowerLeft.x, 0}, {upperRight.x, lowerLeft.y});
    top.SetAnchors({lowerLeft.x, upperRight.y}, {upperRight.x, 1});
}

void DeviceNotchManager::ApplyToScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    PlaceBarsAround(screenAspectRect, left, right, top, bottom);
}
void DeviceNotchManager::ApplyToSafeScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom) {
    PlaceBarsAround(safeScreenAspectRect, left, right, top, bottom);
}

void DeviceNotchManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("topEdge", topEdge)("leftEdge", leftEdge)("rightEdge", rightEdge)("bottomEdge", bottomEdge);
    // The limits keep the factor on the insets between 1 and 2. A new value counts from the next
    // CalculateSafeArea.
    fields.Property(
        "safeAreaPadding", [this] { return safeAreaPadding; }, [this](float value) { safeAreaPadding = Clamp(value, 0.0f, 1.0f); });
}

} // namespace zento
