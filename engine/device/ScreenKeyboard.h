#pragma once

namespace engine {

// The keyboard that a phone shows on its screen. A desktop has none: there, nothing is shown and nothing covered. Anywhere,
// keys are text only while it is wanted; an input method would otherwise take those that drive.
class ScreenKeyboard {
public:
    static bool IsOnScreen(); // the device types on its screen
    static void Show();
    static void Hide();
    static bool IsShown(); // or wanted, where there is none

    // How much of the window it covers from the bottom, in pixels, as the device reports it; 0 while it is hidden.
    static float CoveredHeight();
    static void SetCoveredHeight(float pixels);
};

} // namespace engine
