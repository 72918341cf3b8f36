#include "game/online/account/UserSettingsSync.h"

#include "engine/data/Files.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/online/records/SettingsRecords.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>

namespace zento {

// Returns the settings in the form in which the backend stores them.
static Value ToBackendSettings(const UserSettings& settings) {
    return WriteRecord(UserGameSettings{
        .s = settings.Sound, .m = settings.Music, .e_s = settings.engineSound, .t_c = int(settings.touchControls), .c_c = settings.customUIRectPosDatas});
}

// Fills in `latestChange`. Earlier versions of the game only counted the changes and didn't save which settings were changed. So every
// setting counts as changed that differs from the last reply of the backend, or from the defaults if there was no reply yet.
static void FindChangedSettings(UserSettings& settings, const UserGameSettings& lastReply) {
    const Value currentValues = ToBackendSettings(settings);
    const bool hasReply = Files::Exists(GameData::settingsApiDataFile);
    const Value previousValues = hasReply ? WriteRecord(lastReply) : ToBackendSettings({});
    for (const Value::Member& setting : currentValues.Entries()) {
        const bool isChanged = setting.value != previousValues[setting.key];
        if (isChanged) settings.latestChange[setting.key] = settings.changes;
    }
}

// Returns the names of the settings that the backend doesn't have yet, separated by commas. The others may have been changed on another device.
static std::string NamesOfUnsentSettings(const UserSettings& settings) {
    std::string names;
    for (const auto& [name, change] : settings.latestChange)
        if (change > settings.sentChanges) names += (names.empty() ? "" : ",") + name;
    return names;
}

void UpdateUserGameSettings(Action onStored) {
    const GameDataManager* data = GameDataManager::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!data || !network) return;
    UserSettings& settings = *data->userSettings;
    const bool hasUnsentSettings = data->IsLoginSuccess && settings.updateUserSettingsToServer();
    if (!hasUnsentSettings) {
        CallOnce(onStored);
        return;
    }

    if (settings.latestChange.empty()) FindChangedSettings(settings, data->gameData->settingApiContent.settings);
    const FormFields form{
        {"settings", WriteJson(ToBackendSettings(settings))}, {"changed", NamesOfUnsentSettings(settings)}, {"change", std::to_string(settings.changes)}};
    const auto onReply = [onStored, sentChange = settings.changes](const ResponseData* reply) {
        if (!reply) return;
        int& sentChanges = GameDataManager::instance->userSettings->sentChanges;
        sentChanges = std::max(sentChanges, sentChange); // Replies can arrive in another order.
        GameDataManager::instance->saveData();
        if (onStored) onStored();
    };
    const bool isCallerWaiting = bool(onStored);
    network->RegisterTimeOutErrorCallbacks([onStored] { UpdateUserGameSettings(onStored); }, nullptr);
    network->GetApiData("update_gamesettings", form, onReply, {.ignoreError = !isCallerWaiting});
}

// Replaces the settings on this device by those from the backend, except for those that the player has changed since the request.
static void ApplyBackendSettings(UserSettings& settings, const UserGameSettings& backendSettings, int sentChanges) {
    constexpr int on = 1;
    const auto canReplace = [&](const char* setting) { return !settings.IsChangedSince(setting, sentChanges); };
    if (canReplace("s")) settings.Sound = backendSettings.s == on;
    if (canReplace("m")) settings.Music = backendSettings.m == on;
    if (canReplace("e_s")) settings.engineSound = backendSettings.e_s == on;
    if (canReplace("t_c")) settings.touchControls = TouchControls(backendSettings.t_c);
    if (canReplace("c_c")) settings.customUIRectPosDatas = backendSettings.c_c;
}

bool StoreUserSettings(const ResponseData& reply, int sentChanges) {
    const bool isSuccess = reply.jObject["response_code"].ToInt(1) == 1;
    if (!isSuccess || !reply.jObject["settings"].IsObject()) return false;
    SettingApiContent content;
    ReadRecord(reply.jObject, content, "get_gamesettings");
    GameDataManager& data = *GameDataManager::instance;
    data.commentryTexts = std::make_shared<CommentryTexts>(content.commentry);
    ApplyBackendSettings(*data.userSettings, content.settings, sentChanges);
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
