/*
 * Keeps the player's records in memory and in one file each on the device. LoadData() fills the
 * members from the files, and the save functions for records with a member here update it before
 * they write. Recorded driving takes another path: it is saved in the Data subfolder of its own
 * folder, packed into a zip file beside that subfolder, and sent to the backend. The folder is
 * emptied only after a successful upload, so a failed one can be repeated.
 */
#include "game/core/GameData.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Zip.h"
#include "engine/device/Device.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/online/OnlineServices.h"

namespace zento {

std::shared_ptr<GameData> GameData::Load() {
    const auto asset = DataAsset<GameData>::Load("config/GameDataConfig.json");
    // Copies the asset, so that the records loaded later don't end up in the asset itself. Without
    // the asset, the object starts with default values.
    return asset ? std::make_shared<GameData>(*asset) : std::make_shared<GameData>();
}

void GameData::Describe(Fields& fields) { fields("playerPlaystyleAIData", playerPlaystyleAIData); }

void GameData::LoadData() {
    Files::MakeFolder(plotDataDirectoryToZip);
    Files::MakeFolder(playstyleDataDirectoryToZip);
    // Must run before the settings are read below. On the first launch it writes the file that
    // RetriveUserSettingsData() then loads; without it, the quality wouldn't depend on the device.
    setDefaultUserSettings();
    playerDetails = std::make_shared<PlayerDetails>(RetrivePlayerData());
    settingApiContent = RetriveSettingsData();
    helpApiContent = RetriveHintData();
    communityApiContent = RetriveCommunityData();
    staticApiData = RetriveStaticData();
    userSettings = std::make_shared<UserSettings>(RetriveUserSettingsData());
    commentryTexts = std::make_shared<CommentryTexts>(RetriveCommentryData());
    storyModeLvlData = std::make_shared<StoryModeLvlStarData>(RetriveStoryModeLvlData());
}

void GameData::setDefaultUserSettings() {
    constexpr int minMemoryForHighQuality = 3000, minMemoryForMediumQuality = 2049; // MB
    const int memory = Device::Info().memoryMegabytes;
    // Set before the early return below, because this flag isn't part of the saved settings and
    // has to be determined again after each launch.
    if (GameManager::instance) GameManager::instance->lowEndDevice = memory < minMemoryForHighQuality;
    if (Files::Exists(userSettingsDataFile)) return;

    UserSettings settings;
    // For example, 4000 MB gives quality 2, 2500 MB gives 1, and 2048 MB gives 0, because the
    // medium level starts at 2049. The device with 2500 MB also counts as a low-end device above.
    if (memory >= minMemoryForHighQuality) settings.graphicsQuality = 2;
    else if (memory >= minMemoryForMediumQuality) settings.graphicsQuality = 1;
    else settings.graphicsQuality = 0;
    settings.graphics = DeviceQualitySettings(settings.graphicsQuality);
    SaveRecord(userSettingsDataFile, settings);
}

void GameData::clearAllData() {
    // The two files with advertisements aren't in this list and stay on the device.
    for (const std::string& file : {playerDataFile, settingsApiDataFile, hintApiDataFile, communityApiDataFile, staticDataFile, userSettingsDataFile,
                                    commentryDataFile, storyModeLvlPath})
        Files::Delete(file);
    DeletePlotDataFromDirectory();
    DeletePlaystyleDataFromDirectory();
    // Replaces the records in memory with default ones and writes new default settings. The shared
    // records become new objects, so whoever holds the old pointers must fetch them again, as
    // GameDataManager::ClearAllData() does.
    LoadData();
}

// ---- records ----

void GameData::SavePlayerData(std::shared_ptr<PlayerDetails> record) {
    // The record stays shared with the caller. Later changes to it are visible here at once, but
    // reach the file only with the next save. A null record clears the member and leaves the file
    // as it is.
    playerDetails = std::move(record);
    if (playerDetails) SaveRecord(playerDataFile, *playerDetails);
}
void GameData::SaveUserSettingsData(std::shared_ptr<UserSettings> record) {
    userSettings = std::move(record);
    if (userSettings) SaveRecord(userSettingsDataFile, *userSettings);
}
void GameData::SaveCommentryData(std::shared_ptr<CommentryTexts> record) {
    // For a null record, only the file goes; the member keeps the earlier texts until the next
    // LoadData().
    if (!record) {
        Files::Delete(commentryDataFile);
        return;
    }
    commentryTexts = std::move(record);
    SaveRecord(commentryDataFile, *commentryTexts);
}
void GameData::SaveSettingsData(const SettingApiContent& record) {
    settingApiContent = record;
    SaveRecord(settingsApiDataFile, record);
}
void GameData::SaveHintData(const HelpApiContent& record) {
    helpApiContent = record;
    SaveRecord(hintApiDataFile, record);
}
void GameData::SaveCommunityData(const CommunityApiContent& record) {
    communityApiContent = record;
    SaveRecord(communityApiDataFile, record);
}
void GameData::SaveStaticVersion(const StaticApiDataVersion& record) {
    staticApiData = record;
    SaveRecord(staticDataFile, record);
}
void GameData::SaveStoryModeData() {
    // The pointer is null after GameDataManager::DeleteStoryData(), and this check then prevents
    // the deleted file from being written again.
    if (storyModeLvlData) SaveRecord(storyModeLvlPath, *storyModeLvlData);
}
// The advertisements have no member in this class. GameDataManager holds them, and the functions
// that read them write directly into it.
void GameData::SaveAdsData(const AdsData& record) { SaveRecord(DynamicAdsFile, record); }
void GameData::SaveFlyingObjectAdsData(const FlyingObjectAds_Data& record) { SaveRecord(flyingObjAdsFile, record); }

PlayerDetails GameData::RetrivePlayerData() { return LoadRecord<PlayerDetails>(playerDataFile); }
SettingApiContent GameData::RetriveSettingsData() { return LoadRecord<SettingApiContent>(settingsApiDataFile); }
HelpApiContent GameData::RetriveHintData() { return LoadRecord<HelpApiContent>(hintApiDataFile); }
CommunityApiContent GameData::RetriveCommunityData() { return LoadRecord<CommunityApiContent>(communityApiDataFile); }
StaticApiDataVersion GameData::RetriveStaticData() { return LoadRecord<StaticApiDataVersion>(staticDataFile); }
UserSettings GameData::RetriveUserSettingsData() { return LoadRecord<UserSettings>(userSettingsDataFile); }
StoryModeLvlStarData GameData::RetriveStoryModeLvlData() { return LoadRecord<StoryModeLvlStarData>(storyModeLvlPath); }
CommentryTexts GameData::RetriveCommentryData() { return LoadRecord<CommentryTexts>(commentryDataFile); }
void GameData::RetrieveAdsData() {
    if (GameDataManager::instance) GameDataManager::instance->dynamicAdsData = LoadRecord<AdsData>(DynamicAdsFile);
}
void GameData::RetriveFlyingObjectAdsData() {
    if (GameDataManager::instance) GameDataManager::instance->flying_obj_Ad_Data = LoadRecord<FlyingObjectAds_Data>(flyingObjAdsFile);
}
void GameData::DeleteStoryData() { Files::Delete(storyModeLvlPath); }

// ---- recorded driving ----

void GameData::SavePlottingDataLocal(const std::vector<std::string>& samples) { SaveRecord(plotDataPath, samples); }

// Passes the current samples as the fallback that comes back if there is no file.
void GameData::CheckAndRetrievePlottingDataFromLocal(std::vector<std::string>& samples) { samples = LoadRecord(plotDataPath, samples); }

void GameData::CheckAndUploadPlottingData(const std::string& fileName, Action onSuccess) {
    // If nothing is recorded, onSuccess isn't called, so the caller can't rely on it to continue.
    if (Files::Exists(plotDataPath)) UploadFolder(plotDataDirectory, "upload_trackpoints", fileName, std::move(onSuccess));
}

void GameData::DeletePlotDataFromDirectory() { Files::DeleteContents(plotDataDirectory); }

void GameData::SavePlaystyleDataLocal(const PlaystyleRecording& recording) { SaveRecord(playstylePath, recording); }

void GameData::CheckAndUploadPlaystyleData(const std::string& fileName, Action onSuccess) {
    if (Files::Exists(playstylePath)) UploadFolder(playstyleDataDirectory, "ai_playstyle_data", fileName, std::move(onSuccess));
}

void GameData::DeletePlaystyleDataFromDirectory() { Files::DeleteContents(playstyleDataDirectory); }

// Replaces characters that aren't allowed in file names. The name comes from the race server, and could otherwise lead to another folder.
static std::string SafeFileName(std::string name) {
    constexpr size_t maxLength = 100;
    constexpr std::string_view reservedCharacters = "/\\:*?\"<>|";
    if (name.size() > maxLength) name.resize(maxLength);
    for (char& character : name) {
        // The cast matters where char is signed: bytes from 0x80 on, as in UTF-8 text, would
        // otherwise be negative and count as control characters.
        const bool isControlCharacter = uint8_t(character) < 0x20 || character == 0x7F;
        if (isControlCharacter || reservedCharacters.find(character) != std::string_view::npos) character = '_';
    }
    // For example, "../a" has become ".._a" in the loop and is returned as "_.._a". An empty name
    // becomes "_".
    return name.empty() || name.starts_with('.') ? "_" + name : name;
}

void GameData::UploadFolder(const std::string& folder, const std::string& endpoint, const std::string& fileName, Action onSuccess) {
    if (!NetworkManager::instance) return;
    // Removes archives that earlier failed uploads left behind. Their recordings are still in the
    // Data subfolder unless newer ones replaced them, so nothing is lost.
    for (const std::string& file : Files::List(folder)) {
        const bool isFailedUpload = file.ends_with(".zip");
        if (isFailedUpload) Files::Delete(folder + "/" + file);
    }
    const std::string archiveName = SafeFileName(fileName) + ".zip";
    // The archive lies beside the Data subfolder and not in it, so that it doesn't become part of
    // what is packed.
    const std::string archivePath = Files::FullPath(folder + "/" + archiveName);
    if (archivePath.empty() || !Zip::PackFolder(Files::FullPath(folder + "/Data"), archivePath)) return;

    // Copies the folder name, because the parameter is a reference and the upload can end after
    // this function has returned. After a failure, the recordings stay for the next attempt and
    // onSuccess isn't called.
    const auto onUploaded = [folder, onSuccess = std::move(onSuccess)](bool isSuccess) {
        if (!isSuccess) return;
        Files::DeleteContents(folder);
        if (onSuccess) onSuccess();
    };
    NetworkManager::instance->UploadAFile(endpoint, archivePath, "gamedata", archiveName, onUploaded);
}

} // namespace zento
