/*
 * Finds out whether the game has the 3D model of a car, and leads the player to the garage if the
 * selected car has none.
 */
#include "game/garage/NewerCar.h"

#include "engine/content/Content.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/online/records/CarDetails.h"

namespace zento {

bool IsModelSupported(const CarDetails& car) { return !Content::KnownLocations("BaseCar_" + std::to_string(car.baseCarID)).empty(); }

bool RequireSupportedCar() {
    const auto car = GameDataManager::instance->selectedCarDetails;
    // Having no selected car also counts as supported. Only a car that is known to lack a model
    // stops the caller.
    if (!car || IsModelSupported(*car)) return true;
    const auto openGarage = [] {
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenGarage();
    };
    if (PopupManager* popups = PopupManager::instance)
        popups->ShowPopup("Your car needs a newer version of the game. Update the game, or choose another car in the garage.", "INFO", "GARAGE", "LATER", false,
                          openGarage);
    return false;
}

} // namespace zento
