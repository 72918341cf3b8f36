/*
 * Switches the lamp as the player's car enters or leaves, if device and map allow it.
 */
#include "game/world/StreetLampDesert.h"

#include "engine/physics/Collider.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<StreetLampDesert> streetLampDesert("StreetLampDesert");

void StreetLampDesert::Switch(const Collider& other, bool on) {
    const GameManager* game = GameManager::instance;
    const GameDataManager* data = GameDataManager::instance;
    // Without a GameManager both conditions hold; a low-end device needs High graphics, and a
    // missing GameDataManager counts as not High.
    const bool isAffordable = !game || !game->lowEndDevice || (data && data->userSettings->graphics == DeviceQualitySettings::High);
    const bool isDark = !game || game->base_map.find("NOON") == std::string::npos;
    if (lamp && isAffordable && isDark && other.object.tag == "Player") lamp->SetActive(on);
}

} // namespace zento
