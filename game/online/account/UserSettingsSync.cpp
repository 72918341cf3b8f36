#include "game/online/account/UserSettingsSync.h"

#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

void SendUserSettings(Action onTaken) {
    const GameDataManager* data = GameDataManager::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!data || !network) return;
    if (!data->IsLoginSuccess) return CallOnce(onTaken);
    const UserSettings& own = *data->userSettings;
    const UserGameSettings settings{own.Sound, own.Music, own.engineSound, int(own.touchControls), own.customUIRectPosDatas};
    network->RegisterTimeOutErrorCallbacks([onTaken] { SendUserSettings(onTaken); }, nullptr);
    network->GetApiData("update_gamesettings", {{"settings", WriteJson(WriteRecord(settings))}}, [onTaken](const ResponseData*) { onTaken(); },
                        {.timeOut = 20});
}

void KeepUserSettings(const ResponseData& reply) {
    if (reply.jObject["response_code"].ToInt(1) != 1 || !reply.jObject["settings"].IsObject()) return;
    SettingApiContent content;
    ReadRecord(reply.jObject, content, "get_gamesettings");
    GameDataManager& data = *GameDataManager::instance;
    constexpr int on = 1;
    data.commentryTexts = std::make_shared<CommentryTexts>(content.commentry);
    UserSettings& settings = *data.userSettings;
    settings.Sound = content.settings.s == on;
    settings.Music = content.settings.m == on;
    settings.engineSound = content.settings.e_s == on;
    settings.touchControls = TouchControls(content.settings.t_c);
    settings.customUIRectPosDatas = content.settings.c_c;
    data.saveData();
    data.RetrieveData();
    StaticApiDataVersion versions = data.gameData->staticApiData;
    versions.settingsVersion = data._apiDataVersion.settingsVersion;
    data.gameData->SaveStaticVersion(versions);
    data.gameData->SaveSettingsData(content);
    if (AudioManager* audio = AudioManager::Instance()) {
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, data.userSettings->Sound);
        audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, data.userSettings->Music);
    }
}

} // namespace zento
