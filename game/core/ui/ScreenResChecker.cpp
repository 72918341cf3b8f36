#include "game/core/ui/ScreenResChecker.h"

#include "engine/app/Window.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<ScreenResChecker> registration("ScreenResChecker");

static Vector2 ScreenSize() { return {float(Window::Width()), float(Window::Height())}; }

void ScreenResChecker::Created() { resolution = ScreenSize(); }

void ScreenResChecker::RectSizeChanged() {
    if (resolution == Vector2{} || resolution == ScreenSize()) return;
    resolution = ScreenSize();
    GameManager* game = GameManager::instance;
    if (game && game->OnResolutionChange.HasListeners()) game->OnResolutionChange.Raise(game->GetDeviceType());
}

} // namespace zento
