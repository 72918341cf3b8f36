#include "game/core/ui/ScreensManager.h"
#include "game/Game.h"

namespace zento {

// Says that the main menu shows, which the cameras of scenes/cameras_demo.json wait for.
class ShowroomCamerasDemo : public Component {
public:
    void FirstFrame() override {
        if (ScreensManager::instance) ScreensManager::instance->currentScreen = ScreenName::MainMenu;
    }
};
static const RegisterComponent<ShowroomCamerasDemo> registration("ShowroomCamerasDemo");

} // namespace zento
