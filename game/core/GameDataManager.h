#pragma once
#include "game/Game.h"
#include "game/core/GameData.h"
#include "game/online/records/CarDetails.h"
#include "game/online/records/ProfileDetails.h"
#include "game/online/records/RaceCarRecords.h"
#include "game/online/records/ResponseData.h"
#include "game/online/records/ShopRecords.h"

#include <array>
#include <chrono>

namespace zento {

class CarMaker;
struct StoryModeLevelDetails;

enum class LandingTypeEnum : int { Loan_Car = 1, Free_Car = 2, Dashboard = 3 };

// What the main menu offers.
struct MainMenuRewardsData {
    bool showPP = false;     // premium pass
    bool show_NoAds = false; // no advertisements
    FreeCoinsReward free_coinData;
};

// The player's data for the whole run: what is saved on the device, what the backend has told, and what the next race
// is made of.
class GameDataManager : public Component {
public:
    static inline Ref<GameDataManager> instance;

    bool IsLoginSuccess = false; // a profile has come
    std::shared_ptr<GameData> gameData;
    std::shared_ptr<PlayerDetails> playerData = std::make_shared<PlayerDetails>();
    std::shared_ptr<UserSettings> userSettings = std::make_shared<UserSettings>();
    std::shared_ptr<CommentryTexts> commentryTexts; // may be none

    std::shared_ptr<ProfileDetails> profileDetails; // none until it has come
    std::shared_ptr<CarDetails> selectedCarDetails;
    std::shared_ptr<CarMaker> selectedCarMaker; // of the car on the podium
    std::string CachedCarDetailsDump;           // JSON of the selected car, if it is owned
    std::vector<std::string> myCarsList;        // picture keys that the garage has shown
    std::optional<Attr> carGameplayData;        // of the car of the next race
    int numberOfRaces = 0;
    int tempGarageScene = 0; // previewed
    std::string showOnBoarding;

    std::optional<UTour> upComingTournamentScreen;
    std::vector<Shop> shop;
    StaticApiDataVersion _apiDataVersion;
    AlertsData _alertsData;
    std::vector<GameTips> gameTipsArray;
    MainMenuRewardsData mainMenuRewardsData;
    std::chrono::system_clock::time_point lastSavedTournamentTime;
    std::vector<std::string> chatMessages;
    AdsSettings adsSettings;
    AdsData dynamicAdsData;
    FlyingObjectAds_Data flying_obj_Ad_Data;
    std::vector<PlayerPlaystyleAIData> playerPlaystyleAIData;
    std::string noTextForFreeCar;

    int prev_maxXP = 0, current_maxXP = 0, current_level = 0, prev_League = 0, current_League = 0;
    std::vector<std::string> powerupsSelected;
    std::array<int, 5> userSelectedPowerups{}; // 1: granted; "ib", "it", "nt", "us", "nos"
    Asset<Sprite> defaultProfilePic;
    std::shared_ptr<ResponseData> tempTrainingModeResponseData;
    std::string missionsData; // JSON; empty: none

    bool isLoanCar = false;
    std::string loanOrFreeScreenTitle, loanOrFreeScreenDescription;
    int loanTenure = 0, loanClaim_Time = 0;
    std::shared_ptr<CarDetails> _loanOrFreeCarDetails;

    static constexpr std::array<int, 10> onboardingTrafficVehicleID{2, 9, 15, 2, 9, 2, 15, 9, 10, 1};
    static constexpr std::array<int, 10> onboardingTrafficVehicleLane{0, 1, 0, 1, 0, 1, 0, 1, 0, 1};
    static const std::vector<std::string> botNames;

    const std::string& EmailId() const { return playerData->_emailId; }
    const std::string& Token() const { return playerData->_token; }
    const std::string& Gid() const { return playerData->_patronId; }
    int CurrentGarageScene() const { return playerData->_currentGarageScene; }

    void RetrieveData();
    void saveData();
    void SaveAdsData();
    void SaveFlying_obj_Ads();
    void DeleteStoryData();
    void SetPlayerData(std::shared_ptr<PlayerDetails> record);
    void UpdateProfileDetails(std::shared_ptr<ProfileDetails> profile);
    void UpdateCarDetails(const std::string& json);
    std::shared_ptr<const CarDetails> CarToRaceWith() const;
    void AssignSelectedPowerups(const std::vector<std::string>& codes);

    void CacheLoanOrFreeCarScreenDetails(LandingTypeEnum type, const Value& reply);
    bool CheckAndShowLoanOrFreeCar();
    void ReleaseLoanOrFreeCar();

    static void StoreTrainingResult(const std::vector<std::pair<std::string, std::string>>& form); // sent before the next race
    void SendPendingResults(bool isSilent, Action onComplete);
    void GetTrainingModeAPI(Action onComplete);
    void HitTrainingModeAPI(Action onComplete);
    void ProceedToTrainingMode(const ResponseData& reply);
    void RaceAgain(Action onComplete);
    void StartStoryRace(const StoryModeLevelDetails& level, const std::string& bossName, Action onComplete);
    void RaceAgainStory(Action onComplete);
    static std::vector<std::string> GetRandomNames(int count, const std::vector<std::string>& names);

    void CarSoldOutBackClick();
    void SetMissionsDataOnSceneLoad();
    std::string GetDunemarDataDump(); // of the earlier game, as JSON
    void SetAsDunemarrPortedUserPrefs();
    static std::string removeLastChar(const std::string& text, int count = 1);
    void ClearAllData();            // at logout
    void ResetStateForNewAccount(); // how far the tours were, and what else is remembered beside the records: another account goes on here

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void ApplicationPaused(bool paused) override;

private:
    void RemoveShownCar();
    void ShowLoanOrFreeCar(SceneObject& car);
    void PrepareCarForRace(bool withRaceCount); // its tuning, from the text that describes it
    static void ShowTrainingError(int responseCode, const std::string& message);

    std::string selectedCarText; // JSON, whoever owns it
};

} // namespace zento
