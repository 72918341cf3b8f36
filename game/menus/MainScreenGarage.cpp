#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/vehicle/LandingScreenRotation.h"
#include "game/world/PropsRotation.h"

// From the quay into the garage and back. The garage is a scene beside the landing scene; the camera moves over, and the
// landing set is hidden meanwhile.
namespace zento {

static const char* const builtInGarage = "GarageScene_0";
static const char* const landingScene = "Skydashrs_X";

static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }

static void MoveCamera(const std::function<void(SceneObject& pivot)>& move) {
    if (LandingScreenRotation* pivot = GameManager::instance->camPivot()) move(pivot->object);
}
static void ShowLandingSet(bool isShown) {
    if (SceneObject* set = GameManager::instance->landingSetGO()) set->SetActive(isShown);
}

// ---- in ----

void MainScreen::OpenGarage() {
    const auto car = GameDataManager::instance->selectedCarDetails;
    if (!Garage()) return;
    LoadGarageSceneAndShow(car ? car->tradeable_type : AssetType::NonTradableCars);
    GameManager::instance->FirebaseLogEvent("zen_landing_screen", "garage", "clicked");
}

void MainScreen::LoadGarageSceneAndShow(AssetType requiresType) {
    ScreensManager::instance->ShowLoading(false);
    if (const int number = GameDataManager::instance->CurrentGarageScene(); number != 0) {
        const auto onLoaded = WhileAlive(this, [this, requiresType](Scene& loaded) {
            if (Garage_CarSelection* garage = Garage()) garage->AssignGarageSceneInstance(&loaded);
            ManageScenes::SetAsActiveScene_Addressable(Scenes::GarageScene, &loaded);
            ShowLandingSet(false);
            MoveCamera([&loaded](SceneObject& pivot) { ManageScenes::MoveObjectToScene_Addressables(pivot, &loaded); });
            if (PropsRotation* props = LandingProps()) props->DestroyProps();
            OnGarageSetLoaded(requiresType);
        });
        const auto onFailed = WhileAlive(this, [this, requiresType](const std::string& message) { OnGarageSceneFailed(requiresType, message); });
        ManageScenes::LoadScene_Addressables_Additive(Scenes::GarageScene, "GarageScene_" + std::to_string(number), onLoaded, onFailed, {});
    } else {
        ManageScenes::RegisterSceneLoadedCallBack(WhileAlive(this, [this, requiresType] {
            OnChangeScene(Scenes::GarageScene);
            OnGarageSetLoaded(requiresType);
        }));
        ManageScenes::LoadScene_Additive(Scenes::GarageScene, builtInGarage);
    }
    PlayScreenSounds(ScreenName::Garage_CarSelection);
}

void MainScreen::OnGarageSetLoaded(AssetType requiresType) {
    Garage_CarSelection* garage = Garage();
    if (!garage) return LeaveGarage();
    garage->Initialize(requiresType, WhileAlive(this, [] {
                           ScreensManager& screens = *ScreensManager::instance;
                           if (const Garage_CarSelection* there = Garage(); there && there->isActive) screens.ShowPreviousScreen();
                           else screens.ShowScreenOnTop(ScreenName::Garage_CarSelection);
                           screens.HideLoading();
                       }));
}

// Nothing has moved yet but the sounds.
void MainScreen::OnGarageSceneFailed(AssetType requiresType, const std::string& message) {
    ScreensManager::instance->HideLoading();
    PopupManager::instance->ShowPopup(
        this, message, "ALERT", "RETRY", "CANCEL", false, [this, requiresType] { LoadGarageSceneAndShow(requiresType); },
        [] {
            GameDataManager::instance->playerData->_currentGarageScene = 0; // which always opens
            PlayScreenSounds(ScreensManager::instance->currentScreen);
        });
}

// ---- between the scenes ----

void MainScreen::OnChangeScene(Scenes sceneIndex) {
    if (sceneIndex == Scenes::GarageScene || sceneIndex == Scenes::LoanOrFreeCarSet) {
        ManageScenes::SetAsActiveScene(sceneIndex);
        ShowLandingSet(false);
        if (sceneIndex == Scenes::LoanOrFreeCarSet) return;
        MoveCamera([](SceneObject& pivot) { ManageScenes::MoveObjectToScene(pivot, builtInGarage); });
        if (PropsRotation* props = LandingProps()) props->DestroyProps();
        return;
    }
    ManageScenes::SetAsActiveScene(Scenes::Skydashrs_X);
    ShowLandingSet(true);
    MoveCamera([](SceneObject& pivot) { ManageScenes::MoveObjectToScene(pivot, landingScene); });
}

// ---- out ----

void MainScreen::LeaveGarage() {
    ScreensManager::instance->ShowLoading(false);
    const auto onLeft = WhileAlive(this, [this] { OnBackFromGarage(); });
    if (Garage_CarSelection* garage = Garage()) return garage->OnBackUnloadSceneAndContinue(onLeft);
    OnChangeScene(Scenes::Skydashrs_X);
    ManageScenes::UnloadSceneAsync(builtInGarage);
    onLeft();
}

void MainScreen::OnBackFromGarage() {
    ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
    ScreensManager::instance->HideLoading();
    GameDataManager::instance->tempGarageScene = GameDataManager::instance->CurrentGarageScene();
    if (Garage_CarSelection* garage = Garage()) garage->ReportSelectedCar();
    LandingScreenRotation* camera = GameManager::instance->camPivot();
    if (!camera) return;
    constexpr float fieldOfView = 60, seconds = 0.5f;
    camera->ToggleCarOrGarageRotation(false, {90, 4, 42, 5}, true);
    camera->SetCameraFOV(fieldOfView, true, seconds);
    camera->SetRotationToLocation();
}

} // namespace zento
