#include "engine/device/ScreenKeyboard.h"

#include "engine/app/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace engine {

static bool isShown = false;
static float coveredHeight = 0;

// On a desktop the system takes typed text all the time; only a keyboard on the screen has to be asked for.
bool ScreenKeyboard::IsOnScreen() { return Window::IsOpen() && SDL_HasScreenKeyboardSupport(); }

void ScreenKeyboard::Show() {
    isShown = true;
    if (IsOnScreen()) SDL_StartTextInput();
}

void ScreenKeyboard::Hide() {
    isShown = false;
    if (IsOnScreen()) SDL_StopTextInput();
}

bool ScreenKeyboard::IsShown() { return isShown; }
float ScreenKeyboard::CoveredHeight() { return isShown ? coveredHeight : 0; }
void ScreenKeyboard::SetCoveredHeight(float pixels) { coveredHeight = std::max(0.0f, pixels); }

} // namespace engine
