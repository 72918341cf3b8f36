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

// The player's files on this device: records, one a file, and two folders of recorded driving that go to the backend.
// Names are relative to the data folder, see engine's Files.
class GameData {
public:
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

    // As last loaded or saved. Whoever holds one shares it.
    std::shared_ptr<PlayerDetails> playerDetails;
    std::shared_ptr<UserSettings> userSettings;
    std::shared_ptr<CommentryTexts> commentryTexts;
    SettingApiContent settingApiContent;
    HelpApiContent helpApiContent;
    CommunityApiContent communityApiContent;
    StaticApiDataVersion staticApiData;
    std::shared_ptr<StoryModeLvlStarData> storyModeLvlData;
    std::vector<PlayerPlaystyleAIData> playerPlaystyleAIData; // authored: the usual driving, by turn type

    // The asset "GameDataConfig".
    static std::shared_ptr<GameData> Load();
    void Describe(Fields& fields);

    void LoadData();
    void setDefaultUserSettings(); // decides on `lowEndDevice` too
    void clearAllData();           // at logout

    void SavePlayerData(std::shared_ptr<PlayerDetails> record);
    void SaveUserSettingsData(std::shared_ptr<UserSettings> record);
    void SaveCommentryData(std::shared_ptr<CommentryTexts> record); // none deletes the file
    void SaveSettingsData(const SettingApiContent& record);
    void SaveHintData(const HelpApiContent& record);
    void SaveCommunityData(const CommunityApiContent& record);
    void SaveStaticVersion(const StaticApiDataVersion& record);
    void SaveStoryModeData();
    void SaveAdsData(const AdsData& record);
    void SaveFlyingObjectAdsData(const FlyingObjectAds_Data& record);

    // The file's record, or defaults.
    PlayerDetails RetrivePlayerData();
    SettingApiContent RetriveSettingsData();
    HelpApiContent RetriveHintData();
    CommunityApiContent RetriveCommunityData();
    StaticApiDataVersion RetriveStaticData();
    UserSettings RetriveUserSettingsData();
    StoryModeLvlStarData RetriveStoryModeLvlData();
    CommentryTexts RetriveCommentryData();
    void RetrieveAdsData(); // into the player data manager
    void RetriveFlyingObjectAdsData();
    void DeleteStoryData();

    // Positions during races.
    void SavePlottingDataLocal(const std::vector<std::string>& samples);
    void CheckAndRetrievePlottingDataFromLocal(std::vector<std::string>& samples); // left as it is when there is no file
    void CheckAndUploadPlottingData(const std::string& fileName, Action onSuccess);
    void DeletePlotDataFromDirectory();
    // The player's driving style.
    void SavePlaystyleDataLocal(const PlaystyleRecording& recording);
    void CheckAndUploadPlaystyleData(const std::string& fileName, Action onSuccess);
    void DeletePlaystyleDataFromDirectory();

private:
    void Upload(const std::string& folder, const std::string& endpoint, const std::string& fileName, Action onSuccess);
};

} // namespace zento
