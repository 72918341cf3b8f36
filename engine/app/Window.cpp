#include "engine/app/Window.h"

#include "engine/data/Log.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

namespace engine {

Event<> Window::sizeChanged;
Event<bool> Window::focusChanged;
Event<bool> Window::pausedChanged;
Event<> Window::displayLost;
Event<const SDL_Event&> Window::systemEvent;

static SDL_Window* window = nullptr;
static int width = 1280, height = 720;
static bool wantsToClose = false;

bool Window::Open(const std::string& title, int newWidth, int newHeight, bool fullScreen) {
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");                 // the game says when the display has to stay awake
    SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0");               // it is read as a sensor
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight"); // a phone may be turned round, not upright
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        LogError("No window can be opened: ", SDL_GetError());
        return false;
    }
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_SENSOR) != 0) LogWarning("Gamepads and sensors cannot be used: ", SDL_GetError());
    const Uint32 flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_SHOWN | (fullScreen ? Uint32(SDL_WINDOW_FULLSCREEN_DESKTOP) : 0u);
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, newWidth, newHeight, flags);
    if (!window) {
        LogError("No window can be opened: ", SDL_GetError());
        return false;
    }
    SDL_GetWindowSize(window, &width, &height);
    SDL_StopTextInput(); // which is on by itself; see ScreenKeyboard
    // The library would end the process, whatever it was that could not be done.
    XSetErrorHandler([](Display* display, XErrorEvent* error) {
        char reason[256];
        XGetErrorText(display, error->error_code, reason, sizeof reason);
        LogWarning("The display refuses request ", int(error->request_code), ".", int(error->minor_code), ": ", reason);
        return 0;
    });
    XSetIOErrorHandler([](Display*) {
        Window::displayLost.Raise();
        return 0;
    });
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

void Window::Resize(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    if (window) SDL_SetWindowSize(window, newWidth, newHeight); // the system answers with an event
    else {
        width = newWidth;
        height = newHeight;
        sizeChanged.Raise();
    }
}

bool Window::IsUpsideDown() {
    const SDL_DisplayOrientation orientation = window ? SDL_GetDisplayOrientation(std::max(0, SDL_GetWindowDisplayIndex(window))) : SDL_ORIENTATION_UNKNOWN;
    return orientation == SDL_ORIENTATION_LANDSCAPE_FLIPPED || orientation == SDL_ORIENTATION_PORTRAIT_FLIPPED;
}

unsigned long Window::NativeHandle() {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return 0;
    XSync(info.info.x11.display, False); // the renderer has a connection of its own, where the window must exist by now
    return info.info.x11.window;
}

bool Window::WantsToClose() { return wantsToClose; }

static void TakePause(const SDL_Event& event) {
    static bool isPaused = false;
    const auto change = [&](bool paused) {
        if (std::exchange(isPaused, paused) != paused) Window::pausedChanged.Raise(paused);
    };
    const Uint8 ofWindow = event.type == SDL_WINDOWEVENT ? event.window.event : Uint8(SDL_WINDOWEVENT_NONE);
    if (event.type == SDL_APP_WILLENTERBACKGROUND || ofWindow == SDL_WINDOWEVENT_MINIMIZED) change(true);
    if (event.type == SDL_APP_DIDENTERFOREGROUND || ofWindow == SDL_WINDOWEVENT_RESTORED) change(false);
}

void Window::PumpEvents() {
    if (!window) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT) wantsToClose = true;
        if (event.type == SDL_WINDOWEVENT) {
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                width = event.window.data1;
                height = event.window.data2;
                sizeChanged.Raise();
            } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
                focusChanged.Raise(true);
            } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                focusChanged.Raise(false);
            }
        }
        TakePause(event);
        systemEvent.Raise(event);
    }
}

} // namespace engine
