/*
 * Holds the local player's data from launch to logout and passes it between the files, the backend
 * and the screens. The first frame loads the saved records, which are then shared with GameData by
 * pointer, and they are written back when the app pauses or this object is destroyed. Replies from
 * the backend replace the profile and the selected car. The JSON of the car is kept as well,
 * because the tuning for a race is read from it. An offered car is first cached, then built and
 * shown, and finally released.
 */
#include "game/core/GameDataManager.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/appearance/CarMaker.h"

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
    // Only the registered instance saves, so that a second object can't write its own data over
    // the player's files.
    if (instance.Get() == this) saveData();
}
void GameDataManager::ApplicationPaused(bool paused) {
    // A mobile system can end a paused app without further notice, so this may be the last chance
    // to save.
    if (paused) saveData();
}

// ---- files on the device ----

void GameDataManager::RetrieveData() {
    gameData = GameData::Load();
    gameData->LoadData();
    // These three assignments copy pointers, not records. A change made through this class is
    // therefore also visible in gameData. The driving styles below are copied.
    userSettings = gameData->userSettings;
    commentryTexts = gameData->commentryTexts;
    playerData = gameData->playerDetails;
    playerPlaystyleAIData = gameData->playerPlaystyleAIData;
    // Both calls write into GameDataManager::instance, so Created() must have registered it
    // before.
    gameData->RetrieveAdsData();
    gameData->RetriveFlyingObjectAdsData();
    // Needs the loaded playerData, since the garage shown first is the one that was saved.
    tempGarageScene = playerData->_currentGarageScene;
}

void GameDataManager::saveData() {
    if (!gameData) return; // the saved data isn't loaded yet, and must not be overwritten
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
    // The null pointer also stops GameData::SaveStoryModeData() from creating the file again.
    gameData->storyModeLvlData = nullptr;
    gameData->DeleteStoryData();
}

void GameDataManager::ClearAllData() {
    IsLoginSuccess = false;
    if (gameData) {
        gameData->clearAllData();
        // clearAllData() has created new records. If the old pointers were kept, the next
        // saveData() would write the previous player's data back into the files.
        userSettings = gameData->userSettings;
        commentryTexts = gameData->commentryTexts;
        playerData = gameData->playerDetails;
    }
    if (selectedCarMaker) {
        RemoveShownCar();
        selectedCarDetails = nullptr;
    }
    // Must come after the new playerData was taken over, because it sets flags in that record.
    ResetStateForNewAccount();
}

void GameDataManager::ResetStateForNewAccount() {
    // The next profile says whether this player needs the onboarding.
    playerData->_isOnBoardingComplete = true;
    playerData->_isGarageOnBoardingComplete = true;
    // These values are in Preferences and not in the files of GameData, so clearAllData() doesn't
    // remove them.
    for (const char* key : {"IsAttributeOpened", "AttriSubIndexPrefs", OnBoardingController::nextStepKey}) Preferences::Delete(key);
    if (GameManager* game = GameManager::instance) {
        if (game->onBoardingController) game->onBoardingController->ResetValues();
        game->lastSelectedPotIdInMultiplayer = 0;
    }
    Preferences::SetInt("mullastid", 0);
    for (const char* key : {"fcmUpdated", "LastRateAndReviewClicked", "LaunchCount", "WinCount"}) Preferences::Delete(key);
}

// ---- new data from the backend ----

void GameDataManager::SetPlayerData(std::shared_ptr<PlayerDetails> record) { playerData = std::move(record); }

void GameDataManager::UpdateProfileDetails(std::shared_ptr<ProfileDetails> profile) {
    if (!profile) return LogError("GameDataManager: there is no profile to take over.");
    profileDetails = std::move(profile);
    IsLoginSuccess = true;
    current_level = profileDetails->xp_level;

    const std::string& onboarding = profileDetails->onboarding;
    // An empty value means that the onboarding is over. The player may have finished it on another device. An unchanged value is ignored, because the
    // player's progress on this device is more recent.
    if (onboarding.empty()) {
        playerData->_isOnBoardingComplete = true;
    } else if (onboarding != showOnBoarding) {
        showOnBoarding = onboarding;
        // For example, a change from "Y" to "N" marks both parts of the onboarding as complete,
        // and a change from "N" to "Y" marks both as open.
        const bool isComplete = onboarding == "N";
        playerData->_isOnBoardingComplete = isComplete;
        playerData->_isGarageOnBoardingComplete = isComplete;
    }
    // Raised last, so that the listeners find the new profile, level and onboarding flags.
    if (GameManager* game = GameManager::instance) game->OnProfileDetailsChange.Raise();
}

void GameDataManager::UpdateCarDetails(const std::string& json) {
    const ParsedJson parsed = ParseJson(json);
    // Text that can't be read leaves the previous selection untouched.
    if (!parsed || !parsed.value.IsObject()) return LogError("GameDataManager: the selected car cannot be read: ", parsed.error);
    const auto car = std::make_shared<CarDetails>();
    ReadRecord(parsed.value, *car, "the selected car");
    // Selects a new object instead of changing the old one, so code that still holds the previous
    // car keeps its data.
    selectedCarDetails = car;
    selectedCarText = json;
    const bool belongsToPlayer = car->unit_status == CarTypeEnum::Default;
    // A car with another status doesn't replace this text, so CarToRaceWith() can still go back to
    // the player's own car.
    if (belongsToPlayer) CachedCarDetailsDump = json;
}

// ---- the car for the next race ----

std::shared_ptr<const CarDetails> GameDataManager::CarToRaceWith() const {
    // Relies on the order of CarTypeEnum: each status before SoldOut allows racing, and SoldOut
    // and later ones don't. A new status must be put on the right side. Without a selected car,
    // the result is null.
    const bool canRace = !selectedCarDetails || selectedCarDetails->unit_status < CarTypeEnum::SoldOut;
    if (canRace || CachedCarDetailsDump.empty()) return selectedCarDetails;
    const auto ownCar = std::make_shared<CarDetails>();
    ReadRecord(ParseJson(CachedCarDetailsDump).value, *ownCar, "the player's own car");
    return ownCar;
}

// Returns the JSON of the selected car. If the JSON isn't known, returns the JSON of a car that was selected earlier.
Value GameDataManager::SelectedCarJson() const {
    // Remembers the first readable car as the fallback. For example, if car 12 is selected, the
    // player's own car is 7 and the last selected text describes 12, then 7 is remembered and 12
    // is returned. If neither text matched, 7 would be returned. If neither can be read, the
    // result is a null value.
    Value firstCar;
    for (const std::string* text : {&CachedCarDetailsDump, &selectedCarText}) {
        Value car = ParseJson(*text).value;
        if (!car.IsObject()) continue;
        const bool isSelectedCar = !selectedCarDetails || car["unit_id"].ToText() == selectedCarDetails->unit_id;
        if (isSelectedCar) return car;
        if (firstCar.IsNull()) firstCar = std::move(car);
    }
    return firstCar;
}

void GameDataManager::PrepareCarForRace() {
    // Comparing the pointers is enough: CarToRaceWith() returns selectedCarDetails itself if that
    // car can race, and a newly created object if it goes back to the player's own car.
    const bool mustReturnToOwnCar = CarToRaceWith() != selectedCarDetails;
    if (mustReturnToOwnCar) UpdateCarDetails(std::string(CachedCarDetailsDump));
    const Value car = SelectedCarJson();
    // Cleared first, so that a car without readable tuning doesn't get the tuning of the previous
    // race.
    carGameplayData.reset();
    if (car["attr"].IsObject()) ReadRecord(car["attr"], carGameplayData, "the car of the race");
}

void GameDataManager::AssignSelectedPowerups(const std::vector<std::string>& codes) {
    // The position of a code is its index in userSelectedPowerups, so both orders must match: "nt"
    // sets entry 2. Unknown codes are ignored. Entries are only set to 1 here; this function
    // doesn't clear cards of an earlier race.
    static constexpr std::array<const char*, 5> cardCodes{"ib", "it", "nt", "us", "nos"};
    for (const std::string& code : codes)
        for (size_t card = 0; card < cardCodes.size(); ++card)
            if (code == cardCodes[card]) userSelectedPowerups[card] = 1;

    constexpr size_t extraNitrousCard = 2;
    constexpr int largePickup = 2; // fills the tank like a large nitrous pickup
    const GameManager* game = GameManager::instance;
    CarNitrous* nitrousTank = game && game->carControl ? game->carControl->carNitrous.Get() : nullptr;
    // This card takes effect at once, so the car must already exist; otherwise the card is marked
    // but the tank isn't filled. Each further call while the card is active adds nitrous again.
    if (userSelectedPowerups[extraNitrousCard] == 1 && nitrousTank) nitrousTank->AddNitrousForPickup(largePickup);
}

// ---- the car in the garage or the main menu ----

void GameDataManager::RemoveShownCar() {
    if (selectedCarMaker) selectedCarMaker->RemoveCar();
    selectedCarMaker = nullptr;
}

void GameDataManager::CarSoldOutBackClick() {
    // During a race, the main menu isn't loaded. Leave the race to load it.
    if (auto* singlePlayerHud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) return singlePlayerHud->ExitToMainMenu();

    const auto returnToMainMenu = [this] {
        RemoveShownCar();
        if (ScreensManager* screens = ScreensManager::instance) screens->CloseScreensTill(ScreenName::MainMenu, false);
    };
    ScreensManager* screens = ScreensManager::instance;
    auto* garage = screens ? screens->GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection) : nullptr;
    // In the garage, the garage screen receives the return as a callback, so that its scene can be
    // unloaded first. In other cases, the return happens immediately.
    if (ManageScenes::CurrentScene == Scenes::GarageScene && garage) garage->OnBackUnloadSceneAndContinue(returnToMainMenu);
    else returnToMainMenu();
}

// ---- offer of a loaned or free car ----

void GameDataManager::CacheLoanOrFreeCarScreenDetails(LandingTypeEnum type, const Value& reply) {
    const Value& texts = reply["l_content"];
    const Value& landing = reply["landing"];
    isLoanCar = type == LandingTypeEnum::Loan_Car;
    loanOrFreeScreenTitle = texts["s"].ToText();
    loanOrFreeScreenDescription = texts["d"].ToText();
    // The two kinds of offers have different layouts: the time to accept is inside "loan" for a
    // loaned car, but directly in "landing" for a free one.
    if (isLoanCar) {
        loanTenure = landing["loan"]["tenure"].ToInt();
        loanClaim_Time = landing["loan"]["d_time"].ToInt();
    } else if (type == LandingTypeEnum::Free_Car) {
        loanClaim_Time = landing["d_time"].ToInt();
    }
    // Dropped before the check, so that a reply without a car doesn't leave the previous offer in
    // place. CheckAndShowLoanOrFreeCar() takes null to mean that there is no offer.
    _loanOrFreeCarDetails = nullptr;
    if (!reply["car_details"].IsObject()) return;
    _loanOrFreeCarDetails = std::make_shared<CarDetails>();
    ReadRecord(reply["car_details"], *_loanOrFreeCarDetails, "the offered car");
}

// Returning true only means that building the car has started. The offer appears later through
// ShowLoanOrFreeCar(). If the car can't be built, the offer is released and the game continues
// with the request for the dashboard.
bool GameDataManager::CheckAndShowLoanOrFreeCar() {
    if (!_loanOrFreeCarDetails) return false;
    if (ScreensManager* screens = ScreensManager::instance) screens->ShowLoading(false);
    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    // Must happen before selectedCarMaker is replaced below, since the earlier car is removed
    // through that pointer.
    RemoveShownCar();

    // The callbacks look up the instance when they run instead of capturing this object, which may
    // be gone by the time the car is built.
    const auto onCarBuilt = [](SceneObject& car) {
        if (GameDataManager* data = instance) data->ShowLoanOrFreeCar(car);
    };
    const auto continueWithoutOffer = [](const std::string&, const std::string&) {
        if (GameDataManager* data = instance) data->ReleaseLoanOrFreeCar();
        if (ScreensManager* screens = ScreensManager::instance) screens->GetDashBoardAPIDataAndProceed();
    };
    selectedCarMaker = std::make_shared<CarMaker>();
    selectedCarMaker->RegisterGlobalAction("Player");
    selectedCarMaker->SetCarDetails(_loanOrFreeCarDetails);
    selectedCarMaker->SetRetry(2, 2);
    selectedCarMaker->SetActioOnComplete(onCarBuilt);
    selectedCarMaker->SetActioOnError(continueWithoutOffer);
    // Started last, when the car and both callbacks are set.
    selectedCarMaker->BuildCar();
    return true;
}

// Hides or shows the scenery of the main menu.
static void ShowMenuScenery(bool isShown) {
    GameManager* game = GameManager::instance;
    SceneObject* scenery = game ? game->landingSetGO() : nullptr;
    if (scenery) scenery->SetActive(isShown);
}

void GameDataManager::ShowLoanOrFreeCar(SceneObject& car) {
    // ReleaseLoanOrFreeCar() shows the scenery again, so each way out of the offer must go through
    // it.
    ShowMenuScenery(false);
    car.transform.SetPosition({0, 0.5f, 0});
    ScreensManager* screens = ScreensManager::instance;
    if (!screens) return;
    if (auto* menu = screens->GetScreen<MainScreen>(ScreenName::MainMenu)) menu->OnChangeScene(Scenes::LoanOrFreeCarSet);
    screens->HideLoading();

    const auto showOffer = [this] {
        ScreensManager* currentScreens = ScreensManager::instance;
        if (!currentScreens) return;
        const Parameters offer{isLoanCar, loanOrFreeScreenTitle, loanOrFreeScreenDescription, loanClaim_Time};
        // The screen gets its content before it is shown. This runs only once the screen is
        // loaded, so ScreensManager is looked up again.
        currentScreens->SendMessageToScreen(ScreenName::LoanOrFreeCarOptionScreen, offer);
        currentScreens->ShowScreen(ScreenName::LoanOrFreeCarOptionScreen);
    };
    screens->CheckAndLoadScreen(ScreenName::LoanOrFreeCarOptionScreen, showOffer);
}

void GameDataManager::ReleaseLoanOrFreeCar() {
    RemoveShownCar();
    // From here on, CheckAndShowLoanOrFreeCar() returns false until another offer is cached.
    _loanOrFreeCarDetails = nullptr;
    ManageScenes::UnloadSceneAsync("LoanOrFreeCarSet");
    ShowMenuScenery(true);
}

} // namespace zento
