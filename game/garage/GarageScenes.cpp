/*
 * Swaps the 3D scene behind the garage screen and takes the screen down when the player leaves.
 * Unloading and loading finish later, so each next step sits in a callback: a switch hides the
 * car, unloads the old scene, then loads the new one. Both kinds of garage end in
 * OnGarageSceneLoaded, and a failed download ends in a popup that leads back to LoadGarageScene.
 * Data().tempGarageScene holds the garage requested last, while _garageSceneInstance tells a
 * downloaded scene from the built-in one.
 */
#include "engine/render/Environment.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/shop/AdsManager.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

// Choosing a garage, loading its 3D scene, and leaving the garage screen.
namespace zento {

static const char* const builtInGarage = "GarageScene_0"; // garage 0 belongs to everybody and needs no download
static const char* const landingScene = "Skydashrs_X";

static GameDataManager& Data() { return *GameDataManager::instance; }
static MainScreen* Menu() { return FindScreen<MainScreen>(ScreenName::MainMenu); }

// IDs outside the list count as locked. With four entries in owned_garage, 3 is looked up, while 4
// and -1 give false before the list is accessed. Garage 0 is unlocked even if the list is empty.
bool Garage_CarSelection::IsGarageUnlocked(int garageID) const {
    if (garageID == 0) return true;
    const bool isKnown = garageID > 0 && garageID < int(owned_garage.size());
    return isKnown && owned_garage[size_t(garageID)].type.empty(); // an unlocked garage has no price
}

// ---- choosing a garage ----

void Garage_CarSelection::GarageEditBtnOnClick() {
    SetGarageModeView(GarageModeEnum::GarageEditView);
    LogGarageEvent("garage_edit");
}

void Garage_CarSelection::GarageEditOnClickGarageBtn(int garageID) {
    // The ID is stored when loading starts, not when it succeeds, so this compares with the garage
    // requested last.
    if (Data().tempGarageScene == garageID) return;
    ScreensManager::instance->ShowLoading(false);
    const CarMaker* maker = SelectedCarMaker();
    // The car stays hidden while there is no garage around it. OnGarageSceneLoaded shows it again.
    if (maker && maker->carGO) maker->carGO->SetActive(false);
    UnloadGarageScene(true, [this, garageID] { LoadGarageScene(garageID); });
}

// Unloads nothing itself, so the previous scene must be gone before this is called.
void Garage_CarSelection::LoadGarageScene(int garageID) {
    Data().tempGarageScene = garageID;
    ManageScenes::SetDummyCurrentScene(Scenes::Skydashrs_X);
    if (garageID == 0) LoadBuiltInGarageScene();
    else LoadDownloadedGarageScene(garageID);
}

void Garage_CarSelection::LoadBuiltInGarageScene() {
    const Action onLoaded = [this] {
        if (MainScreen* menu = Menu()) menu->OnChangeScene(Scenes::GarageScene);
        OnGarageSceneLoaded();
    };
    // Registered before the load starts, so that its end can't be missed.
    ManageScenes::RegisterSceneLoadedCallBack(WhileAlive(this, onLoaded));
    ManageScenes::LoadScene_Additive(Scenes::GarageScene, builtInGarage);
}

void Garage_CarSelection::LoadDownloadedGarageScene(int garageID) {
    const auto onLoaded = [this](Scene& scene) {
        // UnloadGarageScene needs this instance later to find the scene and to choose the matching
        // way to unload it.
        AssignGarageSceneInstance(&scene);
        ManageScenes::SetAsActiveScene_Addressable(Scenes::GarageScene, &scene);
        // During a switch the camera waits in the landing scene, so it has to be brought into the
        // new garage before OnGarageSceneLoaded points it at the car.
        ManageScenes::MoveObjectToScene_Addressables(cameraPivot->object, &scene);
        OnGarageSceneLoaded();
    };
    const auto onFailed = [this, garageID](const std::string& message) { OnGarageSceneFailed(garageID, message); };
    ManageScenes::LoadScene_Addressables_Additive(Scenes::GarageScene, "GarageScene_" + std::to_string(garageID), WhileAlive(this, onLoaded),
                                                  WhileAlive(this, onFailed), {});
}

// The loading screen goes last, so that it covers the car's return, the camera's move and the
// redrawing of the reflections.
void Garage_CarSelection::OnGarageSceneLoaded() {
    const CarMaker* maker = SelectedCarMaker();
    if (maker && maker->carGO) maker->carGO->SetActive(true);
    PointCameraAtCar();
    Environment::RedrawReflections();
    ScreensManager::instance->HideLoading();
}

void Garage_CarSelection::OnGarageSceneFailed(int garageID, const std::string& message) {
    ScreensManager::instance->HideLoading();
    const auto retry = [this, garageID] {
        ScreensManager::instance->ShowLoading(false);
        LoadGarageScene(garageID);
    };
    // Cancelling can't just close the popup: after a switch the old garage is already unloaded, so
    // some garage has to be loaded again.
    const auto cancel = [this, garageID] { LoadCurrentGarageInsteadOf(garageID); };
    PopupManager::instance->ShowPopup(this, message, "ALERT", "RETRY", "CANCEL", false, retry, cancel);
}

void Garage_CarSelection::LoadCurrentGarageInsteadOf(int failedGarageID) {
    if (m_GarageModeEnum == GarageModeEnum::GarageEditView) SetGarageModeView(GarageModeEnum::DefaultView); // closes the list of garages
    // This is a reference, so the assignment below changes the player's data. If garage 5 fails
    // while 2 is current, 2 is loaded and stays current. If 2 itself fails, 0 becomes current and
    // is loaded.
    int& currentGarage = Data().playerData->_currentGarageScene;
    // If the player's current garage itself can't be loaded, return to the built-in one. Otherwise, the garage screen would never open again.
    if (currentGarage == failedGarageID) currentGarage = 0;
    ScreensManager::instance->ShowLoading(false);
    LoadGarageScene(currentGarage);
}

// Unloads the 3D scene of the garage. changeGarageSet: true if another garage will be loaded. In this case, the camera is moved to another
// scene first. Otherwise, it would be destroyed together with the garage.
void Garage_CarSelection::UnloadGarageScene(bool changeGarageSet, Action onUnloaded) {
    if (changeGarageSet) ManageScenes::MoveObjectToScene(cameraPivot->object, landingScene);
    // A downloaded scene takes precedence. The built-in one is searched by name, since no instance
    // is stored when it loads.
    Scene* loadedScene = _garageSceneInstance ? _garageSceneInstance.Get() : World::FindScene(builtInGarage);
    if (!loadedScene) { // the last scene could not be loaded
        // The callback must run here too, or a switch or the way back to the menu would stop
        // halfway.
        CallOnce(onUnloaded);
        return;
    }
    ManageScenes::RegisterSceneUnLoadedCallBack(WhileAlive(this, std::move(onUnloaded)));
    if (_garageSceneInstance) AddressableManager::instance->UnloadSceneAsync(*loadedScene);
    else ManageScenes::UnloadSceneAsync(builtInGarage);
}

// ---- the buy button ----

void Garage_CarSelection::BuyButtonIn(bool status) {
    constexpr float slideDuration = 0.3f;
    // Ends a slide that is still running, so that two tweens don't move the button in opposite
    // directions.
    buyButtonSlide.Stop();
    buyButtonSlide = TweenAnchoredPosition(*lock.buyCarBtn_Rect, Axis::X, status ? 0 : buyButtonHiddenX, slideDuration);
    if (status) {
        lockLoops[BuyArrowsLoop].Restart();
        buyBtnStripeSq.Restart();
    } else {
        lockLoops[BuyArrowsLoop].Pause();
        buyBtnStripeSq.Pause();
    }
}

void Garage_CarSelection::SetGarageBuyButton(const GarageUnits& gUnit) { SetBuyButtonTexts("BUY", gUnit.value + " " + gUnit.type); }

// ---- leaving the garage screen ----

void Garage_CarSelection::LeaveGarage() {
    if (MainScreen* menu = Menu()) menu->LeaveGarage();
}

void Garage_CarSelection::OnBackUnloadSceneAndContinue(Action customAction) {
    ScreensManager::instance->ShowLoading(true);
    StopExpiryTimer();
    cachedCarDetails.clear();
    // The check is needed because ChangeNumberPlateInputFeild dereferences the selected car.
    if (SelectedCar()) ChangeNumberPlateInputFeild(); // removes an unsaved number plate from the car
    for (const AddOnKind kind : {AddOnKind::Accessories, AddOnKind::Weapons}) ReturnCellsToPool(kind);
    carPagelistManager->Clear(false);
    DiscardCarPictures();
    PlayScreenSounds(ScreenName::MainMenu);
    if (MainScreen* menu = Menu()) menu->OnChangeScene(Scenes::Skydashrs_X);
    const Action finish = [customAction = std::move(customAction)] {
        if (customAction) customAction();
        ShowInterstitialAd();
    };
    UnloadGarageScene(false, [this, finish] {
        NextScreen(ScreenName::MainMenu);
        OnGarageSceneUnloaded();
        // Compares which car is shown, not its values. Both branches end in finish, but the second
        // runs it only after the other car has loaded.
        const bool canRaceWithShownCar = Data().CarToRaceWith() == Data().selectedCarDetails;
        if (canRaceWithShownCar) finish();
        else RestoreOwnedCar(finish);
    });
}

// Zooms the camera out towards the main menu's view.
void Garage_CarSelection::OnGarageSceneUnloaded() {
    constexpr float startFieldOfView = 45; // degrees
    constexpr float endFieldOfView = 60;   // degrees
    constexpr float zoomDuration = 1.3f;
    // Jumps to 45 degrees without animation while the loading screen is still up. The zoom to 60
    // starts once it is hidden, so the player sees all of it.
    cameraPivot->SetCameraFOV(startFieldOfView, false, 0);
    ScreensManager::instance->HideLoading();
    cameraPivot->SetCameraFOV(endFieldOfView, true, zoomDuration);
}

// Replaces the shown car with the one described by CachedCarDetailsDump. The old model is removed
// first, while SelectedCarMaker still refers to it; the callback asks for the maker again because
// the details have changed by then.
void Garage_CarSelection::RestoreOwnedCar(Action onDone) {
    ScreensManager::instance->ShowLoading(false);
    if (CarMaker* maker = SelectedCarMaker()) maker->RemoveCar();
    // The explicit copy keeps the argument intact even if the cached text changes during the call.
    Data().UpdateCarDetails(std::string(Data().CachedCarDetailsDump));
    const Action onCarLoaded = [this, onDone]() mutable {
        const CarMaker* maker = SelectedCarMaker();
        if (maker && maker->carGO) ManageScenes::MoveObjectToScene(*maker->carGO, landingScene);
        ScreensManager::instance->HideLoading();
        CallOnce(onDone);
    };
    ScreensManager::instance->LoadCarInLandingScreen(WhileAlive(this, onCarLoaded));
}

} // namespace zento
