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
#include "game/economy/AdsManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"

// The places around the car, and the way back to the menu.
namespace zento {

static const char* const ownGarage = "GarageScene_0"; // which everybody has
static const char* const landing = "Skydashrs_X";

static GameDataManager& Data() { return *GameDataManager::instance; }
static MainScreen* Menu() { return FindScreen<MainScreen>(ScreenName::MainMenu); }

bool Garage_CarSelection::IsUnlocked(int garage) const {
    return garage == 0 || (garage > 0 && garage < int(owned_garage.size()) && owned_garage[size_t(garage)].type.empty());
}

// ---- choosing a place ----

void Garage_CarSelection::GarageEditBtnOnClick() {
    SetGarageModeView(GarageModeEnum::GarageEditView);
    LogGarage("garage_edit");
}

void Garage_CarSelection::GarageEditOnClickGarageBtn(int garageID) {
    if (Data().tempGarageScene == garageID) return;
    ScreensManager::instance->ShowLoading(false);
    if (const CarMaker* maker = Maker(); maker && maker->carGO) maker->carGO->SetActive(false);
    UnloadGarageScene(true, [this, garageID] { LoadGarage(garageID); });
}

void Garage_CarSelection::LoadGarage(int garageID) {
    Data().tempGarageScene = garageID;
    ManageScenes::SetDummyCurrentScene(Scenes::Skydashrs_X);
    if (garageID == 0) {
        ManageScenes::RegisterSceneLoadedCallBack(WhileAlive(this, Action([this] {
                                                                 if (MainScreen* menu = Menu()) menu->OnChangeScene(Scenes::GarageScene);
                                                                 OnGarageLoaded();
                                                             })));
        return ManageScenes::LoadScene_Additive(Scenes::GarageScene, ownGarage);
    }
    const auto onLoaded = [this](Scene& scene) {
        AssignGarageSceneInstance(&scene);
        ManageScenes::SetAsActiveScene_Addressable(Scenes::GarageScene, &scene);
        ManageScenes::MoveObjectToScene_Addressables(pivot->object, &scene);
        OnGarageLoaded();
    };
    const auto onFailed = [this, garageID](const std::string& message) {
        ScreensManager::instance->HideLoading();
        const auto load = [this](int garage) {
            ScreensManager::instance->ShowLoading(false);
            LoadGarage(garage);
        };
        const auto goBack = [this, garageID, load] {
            if (m_GarageModeEnum == GarageModeEnum::GarageEditView) SetGarageModeView(GarageModeEnum::DefaultView); // the choice was for the other one
            int& owned = Data().playerData->_currentGarageScene;
            if (owned == garageID) owned = 0; // else the garage would not open any more
            load(owned);
        };
        PopupManager::instance->ShowPopup(
            this, message, "ALERT", "RETRY", "CANCEL", false, [garageID, load] { load(garageID); }, goBack);
    };
    ManageScenes::LoadScene_Addressables_Additive(Scenes::GarageScene, "GarageScene_" + std::to_string(garageID), WhileAlive(this, onLoaded),
                                                  WhileAlive(this, onFailed), {});
}

void Garage_CarSelection::OnGarageLoaded() {
    if (const CarMaker* maker = Maker(); maker && maker->carGO) maker->carGO->SetActive(true);
    FrameCar();
    Environment::RedrawReflections();
    ScreensManager::instance->HideLoading();
}

void Garage_CarSelection::UnloadGarageScene(bool changeGarageSet, Action onUnloaded) {
    if (changeGarageSet) ManageScenes::MoveObjectToScene(pivot->object, landing);
    Scene* loaded = _garageSceneInstance ? _garageSceneInstance.Get() : World::FindScene(ownGarage);
    if (!loaded) return CallOnce(onUnloaded); // a load has failed
    ManageScenes::RegisterSceneUnLoadedCallBack(WhileAlive(this, std::move(onUnloaded)));
    if (_garageSceneInstance) AddressableManager::instance->UnloadSceneAsync(*loaded);
    else ManageScenes::UnloadSceneAsync(ownGarage);
}

void Garage_CarSelection::OnGarageSceneUnloaded() {
    constexpr float near = 45, wide = 60, seconds = 1.3f;
    pivot->SetCameraFOV(near, false, 0);
    ScreensManager::instance->HideLoading();
    pivot->SetCameraFOV(wide, true, seconds);
}

// ---- buying one ----

void Garage_CarSelection::BuyButtonIn(bool status) {
    constexpr float seconds = 0.3f;
    buySlide.Stop();
    buySlide = TweenAnchoredPosition(*lock.buyCarBtn_Rect, Axis::X, status ? 0 : buyOut, seconds);
    if (status) {
        lockLoops[1].Restart();
        buyBtnStripeSq.Restart();
    } else {
        lockLoops[1].Pause();
        buyBtnStripeSq.Pause();
    }
}

void Garage_CarSelection::SetGarageBuyButton(const GarageUnits& gUnit) {
    lock.buy_Txt->SetText("BUY");
    lock.buyCarPrize_Txt->SetText(gUnit.value + " " + gUnit.type);
}

// ---- back to the menu ----

void Garage_CarSelection::OnBackUnloadSceneAndContinue(Action customAction) {
    ScreensManager::instance->ShowLoading(true);
    StopTimer(); // not with each screen that takes the garage's place: a loan goes on meanwhile
    cachedCarDetails.clear();
    if (Car()) ChangeNumberPlateInputFeild(); // one that was not saved comes off the car
    ClearAddOnCells();
    carPagelistManager->Clear(false);
    for (const std::string& key : std::exchange(Data().myCarsList, {})) GameManager::instance->RemoveGarageSpritesKey(key);
    PlayScreenSounds(ScreenName::MainMenu);
    if (MainScreen* menu = Menu()) menu->OnChangeScene(Scenes::Skydashrs_X);
    const Action finish = [customAction = std::move(customAction)] {
        if (customAction) customAction();
        ShowInterstitialAd();
    };
    UnloadGarageScene(false, [this, finish] {
        NextScreen(ScreenName::MainMenu);
        OnGarageSceneUnloaded();
        if (Data().CarToRaceWith() != Data().selectedCarDetails) RestoreOwnedCar(finish);
        else finish();
    });
}

// The menu, and a friend's lobby, show a car that can be raced with.
void Garage_CarSelection::RestoreOwnedCar(Action onDone) {
    ScreensManager::instance->ShowLoading(false);
    if (CarMaker* shown = Maker()) shown->RemoveCar();
    Data().UpdateCarDetails(std::string(Data().CachedCarDetailsDump));
    ScreensManager::instance->LoadCarInLandingScreen(WhileAlive(this, Action([this, onDone]() mutable {
                                                                    if (const CarMaker* maker = Maker(); maker && maker->carGO)
                                                                        ManageScenes::MoveObjectToScene(*maker->carGO, landing);
                                                                    ScreensManager::instance->HideLoading();
                                                                    CallOnce(onDone);
                                                                })));
}

void Garage_CarSelection::LeaveAfterFailure() {
    if (MainScreen* menu = Menu()) menu->LeaveGarage();
}

} // namespace zento
