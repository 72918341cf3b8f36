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

// What the game shows after the login: an offer of a car, or the main menu.
enum class LandingTypeEnum : int { Loan_Car = 1, Free_Car = 2, Dashboard = 3 };

// Offers in the main menu.
struct MainMenuRewardsData {
    bool showPP = false;     // true if the premium pass is offered
    bool show_NoAds = false; // true if the removal of advertisements is offered
    FreeCoinsReward free_coinData;
};

// Holds the data of the local player. There are three kinds:
// - Records that are saved on the device. GameData reads and writes their files. saveData() only saves the settings, the commentary texts and
//   playerData.
// - Records from the backend, such as the profile and the selected car. They are requested again after each launch.
// - The car and the power-up cards for the next race.
//
// This class also prepares single-player races. GetTrainingModeAPI() and StartStoryRace() write the track, the traffic and the opponents into
// the GameManager. Their code is in SinglePlayerRace.cpp. EarlierGame.cpp imports the progress from an older game.
class GameDataManager : public Component {
public:
    static inline Ref<GameDataManager> instance;

    // ---- saved on the device ----
    std::shared_ptr<GameData> gameData; // null until RetrieveData() has run
    std::shared_ptr<PlayerDetails> playerData = std::make_shared<PlayerDetails>();
    std::shared_ptr<UserSettings> userSettings = std::make_shared<UserSettings>();
    std::shared_ptr<CommentryTexts> commentryTexts;           // can be null
    std::vector<PlayerPlaystyleAIData> playerPlaystyleAIData; // built-in driving styles for the AI, one for each kind of turn
    AdsData dynamicAdsData;
    FlyingObjectAds_Data flying_obj_Ad_Data;

    // ---- profile ----
    bool IsLoginSuccess = false;                    // true after a profile was received
    std::shared_ptr<ProfileDetails> profileDetails; // null until a profile was received
    std::string showOnBoarding;                     // "Y" if the backend wants the game to show the onboarding, "N" if not
    int current_level = 0;
    int prev_maxXP = 0, current_maxXP = 0;   // points needed for the next level, before and after the last race
    int prev_League = 0, current_League = 0; // before and after the last race
    Asset<Sprite> defaultProfilePic;

    // ---- cars ----
    std::shared_ptr<CarDetails> selectedCarDetails; // the car that the garage or the main menu shows
    std::shared_ptr<CarMaker> selectedCarMaker;     // builds the 3D model of the selected car
    std::string CachedCarDetailsDump;               // JSON of the car that was selected last and belongs to the player
    std::vector<std::string> myCarsList;            // keys of the pictures that the garage has downloaded
    int tempGarageScene = 0;                        // garage that is shown; the player may not own it yet

    // ---- next race ----
    std::optional<Attr> carGameplayData; // tuning of the car
    int numberOfRaces = 0;               // races that the car has driven
    // Codes of the power-up cards that the player has chosen. It is empty if the player has chosen none, and null if they were not asked.
    std::optional<std::vector<std::string>> powerupsSelected;
    // The power-up cards: 1 if the card is active in the current race, otherwise 0. The order is: protection of the body, protection of the tyres,
    // extra nitrous, protection from bombs and drag pads, magnet for nitrous.
    std::array<int, 5> userSelectedPowerups{};
    std::shared_ptr<ResponseData> tempTrainingModeResponseData; // describes the last training race, so that it can be repeated
    std::string missionsData;                                   // JSON of the missions for the next single-player race; can be empty

    // ---- other data from the backend ----
    StaticApiDataVersion _apiDataVersion; // the backend's current versions of the texts that the device caches
    AlertsData _alertsData;               // which parts of the menu have news
    MainMenuRewardsData mainMenuRewardsData;
    std::optional<UTour> upComingTournamentScreen;
    std::chrono::system_clock::time_point lastSavedTournamentTime; // when upComingTournamentScreen starts, or when it ends if it has already started
    std::vector<Shop> shop;
    std::vector<GameTips> gameTipsArray;
    std::vector<std::string> chatMessages; // phrases that players can send to friends
    AdsSettings adsSettings;
    std::string noTextForFreeCar;

    // ---- offer of a loaned or free car after the login ----
    std::shared_ptr<CarDetails> _loanOrFreeCarDetails; // null if no car is offered
    bool isLoanCar = false;
    std::string loanOrFreeScreenTitle, loanOrFreeScreenDescription;
    int loanTenure = 0;
    int loanClaim_Time = 0; // seconds that the player has to accept the offer

    static constexpr std::array<int, 10> onboardingTrafficVehicleID{2, 9, 15, 2, 9, 2, 15, 9, 10, 1};
    static constexpr std::array<int, 10> onboardingTrafficVehicleLane{0, 1, 0, 1, 0, 1, 0, 1, 0, 1};
    static const std::vector<std::string> botNames;

    const std::string& EmailId() const { return playerData->_emailId; }
    const std::string& Token() const { return playerData->_token; }
    const std::string& Gid() const { return playerData->_patronId; }
    int CurrentGarageScene() const { return playerData->_currentGarageScene; }

    // ---- files on the device ----
    void RetrieveData(); // loads all saved records
    void saveData();
    void SaveAdsData();
    void SaveFlying_obj_Ads();
    void DeleteStoryData();
    void ClearAllData();            // deletes the player's data; called at logout
    void ResetStateForNewAccount(); // resets the onboarding and everything else that is remembered about the previous account

    // ---- new data from the backend ----
    void SetPlayerData(std::shared_ptr<PlayerDetails> record);
    void UpdateProfileDetails(std::shared_ptr<ProfileDetails> profile);
    void UpdateCarDetails(const std::string& json); // selects the car

    // ---- offer of a loaned or free car ----
    void CacheLoanOrFreeCarScreenDetails(LandingTypeEnum type, const Value& reply);
    bool CheckAndShowLoanOrFreeCar(); // returns false if no car is offered
    void ReleaseLoanOrFreeCar();      // closes the offer

    // ---- races ----
    // Returns the selected car if the player can race with it. Otherwise, returns the last selected car that belongs to the player.
    std::shared_ptr<const CarDetails> CarToRaceWith() const;
    void AssignSelectedPowerups(const std::vector<std::string>& codes); // activates these power-up cards in the current race
    void CarSoldOutBackClick();                                         // returns to the main menu after the selected car was sold

    // ---- single-player races ----
    // Requests a training race from the backend and prepares it. Sends the pending results first.
    void GetTrainingModeAPI(Action onComplete);
    void HitTrainingModeAPI(Action onComplete); // like GetTrainingModeAPI(), but without the pending results
    void ProceedToTrainingMode(const ResponseData& reply);
    void RaceAgain(Action onComplete); // prepares the last training race again
    void StartStoryRace(const StoryModeLevelDetails& level, const std::string& bossName, Action onComplete);
    void RaceAgainStory(Action onComplete);
    void SetMissionsDataOnSceneLoad(); // starts to track the missions of the race
    static std::vector<std::string> GetRandomNames(int count, const std::vector<std::string>& names);

    // Stores the result of a single-player race until SendPendingResults() can send it.
    static void StoreTrainingResult(const std::vector<std::pair<std::string, std::string>>& form);
    // Sends the stored results to the backend. If this fails, a silent call shows no error and still calls onComplete.
    void SendPendingResults(bool isSilent, Action onComplete);

    // ---- progress from an older game ----
    std::string GetDunemarDataDump();    // returns the progress as JSON
    void SetAsDunemarrPortedUserPrefs(); // deletes the progress from the device after the backend has taken it over
    static std::string removeLastChar(const std::string& text, int count = 1);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void ApplicationPaused(bool paused) override;

private:
    void RemoveShownCar();
    void ShowLoanOrFreeCar(SceneObject& car);
    Value SelectedCarJson() const;
    void PrepareCarForRace(); // reads the tuning of the selected car into carGameplayData

    std::string selectedCarText; // JSON of the selected car
};

} // namespace zento
