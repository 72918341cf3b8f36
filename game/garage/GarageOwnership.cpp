#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"

// Buying and claiming cars, buying garages, cars on loan, and cars that the player has rented out.
namespace zento {

static constexpr int secondsPerHour = 3600;

static GameDataManager& Data() { return *GameDataManager::instance; }

static void SetX(UiRect& rect, float x) { rect.SetAnchoredPosition({x, rect.AnchoredPosition().y}); }
static void SetY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }

static void ShowRefusal(const Value& reply) {
    const std::string message = reply["msg"].ToText();
    if (!message.empty()) PopupManager::instance->ShowPopup(message, "INFO", "OK");
}

// ---- panels for each kind of ownership ----

// Shows the panels and buttons that match the selected car's ownership status.
void Garage_CarSelection::UnitStatusForCars() {
    const CarDetails* car = SelectedCar();
    if (!car) return;
    ResetStripePos();
    StopExpiryTimer();
    const CarTypeEnum status = car->unit_status;
    panels.loanPanel->object.SetActive(status == CarTypeEnum::OnLoan);
    panels.ownerPanel->object.SetActive(status == CarTypeEnum::RentedOut);
    panels.soldOut->SetActive(status == CarTypeEnum::SoldOut);
    const bool canDrive = status == CarTypeEnum::Default || status == CarTypeEnum::OnLoan || status == CarTypeEnum::RentedIn;
    buttons.changeNUmPlate_CusBtn->SetInteractable(canDrive);
    buttons.raceBtn->SetInteractable(canDrive);
    SetLockAndBuyButtonVisible(CanBuyOrClaimCar() && m_GarageModeEnum == GarageModeEnum::DefaultView);

    switch (status) {
    case CarTypeEnum::OnLoan: LoanInfoUIUpdate(); break;
    case CarTypeEnum::RentedOut: OwerInfoUIUpdate(); break;
    case CarTypeEnum::IsLocked: SetBuyButtonTexts("BUY", FindPurchaseType()); break;
    case CarTypeEnum::GuestUserFreeCar: SetBuyButtonTexts("CLAIM", "SIGNUP BONUS"); break;
    case CarTypeEnum::IsSpinCar: SetBuyButtonTexts("CLAIM", "SPIN NOW"); break;
    default: break;
    }
}

void Garage_CarSelection::SetBuyButtonTexts(const std::string& caption, const std::string& price) {
    lock.buy_Txt->SetText(caption);
    lock.buyCarPrize_Txt->SetText(price);
}

// Shows or hides the padlock and the buy button. While they are visible, the buttons for the player's own cars are hidden.
void Garage_CarSelection::SetLockAndBuyButtonVisible(bool isVisible) {
    if (m_GarageModeEnum == GarageModeEnum::DefaultView) {
        buttons.eye_Toggle->object.SetActive(!isVisible);
        buttons.garageEditBtn->object.SetActive(!isVisible);
    }
    buttons.raceBtn->object.SetActive(!isVisible);
    BuyButtonIn(isVisible);

    constexpr float slideDuration = 0.2f;
    UiRect& lockPanel = *lock.lockPanel_Rect;
    lockSlide.Stop();
    if (isVisible) lockPanel.object.SetActive(true);
    lockSlide = TweenAnchoredPosition(lockPanel, Axis::X, isVisible ? 0 : lockHiddenX, slideDuration);
    lockSlide.Then([this, &lockPanel, isVisible] {
        if (isVisible) {
            for (Sequence& loop : lockLoops) loop.Restart();
        } else {
            lockPanel.object.SetActive(false);
        }
    });
}

// ---- animations of the padlock ----

// Lets an arrowhead appear and disappear at these times of the loop, in seconds.
static void AddArrowheadFades(Sequence& loop, Picture& arrowhead, float appearTime, float disappearTime) {
    constexpr float fadeDuration = 0.3f;
    loop.Insert(appearTime, TweenAlpha(arrowhead, 1, fadeDuration));
    loop.Insert(disappearTime, TweenAlpha(arrowhead, 0, fadeDuration));
}

static void AddStripMove(Sequence& loop, UiRect& strip, float startTime, float endY, float duration) {
    loop.Insert(startTime, TweenAnchoredPosition(strip, Axis::Y, endY, duration).Eased(Ease::Linear));
}

static void AnimateFirstStrip(Sequence& loop, const std::vector<Ref<UiRect>>& strips, const std::vector<Ref<Picture>>& arrowheads, float endY) {
    AddStripMove(loop, *strips[0], 0, endY, 3);
    AddArrowheadFades(loop, *arrowheads[0], 0, 1.5f);
    AddArrowheadFades(loop, *arrowheads[1], 1, 2.1f);
    AddArrowheadFades(loop, *arrowheads[2], 1.2f, 2.4f);
}

static void AnimateOtherStrips(Sequence& loop, const std::vector<Ref<UiRect>>& strips, const std::vector<Ref<Picture>>& arrowheads, float secondStripEndY) {
    constexpr float thirdStripEndY = 90;
    AddStripMove(loop, *strips[1], 0, secondStripEndY, 2);
    AddArrowheadFades(loop, *arrowheads[3], 0, 1);
    AddArrowheadFades(loop, *arrowheads[4], 0.5f, 1.6f);
    AddStripMove(loop, *strips[2], 0.5f, thirdStripEndY, 2);
    AddArrowheadFades(loop, *arrowheads[5], 0.5f, 1.7f);
}

// Creates the endless animations of the padlock, the buy button and the strips of arrowheads. They are paused until they are needed.
void Garage_CarSelection::DoLockPunchSeqSetup() {
    for (Sequence& loop : lockLoops) loop.Stop();
    for (Sequence& loop : lockLoops) loop = TweenSequence(this);
    ResetStripePos();

    Transform& padlock = lock.lock_Rect->transform;
    lockLoops[PadlockLoop].Append(TweenScale(padlock, 1.1f, 1)).Append(TweenScale(padlock, 1, 1));

    // The two arrows on the buy button move towards the text and back. The text shrinks and grows with them.
    Sequence& buyArrows = lockLoops[BuyArrowsLoop];
    const auto moveArrows = [this, &buyArrows](float distance, float textScale) {
        constexpr float duration = 0.7f;
        buyArrows.Append(TweenAnchoredPosition(*lock.leftArrow, Axis::X, -distance, duration).Eased(Ease::Linear));
        buyArrows.Join(TweenAnchoredPosition(*lock.rightArrow, Axis::X, distance, duration).Eased(Ease::Linear));
        buyArrows.Join(TweenScale(lock.buy_Txt->transform, textScale, duration).Eased(Ease::Linear));
    };
    moveArrows(0, 0.8f);
    moveArrows(20, 1);

    AnimateFirstStrip(lockLoops[UpperFirstStripLoop], lock.upperStrips, lock.upperTriangles, 170);
    AnimateOtherStrips(lockLoops[UpperOtherStripsLoop], lock.upperStrips, lock.upperTriangles, -170);
    lockLoops[UpperOtherStripsLoop].DelayedBy(0.3f);
    AnimateFirstStrip(lockLoops[LowerFirstStripLoop], lock.lowerStrips, lock.lowerTriangles, 200);
    AnimateOtherStrips(lockLoops[LowerOtherStripsLoop], lock.lowerStrips, lock.lowerTriangles, -150);
    lockLoops[LowerOtherStripsLoop].DelayedBy(0.5f);

    for (Sequence& loop : lockLoops) {
        loop.Repeat(endless);
        loop.Pause();
    }
}

// Pauses the animations of the padlock and moves all its parts back to where they start.
void Garage_CarSelection::ResetStripePos() {
    for (Sequence& loop : lockLoops) loop.Pause();
    lock.lock_Rect->transform.SetLocalScale(1);
    SetY(*lock.lockTop_Rect, 0);
    constexpr std::array<float, 3> upperStripsY{-170, 95, 0};
    constexpr std::array<float, 3> lowerStripsY{-130, 150, 0};
    for (size_t i = 0; i < upperStripsY.size(); ++i) {
        SetY(*lock.upperStrips[i], upperStripsY[i]);
        SetY(*lock.lowerStrips[i], lowerStripsY[i]);
    }
    for (const Ref<Picture>& arrowhead : lock.upperTriangles) arrowhead->SetAlpha(0);
    for (const Ref<Picture>& arrowhead : lock.lowerTriangles) arrowhead->SetAlpha(0);
    SetX(*lock.leftArrow, -20);
    SetX(*lock.rightArrow, 20);
    lock.buy_Txt->transform.SetLocalScale(1);
}

// ---- the buy button ----

void Garage_CarSelection::OnClickBuyCarButton() {
    PopupManager& popups = *PopupManager::instance;
    if (m_GarageModeEnum == GarageModeEnum::GarageEditView) {
        const GarageUnits* garage = PreviewedGarage();
        if (!garage) return;
        const std::string price = garage->value + " " + garage->type;
        popups.ShowPopup(this, "Are you sure you want to buy this garage?", "Unlock Garage", price, "Cancel", false, [this] { PurchaseGarage(); });
        return;
    }

    const CarDetails* car = SelectedCar();
    if (!car) return;
    if (car->unit_status == CarTypeEnum::IsSpinCar) {
        ScreensManager::instance->SendMessageToScreen(ScreenName::SpinWheelPopup, {true});
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenSpinWheel();
    } else if (car->unit_status == CarTypeEnum::GuestUserFreeCar) {
        OfferSignUp("SIGN UP", [this] {
            GameManager::instance->FirebaseLogEvent("zen_guest", "entry", "free_car_start");
            OpenSignUp();
        });
    } else {
        const std::string price = FindPurchaseType();
        popups.ShowPopup(this, "Are you sure you want to buy this car", "Confirmation", price, "Cancel", false, [this] { PurchaseNonTradableCar(); });
    }
}

// Tells guests that they get the selected car when they sign up. signUpText is the caption of the button that calls onSignUp.
void Garage_CarSelection::OfferSignUp(const std::string& signUpText, Action onSignUp) {
    const CarDetails& car = *SelectedCar();
    PopupManager::instance->ShowPopup(this, car.buy_toast, car.car_name + " awaiting!", "GOT IT", signUpText, true, {}, std::move(onSignUp));
}

// After the player has signed up, ShowAgain refreshes the car's record. If the car belongs to the player then, the unlock cinematic starts.
void Garage_CarSelection::OpenSignUp() { ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp); }

// Blocks or unblocks input in the garage and in the main menu behind it.
void Garage_CarSelection::SetInputBlocked(bool isBlocked) {
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->ShowCarBlocker(isBlocked);
    panels.blockerImgGO->SetActive(isBlocked);
}

// ---- prices ----

static CoinTypes CurrencyFromText(const std::string& currency) {
    if (currency == "LI") return CoinTypes::LI;
    if (currency == "QP") return CoinTypes::QP;
    return CoinTypes::ZC;
}

// Sets ntCarPurchaseType to the currency of the selected car. Returns the price, such as "500 ZC", or an empty text if the car isn't for sale.
std::string Garage_CarSelection::FindPurchaseType() {
    // The currencies of the cars that are always for sale, by unit id.
    static const std::map<std::string, const char*> currencies{{"2", "ZC"},  {"3", "ZC"}, {"6", "ZC"}, {"7", "ZC"},  {"10", "ZC"}, {"11", "ZC"},
                                                               {"14", "ZC"}, {"4", "LI"}, {"8", "LI"}, {"12", "LI"}, {"15", "LI"}};
    const CarDetails& car = *SelectedCar();
    const auto currency = currencies.find(car.unit_id);
    const bool isMarketCar = car.tradeable_type == AssetType::TradableCars;
    if (currency != currencies.end()) ntCarPurchaseType = currency->second;
    else if (car.car_ZC_price > 0) ntCarPurchaseType = isMarketCar ? "QP" : "ZC";
    else if (car.car_LI_price > 0) ntCarPurchaseType = "LI";
    else ntCarPurchaseType.clear();
    return ntCarPurchaseType.empty() ? "" : std::to_string(CarPrice()) + " " + ntCarPurchaseType;
}

int Garage_CarSelection::CarPrice() const {
    const CarDetails& car = *SelectedCar();
    return ntCarPurchaseType == "LI" ? car.car_LI_price : car.car_ZC_price; // car_ZC_price is also the price in QP
}

// Returns true if the player can pay this price. Otherwise, a popup tells them what is missing.
bool Garage_CarSelection::RequireBalance(const std::string& currency, int price) {
    if (BalanceOf(*Data().profileDetails, CurrencyFromText(currency)) >= float(price)) return true;
    const std::string message = "You don’t have enough " + currency;
    const std::string title = "INSUFFICIENT " + currency;
    PopupManager& popups = *PopupManager::instance;
    if (currency == "QP") { // the shop doesn't sell QP
        popups.ShowPopup(message + ", " + std::to_string(price) + " QP Required.", title, "GOT IT");
        return false;
    }
    const Action visitShop = [] { ScreensManager::instance->ShowScreen(ScreenName::ShopScreen); };
    popups.ShowPopup(message + ". Visit our shop to buy more " + currency + ".", title, "VISIT SHOP", "OK", true, visitShop);
    return false;
}

// ---- buying a car ----

// Buys the selected car. This also works for cars from the market.
void Garage_CarSelection::PurchaseNonTradableCar() {
    const CarDetails* car = SelectedCar();
    if (!car || ntCarPurchaseType.empty() || !RequireBalance(ntCarPurchaseType, CarPrice())) return;
    if (car->unit_status == CarTypeEnum::IsLocked) PurchaseCarAPI(NetworkManager::NewRequestId());
    else OfferSignUp("FREE", [this] { OpenSignUp(); });
}

void Garage_CarSelection::PurchaseCarAPI(const std::string& requestId) {
    const CarDetails& car = *SelectedCar();
    SetInputBlocked(true);
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { PurchaseCarAPI(requestId); }, [this] { OnCarPurchaseFailed(); });
    const FormFields form{
        {"unit_id", car.unit_id}, {"car_type", std::to_string(int(car.tradeable_type))}, {"pur_type", ntCarPurchaseType}, {"request_id", requestId}};
    network.GetApiData(this, "purchase_nt_car", form, [this, unitId = car.unit_id](const ResponseData* reply) { OnCarPurchaseReply(unitId, reply->jObject); });
}

void Garage_CarSelection::OnCarPurchaseReply(const std::string& unitId, const Value& reply) {
    LogGarageEvent("car_unlocked", "car_id_" + unitId);
    if (reply["response_code"].ToInt() == 1) {
        OnCarBought();
    } else {
        OnCarPurchaseFailed();
        ShowRefusal(reply);
    }
}

void Garage_CarSelection::OnCarPurchaseFailed() {
    SetInputBlocked(false);
    ReloadCarAfterFailedRequest();
}

void Garage_CarSelection::OnCarBought() {
    ScreensManager::instance->HideLoading();
    UpdateCarLockStatus();
    m_GarageModeEnum = GarageModeEnum::CinematicView; // not through SetGarageModeView, which would slide the panels in again
    AnimateFlyingCoins(CurrencyFromText(ntCarPurchaseType), float(CarPrice()), *lock.unLockCarcoinFromPos, *lock.buyCarBtnRef_Rect);
}

// Shows coins that fly across the screen while the displayed balance counts down. The price has been paid already.
void Garage_CarSelection::AnimateFlyingCoins(CoinTypes currency, float price, const UiRect& start, const UiRect& target) {
    const float balance = BalanceOf(*Data().profileDetails, currency);
    const float previousBalance = balance + price;
    const Parameters message{previousBalance, balance, start.transform.Position(), target.transform.Position(), int(currency)};
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen, message);
    ScreensManager::instance->ShowScreen(ScreenName::CoinAnimationScreen);
}

// Marks the selected car as owned and starts the unlock cinematic.
void Garage_CarSelection::UpdateCarLockStatus() {
    isUnlockingCar = true;
    SelectedCar()->unit_status = CarTypeEnum::Default;
    UpdateStatusInList();
    RefreshCarInBackground();
    BuyCarUnLockAnimation();
}

// Copies the selected car's ownership status from its record to the list.
void Garage_CarSelection::UpdateStatusInList() {
    const CarDetails& car = *SelectedCar();
    bool hasChanged = false;
    for (std::vector<OwnedUnits>* units : {&owned_units, &carItemsList}) {
        for (OwnedUnits& unit : *units) {
            if (unit.unit_id != car.unit_id || unit.unit_status == car.unit_status) continue;
            unit.unit_status = car.unit_status;
            hasChanged = true;
        }
    }
    if (hasChanged) carPagelistManager->ForceUpdateCellData();
}

// ---- buying a garage ----

GarageUnits* Garage_CarSelection::PreviewedGarage() {
    const int garageID = Data().tempGarageScene;
    return garageID >= 0 && garageID < int(owned_garage.size()) ? &owned_garage[size_t(garageID)] : nullptr;
}

void Garage_CarSelection::PurchaseGarage() {
    const GarageUnits* garage = PreviewedGarage();
    if (garage && RequireBalance(garage->type, std::atoi(garage->value.c_str()))) PurchaseGarageAPI(NetworkManager::NewRequestId());
}

void Garage_CarSelection::PurchaseGarageAPI(const std::string& requestId) {
    const std::string garageID = std::to_string(Data().tempGarageScene);
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { PurchaseGarageAPI(requestId); }, [this] { FetchGarages(); });
    const FormFields form{{"garage_id", garageID}, {"request_id", requestId}};
    network.GetApiData(this, "purchase_nt_car", form, [this, garageID](const ResponseData* reply) { OnGaragePurchaseReply(garageID, reply->jObject); });
}

void Garage_CarSelection::OnGaragePurchaseReply(const std::string& garageID, const Value& reply) {
    LogGarageEvent("gar_unlocked", "gar_id_" + garageID);
    ScreensManager::instance->HideLoading();
    if (reply["response_code"].ToInt() != 1) {
        FetchGarages();
        ShowRefusal(reply);
        return;
    }
    if (GarageUnits* garage = PreviewedGarage()) *garage = {}; // an unlocked garage has no price
    UsePreviewedGarageIfUnlocked();
}

// Makes the previewed garage the player's current one if it is unlocked.
void Garage_CarSelection::UsePreviewedGarageIfUnlocked() {
    if (!IsGarageUnlocked(Data().tempGarageScene)) return;
    Data().playerData->_currentGarageScene = Data().tempGarageScene;
    if (unlockSelectedGarage) unlockSelectedGarage();
}

// Requests the garages and their prices again after a purchase was refused or cancelled. The backend may have sold the garage nevertheless.
void Garage_CarSelection::FetchGarages() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { FetchGarages(); }, [] { ScreensManager::instance->HideLoading(); });
    const FormFields form{{"asset_type", std::to_string(int(SelectedCar()->tradeable_type))}, {"refresh_garage", "False"}};
    network.GetApiData(this, "get_garagedetails", form, [this](const ResponseData* reply) { OnGaragesReceived(reply->jObject["grg_unlocked"]); });
}

void Garage_CarSelection::OnGaragesReceived(const Value& garageRecords) {
    ScreensManager::instance->HideLoading();
    std::vector<GarageUnits> garages;
    const bool isReadable = ReadRecord(garageRecords, garages, "get_garagedetails");
    if (!isReadable || garages.empty()) return;
    owned_garage = std::move(garages);
    const GarageUnits* garage = PreviewedGarage();
    const bool isForSale = garage && !garage->type.empty();
    if (isForSale) SetGarageBuyButton(*garage);
    UsePreviewedGarageIfUnlocked();
}

// ---- the remaining time of a loan or a rental ----

void Garage_CarSelection::StartExpiryTimer(const std::string& key, int seconds, std::function<void(int)> onTick, Action onEnd) {
    timerKey = key;
    EventTimer::instance->RegisterForTimer(timerKey, seconds, std::move(onTick), std::move(onEnd), this);
}

void Garage_CarSelection::StopExpiryTimer() {
    if (EventTimer::instance && !timerKey.empty()) EventTimer::instance->RemoveEvent(timerKey);
    timerKey.clear();
}

// ---- a car on loan ----

// Fills the panel of a car on loan.
void Garage_CarSelection::LoanInfoUIUpdate() {
    const CarStats& stats = SelectedCar()->stats;
    loanProgress.extendedLoan_Go->SetActive(false);
    loanProgress.loanEarningstext->SetText(stats.progreesDisplayVal);
    ShowRemainingLoanTime(stats);
    SetUpLoanButton(stats.carStatsAction);
}

void Garage_CarSelection::ShowRemainingLoanTime(const CarStats& stats) {
    const auto showTime = [this](const std::string& time) { loanProgress.loanRemainingTime->SetText("REMAINING TIME [ " + time + " ]"); };
    if (stats.inDays == "Y") {
        showTime(std::to_string(stats.remainingtime) + " DAYS");
        return;
    }
    const bool showsHours = stats.remainingtime > secondsPerHour;
    const auto onTick = [showTime, showsHours](int seconds) { showTime(ShortClockText(seconds, showsHours)); };
    Action onEnd;
    if (stats.remainingtime > 0) onEnd = [this] { OnLoanEnded(); };
    const std::string key = TimerKey(TimerEventType::OnLoanRemainingTimer, std::to_string(stats.remainingtime));
    StartExpiryTimer(key, stats.remainingtime, onTick, onEnd);
}

void Garage_CarSelection::SetUpLoanButton(const StatsAction& action) {
    constexpr int noAction = 3;
    CustomButton& button = *loanProgress.loanOwnItBtn;
    button.SetText(action.btn_txt);
    button.SetInteractable(action.type != noAction);
    button.onClick.Remove(this);
    button.onClick.Add(this, [this, action] { OnLoanButtonPressed(action); });
}

// Takes the car over for good if it has earned enough. Otherwise, asks the player whether to extend the loan.
void Garage_CarSelection::OnLoanButtonPressed(const StatsAction& action) {
    constexpr int takeOver = 1;
    if (action.type == takeOver) {
        SendLoanStatus(LoanRequest::TakeOver, NetworkManager::NewRequestId());
        return;
    }
    loanProgress.extendedLoan_Go->SetActive(true);
    loanProgress.loanOwnItBtn->SetInteractable(false);
    const std::string days = std::to_string(action.extend.days);
    const std::string price = std::to_string(action.extend.ut);
    loanProgress.extenedUtTxt->SetText(" EXTEND " + days + " DAYS OF LOAN FOR " + price + " ZC");
}

// Called when the loan has ended and the car has been returned. Reloads the list of cars. While the player is doing something else, this waits
// and tries again every second.
void Garage_CarSelection::OnLoanEnded() {
    const ScreensManager& screens = *ScreensManager::instance;
    const bool isCovered = screens.currentScreen != ScreenName::Garage_CarSelection || screens.isLoadingOpened || PopupManager::instance->isActive();
    const bool isBusy = m_GarageModeEnum != GarageModeEnum::DefaultView || panels.blockerImgGO->IsActiveSelf() || loanProgress.extendedLoan_Go->IsActive();
    if (isCovered || isBusy) StartExpiryTimer(timerKey, 1, {}, [this] { OnLoanEnded(); });
    else FetchDataOnCarAssetTypeChanged(SelectedCar()->tradeable_type);
}

void Garage_CarSelection::OnClickOwnYesButton() {
    const int price = SelectedCar()->stats.carStatsAction.extend.ut;
    if (RequireBalance("ZC", price)) SendLoanStatus(LoanRequest::Extend, NetworkManager::NewRequestId());
}

void Garage_CarSelection::OnClickOwnNoButton() {
    loanProgress.extendedLoan_Go->SetActive(false);
    loanProgress.loanOwnItBtn->SetInteractable(true);
}

// Asks the backend to let the player keep the car that was lent to them. If the car hasn't earned enough yet, the backend extends the loan instead.
void Garage_CarSelection::SendLoanStatus(LoanRequest request, const std::string& requestId) {
    const OwnedUnits* unit = SelectedListItem();
    if (!unit) return;
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, request, requestId] { SendLoanStatus(request, requestId); }, [this] { ReloadCarAfterFailedRequest(); });
    const FormFields form{{"unit_id", unit->unit_id}, {"car_type", std::to_string(int(unit->car_type))}, {"request_id", requestId}};
    const auto extensionPrice = float(SelectedCar()->stats.carStatsAction.extend.ut);
    network.GetApiData(this, "update_loanstatus", form, [this, request, extensionPrice](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1) {
            ReloadCarAfterFailedRequest();
            ShowRefusal(reply->jObject);
        } else if (request == LoanRequest::TakeOver) {
            OnCarTakenOver();
        } else {
            OnLoanExtended(extensionPrice);
        }
    });
}

void Garage_CarSelection::OnCarTakenOver() {
    panels.loanPanel->object.SetActive(false);
    SetInputBlocked(true);
    UpdateCarLockStatus();
}

void Garage_CarSelection::OnLoanExtended(float price) {
    loanProgress.extendedLoan_Go->SetActive(false);
    AnimateFlyingCoins(CoinTypes::ZC, price, *lock.coinPos, *lock.target_position);
    ReloadSelectedCar();
}

// ---- a car that the player has rented out ----

// Fills the panel of a rented-out car.
void Garage_CarSelection::OwerInfoUIUpdate() {
    const CarStats& stats = SelectedCar()->stats;
    ownerInfopop.driverName->SetText(LiteralText(stats.name));
    const auto showTime = [this](const std::string& time) {
        ownerInfopop.remainingTime->SetText(time);
        ownerInfopop.timeLeft->SetText(time);
    };
    if (stats.inDays == "Y") {
        showTime(std::to_string(stats.remainingtime) + " DAYS");
        return;
    }
    const bool showsHours = stats.remainingtime > secondsPerHour;
    const auto onTick = [showTime, showsHours](int seconds) { showTime(ShortClockText(seconds, showsHours)); };
    const std::string key = TimerKey(TimerEventType::OnRentOutRemainingTime, std::to_string(stats.remainingtime));
    StartExpiryTimer(key, stats.remainingtime, onTick);
}

void Garage_CarSelection::OwnerInfoBtnOnClick() {
    const CarStats& stats = SelectedCar()->stats;
    const OwnerInfoDetails& details = ownerInfoDetailspop;
    details.ownerName->SetText(LiteralText(stats.name));
    details.totalRaces->SetText(std::to_string(stats.myStats.totalRaces));
    details.winRatio->SetText(std::to_string(stats.myStats.winRatio));
    details.totalEarnings->SetText(std::to_string(stats.totalEarnings));
    details.myEarnings->SetText(stats.myEarnings);

    Sequence barAnimation = TweenSequence(this);
    for (size_t i = 0; i < details.daySliderValue.size(); ++i) {
        const CarEarnings day = i < stats.carEarnings.size() ? stats.carEarnings[i] : CarEarnings();
        details.daytext[i]->SetText(day.xValue);
        details.dayEarnings[i]->SetText(std::to_string(day.displayValue));
        const float startTime = float(i) * 0.1f;
        const float fill = float(day.yValue) / 100;
        barAnimation.Insert(startTime, TweenFill(*details.daySliderValue[i], fill, 0.2f));
    }

    constexpr float shownY = -515;
    details.popup->object.SetActive(true);
    SetY(*details.popup, ownerDetailsHiddenY);
    TweenAnchoredPosition(*details.popup, Axis::Y, shownY, 0.2f);
}

void Garage_CarSelection::CloseOwnerDetailsIfOpen() {
    if (ownerInfoDetailspop.popup->object.IsActiveSelf()) OwnerInfoCloseBtnOnClick();
}

void Garage_CarSelection::OwnerInfoCloseBtnOnClick() {
    TweenAnchoredPosition(*ownerInfoDetailspop.popup, Axis::Y, ownerDetailsHiddenY, 0.2f).Then([this] {
        ownerInfoDetailspop.popup->object.SetActive(false);
        for (const Ref<Picture>& bar : ownerInfoDetailspop.daySliderValue) bar->SetFillAmount(0);
    });
}

} // namespace zento
