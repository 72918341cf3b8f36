#pragma once
#include "engine/math/Vector.h"
#include "engine/object/Event.h"

#include <string>

union SDL_Event;

namespace engine {

// The one window. Without one, as in tests, it still has a size.
class Window {
public:
    static bool Open(const std::string& title, int width, int height, bool fullScreen = false);
    static void Close();
    static bool IsOpen();
    static int Width();
    static int Height();
    static void Resize(int width, int height);
    static bool IsUpsideDown();          // the device is held the other way round
    static unsigned long NativeHandle(); // for the renderer
    static void PumpEvents();
    static bool WantsToClose();

    static Event<> sizeChanged;
    static Event<bool> focusChanged;            // false: another window has the keyboard
    static Event<bool> pausedChanged;           // true: minimised, or sent to the background of a phone
    static Event<> displayLost;                 // nothing can be drawn, the listener has to end the program
    static Event<const SDL_Event&> systemEvent; // everything else, for the input room
};

} // namespace engine
