#include "game/online/account/SendUserSettings.h"

#include "game/core/GameDataManager.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

void SendUserSettings(Action onTaken) {
    const GameDataManager* data = GameDataManager::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!data || !network) return;
    const UserSettings& own = *data->userSettings;
    const UserGameSettings settings{own.Sound, own.Music, own.engineSound, int(own.touchControls), own.customUIRectPosDatas};
    network->RegisterTimeOutErrorCallbacks([onTaken] { SendUserSettings(onTaken); }, nullptr);
    network->GetApiData("update_gamesettings", {{"settings", WriteJson(WriteRecord(settings))}}, [onTaken](const ResponseData*) { onTaken(); }, {.timeOut = 20});
}

} // namespace zento
