#include "engine/app/Window.h"

#include "engine/data/Log.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

#include <algorithm>

namespace engine {

Event<> Window::sizeChanged;
Event<bool> Window::focusChanged;
Event<bool> Window::pausedChanged;
Event<> Window::displayLost;
Event<const SDL_Event&> Window::systemEvent;

static SDL_Window* window = nullptr;
static int width = 1280, height = 720; // pixels
static bool wantsToClose = false;
static bool isPaused = false;

// ---- errors of the display ----

// Handles a request that the display has refused. X11's own handler would end the process.
static int LogDisplayError(Display* display, XErrorEvent* error) {
    char reason[256];
    XGetErrorText(display, error->error_code, reason, sizeof reason);
    LogWarning("The display refuses request ", int(error->request_code), ".", int(error->minor_code), ": ", reason);
    return 0;
}

// Handles a lost connection to the display. X11's library ends the process when this function returns.
static int RaiseDisplayLost(Display*) {
    Window::displayLost.Raise();
    return 0;
}

// ---- the window ----

bool Window::Open(const std::string& title, int newWidth, int newHeight, bool fullScreen) {
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");                 // the display may sleep, unless the game calls Device::KeepAwake
    SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0");               // SystemInput reads the accelerometer as a sensor instead
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight"); // on a phone, the game is only shown in landscape
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        LogError("No window can be opened: ", SDL_GetError());
        return false;
    }
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_SENSOR) != 0) LogWarning("Gamepads and sensors cannot be used: ", SDL_GetError());

    const Uint32 fullScreenFlag = fullScreen ? Uint32(SDL_WINDOW_FULLSCREEN_DESKTOP) : 0u;
    const Uint32 flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_SHOWN | fullScreenFlag;
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, newWidth, newHeight, flags);
    if (!window) {
        LogError("No window can be opened: ", SDL_GetError());
        return false;
    }
    SDL_GetWindowSize(window, &width, &height);
    SDL_StopTextInput(); // SDL starts with text input switched on; ScreenKeyboard switches it on when the player types

    XSetErrorHandler(LogDisplayError);
    XSetIOErrorHandler(RaiseDisplayLost);
    return true;
}

void Window::Close() {
    if (!window) return;
    SDL_DestroyWindow(window);
    window = nullptr;
    SDL_Quit();
}

bool Window::IsOpen() { return window != nullptr; }
int Window::Width() { return width; }
int Window::Height() { return height; }
bool Window::WantsToClose() { return wantsToClose; }
bool Window::IsPaused() { return isPaused; }

static void SetSize(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    Window::sizeChanged.Raise();
}

void Window::Resize(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    if (window) SDL_SetWindowSize(window, newWidth, newHeight); // PumpEvents calls SetSize when the window has its new size
    else SetSize(newWidth, newHeight);
}

bool Window::IsUpsideDown() {
    if (!window) return false;
    const int display = std::max(0, SDL_GetWindowDisplayIndex(window));
    const SDL_DisplayOrientation orientation = SDL_GetDisplayOrientation(display);
    return orientation == SDL_ORIENTATION_LANDSCAPE_FLIPPED || orientation == SDL_ORIENTATION_PORTRAIT_FLIPPED;
}

unsigned long Window::NativeHandle() {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return 0;
    XSync(info.info.x11.display, False); // waits until the window exists, because the renderer looks it up over a connection of its own
    return info.info.x11.window;
}

// ---- events ----

static void SetPaused(bool newPaused) {
    if (newPaused == isPaused) return;
    isPaused = newPaused;
    Window::pausedChanged.Raise(isPaused);
}

static void HandleWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: SetSize(event.data1, event.data2); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: Window::focusChanged.Raise(true); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: Window::focusChanged.Raise(false); break;
    case SDL_WINDOWEVENT_MINIMIZED: SetPaused(true); break;
    case SDL_WINDOWEVENT_RESTORED: SetPaused(false); break;
    default: break;
    }
}

void Window::PumpEvents() {
    if (!window) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
        case SDL_QUIT: wantsToClose = true; break;
        case SDL_WINDOWEVENT: HandleWindowEvent(event.window); break;
        case SDL_APP_WILLENTERBACKGROUND: SetPaused(true); break;
        case SDL_APP_DIDENTERFOREGROUND: SetPaused(false); break;
        default: break;
        }
        systemEvent.Raise(event);
    }
}

} // namespace engine
