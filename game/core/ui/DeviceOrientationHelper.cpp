/*
 * Passes two kinds of change on to the DeviceNotchManager: a new orientation, found by polling in
 * real time, and a new rectangle size, reported by the engine. Both paths look up the manager at
 * the moment of the change and do nothing if there is none.
 */
#include "game/core/ui/DeviceOrientationHelper.h"

#include "engine/app/Window.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<DeviceOrientationHelper> orientationHelper("DeviceOrientationHelper");
static const RegisterComponent<DeviceRectChangeHelper> rectChangeHelper("DeviceRectChangeHelper");

void DeviceOrientationHelper::Created() {
    constexpr float firstCheckDelay = 1; // seconds
    nextOrientationCheckTime = Time::RealNow() + firstCheckDelay;
}

void DeviceOrientationHelper::Frame() {
    if (Time::RealNow() < nextOrientationCheckTime) return;
    nextOrientationCheckTime = Time::RealNow() + ORIENTATION_CHECK_INTERVAL;
    const ScreenOrientation orientation = CurrentScreenOrientation();
    // The stored value starts as Unknown, so the first known orientation also counts as a change.
    if (orientation == m_CurrentOrientation) return;
    m_CurrentOrientation = orientation;
    lastResolution = {float(Window::Width()), float(Window::Height())};
    if (DeviceNotchManager* manager = DeviceNotchManager::Instance()) manager->OnOrientationChanged(orientation);
}

void DeviceRectChangeHelper::RectSizeChanged() {
    if (DeviceNotchManager* manager = DeviceNotchManager::Instance()) manager->CalculateSafeArea();
}

} // namespace zento
