#pragma once

namespace engine {

// The keyboard that a phone shows on its screen. Call Show and Hide on a desktop, too: keys only type text between these two calls. Otherwise an
// input method, such as one for Chinese, would take the keys that drive the car.
class ScreenKeyboard {
public:
    static bool IsOnScreen(); // true if the device has such a keyboard, even while the keyboard is hidden; false on a desktop
    static void Show();
    static void Hide();
    static bool IsShown(); // true between Show and Hide, even on a desktop

    static float CoveredHeight();               // height of the part of the window that the keyboard covers, in pixels from the bottom; 0 while it is hidden
    static void SetCoveredHeight(float pixels); // call this with the height that the device reports
};

} // namespace engine
