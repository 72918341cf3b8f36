#include "game/online/account/UserSettingsSync.h"

#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

void UpdateUserGameSettings(Action onTaken) {
    const GameDataManager* data = GameDataManager::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!data || !network) return;
    const UserSettings& own = *data->userSettings;
    if (!data->IsLoginSuccess || !own.updateUserSettingsToServer()) return CallOnce(onTaken);
    const UserGameSettings settings{own.Sound, own.Music, own.engineSound, int(own.touchControls), own.customUIRectPosDatas};
    const FormFields form{{"settings", WriteJson(WriteRecord(settings))}, {"change", std::to_string(own.changes)}};
    const auto onReply = [onTaken, change = own.changes](const ResponseData* reply) {
        if (!reply) return;
        GameDataManager::instance->userSettings->sentChanges = change;
        GameDataManager::instance->saveData();
        if (onTaken) onTaken();
    };
    network->RegisterTimeOutErrorCallbacks([onTaken] { UpdateUserGameSettings(onTaken); }, nullptr);
    network->GetApiData("update_gamesettings", form, onReply, {.ignoreError = !onTaken});
}

void KeepUserSettings(const ResponseData& reply, int changes) {
    if (reply.jObject["response_code"].ToInt(1) != 1 || !reply.jObject["settings"].IsObject()) return;
    SettingApiContent content;
    ReadRecord(reply.jObject, content, "get_gamesettings");
    GameDataManager& data = *GameDataManager::instance;
    constexpr int on = 1;
    data.commentryTexts = std::make_shared<CommentryTexts>(content.commentry);
    UserSettings& settings = *data.userSettings;
    if (settings.updateUserSettingsToServer()) {
        UpdateUserGameSettings();
    } else if (settings.changes == changes) {
        settings.Sound = content.settings.s == on;
        settings.Music = content.settings.m == on;
        settings.engineSound = content.settings.e_s == on;
        settings.touchControls = TouchControls(content.settings.t_c);
        settings.customUIRectPosDatas = content.settings.c_c;
    }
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
