#pragma once
#include "game/core/ui/DeviceNotchManager.h"

namespace zento {

// Reports the orientation of the device to the DeviceNotchManager whenever it changes.
class DeviceOrientationHelper : public Component {
public:
    static constexpr float ORIENTATION_CHECK_INTERVAL = 0.5f; // seconds in real time
    void Created() override;
    void Frame() override;

private:
    ScreenOrientation m_CurrentOrientation = ScreenOrientation::Unknown;
    double nextOrientationCheckTime = 0; // real time in seconds
    Vector2 lastResolution;              // size of the window in pixels at the last change
};

// Makes the DeviceNotchManager recalculate its areas when the size of this component's rectangle changes.
class DeviceRectChangeHelper : public Component {
public:
    void RectSizeChanged() override;
};

} // namespace zento
