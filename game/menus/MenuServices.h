#pragma once
#include "game/core/ManageScenes.h"
#include "game/core/ui/Screen_Base.h"

// What the core calls of the menus. While a screen is missing, ScreensManager::GetScreen gives none.
namespace zento {

class MainScreen : public Screen_Base {
public:
    virtual void OnChangeScene(Scenes scene) = 0;
    virtual void OpenGarage() {}
    virtual void OpenShop() {}
};

// Shows new players around.
class OnBoardingController : public Component {
public:
    virtual void ResetValues() = 0;
};

} // namespace zento
