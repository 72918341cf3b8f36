#pragma once
#include "engine/math/Vector.h"
#include "engine/object/Event.h"

#include <string>

union SDL_Event;

namespace engine {

// The game's only window. Tests run without a window, but it still has a size then. All sizes are in pixels.
class Window {
public:
    static bool Open(const std::string& title, int width, int height, bool fullScreen = false); // returns false if no window can be opened
    static void Close();
    static bool IsOpen();
    static int Width();
    static int Height();
    static void Resize(int width, int height);
    static bool IsUpsideDown();          // true if a phone is turned by 180 degrees from its usual landscape or portrait position
    static unsigned long NativeHandle(); // X11's number for the window, which the renderer needs; 0 if there is no window
    static void PumpEvents();            // receives what has happened since the last frame and raises the events below
    static bool WantsToClose();          // true if the player has closed the window
    static bool IsPaused();              // true while the window is minimised, or while a phone keeps the game in the background

    static Event<> sizeChanged;
    static Event<bool> focusChanged;            // true: the window now receives the keyboard's input; false: another window does
    static Event<bool> pausedChanged;           // true: the window was minimised, or a phone put the game in the background; false: the game is visible again
    static Event<> displayLost;                 // the connection to the display has failed; the listener must end the process
    static Event<const SDL_Event&> systemEvent; // raised for every event of the windowing system; SystemInput.cpp reads keys and touches from it
};

} // namespace engine
