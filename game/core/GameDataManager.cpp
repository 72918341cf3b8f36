#include "game/core/GameDataManager.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"
#include "game/race/GameHud_Training.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarNitrous.h"

namespace zento {

static const RegisterComponent<GameDataManager> gameDataManager("GameDataManager");

void GameDataManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultProfilePic", defaultProfilePic);
    fields.Operation("CarSoldOutBackClick", &GameDataManager::CarSoldOutBackClick, this);
}

void GameDataManager::Created() { RegisterSingleton(*this, instance); }
void GameDataManager::FirstFrame() { RetrieveData(); }
void GameDataManager::Destroyed() {
    if (instance.Get() == this) saveData();
}
void GameDataManager::ApplicationPaused(bool paused) {
    if (paused) saveData();
}

// ---- on the device ----

void GameDataManager::RetrieveData() {
    gameData = GameData::Load();
    gameData->LoadData();
    userSettings = gameData->userSettings;
    commentryTexts = gameData->commentryTexts;
    playerData = gameData->playerDetails;
    playerPlaystyleAIData = gameData->playerPlaystyleAIData;
    gameData->RetrieveAdsData();
    gameData->RetriveFlyingObjectAdsData();
    tempGarageScene = playerData->_currentGarageScene;
}

void GameDataManager::saveData() {
    if (!gameData) return; // nothing is loaded yet that could be saved
    gameData->SaveUserSettingsData(userSettings);
    gameData->SaveCommentryData(commentryTexts);
    gameData->SavePlayerData(playerData);
}

void GameDataManager::SaveAdsData() {
    if (gameData) gameData->SaveAdsData(dynamicAdsData);
}

void GameDataManager::SaveFlying_obj_Ads() {
    if (gameData) gameData->SaveFlyingObjectAdsData(flying_obj_Ad_Data);
}

void GameDataManager::DeleteStoryData() {
    if (!gameData || !gameData->storyModeLvlData) return;
    gameData->storyModeLvlData = nullptr;
    gameData->DeleteStoryData();
}

void GameDataManager::ClearAllData() {
    IsLoginSuccess = false;
    if (gameData) {
        gameData->clearAllData();
        userSettings = gameData->userSettings;
        commentryTexts = gameData->commentryTexts;
        playerData = gameData->playerDetails;
    }
    if (selectedCarMaker) {
        RemoveShownCar();
        selectedCarDetails = nullptr;
    }
    ResetStateForNewAccount();
}

void GameDataManager::ResetStateForNewAccount() {
    playerData->_isOnBoardingComplete = playerData->_isGarageOnBoardingComplete = true; // until a profile says otherwise
    for (const char* key : {"IsAttributeOpened", "AttriSubIndexPrefs", OnBoardingController::nextStepKey}) Preferences::Delete(key);
    if (GameManager* game = GameManager::instance) {
        if (game->onBoardingController) game->onBoardingController->ResetValues();
        game->lastSelectedPotIdInMultiplayer = 0;
    }
    Preferences::SetInt("mullastid", 0);
    for (const char* key : {"fcmUpdated", "LastRateAndReviewClicked", "LaunchCount", "WinCount"}) Preferences::Delete(key);
}

// ---- what the backend tells ----

void GameDataManager::SetPlayerData(std::shared_ptr<PlayerDetails> record) { playerData = std::move(record); }

void GameDataManager::UpdateProfileDetails(std::shared_ptr<ProfileDetails> profile) {
    if (!profile) return LogError("GameDataManager: there is no profile to take over.");
    profileDetails = std::move(profile);
    IsLoginSuccess = true;
    current_level = profileDetails->xp_level;
    // None: the tour is over, maybe on another device. The same again: the tour itself has gone on since.
    const std::string& tour = profileDetails->onboarding;
    if (tour.empty()) {
        playerData->_isOnBoardingComplete = true;
    } else if (tour != showOnBoarding) {
        showOnBoarding = tour;
        playerData->_isOnBoardingComplete = playerData->_isGarageOnBoardingComplete = tour == "N";
    }
    if (GameManager* game = GameManager::instance) game->OnProfileDetailsChange.Raise();
}

void GameDataManager::UpdateCarDetails(const std::string& json) {
    const ParsedJson parsed = ParseJson(json);
    if (!parsed || !parsed.value.IsObject()) return LogError("GameDataManager: the selected car cannot be read: ", parsed.error);
    const auto car = std::make_shared<CarDetails>();
    ReadRecord(parsed.value, *car, "the selected car");
    selectedCarDetails = car;
    selectedCarText = json;
    if (car->unit_status == CarTypeEnum::Default) CachedCarDetailsDump = json;
}

// The garage may just show a car that is sold or still to be bought: then the last one that is the player's own.
std::shared_ptr<const CarDetails> GameDataManager::CarToRaceWith() const {
    const bool isAtHand = !selectedCarDetails || selectedCarDetails->unit_status < CarTypeEnum::SoldOut;
    if (isAtHand || CachedCarDetailsDump.empty()) return selectedCarDetails;
    const auto own = std::make_shared<CarDetails>();
    ReadRecord(ParseJson(CachedCarDetailsDump).value, *own, "the player's own car");
    return own;
}

void GameDataManager::PrepareCarForRace(bool withRaceCount) {
    if (CarToRaceWith() != selectedCarDetails) UpdateCarDetails(std::string(CachedCarDetailsDump));
    // The owned car that is kept may be another than the selected one, when that is borrowed.
    Value car;
    for (const std::string* text : {&CachedCarDetailsDump, &selectedCarText}) {
        Value candidate = ParseJson(*text).value;
        if (!candidate.IsObject()) continue;
        const bool isSelected = !selectedCarDetails || candidate["unit_id"].ToText() == selectedCarDetails->unit_id;
        if (isSelected || car.IsNull()) car = std::move(candidate);
        if (isSelected) break;
    }
    if (withRaceCount) numberOfRaces = car["races_held"].ToInt();
    carGameplayData.reset();
    if (car["attr"].IsObject()) ReadRecord(car["attr"], carGameplayData, "the car of the race");
}

void GameDataManager::AssignSelectedPowerups(const std::vector<std::string>& codes) {
    static constexpr std::array<const char*, 5> slots{"ib", "it", "nt", "us", "nos"};
    constexpr size_t nitrous = 2;
    constexpr int nitrousKind = 2;
    for (const std::string& code : codes)
        for (size_t i = 0; i < slots.size(); ++i)
            if (code == slots[i]) userSelectedPowerups[i] = 1;
    const GameManager* game = GameManager::instance;
    CarNitrous* tank = game && game->carControl ? game->carControl->carNitrous.Get() : nullptr;
    if (userSelectedPowerups[nitrous] == 1 && tank) tank->AddNitrousForPickup(nitrousKind);
}

// ---- the shown car ----

void GameDataManager::RemoveShownCar() {
    if (selectedCarMaker) selectedCarMaker->RemoveCar();
    selectedCarMaker = nullptr;
}

void GameDataManager::CarSoldOutBackClick() {
    if (auto* race = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) return race->ExitToMainMenu(); // there is no menu in its scene
    const auto backToMenu = [this] {
        RemoveShownCar();
        if (ScreensManager* screens = ScreensManager::instance) screens->CloseScreensTill(ScreenName::MainMenu, false);
    };
    ScreensManager* screens = ScreensManager::instance;
    auto* garage = screens ? screens->GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection) : nullptr;
    if (ManageScenes::CurrentScene == Scenes::GarageScene && garage) garage->OnBackUnloadSceneAndContinue(backToMenu);
    else backToMenu();
}

// ---- the offer of a loaned or free car ----

void GameDataManager::CacheLoanOrFreeCarScreenDetails(LandingTypeEnum type, const Value& reply) {
    const Value &texts = reply["l_content"], &landing = reply["landing"];
    isLoanCar = type == LandingTypeEnum::Loan_Car;
    loanOrFreeScreenTitle = texts["s"].ToText();
    loanOrFreeScreenDescription = texts["d"].ToText();
    if (isLoanCar) {
        loanTenure = landing["loan"]["tenure"].ToInt();
        loanClaim_Time = landing["loan"]["d_time"].ToInt();
    } else if (type == LandingTypeEnum::Free_Car) {
        loanClaim_Time = landing["d_time"].ToInt();
    }
    _loanOrFreeCarDetails = nullptr;
    if (!reply["car_details"].IsObject()) return;
    _loanOrFreeCarDetails = std::make_shared<CarDetails>();
    ReadRecord(reply["car_details"], *_loanOrFreeCarDetails, "the offered car");
}

bool GameDataManager::CheckAndShowLoanOrFreeCar() {
    if (!_loanOrFreeCarDetails) return false;
    if (ScreensManager* screens = ScreensManager::instance) screens->ShowLoading(false);
    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    RemoveShownCar();
    selectedCarMaker = std::make_shared<CarMaker>();
    selectedCarMaker->RegisterGlobalAction("Player");
    selectedCarMaker->SetCarDetails(_loanOrFreeCarDetails);
    selectedCarMaker->SetRetry(2, 2);
    selectedCarMaker->SetActioOnComplete([](SceneObject& car) {
        if (GameDataManager* data = instance) data->ShowLoanOrFreeCar(car);
    });
    selectedCarMaker->SetActioOnError([](const std::string&, const std::string&) { // the game begins without the offer
        if (GameDataManager* data = instance) data->ReleaseLoanOrFreeCar();
        if (ScreensManager* screens = ScreensManager::instance) screens->GetDashBoardAPIDataAndProceed();
    });
    selectedCarMaker->BuildCar();
    return true;
}

void GameDataManager::ShowLoanOrFreeCar(SceneObject& car) {
    GameManager* game = GameManager::instance;
    if (SceneObject* landingSet = game ? game->landingSetGO() : nullptr) landingSet->SetActive(false);
    car.transform.SetPosition({0, 0.5f, 0});
    ScreensManager* screens = ScreensManager::instance;
    if (!screens) return;
    if (auto* menu = screens->GetScreen<MainScreen>(ScreenName::MainMenu)) menu->OnChangeScene(Scenes::LoanOrFreeCarSet);
    screens->HideLoading();
    screens->CheckAndLoadScreen(ScreenName::LoanOrFreeCarOptionScreen, [this] {
        ScreensManager* screens = ScreensManager::instance;
        if (!screens) return;
        screens->SendMessageToScreen(ScreenName::LoanOrFreeCarOptionScreen, {isLoanCar, loanOrFreeScreenTitle, loanOrFreeScreenDescription, loanClaim_Time});
        screens->ShowScreen(ScreenName::LoanOrFreeCarOptionScreen);
    });
}

void GameDataManager::ReleaseLoanOrFreeCar() {
    RemoveShownCar();
    _loanOrFreeCarDetails = nullptr; // answered
    ManageScenes::UnloadSceneAsync("LoanOrFreeCarSet");
    GameManager* game = GameManager::instance;
    if (SceneObject* landingSet = game ? game->landingSetGO() : nullptr) landingSet->SetActive(true);
}

} // namespace zento
