#pragma once
#include "game/Game.h"

#include <cstdint>

namespace zento {

enum class ScreenOrientation : int { Unknown = 0, Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4 };

ScreenOrientation CurrentScreenOrientation();

// Calculates which areas of the screen the user interface can use. Belongs on a canvas. All rectangles and anchors are fractions of the
// screen, measured from the lower left corner.
//
// There are three areas:
// - safe area: not hidden by notches or rounded corners
// - screen aspect: the largest centred area with the proportions of the canvas
// - safe screen aspect: the smallest rectangle that contains both
class DeviceNotchManager : public Component {
public:
    static inline Ref<DeviceNotchManager> instance;
    static DeviceNotchManager* Instance() { return instance; }

    ScreenOrientation CurrentOrientation = ScreenOrientation::Unknown;
    bool IsLandscape = false; // false until DeviceOrientationHelper reports the orientation for the first time
    Rect screenAspectRect, safeAreaRect, safeScreenAspectRect;

    // The lower left and the upper right corner of each rectangle.
    Vector2 screenAspectAnchorMin, screenAspectAnchorMax;
    Vector2 safeAreaAnchorMin, safeAreaAnchorMax;
    Vector2 safeScreenAspectAnchorMin, safeScreenAspectAnchorMax;

    bool topEdge = true, leftEdge = true, rightEdge = true, bottomEdge = true; // false: the safe area extends to this edge of the screen
    float safeAreaPadding = 1; // 1: keeps the distance to each edge that the device reports; 0: keeps twice that distance

    Event<Vector2, Vector2> OnSafeAreaChange; // passes safeAreaAnchorMin and safeAreaAnchorMax
    Event<ScreenOrientation> OnScreenOrientationChanged;

    void ApplyRectToSafeArea(UiRect& rect); // makes the rectangle cover the safe area
    void ApplyRectToSafeScreenAspect(UiRect& rect);
    // These functions place four bars that cover the rest of the screen around the area.
    void ApplyToScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom);
    void ApplyToSafeScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom);
    void OnOrientationChanged(ScreenOrientation orientation);
    void CalculateSafeArea(); // recalculates all three areas and raises OnSafeAreaChange

    void Created() override;
    void Describe(Fields& fields) override;

private:
    void CalculateScreenAspectRect(float screenWidth, float screenHeight);
    void CalculateSafeAreaRect(float screenWidth, float screenHeight);
    Vector2 fixedResolution; // reference size of the canvas

    // ---- results of the last calculation ----
    float windowAspect = 0, targetAspect = 0; // width / height of the screen and of the canvas
    float scaleHeight = 0;                    // windowAspect / targetAspect
    float scaleWidth = 0;                     // 1 / scaleHeight
};

} // namespace zento
