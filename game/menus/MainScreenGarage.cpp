/*
 * Moves the player between the landing scene and a garage scene. LoadGarageSceneAndShow() picks
 * the built-in or a downloaded garage; both ways activate the loaded scene, hide the landing
 * scenery, hand over the camera pivot and meet in OnGarageSetLoaded(), which prepares the garage
 * screen and then shows it. LeaveGarage() goes the opposite way and ends in OnGarageLeft(). The
 * loading display is switched on at the start of each direction, so every path through the
 * callbacks has to switch it off again.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/menus/PropsRotation.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

// Opens and leaves the garage. The garage has its own scene, which is loaded in addition to the landing scene. While the garage is open, the
// scenery of the landing scene is hidden, and the camera belongs to the garage scene. There is a built-in garage, and there are others that the
// game downloads.
namespace zento {

// Loading the scene, moving the camera pivot into it and unloading it all use this name, so they
// must keep sharing the constant.
static const char* const builtInGarage = "GarageScene_0";
static const char* const landingScene = "Skydashrs_X";

// Looked up anew at each use and not stored, because loading takes time and the screen may be gone
// when a callback runs. Callers must expect null.
static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }

static SceneObject* CameraPivot() {
    LandingScreenRotation* pivot = GameManager::instance->camPivot();
    return pivot ? &pivot->object : nullptr;
}
static void ShowLandingSet(bool isShown) {
    if (SceneObject* landingSet = GameManager::instance->landingSetGO()) landingSet->SetActive(isShown);
}

// ---- opening the garage ----

void MainScreen::OpenGarage() {
    const auto car = GameDataManager::instance->selectedCarDetails;
    if (!Garage()) return;
    // Without a selected car, the garage starts with the non-tradable cars.
    LoadGarageSceneAndShow(car ? car->tradeable_type : AssetType::NonTradableCars);
    GameManager::instance->FirebaseLogEvent("zen_landing_screen", "garage", "clicked");
}

void MainScreen::LoadGarageSceneAndShow(AssetType requiresType) {
    ScreensManager::instance->ShowLoading(false);
    const int sceneNumber = GameDataManager::instance->CurrentGarageScene();
    // Number 0 stands for the built-in garage. Any other number selects a download by name: 3
    // loads "GarageScene_3".
    if (sceneNumber == 0) LoadBuiltInGarage(requiresType);
    else LoadDownloadedGarage(sceneNumber, requiresType);
    PlayScreenSounds(ScreenName::Garage_CarSelection); // the sounds start while the scene is still loading
}

void MainScreen::LoadBuiltInGarage(AssetType requiresType) {
    // The callback is registered before loading starts, so that the end of loading can't be
    // missed. It changes the scene first, so that the camera is already in the garage when the
    // screen is prepared.
    ManageScenes::RegisterSceneLoadedCallBack(WhileAlive(this, [this, requiresType] {
        OnChangeScene(Scenes::GarageScene);
        OnGarageSetLoaded(requiresType);
    }));
    ManageScenes::LoadScene_Additive(Scenes::GarageScene, builtInGarage);
}

void MainScreen::LoadDownloadedGarage(int sceneNumber, AssetType requiresType) {
    const auto onLoaded = WhileAlive(this, [this, requiresType](Scene& garageScene) { OnDownloadedGarageLoaded(garageScene, requiresType); });
    const auto onFailed = WhileAlive(this, [this, requiresType](const std::string& message) { OnGarageSceneFailed(requiresType, message); });
    ManageScenes::LoadScene_Addressables_Additive(Scenes::GarageScene, "GarageScene_" + std::to_string(sceneNumber), onLoaded, onFailed, {});
}

// Does for a downloaded scene what the GarageScene case of OnChangeScene() does for the built-in
// one, using the functions for addressable scenes. A change to one usually belongs in the other
// too.
void MainScreen::OnDownloadedGarageLoaded(Scene& garageScene, AssetType requiresType) {
    if (Garage_CarSelection* garage = Garage()) garage->AssignGarageSceneInstance(&garageScene);
    ManageScenes::SetAsActiveScene_Addressable(Scenes::GarageScene, &garageScene);
    ShowLandingSet(false);
    if (SceneObject* pivot = CameraPivot()) ManageScenes::MoveObjectToScene_Addressables(*pivot, &garageScene);
    if (PropsRotation* props = LandingProps()) props->DestroyProps();
    OnGarageSetLoaded(requiresType);
}

void MainScreen::OnGarageSetLoaded(AssetType requiresType) {
    Garage_CarSelection* garage = Garage();
    // The landing scenery is already hidden at this point, so the change has to be undone; just
    // returning would leave the player in a garage without its screen, behind the loading display.
    if (!garage) {
        LeaveGarage();
        return;
    }
    const auto showGarage = WhileAlive(this, [] {
        ScreensManager& screens = *ScreensManager::instance;
        const Garage_CarSelection* currentGarage = Garage();
        const bool isAlreadyOpen = currentGarage && currentGarage->isActive; // true if another screen was opened in front of the garage
        if (isAlreadyOpen) screens.ShowPreviousScreen();
        else screens.ShowScreenOnTop(ScreenName::Garage_CarSelection);
        screens.HideLoading();
    });
    garage->Initialize(requiresType, showGarage);
}

// If the player cancels, only the sounds have to change back. The camera and the scenery are still as before.
void MainScreen::OnGarageSceneFailed(AssetType requiresType, const std::string& message) {
    ScreensManager::instance->HideLoading();
    // Keeps the requested kind of car, so a retry opens the same list. It goes through the whole
    // start again, including the loading display hidden above.
    const auto retry = [this, requiresType] { LoadGarageSceneAndShow(requiresType); };
    const auto cancel = [] {
        GameDataManager::instance->playerData->_currentGarageScene = 0; // next time, open the built-in garage, which needs no download
        PlayScreenSounds(ScreensManager::instance->currentScreen);
    };
    PopupManager::instance->ShowPopup(this, message, "ALERT", "RETRY", "CANCEL", false, retry, cancel);
}

// ---- changing the scene ----

void MainScreen::OnChangeScene(Scenes sceneIndex) {
    switch (sceneIndex) {
    case Scenes::GarageScene:
        ManageScenes::SetAsActiveScene(sceneIndex);
        ShowLandingSet(false);
        if (SceneObject* pivot = CameraPivot()) ManageScenes::MoveObjectToScene(*pivot, builtInGarage);
        if (PropsRotation* props = LandingProps()) props->DestroyProps();
        break;
    // This set leaves the camera pivot and the props where they are; only the active scene and the
    // scenery change.
    case Scenes::LoanOrFreeCarSet:
        ManageScenes::SetAsActiveScene(sceneIndex);
        ShowLandingSet(false);
        break;
    // Every other value leads back to the landing scene.
    default:
        ManageScenes::SetAsActiveScene(Scenes::Skydashrs_X);
        ShowLandingSet(true);
        if (SceneObject* pivot = CameraPivot()) ManageScenes::MoveObjectToScene(*pivot, landingScene);
        break;
    }
}

// ---- leaving the garage ----

void MainScreen::LeaveGarage() {
    ScreensManager::instance->ShowLoading(false);
    const auto onLeft = WhileAlive(this, [this] { OnGarageLeft(); });
    // If the garage screen exists, it unloads the scene and then calls onLeft. The lines below are
    // for the case without that screen.
    if (Garage_CarSelection* garage = Garage()) {
        garage->OnBackUnloadSceneAndContinue(onLeft);
        return;
    }
    // Must come before the unloading: it moves the camera pivot back to the landing scene, so that
    // the pivot doesn't disappear together with the garage.
    OnChangeScene(Scenes::Skydashrs_X);
    ManageScenes::UnloadSceneAsync(builtInGarage);
    onLeft();
}

void MainScreen::OnGarageLeft() {
    ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
    ScreensManager::instance->HideLoading();
    GameDataManager::instance->tempGarageScene = GameDataManager::instance->CurrentGarageScene();
    if (Garage_CarSelection* garage = Garage()) garage->ReportSelectedCar();

    LandingScreenRotation* camera = GameManager::instance->camPivot();
    // The screens and the garage data are already up to date here; only the camera movement is
    // skipped.
    if (!camera) return;
    // The values go in the order that the name gives: yaw 90, rate 4, field of view 42, distance
    // 5.
    constexpr std::array<float, 4> yawRateFieldOfViewDistance{90, 4, 42, 5};
    constexpr bool isPaused = false, isAnimated = true;
    camera->ToggleCarOrGarageRotation(isPaused, yawRateFieldOfViewDistance, isAnimated);
    constexpr float fieldOfView = 60, seconds = 0.5f;
    camera->SetCameraFOV(fieldOfView, isAnimated, seconds);
    camera->SetRotationToLocation();
}

} // namespace zento
