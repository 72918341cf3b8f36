#pragma once
#include "game/Game.h"
#include "game/core/PlayerDetails.h"
#include "game/core/PlayerPlaystyleAIData.h"
#include "game/core/StoryModeLvlStarData.h"
#include "game/core/UserSettings.h"
#include "game/online/records/AdRecords.h"
#include "game/online/records/DashboardRecords.h"
#include "game/online/records/SettingsRecords.h"

namespace zento {

// Reads and writes the files that the game saves on this device. Most files contain one record. Two folders contain recordings of the player's
// driving, which are uploaded to the backend after a race. Use the instance in GameDataManager::gameData.
class GameData {
public:
    // Names of the files and folders, relative to the data folder (see Files).
    static inline const std::string playerDataFile = "mydata.dat";
    static inline const std::string settingsApiDataFile = "sets.dat";
    static inline const std::string hintApiDataFile = "hints.dat";
    static inline const std::string communityApiDataFile = "community.dat";
    static inline const std::string staticDataFile = "static.dat";
    static inline const std::string userSettingsDataFile = "usersets.dat";
    static inline const std::string commentryDataFile = "comdats.dat";
    static inline const std::string DynamicAdsFile = "adsData.dat";
    static inline const std::string flyingObjAdsFile = "flyingobjads_Data.dat";
    static inline const std::string storyModeLvlPath = "storymode.dat";
    static inline const std::string plotDataDirectory = "PLOT DATA";
    static inline const std::string plotDataDirectoryToZip = plotDataDirectory + "/Data";
    static inline const std::string plotDataPath = plotDataDirectoryToZip + "/plotData.dat";
    static inline const std::string playstyleDataDirectory = "PlayerPlaystyleDatas";
    static inline const std::string playstyleDataDirectoryToZip = playstyleDataDirectory + "/Data";
    static inline const std::string playstylePath = playstyleDataDirectoryToZip + "/PlayerPlaystyleAIData.txt";

    // The records, as they were last loaded or saved. GameDataManager shares the first three and changes them directly.
    std::shared_ptr<PlayerDetails> playerDetails;
    std::shared_ptr<UserSettings> userSettings;
    std::shared_ptr<CommentryTexts> commentryTexts;
    SettingApiContent settingApiContent;
    HelpApiContent helpApiContent;
    CommunityApiContent communityApiContent;
    StaticApiDataVersion staticApiData;                       // versions of the three records above
    std::shared_ptr<StoryModeLvlStarData> storyModeLvlData;   // null after DeleteStoryData() of GameDataManager
    std::vector<PlayerPlaystyleAIData> playerPlaystyleAIData; // built-in driving styles for the AI, one for each kind of turn

    static std::shared_ptr<GameData> Load(); // creates the object and loads only the built-in values; call LoadData() next
    void Describe(Fields& fields);

    void LoadData();
    void setDefaultUserSettings(); // chooses settings that suit the device, unless settings are already saved
    void clearAllData();           // deletes the player's data; called at logout

    void SavePlayerData(std::shared_ptr<PlayerDetails> record);
    void SaveUserSettingsData(std::shared_ptr<UserSettings> record);
    void SaveCommentryData(std::shared_ptr<CommentryTexts> record); // deletes the file if the record is null
    void SaveSettingsData(const SettingApiContent& record);
    void SaveHintData(const HelpApiContent& record);
    void SaveCommunityData(const CommunityApiContent& record);
    void SaveStaticVersion(const StaticApiDataVersion& record);
    void SaveStoryModeData();
    void SaveAdsData(const AdsData& record);
    void SaveFlyingObjectAdsData(const FlyingObjectAds_Data& record);

    // These functions read a record from its file. If the file doesn't exist, they return a record with default values.
    PlayerDetails RetrivePlayerData();
    SettingApiContent RetriveSettingsData();
    HelpApiContent RetriveHintData();
    CommunityApiContent RetriveCommunityData();
    StaticApiDataVersion RetriveStaticData();
    UserSettings RetriveUserSettingsData();
    StoryModeLvlStarData RetriveStoryModeLvlData();
    CommentryTexts RetriveCommentryData();

    // These functions read the advertisements into GameDataManager.
    void RetrieveAdsData();
    void RetriveFlyingObjectAdsData();

    void DeleteStoryData(); // deletes the file with the player's progress in the story

    // ---- recorded positions of the car during a race ----
    void SavePlottingDataLocal(const std::vector<std::string>& samples);
    void CheckAndRetrievePlottingDataFromLocal(std::vector<std::string>& samples); // doesn't change `samples` if nothing is saved
    void CheckAndUploadPlottingData(const std::string& fileName, Action onSuccess);
    void DeletePlotDataFromDirectory();

    // ---- recordings of the player's driving style ----
    void SavePlaystyleDataLocal(const PlaystyleRecording& recording);
    void CheckAndUploadPlaystyleData(const std::string& fileName, Action onSuccess);
    void DeletePlaystyleDataFromDirectory();

private:
    // Uploads the folder as a zip file, and then empties the folder.
    void UploadFolder(const std::string& folder, const std::string& endpoint, const std::string& fileName, Action onSuccess);
};

} // namespace zento
