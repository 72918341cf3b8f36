#include "game/core/ui/ScreensManager.h"
#include "game/Game.h"

namespace zento {

// Pretends that the main menu is open. The cameras in scenes/cameras_demo.json only work then.
class ShowroomCamerasDemo : public Component {
public:
    void FirstFrame() override {
        if (ScreensManager::instance) ScreensManager::instance->currentScreen = ScreenName::MainMenu;
    }
};
static const RegisterComponent<ShowroomCamerasDemo> registration("ShowroomCamerasDemo");

} // namespace zento
