/*
 * Switches a lamp on when the player enters its trigger and off when the player leaves. Both
 * events ask AreLampsUsed again, so nothing is cached between them.
 */
#include "game/world/props/StreetLampDesert.h"

#include "engine/physics/Collider.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<StreetLampDesert> streetLampDesert("StreetLampDesert");

static bool AreLampsUsed() {
    const GameManager* game = GameManager::instance;
    const GameDataManager* data = GameDataManager::instance;
    // Without a GameManager, the map counts as dark and the device as capable, so the lamps are
    // used.
    const bool isDark = !game || game->base_map.find("NOON") == std::string::npos;
    const bool isLowEndDevice = game && game->lowEndDevice;
    const bool hasHighGraphics = data && data->userSettings->graphics == DeviceQualitySettings::High;
    // A low-end device shows the lamps only if the player has chosen high graphics.
    return isDark && (!isLowEndDevice || hasHighGraphics);
}

void StreetLampDesert::TriggerEntered(Collider& other) {
    if (lamp && other.object.tag == "Player" && AreLampsUsed()) lamp->SetActive(true);
}

void StreetLampDesert::TriggerLeft(Collider& other) {
    if (lamp && other.object.tag == "Player" && AreLampsUsed()) lamp->SetActive(false);
}

} // namespace zento
