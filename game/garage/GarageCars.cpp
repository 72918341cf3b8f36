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
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"

#include <algorithm>
#include <tuple>

// The list of cars: loading it, choosing one, and building that.
namespace zento {

static GameDataManager& Data() { return *GameDataManager::instance; }
static std::string NumberOf(AssetType type) { return std::to_string(int(type)); }

CarDetails* Garage_CarSelection::Car() const { return GameDataManager::instance ? Data().selectedCarDetails.get() : nullptr; }
CarMaker* Garage_CarSelection::Maker() const { return GameDataManager::instance ? Data().selectedCarMaker.get() : nullptr; }

const OwnedUnits* Garage_CarSelection::SelectedUnit() const {
    const int index = carPagelistManager->SelectedIndex();
    return index >= 0 && index < int(carItemsList.size()) ? &carItemsList[size_t(index)] : nullptr;
}

bool Garage_CarSelection::IsNotOwned() const {
    const CarDetails* car = Car();
    return car &&
           (car->unit_status == CarTypeEnum::IsLocked || car->unit_status == CarTypeEnum::GuestUserFreeCar || car->unit_status == CarTypeEnum::IsSpinCar);
}

// As far as it can change here.
static std::string LookOf(const CarDetails& car) {
    const Value record = WriteRecord(car);
    std::string look = WriteJson(record["repair"]["b"]["v"]);
    for (const char* part : {"n_plate", "accr", "wp_id", "upgr_visualization"}) look += WriteJson(record[part]);
    return look;
}

bool Garage_CarSelection::IsShown(const std::string& unitID, AssetType carType) const {
    const CarMaker* maker = Maker();
    return lookBefore.empty() && maker && maker->isCarBuilt && maker->carDetails && maker->carDetails->unit_id == unitID &&
           maker->carDetails->tradeable_type == carType;
}

// ---- opening ----

void Garage_CarSelection::Initialize(AssetType requiresType, Action onComplete) {
    initialized = false;
    pivot->ToggleCarOrGarageRotation(true);
    for (const auto& button : {carXpUpgradesBtnAnim, bodyRepairBtnAnim, tyreRepairBtnAnim, tuneUpBtnAnim})
        ResetWork(*button, false); // the login may have ended during such work
    ScreensManager::instance->ShowLoading(false);
    FetchNewDataFromServer(requiresType, [this, requiresType, onComplete](bool isSuccess, int, const std::string& errorMsg) mutable {
        pivot->ToggleCarOrGarageRotation(false);
        if (!isSuccess) {
            const bool hasGone = !errorMsg.empty() && requiresType == AssetType::TradableCars; // the last of them, since it was chosen
            if (hasGone) return Initialize(AssetType::NonTradableCars, std::move(onComplete));
            ScreensManager::instance->HideLoading();
            if (errorMsg.empty()) return LeaveAfterFailure();
            return PopupManager::instance->ShowPopup(this, errorMsg, "ALERT", "OK", {}, false, [this] { LeaveAfterFailure(); });
        }
        ShowAssetType(requiresType);
        CallOnce(onComplete);
        if (!carReloadingAtShow) ScreensManager::instance->HideLoading();
    });
}

void Garage_CarSelection::ShowAssetType(AssetType type) {
    const bool isMarket = type == AssetType::TradableCars;
    (isMarket ? buttons.tradeableToggle : buttons.nonTradeableToggle)->SetOnWithoutNotify(true);
    (isMarket ? buttons.nonTradeableToggle : buttons.tradeableToggle)->SetOnWithoutNotify(false);
    buttons.refreshGarageBtn->object.SetActive(isMarket);
    buttons.refreshGarageBtn->SetInteractable(canGarageRefresh);
}

// ---- the list ----

void Garage_CarSelection::FetchNewDataFromServer(AssetType requiresType, ListLoaded onComplete) {
    GameManager::instance->isErrorShownOnAddressable = false;
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { FetchNewDataFromServer(requiresType, onComplete); }, [onComplete] { onComplete(false, 0, {}); });
    const FormFields form{{"asset_type", NumberOf(requiresType)}, {"refresh_garage", garageRefresh ? "True" : "False"}};
    network.GetApiData(this, "get_garagedetails", form, [=, this](const ResponseData* reply) { TakeList(reply->jObject, onComplete); });
}

void Garage_CarSelection::TakeList(const Value& reply, const ListLoaded& onComplete) {
    if (std::exchange(garageRefresh, false)) StartRefreshCoolDown(reply["grg_refresh_interval"].ToInt());
    backCoolDown.StartCoolDown();
    std::vector<OwnedUnits> units;
    ReadRecord(reply["owned_units"], units, "get_garagedetails");
    if (units.empty()) return onComplete(false, 0, reply["msg"].ToText());

    for (const std::string& key : std::exchange(Data().myCarsList, {})) GameManager::instance->RemoveGarageSpritesKey(key);
    buttons.changeNUmPlate_CusBtn->object.SetActive(false);
    PreviousSelectedIndex = -1;
    owned_units = std::move(units);
    owned_garage.clear();
    ReadRecord(reply["grg_unlocked"], owned_garage, "get_garagedetails");
    const bool hasLostPlace = !IsUnlocked(Data().CurrentGarageScene());
    if (hasLostPlace) Data().playerData->_currentGarageScene = 0;
    Data().tempGarageScene = Data().CurrentGarageScene();
    if (hasLostPlace) UnloadGarageScene(true, [this] { LoadGarage(0); });

    // One that is not in the list is as good as none.
    const std::string selected = reply["selected_car"].ToText();
    const auto found = std::ranges::find(owned_units, selected, &OwnedUnits::unit_id);
    const int index = found == owned_units.end() ? 0 : int(found - owned_units.begin());
    if (reply["own_car"].IsObject()) Data().CachedCarDetailsDump = WriteJson(reply["own_car"]); // the one before may have gone back
    if (reply["car_details"].IsObject()) TakeCarDetails(selected, reply["car_details"]);
    SetUpPages(index);
    SetUpList([this, onComplete] {
        onComplete(true, int(carItemsList.size()), {});
        OnSelectedTheCar(carPagelistManager->SelectedIndex(), true);
        initialized = true;
        carPagelistManager->OnSelectedIndexChanged.Add(this, [this](int chosen) { OnSelectedTheCar(chosen, false); });
    });
}

void Garage_CarSelection::StartRefreshCoolDown(int seconds) {
    canGarageRefresh = false;
    buttons.refreshGarageBtn->SetInteractable(false);
    refreshGarageTimer = TimerKey(TimerEventType::GarageRefresh);
    EventTimer::instance->RegisterForTimer(
        refreshGarageTimer, seconds, {},
        [this] {
            canGarageRefresh = true;
            refreshGarageTimer.clear();
            buttons.refreshGarageBtn->SetInteractable(true);
        },
        this);
}

// All of a player's cars are one page; the list could take them in several.
void Garage_CarSelection::SetUpPages(int selected) {
    PaginatedResueScrollList& list = *carPagelistManager;
    list.Clear(false);
    carItemsList.clear();
    constexpr int mostPages = 1000;
    const int count = int(owned_units.size());
    pager = ListPagerHelper(count, selected, count, mostPages);
    list.SetCanLoadRightOrBottom(true);
    list.SetCanLoadLeftOrTop(true);
    list.PageSize = pager.PageSize;
    list.TotalPages = pager.TotalPages;
    list.StartPage = pager.StartPage;
    list.EndPage = pager.EndPage;
    list.SetNextPage(pager.CurrentPage + 1);
    list.SetPrevPage(pager.CurrentPage - 1);
    AppendPage(pager.CurrentPage, true);
    list.SetSelectedIndexWithoutNotify(pager.SelectedItemIndex);
}

int Garage_CarSelection::AppendPage(int page, bool atEnd) {
    std::vector<OwnedUnits> units;
    for (const int item : pager.GetPageData(page)) units.push_back(owned_units[size_t(item)]);
    carItemsList.insert(atEnd ? carItemsList.end() : carItemsList.begin(), units.begin(), units.end());
    return int(units.size());
}

void Garage_CarSelection::SetUpList(Action onReady) {
    PaginatedResueScrollList& list = *carPagelistManager;
    list.SetNextPreClickedAction([this](bool isNext) { ChooseInList(carPagelistManager->SelectedIndex() + (isNext ? 1 : -1)); });
    list.OnPagingChanged.Add(this, [this](bool isNext, FetchComplete onLoaded) {
        PaginatedResueScrollList& pages = *carPagelistManager;
        const int page = isNext ? pages.NextPage() : pages.PrevPage();
        const bool isThere = isNext ? pages.CanLoadRightOrBottom() : pages.CanLoadLeftOrTop();
        const int added = isThere ? AppendPage(page, isNext) : 0;
        if (isNext) pages.SetNextPage(page + 1);
        else pages.SetPrevPage(page - 1);
        if (!isNext) PreviousSelectedIndex += added;
        onLoaded(added, isNext);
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

void Garage_CarSelection::ChooseInList(int index) { carPagelistManager->StartRoutine(carPagelistManager->SetSelectedItemToOn(index)); }

void Garage_CarSelection::CacheCarDetails(const std::string& unitId, const std::string& carDetails) { cachedCarDetails[unitId] = carDetails; }

// What the backend has just told of it.
void Garage_CarSelection::TakeCarDetails(const std::string& unitId, const Value& car) {
    const std::string text = WriteJson(car);
    Data().UpdateCarDetails(text);
    CountToNextCharge();
    const CarStats& stats = Car()->stats;
    const bool isLastDay = stats.inDays != "Y" && stats.remainingtime > 0; // of its loan: the seconds that are told are soon wrong
    CacheCarDetails(unitId, isLastDay ? "" : text);
}

// ---- ordinary cars, and those of the market ----

void Garage_CarSelection::OnNonTradeableAssetSelected(bool isOn) {
    if (isOn && Car() && Car()->tradeable_type != AssetType::NonTradableCars) FetchDataOnCarAssetTypeChanged(AssetType::NonTradableCars);
}

void Garage_CarSelection::OnTradeableAssetSelected(bool isOn) {
    if (!isOn) return;
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OnClick_TradableCarSelection(); // asks guests to sign in
    if (IsGuest()) return ShowAssetType(AssetType::NonTradableCars);
    if (Car() && Car()->tradeable_type != AssetType::TradableCars) FetchDataOnCarAssetTypeChanged(AssetType::TradableCars);
}

void Garage_CarSelection::RefreshTradableAssetsData() {
    garageRefresh = true;
    FetchDataOnCarAssetTypeChanged(AssetType::TradableCars);
}

void Garage_CarSelection::FetchDataOnCarAssetTypeChanged(AssetType assetType) {
    ShowAssetType(assetType);
    ScreensManager::instance->ShowLoading(false);
    FetchNewDataFromServer(assetType, [this, assetType](bool isSuccess, int, const std::string& errorMsg) {
        if (isSuccess) {
            PreviousSelectedIndex = carPagelistManager->SelectedIndex();
            if (IsShown(Car()->unit_id, Car()->tradeable_type)) UpdateGarageUIBasedOnCar(); // else once it is built
            ChooseInList(PreviousSelectedIndex);
            return;
        }
        ScreensManager::instance->HideLoading();
        if (errorMsg.empty()) return LeaveAfterFailure();
        PopupManager::instance->ShowPopup(this, errorMsg, "ALERT", "OK", {}, false, [this, assetType] {
            if (assetType != AssetType::TradableCars) return;
            if (Car() && Car()->tradeable_type == assetType) FetchDataOnCarAssetTypeChanged(AssetType::NonTradableCars); // the shown one has gone
            else ShowAssetType(AssetType::NonTradableCars);                                                              // whose list is still there
        });
    });
}

// ---- choosing a car ----

void Garage_CarSelection::OnSelectedTheCar(int index, bool fromInit) {
    if (index < 0 || index >= int(carItemsList.size())) return;
    const OwnedUnits& unit = carItemsList[size_t(index)];
    if (unit.unit_id == unitBeingBuilt) return;
    PlayClickSound(SoundType::GarageCarSelection);
    const bool isNewsAwaited = !fromInit && !lookBefore.empty() && Car() && Car()->unit_id == unit.unit_id; // built now, it would look as before
    if (isNewsAwaited || IsShown(unit.unit_id, unit.car_type)) {
        if (isAttributesOpened && !fromInit) EnableAttributesWindow(true); // else whoever shows the list chooses it once more
        if (Car()->unit_id == unit.unit_id) Maker()->SetCarDetails(Data().selectedCarDetails);
        return ScreensManager::instance->HideLoading();
    }
    carReloadingAtShow = fromInit;
    if (Car() && Car()->unit_id == unit.unit_id) OnClick_Car(unit.unit_id, unit.car_type); // it came with the list
    else UpdateAsLastSelectedCar(index);
}

void Garage_CarSelection::UpdateAsLastSelectedCar(int index) {
    if (index < 0 || index >= int(carItemsList.size())) return;
    const OwnedUnits unit = carItemsList[size_t(index)];
    const auto cached = cachedCarDetails.find(unit.unit_id);
    const std::string known = cached == cachedCarDetails.end() ? "" : cached->second;
    ScreensManager::instance->ShowLoading(!carReloadingAtShow);
    NetworkManager& network = *NetworkManager::instance;
    const auto stayWithShown = [this] {
        KeepShownCar();
        FetchCarQuietly(); // the backend may have changed it, or have the other one chosen
    };
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { UpdateAsLastSelectedCar(index); }, stayWithShown);
    const FormFields form{{"unit_id", unit.unit_id}, {"data_required", known.empty() ? "1" : "0"}, {"car_type", NumberOf(unit.car_type)}};
    network.GetApiData(this, "set_lastselectedcar", form, [=, this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const Value& car = reply->jObject["car_details"];
        if (reply->jObject["response_code"].ToInt() != 1 || (known.empty() && !car.IsObject()))
            return PopupManager::instance->ShowPopup(this, reply->jObject["msg"].ToText(), "Error", "OK", {}, false, [this] { KeepShownCar(); });
        if (known.empty()) TakeCarDetails(unit.unit_id, car);
        else Data().UpdateCarDetails(known);
        ShowTakenCar();
    });
}

// A list shows a car that nobody has chosen yet: whoever goes on from here drives it, and finds it again after the race.
void Garage_CarSelection::ReportSelectedCar() {
    const auto car = Data().CarToRaceWith();
    if (!car) return;
    const auto onReply = [this, number = ++selectionReports](const ResponseData* reply) {
        if (!reply && number == selectionReports) ReportSelectedCar();
    };
    const FormFields form{{"unit_id", car->unit_id}, {"data_required", "0"}, {"car_type", NumberOf(car->tradeable_type)}};
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onReply, {.ignoreError = true, .callerRetries = true});
}

// Built anew only if it may look different.
void Garage_CarSelection::ShowTakenCar() {
    const bool looksAsBefore = lookBefore == LookOf(*Car());
    if (looksAsBefore) {
        lookBefore.clear();
        DropAddOns();
    }
    OnClick_Car(Car()->unit_id, Car()->tradeable_type);
    if (looksAsBefore && isAttributesOpened) EnableAttributesWindow(true);
}

// The choice in the list goes back to it.
void Garage_CarSelection::KeepShownCar() {
    ScreensManager::instance->HideLoading();
    ChooseInList(PreviousSelectedIndex);
}

void Garage_CarSelection::OnClick_Car(const std::string& unitID, AssetType carType) {
    ShowStatusInList();
    if (IsShown(unitID, carType)) {
        carReloadingAtShow = false;
        backCoolDown.StartCoolDown();
        Maker()->SetCarDetails(Data().selectedCarDetails); // it may be a newer record
        return UpdateGarageUIBasedOnCar();
    }
    CloseOwnerDetails();
    constexpr Vector2 stripeStart{150, -85};
    lock.buyBtnStripe->SetAnchoredPosition(stripeStart);
    buyBtnStripeSq.Pause();
    PreviousSelectedIndex = carPagelistManager->SelectedIndex();
    ScreensManager::instance->ShowLoading(!carReloadingAtShow);
    DropAddOns();
    unitBeingBuilt = unitID;
    BuildCar();
}

// ---- building it; the old one stays until then ----

void Garage_CarSelection::BuildCar() {
    constexpr int attempts = 2;
    constexpr float secondsBetween = 2;
    const std::shared_ptr<CarMaker> old = Data().selectedCarMaker;
    lookBefore.clear();
    const auto maker = Data().selectedCarMaker = std::make_shared<CarMaker>();
    maker->RegisterGlobalAction("Player").SetPremiumUser(Data().playerData->isPremiumUser).SetCarDetails(Data().selectedCarDetails);
    maker->SetRetry(attempts, secondsBetween);
    maker->SetActioOnComplete(WhileAlive(this, [this, old](SceneObject& car) { OnCarBuilt(car, old.get()); }));
    maker->SetActioOnError(WhileAlive(this, [this, old](const std::string&, const std::string&) { OnBuildFailed(old); }));
    maker->BuildCar();
    backCoolDown.StartCoolDown();
}

void Garage_CarSelection::OnCarBuilt(SceneObject& car, CarMaker* old) {
    carReloadingAtShow = false;
    unitBeingBuilt.clear();
    if (!std::exchange(unbuildable, {}).empty()) carPagelistManager->ForceUpdateCellData(); // it stands in for another
    if (old) old->RemoveCar();
    car.transform.SetPosition(carPlace);
    ManageScenes::MoveObjectToScene(car, "Skydashrs_X");
    if (Data().tempGarageScene != 0) pivot->SetRotationToPodium(car);
    else pivot->SetRotationToLocation();
    ScreensManager::instance->HideLoading();
    if (isAttributesOpened) EnableAttributesWindow(true);
    UpdateGarageUIBasedOnCar();
    ShowInfoButton(m_GarageModeEnum == GarageModeEnum::DefaultView);
    ShowEffectsSwitch(true);
    ReadEffectsSwitch();
}

void Garage_CarSelection::OnBuildFailed(const std::shared_ptr<CarMaker>& old) {
    carReloadingAtShow = false;
    cachedCarDetails.erase(unitBeingBuilt); // its record may be at fault: the next try has a new one
    unbuildable.insert(std::exchange(unitBeingBuilt, {}));
    ScreensManager::instance->HideLoading();
    Data().selectedCarMaker = old;
    const auto again = [this] {
        unitBeingBuilt = Car()->unit_id;
        ScreensManager::instance->ShowLoading(true);
        BuildCar();
    };
    const auto showAnother = [this, old] { // the old one if possible
        const auto canBeShown = [this](const OwnedUnits& unit) { return !unbuildable.contains(unit.unit_id); };
        const std::string shown = old && old->isCarBuilt && old->carDetails ? old->carDetails->unit_id : "";
        auto next = std::ranges::find(carItemsList, shown, &OwnedUnits::unit_id);
        if (next == carItemsList.end() || !canBeShown(*next)) next = std::ranges::find_if(carItemsList, canBeShown);
        if (next == carItemsList.end()) return LeaveAfterFailure();
        const int index = int(next - carItemsList.begin());
        carPagelistManager->SetSelectedIndexWithoutNotify(index);
        carPagelistManager->ForceUpdateCellData();
        UpdateAsLastSelectedCar(index);
    };
    if (Car() && !IsModelSupported(*Car()))
        return PopupManager::instance->ShowPopup(this, "Update the game to see this car.", "INFO", "OK", {}, false, showAnother);
    PopupManager::instance->ShowPopup(this, "This car could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false,
                                      again, showAnother);
}

// ---- what is told of it ----

bool Garage_CarSelection::HasPlateToChange() const { return Car() && (Car()->n_plate.changeStatus == "Y" || Car()->n_plate.changeStatus == "y"); }

void Garage_CarSelection::UpdateGarageUIBasedOnCar() {
    const CarDetails* car = Car();
    if (!car) return;
    panels.carName->SetText(LiteralText(car->car_name));
    ShowWindowTexts();
    buttons.changeNUmPlate_CusBtn->SetText(car->n_plate.changeNumBtnTxt);
    buttons.changeNUmPlate_CusBtn->object.SetActive(HasPlateToChange());
    UnitStatusForCars();
}

// The backend has changed the car: what was told of it before must not come back, and races take the new values. Others may
// have changed with it, since the cards of a model are for all cars of it.
void Garage_CarSelection::FetchCarQuietly() {
    const CarDetails* car = Car();
    if (!car) return;
    cachedCarDetails.clear();
    const auto onReply = [this, unit = car->unit_id, number = ++carFetches](const ResponseData* reply) {
        if (!reply && number != carFetches) return;           // the latest goes on asking
        const bool isShown = Car() && Car()->unit_id == unit; // else this may have chosen it again
        if (!reply || !isShown || NetworkManager::instance->IsOutdated(reply->jObject)) return FetchCarQuietly();
        if (const Value& record = reply->jObject["car_details"]; record.IsObject()) TakeChangedCar(record);
    };
    const FormFields form{{"unit_id", car->unit_id}, {"data_required", "1"}, {"car_type", NumberOf(car->tradeable_type)}};
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onReply, {.ignoreError = true, .callerRetries = true});
}

// What the window shows by bars, and buttons that may be off.
static auto WorkLeft(const CarDetails& car) {
    const auto& level = car.level;
    return std::tuple(level.c_lvl, level.percentage, level.c_s_btn, car.upgr.race_point, car.repair.body_repair.v, car.repair.tyre_repair.v);
}

void Garage_CarSelection::TakeChangedCar(const Value& record) {
    const auto workBefore = WorkLeft(*Car());
    const bool wasPromised = Car()->unit_status == CarTypeEnum::IsSpinCar || Car()->unit_status == CarTypeEnum::GuestUserFreeCar;
    TakeCarDetails(Car()->unit_id, record);
    if (CarMaker* maker = Maker()) maker->SetCarDetails(Data().selectedCarDetails);
    const bool isShownSoon = isUnlockingCar || !unitBeingBuilt.empty();
    if (!object.IsActive() || isShownSoon || m_GarageModeEnum != GarageModeEnum::DefaultView) return;
    if (wasPromised && Car()->unit_status == CarTypeEnum::Default) {
        SetUnlockBlocker(true);
        return UpdateCarLockStatus();
    }
    ShowTakenCar();
    if (isAttributesOpened && WorkLeft(*Car()) != workBefore) EnableAttributesWindow(true);
    UpdatedChargeForSelectedCar();
}

// The same, and the panels follow.
void Garage_CarSelection::RefreshCar() {
    cachedCarDetails.clear();
    carReloadingAtShow = false;
    UpdateAsLastSelectedCar(carPagelistManager->SelectedIndex());
}

// A request was refused, or given up: what it has done to the car nevertheless, only the backend knows.
void Garage_CarSelection::AskForAllAnew() {
    if (lookBefore.empty()) lookBefore = LookOf(*Car());
    RefreshCar();
}

} // namespace zento
