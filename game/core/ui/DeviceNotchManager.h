#pragma once
#include "game/Game.h"

#include <cstdint>

namespace zento {

enum class ScreenOrientation : int { Unknown = 0, Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4 };

ScreenOrientation CurrentScreenOrientation();

// Which part of the screen is free of notches, and which has the proportions that the interface was made for. All
// rectangles are fractions of the screen, from its lower left corner. Stands on a canvas.
class DeviceNotchManager : public Component {
public:
    static inline Ref<DeviceNotchManager> instance;
    static DeviceNotchManager* Instance() { return instance; }

    ScreenOrientation CurrentOrientation = ScreenOrientation::Unknown;
    bool IsLandscape = false;
    Rect screenAspectRect, safeAreaRect, safeScreenAspectRect;
    Vector2 screenAspectAnchorMin, screenAspectAnchorMax;
    Vector2 safeAreaAnchorMin, safeAreaAnchorMax;
    Vector2 safeScreenAspectAnchorMin, safeScreenAspectAnchorMax;

    bool topEdge = true, leftEdge = true, rightEdge = true, bottomEdge = true; // that are respected
    float safeAreaPadding = 1;                                                 // 0 to 1; lower ones widen the insets

    Event<Vector2, Vector2> OnSafeAreaChange; // its anchors
    Event<ScreenOrientation> OnScreenOrientationChanged;

    void ApplyRectToSafeArea(UiRect& rect);
    void ApplyRectToSafeScreenAspect(UiRect& rect);
    // Make four bars that fill the screen around the area.
    void ApplyToScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom);
    void ApplyToSafeScreenAspect(UiRect& left, UiRect& right, UiRect& top, UiRect& bottom);
    void OnOrientationChanged(ScreenOrientation orientation);
    void CalculateSafeArea();

    void Created() override;
    void Describe(Fields& fields) override;

private:
    Vector2 fixedResolution; // of the canvas
    float windowAspect = 0, targetAspect = 0, scaleHeight = 0, scaleWidth = 0;
};

} // namespace zento
