/*
 * Keeps the shown state and the covered height in two variables shared by all methods, and passes
 * Show and Hide on to SDL only while a window is open.
 */
#include "engine/device/ScreenKeyboard.h"

#include "engine/app/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace engine {

static bool isShown = false;
static float coveredHeight = 0;

bool ScreenKeyboard::IsOnScreen() { return Window::IsOpen() && SDL_HasScreenKeyboardSupport(); }

void ScreenKeyboard::Show() {
    isShown = true;
    if (Window::IsOpen()) SDL_StartTextInput();
}

void ScreenKeyboard::Hide() {
    isShown = false;
    if (Window::IsOpen()) SDL_StopTextInput();
}

bool ScreenKeyboard::IsShown() { return isShown; }
// The stored height outlives Hide, so the next Show reports it again until a new one is set.
float ScreenKeyboard::CoveredHeight() { return isShown ? coveredHeight : 0; }
void ScreenKeyboard::SetCoveredHeight(float pixels) { coveredHeight = std::max(0.0f, pixels); }

} // namespace engine
