#include "game/online/account/UserSettingsSync.h"

#include "engine/data/Files.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>

namespace zento {

static Value SettingsOfAccount(const UserSettings& own) {
    return WriteRecord(UserGameSettings{own.Sound, own.Music, own.engineSound, int(own.touchControls), own.customUIRectPosDatas});
}

// Earlier versions only counted the changes: what the player has changed differs from what the backend told last, or from a new
// player's settings.
static void NameChanges(UserSettings& own, const UserGameSettings& told) {
    const Value now = SettingsOfAccount(own), before = Files::Exists(GameData::settingsApiDataFile) ? WriteRecord(told) : SettingsOfAccount({});
    for (const Value::Member& setting : now.Entries())
        if (setting.value != before[setting.key]) own.latestChange[setting.key] = own.changes;
}

// The others are the account's, and may never have reached this device.
static std::string UnsentSettings(const UserSettings& own) {
    Value settings = SettingsOfAccount(own);
    std::erase_if(settings.Entries(), [&own](const Value::Member& setting) { return !own.IsChangedSince(setting.key, own.sentChanges); });
    return WriteJson(settings);
}

void UpdateUserGameSettings(Action onTaken) {
    const GameDataManager* data = GameDataManager::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!data || !network) return;
    UserSettings& own = *data->userSettings;
    if (!data->IsLoginSuccess || !own.updateUserSettingsToServer()) return CallOnce(onTaken);
    if (own.latestChange.empty()) NameChanges(own, data->gameData->settingApiContent.settings);
    const FormFields form{{"settings", UnsentSettings(own)}, {"change", std::to_string(own.changes)}};
    const auto onReply = [onTaken, change = own.changes](const ResponseData* reply) {
        if (!reply) return;
        int& sentChanges = GameDataManager::instance->userSettings->sentChanges;
        sentChanges = std::max(sentChanges, change);
        GameDataManager::instance->saveData();
        if (onTaken) onTaken();
    };
    network->RegisterTimeOutErrorCallbacks([onTaken] { UpdateUserGameSettings(onTaken); }, nullptr);
    network->GetApiData("update_gamesettings", form, onReply, {.ignoreError = !onTaken});
}

bool StoreUserSettings(const ResponseData& reply, int sentChanges) {
    if (reply.jObject["response_code"].ToInt(1) != 1 || !reply.jObject["settings"].IsObject()) return false;
    SettingApiContent content;
    ReadRecord(reply.jObject, content, "get_gamesettings");
    GameDataManager& data = *GameDataManager::instance;
    constexpr int on = 1;
    data.commentryTexts = std::make_shared<CommentryTexts>(content.commentry);
    UserSettings& settings = *data.userSettings;
    const auto isTheAccounts = [&](const char* setting) { return !settings.IsChangedSince(setting, sentChanges); };
    if (isTheAccounts("s")) settings.Sound = content.settings.s == on;
    if (isTheAccounts("m")) settings.Music = content.settings.m == on;
    if (isTheAccounts("e_s")) settings.engineSound = content.settings.e_s == on;
    if (isTheAccounts("t_c")) settings.touchControls = TouchControls(content.settings.t_c);
    if (isTheAccounts("c_c")) settings.customUIRectPosDatas = content.settings.c_c;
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
    return true;
}

} // namespace zento
