/*
 * Remembers the window size and compares it whenever the rectangle changes, so the event is raised
 * only if the window itself has changed.
 */
#include "game/core/ui/ScreenResChecker.h"

#include "engine/app/Window.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<ScreenResChecker> registration("ScreenResChecker");

static Vector2 WindowSize() { return {float(Window::Width()), float(Window::Height())}; }

void ScreenResChecker::Created() { resolution = WindowSize(); }

void ScreenResChecker::RectSizeChanged() {
    // A zero size means that Created has not stored one yet.
    const bool isCreated = resolution != Vector2{};
    if (!isCreated || resolution == WindowSize()) return;
    resolution = WindowSize();
    GameManager* game = GameManager::instance;
    if (game && game->OnResolutionChange.HasListeners()) game->OnResolutionChange.Raise(game->GetDeviceType());
}

} // namespace zento
