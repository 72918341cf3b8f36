#pragma once
#include "game/core/ui/DeviceNotchManager.h"

namespace zento {

// Tells the DeviceNotchManager when the device is turned.
class DeviceOrientationHelper : public Component {
public:
    static constexpr float ORIENTATION_CHECK_INTERVAL = 0.5f; // real seconds
    void Created() override;
    void Frame() override;

private:
    ScreenOrientation m_CurrentOrientation = ScreenOrientation::Unknown;
    double nextOrientationCheckTime = 0;
    Vector2 lastResolution;
};

// Tells it when the size of this rectangle changes.
class DeviceRectChangeHelper : public Component {
public:
    void RectSizeChanged() override;
};

} // namespace zento
