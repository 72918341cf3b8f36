#include "engine/data/Preferences.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/CarSelectionItem.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/garage/NewerCar.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>
#include <tuple>

// The list of cars, and the selected car: requesting its record, building it, and keeping it up to date.
namespace zento {

static GameDataManager& Data() { return *GameDataManager::instance; }
static std::string FormValueOf(AssetType type) { return std::to_string(int(type)); }

// ---- the selected car ----

CarDetails* Garage_CarSelection::SelectedCar() const { return GameDataManager::instance ? Data().selectedCarDetails.get() : nullptr; }
CarMaker* Garage_CarSelection::SelectedCarMaker() const { return GameDataManager::instance ? Data().selectedCarMaker.get() : nullptr; }

const OwnedUnits* Garage_CarSelection::SelectedListItem() const {
    const int index = carPagelistManager->SelectedIndex();
    return index >= 0 && index < int(carItemsList.size()) ? &carItemsList[size_t(index)] : nullptr;
}

// Returns true if the selected car doesn't belong to the player yet, but can be bought or claimed.
bool Garage_CarSelection::CanBuyOrClaimCar() const {
    const CarDetails* car = SelectedCar();
    if (!car) return false;
    return car->unit_status == CarTypeEnum::IsLocked || car->unit_status == CarTypeEnum::GuestUserFreeCar || car->unit_status == CarTypeEnum::IsSpinCar;
}

bool Garage_CarSelection::CanChangePlate() const {
    const CarDetails* car = SelectedCar();
    return car && (car->n_plate.changeStatus == "Y" || car->n_plate.changeStatus == "y");
}

// Returns everything about the car's appearance that can change in the garage. Two results are equal if the car looks the same.
static std::string AppearanceOf(const CarDetails& car) {
    const Value record = WriteRecord(car);
    std::string appearance = WriteJson(record["repair"]["b"]["v"]);
    for (const char* part : {"n_plate", "accr", "wp_id", "upgr_visualization"}) appearance += WriteJson(record[part]);
    return appearance;
}

// Returns true if this car is in the 3D scene and looks as its record says.
bool Garage_CarSelection::IsShownAndUpToDate(const std::string& unitID, AssetType carType) const {
    const bool mayLookDifferent = !appearanceBeforeFailedRequest.empty();
    const CarMaker* maker = SelectedCarMaker();
    if (mayLookDifferent || !maker || !maker->isCarBuilt || !maker->carDetails) return false;
    return maker->carDetails->unit_id == unitID && maker->carDetails->tradeable_type == carType;
}

// ---- opening the garage ----

void Garage_CarSelection::Initialize(AssetType requiresType, Action onComplete) {
    initialized = false;
    cameraPivot->ToggleCarOrGarageRotation(true);
    // Reset the buttons: the player may have been logged out while one of them was showing its progress.
    for (const auto& button : {carXpUpgradesBtnAnim, bodyRepairBtnAnim, tyreRepairBtnAnim, tuneUpBtnAnim}) ResetWorkshopButton(*button, false);
    ScreensManager::instance->ShowLoading(false);
    const CarListLoaded onListLoaded = [this, requiresType, onComplete](bool isSuccess, int, const std::string& errorMsg) mutable {
        cameraPivot->ToggleCarOrGarageRotation(false);
        if (!isSuccess) {
            OnInitializeFailed(requiresType, errorMsg, std::move(onComplete));
            return;
        }
        HighlightAssetTab(requiresType);
        CallOnce(onComplete);
        if (!carReloadingAtShow) ScreensManager::instance->HideLoading();
    };
    FetchNewDataFromServer(requiresType, onListLoaded);
}

void Garage_CarSelection::OnInitializeFailed(AssetType requiresType, const std::string& errorMsg, Action onComplete) {
    const bool hasNoMarketCars = !errorMsg.empty() && requiresType == AssetType::TradableCars;
    if (hasNoMarketCars) {
        Initialize(AssetType::NonTradableCars, std::move(onComplete));
        return;
    }
    ScreensManager::instance->HideLoading();
    if (errorMsg.empty()) LeaveGarage();
    else PopupManager::instance->ShowPopup(this, errorMsg, "ALERT", "OK", {}, false, [this] { LeaveGarage(); });
}

// Highlights the tab "Cars" or "Market". Only the market has a button to refresh its cars.
void Garage_CarSelection::HighlightAssetTab(AssetType assetType) {
    const bool isMarket = assetType == AssetType::TradableCars;
    CustomToggle& selectedTab = isMarket ? *buttons.tradeableToggle : *buttons.nonTradeableToggle;
    CustomToggle& otherTab = isMarket ? *buttons.nonTradeableToggle : *buttons.tradeableToggle;
    selectedTab.SetOnWithoutNotify(true);
    otherTab.SetOnWithoutNotify(false);
    buttons.refreshGarageBtn->object.SetActive(isMarket);
    buttons.refreshGarageBtn->SetInteractable(canGarageRefresh);
}

// ---- the list ----

// Requests the list of cars of this type. Also requests the garages and the selected car's record.
void Garage_CarSelection::FetchNewDataFromServer(AssetType requiresType, CarListLoaded onComplete) {
    GameManager::instance->isErrorShownOnAddressable = false;
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { FetchNewDataFromServer(requiresType, onComplete); }, [onComplete] { onComplete(false, 0, {}); });
    const FormFields form{{"asset_type", FormValueOf(requiresType)}, {"refresh_garage", garageRefresh ? "True" : "False"}};
    network.GetApiData(this, "get_garagedetails", form, [=, this](const ResponseData* reply) { OnCarListReceived(reply->jObject, onComplete); });
}

void Garage_CarSelection::OnCarListReceived(const Value& reply, const CarListLoaded& onComplete) {
    if (garageRefresh) {
        garageRefresh = false;
        StartRefreshCoolDown(reply["grg_refresh_interval"].ToInt());
    }
    backCoolDown.StartCoolDown();
    std::vector<OwnedUnits> units;
    ReadRecord(reply["owned_units"], units, "get_garagedetails");
    if (units.empty()) {
        onComplete(false, 0, reply["msg"].ToText());
        return;
    }

    DiscardCarPictures();
    buttons.changeNUmPlate_CusBtn->object.SetActive(false);
    PreviousSelectedIndex = -1;
    owned_units = std::move(units);
    owned_garage.clear();
    ReadRecord(reply["grg_unlocked"], owned_garage, "get_garagedetails");

    // If the player's garage isn't unlocked any more, continue in the built-in garage.
    const bool hasLostGarage = !IsGarageUnlocked(Data().CurrentGarageScene());
    if (hasLostGarage) Data().playerData->_currentGarageScene = 0;
    Data().tempGarageScene = Data().CurrentGarageScene();
    if (hasLostGarage) UnloadGarageScene(true, [this] { LoadGarageScene(0); });

    const std::string selectedUnitId = reply["selected_car"].ToText();
    const auto selectedUnit = std::ranges::find(owned_units, selectedUnitId, &OwnedUnits::unit_id);
    const int selectedIndex = selectedUnit == owned_units.end() ? 0 : int(selectedUnit - owned_units.begin());
    // If the player can't race with the selected car, the reply also contains the car that they race with instead.
    if (reply["own_car"].IsObject()) Data().CachedCarDetailsDump = WriteJson(reply["own_car"]);
    if (reply["car_details"].IsObject()) StoreSelectedCar(selectedUnitId, reply["car_details"]);

    FillCarList(selectedIndex);
    CreateListCells([this, onComplete] {
        onComplete(true, int(carItemsList.size()), {});
        ShowInitialCar();
    });
}

// Shows the selected car of a new list. From then on, the car changes with the selection in the list.
void Garage_CarSelection::ShowInitialCar() {
    OnSelectedTheCar(carPagelistManager->SelectedIndex(), true);
    initialized = true;
    carPagelistManager->OnSelectedIndexChanged.Add(this, [this](int index) { OnSelectedTheCar(index, false); });
}

// Removes the downloaded pictures of the cars from memory.
void Garage_CarSelection::DiscardCarPictures() {
    const std::vector<std::string> pictureKeys = std::exchange(Data().myCarsList, {});
    for (const std::string& key : pictureKeys) GameManager::instance->RemoveGarageSpritesKey(key);
}

// Disables the market's refresh button for some time.
void Garage_CarSelection::StartRefreshCoolDown(int seconds) {
    canGarageRefresh = false;
    buttons.refreshGarageBtn->SetInteractable(false);
    refreshGarageTimer = TimerKey(TimerEventType::GarageRefresh);
    const auto onEnd = [this] {
        canGarageRefresh = true;
        refreshGarageTimer.clear();
        buttons.refreshGarageBtn->SetInteractable(true);
    };
    EventTimer::instance->RegisterForTimer(refreshGarageTimer, seconds, {}, onEnd, this);
}

// Fills the list with owned_units. The list supports several pages, but all cars are on one page.
void Garage_CarSelection::FillCarList(int selectedIndex) {
    PaginatedResueScrollList& list = *carPagelistManager;
    list.Clear(false);
    carItemsList.clear();
    constexpr int maxPages = 1000;
    const int carCount = int(owned_units.size());
    pager = ListPagerHelper(carCount, selectedIndex, carCount, maxPages);
    list.SetCanLoadRightOrBottom(true);
    list.SetCanLoadLeftOrTop(true);
    list.PageSize = pager.PageSize;
    list.TotalPages = pager.TotalPages;
    list.StartPage = pager.StartPage;
    list.EndPage = pager.EndPage;
    list.SetNextPage(pager.CurrentPage + 1);
    list.SetPrevPage(pager.CurrentPage - 1);
    AppendPage(pager.CurrentPage);
    list.SetSelectedIndexWithoutNotify(pager.SelectedItemIndex);
}

std::vector<OwnedUnits> Garage_CarSelection::UnitsOnPage(int page) const {
    std::vector<OwnedUnits> units;
    for (const int index : pager.GetPageData(page)) units.push_back(owned_units[size_t(index)]);
    return units;
}

// Adds the cars of a page at the end of the list. Returns their number.
int Garage_CarSelection::AppendPage(int page) {
    const std::vector<OwnedUnits> units = UnitsOnPage(page);
    carItemsList.insert(carItemsList.end(), units.begin(), units.end());
    return int(units.size());
}

// Adds the cars of a page at the beginning of the list. Returns their number.
int Garage_CarSelection::PrependPage(int page) {
    const std::vector<OwnedUnits> units = UnitsOnPage(page);
    carItemsList.insert(carItemsList.begin(), units.begin(), units.end());
    return int(units.size());
}

// Adds the next or the previous page to the list, if there is one. Returns the number of cars on it.
int Garage_CarSelection::LoadPage(bool isNext) {
    PaginatedResueScrollList& list = *carPagelistManager;
    if (isNext) {
        const int nextPage = list.NextPage();
        const int carCount = list.CanLoadRightOrBottom() ? AppendPage(nextPage) : 0;
        list.SetNextPage(nextPage + 1);
        return carCount;
    }
    const int previousPage = list.PrevPage();
    const int carCount = list.CanLoadLeftOrTop() ? PrependPage(previousPage) : 0;
    list.SetPrevPage(previousPage - 1);
    PreviousSelectedIndex += carCount;
    return carCount;
}

void Garage_CarSelection::CreateListCells(Action onReady) {
    PaginatedResueScrollList& list = *carPagelistManager;
    list.SetNextPreClickedAction([this](bool isNext) { SelectInList(carPagelistManager->SelectedIndex() + (isNext ? 1 : -1)); });
    list.OnPagingChanged.Add(this, [this](bool isNext, const FetchComplete& onLoaded) {
        const int carCount = LoadPage(isNext);
        onLoaded(carCount, isNext);
    });
    list.SetOnInstantiateAction([this](ICell& cell) {
        if (auto* item = dynamic_cast<CarSelectionItem*>(&cell)) item->init(defaultSprite.value, carSelectionToggleGrp, carPagelistManager);
    });
    list.SetOnClearAction([](SceneObject* cell) { World::Destroy(cell); });
    list.InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), WhileAlive(this, std::move(onReady)));
}

void Garage_CarSelection::SetCellData(ICell& cell, int index) {
    if (index >= int(carItemsList.size())) return;
    cell.ConfigureCell(index, carItemsList[size_t(index)], [this, index] { carPagelistManager->SetSelectedIndex(index); });
}

// Scrolls to a car in the list and then selects it, which calls OnSelectedTheCar.
void Garage_CarSelection::SelectInList(int index) { carPagelistManager->StartRoutine(carPagelistManager->SetSelectedItemToOn(index)); }

// ---- the tabs "Cars" and "Market" ----

void Garage_CarSelection::OnNonTradeableAssetSelected(bool isOn) {
    if (!isOn || !SelectedCar()) return;
    if (SelectedCar()->tradeable_type != AssetType::NonTradableCars) FetchDataOnCarAssetTypeChanged(AssetType::NonTradableCars);
}

void Garage_CarSelection::OnTradeableAssetSelected(bool isOn) {
    if (!isOn) return;
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OnClick_TradableCarSelection(); // asks guests to sign in
    if (IsGuest()) {
        HighlightAssetTab(AssetType::NonTradableCars);
        return;
    }
    if (SelectedCar() && SelectedCar()->tradeable_type != AssetType::TradableCars) FetchDataOnCarAssetTypeChanged(AssetType::TradableCars);
}

void Garage_CarSelection::RefreshTradableAssetsData() {
    garageRefresh = true;
    FetchDataOnCarAssetTypeChanged(AssetType::TradableCars);
}

// Opens a tab and requests its cars.
void Garage_CarSelection::FetchDataOnCarAssetTypeChanged(AssetType assetType) {
    HighlightAssetTab(assetType);
    ScreensManager::instance->ShowLoading(false);
    FetchNewDataFromServer(assetType, [this, assetType](bool isSuccess, int, const std::string& errorMsg) {
        if (isSuccess) ShowNewCarList();
        else OnCarListFailed(assetType, errorMsg);
    });
}

void Garage_CarSelection::ShowNewCarList() {
    PreviousSelectedIndex = carPagelistManager->SelectedIndex();
    // If the car still has to be built, OnCarBuilt updates the panels.
    if (IsShownAndUpToDate(SelectedCar()->unit_id, SelectedCar()->tradeable_type)) UpdateGarageUIBasedOnCar();
    SelectInList(PreviousSelectedIndex);
}

void Garage_CarSelection::OnCarListFailed(AssetType assetType, const std::string& errorMsg) {
    ScreensManager::instance->HideLoading();
    if (errorMsg.empty()) {
        LeaveGarage();
        return;
    }
    const auto returnToOrdinaryCars = [this, assetType] {
        if (assetType != AssetType::TradableCars) return;
        // If the shown car was from the market, it is no longer available, and the other tab has to be loaded.
        const bool isMarketCarShown = SelectedCar() && SelectedCar()->tradeable_type == assetType;
        if (isMarketCarShown) FetchDataOnCarAssetTypeChanged(AssetType::NonTradableCars);
        else HighlightAssetTab(AssetType::NonTradableCars);
    };
    PopupManager::instance->ShowPopup(this, errorMsg, "ALERT", "OK", {}, false, returnToOrdinaryCars);
}

// ---- selecting a car ----

// Shows a car of the list. fromInit is true if the list has just been loaded and the player hasn't chosen the car.
void Garage_CarSelection::OnSelectedTheCar(int index, bool fromInit) {
    if (index < 0 || index >= int(carItemsList.size())) return;
    const OwnedUnits& unit = carItemsList[size_t(index)];
    if (unit.unit_id == unitIdBeingBuilt) return;
    PlayClickSound(SoundType::GarageCarSelection);

    const bool isRecordLoaded = SelectedCar() && SelectedCar()->unit_id == unit.unit_id;
    // After a failed request, the car's record is being requested again. Don't build the car from the old record meanwhile.
    const bool isRecordOutdated = !fromInit && !appearanceBeforeFailedRequest.empty() && isRecordLoaded;
    if (isRecordOutdated || IsShownAndUpToDate(unit.unit_id, unit.car_type)) {
        if (isAttributesOpened && !fromInit) EnableAttributesWindow(true);
        if (SelectedCar()->unit_id == unit.unit_id) SelectedCarMaker()->SetCarDetails(Data().selectedCarDetails);
        ScreensManager::instance->HideLoading();
        return;
    }

    carReloadingAtShow = fromInit;
    if (isRecordLoaded) OnClick_Car(unit.unit_id, unit.car_type); // the record came with the list
    else UpdateAsLastSelectedCar(index);
}

void Garage_CarSelection::UpdateAsLastSelectedCar(int index) {
    if (index < 0 || index >= int(carItemsList.size())) return;
    const OwnedUnits unit = carItemsList[size_t(index)];
    const auto cached = cachedCarDetails.find(unit.unit_id);
    const std::string cachedRecord = cached == cachedCarDetails.end() ? "" : cached->second;
    ScreensManager::instance->ShowLoading(!carReloadingAtShow);
    NetworkManager& network = *NetworkManager::instance;
    const auto onCancelled = [this] {
        ReselectPreviousCar();
        RefreshCarInBackground(); // the backend may have received the request and selected the other car
    };
    network.RegisterTimeOutErrorCallbacks(
        this, [this, index] { UpdateAsLastSelectedCar(index); }, onCancelled);
    const FormFields form{{"unit_id", unit.unit_id}, {"data_required", cachedRecord.empty() ? "1" : "0"}, {"car_type", FormValueOf(unit.car_type)}};
    network.GetApiData(this, "set_lastselectedcar", form,
                       [this, unitId = unit.unit_id, cachedRecord](const ResponseData* reply) { OnSelectionReply(unitId, cachedRecord, reply->jObject); });
}

void Garage_CarSelection::OnSelectionReply(const std::string& unitId, const std::string& cachedRecord, const Value& reply) {
    ScreensManager::instance->HideLoading();
    const Value& record = reply["car_details"];
    const bool isRecordMissing = cachedRecord.empty() && !record.IsObject();
    if (reply["response_code"].ToInt() != 1 || isRecordMissing) {
        PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), "Error", "OK", {}, false, [this] { ReselectPreviousCar(); });
        return;
    }
    if (cachedRecord.empty()) StoreSelectedCar(unitId, record);
    else Data().UpdateCarDetails(cachedRecord);
    UpdateShownCar();
}

// Selects the previous car in the list again, because the new one can't be shown.
void Garage_CarSelection::ReselectPreviousCar() {
    ScreensManager::instance->HideLoading();
    SelectInList(PreviousSelectedIndex);
}

// Tells the backend which car is selected, so that the player races with this car and finds it again after the race. This is necessary because
// a new list can show a car that the player hasn't chosen. The request is repeated until the backend has answered.
void Garage_CarSelection::ReportSelectedCar() {
    const auto car = Data().CarToRaceWith();
    if (!car) return;
    ++selectionReportCount;
    const auto onReply = [this, reportNumber = selectionReportCount](const ResponseData* reply) {
        const bool isLatestReport = reportNumber == selectionReportCount;
        if (!reply && isLatestReport) ReportSelectedCar();
    };
    const FormFields form{{"unit_id", car->unit_id}, {"data_required", "0"}, {"car_type", FormValueOf(car->tradeable_type)}};
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onReply, {.ignoreError = true, .callerRetries = true});
}

// Shows the selected car. Builds it unless it is already in the 3D scene.
void Garage_CarSelection::OnClick_Car(const std::string& unitID, AssetType carType) {
    UpdateStatusInList();
    if (IsShownAndUpToDate(unitID, carType)) {
        carReloadingAtShow = false;
        backCoolDown.StartCoolDown();
        SelectedCarMaker()->SetCarDetails(Data().selectedCarDetails); // the record may be newer than the builder's
        UpdateGarageUIBasedOnCar();
        return;
    }
    CloseOwnerDetailsIfOpen();
    constexpr Vector2 stripeStart{150, -85};
    lock.buyBtnStripe->SetAnchoredPosition(stripeStart);
    buyBtnStripeSq.Pause();
    PreviousSelectedIndex = carPagelistManager->SelectedIndex();
    ScreensManager::instance->ShowLoading(!carReloadingAtShow);
    ResetAddOns();
    unitIdBeingBuilt = unitID;
    BuildCar();
}

// ---- building the car ----

// Builds the selected car. The previous car stays visible until the new one is complete.
void Garage_CarSelection::BuildCar() {
    constexpr int retries = 2;
    constexpr float secondsBetweenRetries = 2;
    const std::shared_ptr<CarMaker> previousMaker = Data().selectedCarMaker;
    appearanceBeforeFailedRequest.clear();
    const auto maker = std::make_shared<CarMaker>();
    Data().selectedCarMaker = maker;
    maker->RegisterGlobalAction("Player").SetPremiumUser(Data().playerData->isPremiumUser).SetCarDetails(Data().selectedCarDetails);
    maker->SetRetry(retries, secondsBetweenRetries);
    maker->SetActioOnComplete(WhileAlive(this, [this, previousMaker](SceneObject& car) { OnCarBuilt(car, previousMaker.get()); }));
    maker->SetActioOnError(WhileAlive(this, [this, previousMaker](const std::string&, const std::string&) { OnBuildFailed(previousMaker); }));
    maker->BuildCar();
    backCoolDown.StartCoolDown();
}

void Garage_CarSelection::OnCarBuilt(SceneObject& car, CarMaker* previousMaker) {
    carReloadingAtShow = false;
    unitIdBeingBuilt.clear();
    const bool replacesFailedCar = !failedUnitIds.empty();
    failedUnitIds.clear();
    if (replacesFailedCar) carPagelistManager->ForceUpdateCellData(); // moves the highlight to the car that is shown now
    if (previousMaker) previousMaker->RemoveCar();
    car.transform.SetPosition(carPosition);
    ManageScenes::MoveObjectToScene(car, "Skydashrs_X");
    const bool isOnPodium = Data().tempGarageScene != 0;
    if (isOnPodium) cameraPivot->SetRotationToPodium(car);
    else cameraPivot->SetRotationToLocation();
    ScreensManager::instance->HideLoading();
    if (isAttributesOpened) EnableAttributesWindow(true);
    UpdateGarageUIBasedOnCar();
    UpdateInfoButton();
    UpdateEffectsSwitchVisibility(true);
    UpdateEffectsSwitchState();
}

void Garage_CarSelection::OnBuildFailed(const std::shared_ptr<CarMaker>& previousMaker) {
    carReloadingAtShow = false;
    cachedCarDetails.erase(unitIdBeingBuilt); // the record may be the cause, so request it again next time
    failedUnitIds.insert(unitIdBeingBuilt);
    unitIdBeingBuilt.clear();
    ScreensManager::instance->HideLoading();
    Data().selectedCarMaker = previousMaker;

    const auto retry = [this] { RetryBuild(); };
    const auto selectOtherCar = [this, previousMaker] { SelectCarInsteadOfFailedOne(previousMaker); };
    PopupManager& popups = *PopupManager::instance;
    const bool needsNewerGame = SelectedCar() && !IsModelSupported(*SelectedCar());
    if (needsNewerGame) {
        popups.ShowPopup(this, "Update the game to see this car.", "INFO", "OK", {}, false, selectOtherCar);
        return;
    }
    popups.ShowPopup(this, "This car could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, retry,
                     selectOtherCar);
}

void Garage_CarSelection::RetryBuild() {
    unitIdBeingBuilt = SelectedCar()->unit_id;
    ScreensManager::instance->ShowLoading(true);
    BuildCar();
}

// Selects the car that was shown before, or else the first one in the list that hasn't failed.
void Garage_CarSelection::SelectCarInsteadOfFailedOne(const std::shared_ptr<CarMaker>& previousMaker) {
    const auto hasNotFailed = [this](const OwnedUnits& unit) { return !failedUnitIds.contains(unit.unit_id); };
    const bool hasPreviousCar = previousMaker && previousMaker->isCarBuilt && previousMaker->carDetails;
    const std::string previousUnitId = hasPreviousCar ? previousMaker->carDetails->unit_id : "";
    auto unit = std::ranges::find(carItemsList, previousUnitId, &OwnedUnits::unit_id);
    if (unit == carItemsList.end() || !hasNotFailed(*unit)) unit = std::ranges::find_if(carItemsList, hasNotFailed);
    if (unit == carItemsList.end()) {
        LeaveGarage();
        return;
    }
    const int index = int(unit - carItemsList.begin());
    carPagelistManager->SetSelectedIndexWithoutNotify(index);
    carPagelistManager->ForceUpdateCellData();
    UpdateAsLastSelectedCar(index);
}

// ---- keeping the car's record up to date ----

void Garage_CarSelection::CacheCarDetails(const std::string& unitId, const std::string& carDetails) { cachedCarDetails[unitId] = carDetails; }

// Replaces the selected car's record by a new one from the backend. unitId is passed by value because callers may pass the id in the old
// record, and this function destroys that record.
void Garage_CarSelection::StoreSelectedCar(std::string unitId, const Value& record) {
    const std::string json = WriteJson(record);
    Data().UpdateCarDetails(json);
    StartChargeTimer();
    // On the last day of a loan, the record contains the remaining seconds. Don't cache such a record, because the seconds would soon be wrong.
    const CarStats& stats = SelectedCar()->stats;
    const bool hasRemainingSeconds = stats.inDays != "Y" && stats.remainingtime > 0;
    CacheCarDetails(unitId, hasRemainingSeconds ? "" : json);
}

// Updates all panels that describe the selected car.
void Garage_CarSelection::UpdateGarageUIBasedOnCar() {
    const CarDetails* car = SelectedCar();
    if (!car) return;
    panels.carName->SetText(LiteralText(car->car_name));
    UpdateStatsTexts();
    buttons.changeNUmPlate_CusBtn->SetText(car->n_plate.changeNumBtnTxt);
    buttons.changeNUmPlate_CusBtn->object.SetActive(CanChangePlate());
    UnitStatusForCars();
}

// Requests the selected car's record again after the backend has changed the car. The player can continue meanwhile. All cached records are
// discarded: cars of the same model share their blueprint cards, so they may have changed, too.
void Garage_CarSelection::RefreshCarInBackground() {
    const CarDetails* car = SelectedCar();
    if (!car) return;
    cachedCarDetails.clear();
    ++backgroundRefreshCount;
    const auto onReply = [this, unitId = car->unit_id, refreshNumber = backgroundRefreshCount](const ResponseData* reply) {
        const bool isLatestRefresh = refreshNumber == backgroundRefreshCount;
        if (!reply && !isLatestRefresh) return;
        // The request also selects the car on the backend. If the player has selected another car meanwhile, select that one again.
        const bool isStillSelected = SelectedCar() && SelectedCar()->unit_id == unitId;
        if (!reply || !isStillSelected || NetworkManager::instance->IsOutdated(reply->jObject)) {
            RefreshCarInBackground();
            return;
        }
        const Value& record = reply->jObject["car_details"];
        if (record.IsObject()) ApplyRefreshedCar(record);
    };
    const FormFields form{{"unit_id", car->unit_id}, {"data_required", "1"}, {"car_type", FormValueOf(car->tradeable_type)}};
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onReply, {.ignoreError = true, .callerRetries = true});
}

// Returns the values that the bars and buttons of the stats window depend on.
static auto StatsWindowValues(const CarDetails& car) {
    const auto& level = car.level;
    return std::tuple(level.c_lvl, level.percentage, level.c_s_btn, car.upgr.race_point, car.repair.body_repair.v, car.repair.tyre_repair.v);
}

void Garage_CarSelection::ApplyRefreshedCar(const Value& record) {
    const auto previousValues = StatsWindowValues(*SelectedCar());
    const CarTypeEnum previousStatus = SelectedCar()->unit_status;
    const bool couldBeClaimed = previousStatus == CarTypeEnum::IsSpinCar || previousStatus == CarTypeEnum::GuestUserFreeCar;
    StoreSelectedCar(SelectedCar()->unit_id, record);
    if (CarMaker* maker = SelectedCarMaker()) maker->SetCarDetails(Data().selectedCarDetails);

    // Don't update hidden panels. The end of the cinematic and the completion of another car also update the panels.
    const bool isDefaultViewVisible = object.IsActive() && m_GarageModeEnum == GarageModeEnum::DefaultView;
    const bool isUpdatedSoon = isUnlockingCar || !unitIdBeingBuilt.empty();
    if (!isDefaultViewVisible || isUpdatedSoon) return;

    const bool hasJustBeenClaimed = couldBeClaimed && SelectedCar()->unit_status == CarTypeEnum::Default;
    if (hasJustBeenClaimed) {
        SetInputBlocked(true);
        UpdateCarLockStatus();
        return;
    }
    UpdateShownCar();
    if (isAttributesOpened && StatsWindowValues(*SelectedCar()) != previousValues) EnableAttributesWindow(true);
    UpdatedChargeForSelectedCar();
}

// Updates the car and the panels from the selected car's record. Builds the car again only if it may look different now.
void Garage_CarSelection::UpdateShownCar() {
    const bool looksTheSame = appearanceBeforeFailedRequest == AppearanceOf(*SelectedCar());
    // Opening the stats window again would remove the race points that the player has assigned. Keep them if the car's stats haven't changed.
    const CarMaker* maker = SelectedCarMaker(); // still has the car's previous record after a failed request
    const bool hasPreviousStats = maker && maker->carDetails;
    const bool hasSameStats = looksTheSame && hasPreviousStats && StatsWindowValues(*maker->carDetails) == StatsWindowValues(*SelectedCar());
    const bool keepsStatsWindow = hasSameStats && HasAssignedPoints();
    if (looksTheSame) {
        appearanceBeforeFailedRequest.clear();
        ResetAddOns();
    }
    OnClick_Car(SelectedCar()->unit_id, SelectedCar()->tradeable_type);
    if (looksTheSame && isAttributesOpened && !keepsStatsWindow) EnableAttributesWindow(true);
}

// Requests the selected car's record again and updates all panels. The player has to wait.
void Garage_CarSelection::ReloadSelectedCar() {
    cachedCarDetails.clear();
    carReloadingAtShow = false;
    UpdateAsLastSelectedCar(carPagelistManager->SelectedIndex());
}

// Call this if a request that changes the car was refused or cancelled. The backend may have changed the car nevertheless.
void Garage_CarSelection::ReloadCarAfterFailedRequest() {
    if (appearanceBeforeFailedRequest.empty()) appearanceBeforeFailedRequest = AppearanceOf(*SelectedCar());
    ReloadSelectedCar();
}

} // namespace zento
