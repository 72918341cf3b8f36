#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinTypes.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"

// What the player may do with a car that is not simply owned: buy, claim, follow a loan, see who drives it.
namespace zento {

static GameDataManager& Data() { return *GameDataManager::instance; }
static void Ask(const Garage_CarSelection* owner, const std::string& message, const std::string& title, const std::string& yes, const std::string& no,
                Action onYes) {
    PopupManager::instance->ShowPopup(owner, message, title, yes, no, false, std::move(onYes));
}

static void TellRefusal(const Value& reply) {
    if (const std::string message = reply["msg"].ToText(); !message.empty()) PopupManager::instance->ShowPopup(message, "INFO", "OK");
}

// ---- panels by ownership ----

void Garage_CarSelection::UnitStatusForCars() {
    const CarDetails* car = Car();
    if (!car) return;
    ResetStripePos();
    StopTimer(); // of what was told before
    panels.loanPanel->object.SetActive(car->unit_status == CarTypeEnum::OnLoan);
    panels.ownerPanel->object.SetActive(car->unit_status == CarTypeEnum::RentedOut);
    panels.soldOut->SetActive(car->unit_status == CarTypeEnum::SoldOut);
    const bool isAtHand = car->unit_status == CarTypeEnum::Default || car->unit_status == CarTypeEnum::OnLoan || car->unit_status == CarTypeEnum::RentedIn;
    for (const auto& button : {buttons.changeNUmPlate_CusBtn, buttons.raceBtn}) button->SetInteractable(isAtHand);
    ShowLock(IsNotOwned() && m_GarageModeEnum == GarageModeEnum::DefaultView);

    switch (car->unit_status) {
    case CarTypeEnum::OnLoan: LoanInfoUIUpdate(); break;
    case CarTypeEnum::RentedOut: OwerInfoUIUpdate(); break;
    case CarTypeEnum::IsLocked: SetBuyTexts("BUY", FindPurchaseType()); break;
    case CarTypeEnum::GuestUserFreeCar: SetBuyTexts("CLAIM", "SIGNUP BONUS"); break;
    case CarTypeEnum::IsSpinCar: SetBuyTexts("CLAIM", "SPIN NOW"); break;
    default: break;
    }
}

void Garage_CarSelection::SetBuyTexts(const std::string& caption, const std::string& price) {
    lock.buy_Txt->SetText(caption);
    lock.buyCarPrize_Txt->SetText(price);
}

void Garage_CarSelection::ShowLock(bool isShown) {
    if (m_GarageModeEnum == GarageModeEnum::DefaultView) {
        buttons.eye_Toggle->object.SetActive(!isShown);
        buttons.garageEditBtn->object.SetActive(!isShown);
    }
    buttons.raceBtn->object.SetActive(!isShown);
    BuyButtonIn(isShown);
    lockSlide.Stop();
    constexpr float seconds = 0.2f;
    UiRect& panel = *lock.lockPanel_Rect;
    if (isShown) panel.object.SetActive(true);
    lockSlide = TweenAnchoredPosition(panel, Axis::X, isShown ? 0 : lockOut, seconds);
    lockSlide.Then([this, &panel, isShown] {
        if (!isShown) return panel.object.SetActive(false);
        for (Sequence& loop : lockLoops) loop.Restart();
    });
}

// ---- the lock's loops ----

void Garage_CarSelection::DoLockPunchSeqSetup() {
    for (Sequence& loop : lockLoops) loop.Stop();
    for (Sequence& loop : lockLoops) loop = TweenSequence(this);
    ResetStripePos();
    auto& [breath, arrows, upper, upperSecond, lower, lowerSecond] = lockLoops;

    Transform& whole = lock.lock_Rect->transform;
    breath.Append(TweenScale(whole, 1.1f, 1)).Append(TweenScale(whole, 1, 1));

    constexpr float beat = 0.7f;
    const auto pulse = [&](float arrowX, float textScale) {
        arrows.Append(TweenAnchoredPosition(*lock.leftArrow, Axis::X, -arrowX, beat).Eased(Ease::Linear));
        arrows.Join(TweenAnchoredPosition(*lock.rightArrow, Axis::X, arrowX, beat).Eased(Ease::Linear));
        arrows.Join(TweenScale(lock.buy_Txt->transform, textScale, beat).Eased(Ease::Linear));
    };
    pulse(0, 0.8f);
    pulse(20, 1);

    const auto pass = [](Sequence& loop, Picture& triangle, float in, float out) {
        constexpr float fade = 0.3f;
        loop.Insert(in, TweenAlpha(triangle, 1, fade)).Insert(out, TweenAlpha(triangle, 0, fade));
    };
    const auto rise = [](Sequence& loop, float from, UiRect& strip, float y, float seconds) {
        loop.Insert(from, TweenAnchoredPosition(strip, Axis::Y, y, seconds).Eased(Ease::Linear));
    };
    const auto outerLoop = [&](Sequence& loop, UiRect& strip, const std::vector<Ref<Picture>>& triangles, float y) {
        rise(loop, 0, strip, y, 3);
        pass(loop, *triangles[0], 0, 1.5f);
        pass(loop, *triangles[1], 1, 2.1f);
        pass(loop, *triangles[2], 1.2f, 2.4f);
    };
    const auto secondLoop = [&](Sequence& loop, const std::vector<Ref<UiRect>>& strips, const std::vector<Ref<Picture>>& triangles, float y, float delay) {
        rise(loop, 0, *strips[1], y, 2);
        pass(loop, *triangles[3], 0, 1);
        pass(loop, *triangles[4], 0.5f, 1.6f);
        rise(loop, 0.5f, *strips[2], 90, 2);
        pass(loop, *triangles[5], 0.5f, 1.7f);
        loop.DelayedBy(delay);
    };
    outerLoop(upper, *lock.upperStrips[0], lock.upperTriangles, 170);
    secondLoop(upperSecond, lock.upperStrips, lock.upperTriangles, -170, 0.3f);
    outerLoop(lower, *lock.lowerStrips[0], lock.lowerTriangles, 200);
    secondLoop(lowerSecond, lock.lowerStrips, lock.lowerTriangles, -150, 0.5f);
    for (Sequence& loop : lockLoops) {
        loop.Repeat(endless);
        loop.Pause();
    }
}

void Garage_CarSelection::ResetStripePos() {
    for (Sequence& loop : lockLoops) loop.Pause();
    const auto placeY = [](const Ref<UiRect>& rect, float y) { rect->SetAnchoredPosition({rect->AnchoredPosition().x, y}); };
    const auto placeX = [](const Ref<UiRect>& rect, float x) { rect->SetAnchoredPosition({x, rect->AnchoredPosition().y}); };
    lock.lock_Rect->transform.SetLocalScale(1);
    placeY(lock.lockTop_Rect, 0);
    constexpr std::array<float, 3> upper{-170, 95, 0}, lower{-130, 150, 0};
    for (size_t i = 0; i < upper.size(); ++i) {
        placeY(lock.upperStrips[i], upper[i]);
        placeY(lock.lowerStrips[i], lower[i]);
    }
    for (const auto* triangles : {&lock.upperTriangles, &lock.lowerTriangles})
        for (const Ref<Picture>& triangle : *triangles) triangle->SetAlpha(0);
    placeX(lock.leftArrow, -20);
    placeX(lock.rightArrow, 20);
    lock.buy_Txt->transform.SetLocalScale(1);
}

// ---- the buy button ----

void Garage_CarSelection::OnClickBuyCarButton() {
    const CarDetails* car = Car();
    if (m_GarageModeEnum == GarageModeEnum::GarageEditView) {
        const GarageUnits* garage = PreviewedGarage();
        if (garage)
            Ask(this, "Are you sure you want to buy this garage?", "Unlock Garage", garage->value + " " + garage->type, "Cancel", [this] { PurchaseGarage(); });
        return;
    }
    if (!car) return;
    if (car->unit_status == CarTypeEnum::IsSpinCar) {
        ScreensManager::instance->SendMessageToScreen(ScreenName::SpinWheelPopup, {true});
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenSpinWheel();
    } else if (car->unit_status == CarTypeEnum::GuestUserFreeCar) {
        OfferSignUp("SIGN UP", [this] {
            GameManager::instance->FirebaseLogEvent("zen_guest", "entry", "free_car_start");
            SignUp();
        });
    } else {
        Ask(this, "Are you sure you want to buy this car", "Confirmation", FindPurchaseType(), "Cancel", [this] { PurchaseNonTradableCar(); });
    }
}

void Garage_CarSelection::OfferSignUp(const std::string& way, Action onChosen) {
    const CarDetails& car = *Car();
    PopupManager::instance->ShowPopup(this, car.buy_toast, car.car_name + " awaiting!", "GOT IT", way, true, {}, std::move(onChosen));
}

// The lock breaks when the garage is there again, and hears that the car is the player's.
void Garage_CarSelection::SignUp() { ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp); }

void Garage_CarSelection::SetUnlockBlocker(bool isOn) {
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->ShowCarBlocker(isOn);
    panels.blockerImgGO->SetActive(isOn); // that one lies below this screen
}

// ---- prices ----

static CoinTypes KindOf(const std::string& currency) { return currency == "LI" ? CoinTypes::LI : currency == "QP" ? CoinTypes::QP : CoinTypes::ZC; }

// The currency of the cars that are always on offer; others are sold for what they have a price in, on the market for QP.
std::string Garage_CarSelection::FindPurchaseType() {
    static const std::map<std::string, const char*> currencies{{"2", "ZC"},  {"3", "ZC"}, {"6", "ZC"}, {"7", "ZC"},  {"10", "ZC"}, {"11", "ZC"},
                                                               {"14", "ZC"}, {"4", "LI"}, {"8", "LI"}, {"12", "LI"}, {"15", "LI"}};
    const CarDetails& car = *Car();
    const auto listed = currencies.find(car.unit_id);
    const char* ordinary = car.tradeable_type == AssetType::TradableCars ? "QP" : "ZC";
    ntCarPurchaseType = listed != currencies.end() ? listed->second : car.car_ZC_price > 0 ? ordinary : car.car_LI_price > 0 ? "LI" : "";
    if (ntCarPurchaseType.empty()) return {};
    return std::to_string(PriceOfCar()) + " " + ntCarPurchaseType;
}

int Garage_CarSelection::PriceOfCar() const { return ntCarPurchaseType == "LI" ? Car()->car_LI_price : Car()->car_ZC_price; }

bool Garage_CarSelection::CanPay(const std::string& currency, int price) {
    if (BalanceOf(*Data().profileDetails, KindOf(currency)) >= float(price)) return true;
    const std::string lack = "You don’t have enough " + currency, title = "INSUFFICIENT " + currency;
    const Action visitShop = [] { ScreensManager::instance->ShowScreen(ScreenName::ShopScreen); };
    PopupManager& box = *PopupManager::instance;
    if (currency == "QP") box.ShowPopup(lack + ", " + std::to_string(price) + " QP Required.", title, "GOT IT"); // the shop sells none
    else box.ShowPopup(lack + ". Visit our shop to buy more " + currency + ".", title, "VISIT SHOP", "OK", true, visitShop);
    return false;
}

// ---- buying a car ----

void Garage_CarSelection::PurchaseNonTradableCar() {
    const CarDetails* car = Car();
    if (!car || ntCarPurchaseType.empty() || !CanPay(ntCarPurchaseType, PriceOfCar())) return;
    if (car->unit_status == CarTypeEnum::IsLocked) PurchaseCarAPI(NetworkManager::NewRequestId());
    else OfferSignUp("FREE", [this] { SignUp(); });
}

void Garage_CarSelection::PurchaseCarAPI(const std::string& requestId) {
    const CarDetails& car = *Car();
    const auto giveUp = [this] {
        SetUnlockBlocker(false);
        AskForAllAnew();
    };
    SetUnlockBlocker(true);
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { PurchaseCarAPI(requestId); }, giveUp);
    const FormFields form{
        {"unit_id", car.unit_id}, {"car_type", std::to_string(int(car.tradeable_type))}, {"pur_type", ntCarPurchaseType}, {"request_id", requestId}};
    network.GetApiData(this, "purchase_nt_car", form, [this, giveUp, unit = car.unit_id](const ResponseData* reply) {
        LogGarage("car_unlocked", "car_id_" + unit);
        if (reply->jObject["response_code"].ToInt() != 1) {
            giveUp();
            return TellRefusal(reply->jObject);
        }
        ScreensManager::instance->HideLoading();
        UpdateCarLockStatus();
        m_GarageModeEnum = GarageModeEnum::CinematicView;
        const CoinTypes kind = KindOf(ntCarPurchaseType);
        const float left = BalanceOf(*Data().profileDetails, kind);
        FlyCoins(left + float(PriceOfCar()), left, *lock.unLockCarcoinFromPos, *lock.buyCarBtnRef_Rect, kind);
    });
}

void Garage_CarSelection::FlyCoins(float from, float to, const UiRect& origin, const UiRect& target, CoinTypes kind) {
    const Parameters message{from, to, origin.transform.Position(), target.transform.Position(), int(kind)};
    ScreensManager::instance->SendMessageToScreen(ScreenName::CoinAnimationScreen, message);
    ScreensManager::instance->ShowScreen(ScreenName::CoinAnimationScreen);
}

void Garage_CarSelection::UpdateCarLockStatus() {
    isUnlockingCar = true;
    Car()->unit_status = CarTypeEnum::Default;
    ShowStatusInList();
    FetchCarQuietly();
    BuyCarUnLockAnimation();
}

// After the car's own record came or has changed.
void Garage_CarSelection::ShowStatusInList() {
    const CarDetails& car = *Car();
    bool hasChanged = false;
    for (auto* units : {&owned_units, &carItemsList})
        for (OwnedUnits& unit : *units)
            if (unit.unit_id == car.unit_id) hasChanged |= std::exchange(unit.unit_status, car.unit_status) != car.unit_status;
    if (hasChanged) carPagelistManager->ForceUpdateCellData();
}

// ---- buying a place ----

GarageUnits* Garage_CarSelection::PreviewedGarage() {
    const int garage = Data().tempGarageScene;
    return garage >= 0 && garage < int(owned_garage.size()) ? &owned_garage[size_t(garage)] : nullptr;
}

void Garage_CarSelection::PurchaseGarage() {
    const GarageUnits* garage = PreviewedGarage();
    if (garage && CanPay(garage->type, std::atoi(garage->value.c_str()))) PurchaseGarageAPI(NetworkManager::NewRequestId());
}

void Garage_CarSelection::PurchaseGarageAPI(const std::string& requestId) {
    const std::string garage = std::to_string(Data().tempGarageScene);
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { PurchaseGarageAPI(requestId); }, [this] { FetchPlaces(); });
    network.GetApiData(this, "purchase_nt_car", {{"garage_id", garage}, {"request_id", requestId}}, [this, garage](const ResponseData* reply) {
        LogGarage("gar_unlocked", "gar_id_" + garage);
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1) {
            FetchPlaces();
            return TellRefusal(reply->jObject);
        }
        if (GarageUnits* bought = PreviewedGarage()) *bought = {};
        ShowIfUnlocked();
    });
}

void Garage_CarSelection::ShowIfUnlocked() {
    if (!IsUnlocked(Data().tempGarageScene)) return;
    Data().playerData->_currentGarageScene = Data().tempGarageScene;
    if (unlockSelectedGarage) unlockSelectedGarage();
}

// What is shown may be out of date: one was refused, or the player gave up buying it, which may have been done.
void Garage_CarSelection::FetchPlaces() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { FetchPlaces(); }, [] { ScreensManager::instance->HideLoading(); });
    const FormFields form{{"asset_type", std::to_string(int(Car()->tradeable_type))}, {"refresh_garage", "False"}};
    network.GetApiData(this, "get_garagedetails", form, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        std::vector<GarageUnits> places;
        if (!ReadRecord(reply->jObject["grg_unlocked"], places, "get_garagedetails") || places.empty()) return;
        owned_garage = std::move(places);
        if (const GarageUnits* garage = PreviewedGarage(); garage && !garage->type.empty()) SetGarageBuyButton(*garage);
        ShowIfUnlocked();
    });
}

// ---- countdowns: one at a time ----

void Garage_CarSelection::RunTimer(const std::string& key, int seconds, std::function<void(int)> onTick, Action onEnd) {
    timerKey = key;
    EventTimer::instance->RegisterForTimer(timerKey, seconds, std::move(onTick), std::move(onEnd), this);
}

void Garage_CarSelection::StopTimer() {
    if (EventTimer::instance && !timerKey.empty()) EventTimer::instance->RemoveEvent(timerKey);
    timerKey.clear();
}

// ---- a loan ----

void Garage_CarSelection::LoanInfoUIUpdate() {
    const CarStats& stats = Car()->stats;
    loanProgress.extendedLoan_Go->SetActive(false);
    loanProgress.loanEarningstext->SetText(stats.progreesDisplayVal);
    const auto show = [this](const std::string& time) { loanProgress.loanRemainingTime->SetText("REMAINING TIME [ " + time + " ]"); };
    if (stats.inDays == "Y") show(std::to_string(stats.remainingtime) + " DAYS");
    else
        RunTimer(
            TimerKey(TimerEventType::OnLoanRemainingTimer, std::to_string(stats.remainingtime)), stats.remainingtime,
            [show, inHours = stats.remainingtime > 3600](int seconds) { show(ShortClockText(seconds, inHours)); },
            stats.remainingtime > 0 ? Action([this] { OnLoanOver(); }) : Action());

    constexpr int own = 1, nothing = 3;
    const StatsAction action = stats.carStatsAction;
    CustomButton& button = *loanProgress.loanOwnItBtn;
    button.SetText(action.btn_txt);
    button.SetInteractable(action.type != nothing);
    button.onClick.Remove(this);
    button.onClick.Add(this, [this, action] {
        if (action.type == own) return SendLoanStatus(false, NetworkManager::NewRequestId());
        loanProgress.extendedLoan_Go->SetActive(true);
        loanProgress.loanOwnItBtn->SetInteractable(false);
        loanProgress.extenedUtTxt->SetText(" EXTEND " + std::to_string(action.extend.days) + " DAYS OF LOAN FOR " + std::to_string(action.extend.ut) + " ZC");
    });
}

// The car has gone back, and the list with it, as soon as nothing else is going on.
void Garage_CarSelection::OnLoanOver() {
    const ScreensManager& screens = *ScreensManager::instance;
    const bool isBusy = screens.currentScreen != ScreenName::Garage_CarSelection || screens.isLoadingOpened || PopupManager::instance->isActive() ||
                        m_GarageModeEnum != GarageModeEnum::DefaultView || panels.blockerImgGO->IsActiveSelf() || loanProgress.extendedLoan_Go->IsActive();
    if (isBusy) RunTimer(timerKey, 1, {}, [this] { OnLoanOver(); });
    else FetchDataOnCarAssetTypeChanged(Car()->tradeable_type);
}

void Garage_CarSelection::OnClickOwnYesButton() {
    if (CanPay("ZC", Car()->stats.carStatsAction.extend.ut)) SendLoanStatus(true, NetworkManager::NewRequestId());
}

void Garage_CarSelection::OnClickOwnNoButton() {
    loanProgress.extendedLoan_Go->SetActive(false);
    loanProgress.loanOwnItBtn->SetInteractable(true);
}

// Which of the two it is, the backend knows from the car.
void Garage_CarSelection::SendLoanStatus(bool isExtension, const std::string& requestId) {
    const OwnedUnits* unit = SelectedUnit();
    if (!unit) return;
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { SendLoanStatus(isExtension, requestId); }, [this] { AskForAllAnew(); });
    const FormFields form{{"unit_id", unit->unit_id}, {"car_type", std::to_string(int(unit->car_type))}, {"request_id", requestId}};
    const auto price = float(Car()->stats.carStatsAction.extend.ut);
    network.GetApiData(this, "update_loanstatus", form, [=, this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1) {
            AskForAllAnew();
            return TellRefusal(reply->jObject);
        }
        if (!isExtension) { // as if it had been bought
            panels.loanPanel->object.SetActive(false);
            SetUnlockBlocker(true);
            return UpdateCarLockStatus();
        }
        loanProgress.extendedLoan_Go->SetActive(false);
        const float left = BalanceOf(*Data().profileDetails, CoinTypes::ZC);
        FlyCoins(left + price, left, *lock.coinPos, *lock.target_position, CoinTypes::ZC);
        RefreshCar();
    });
}

// ---- a car that somebody else drives ----

void Garage_CarSelection::OwerInfoUIUpdate() {
    const CarStats& stats = Car()->stats;
    ownerInfopop.driverName->SetText(LiteralText(stats.name));
    const auto show = [this](const std::string& time) {
        for (const auto& text : {ownerInfopop.remainingTime, ownerInfopop.timeLeft}) text->SetText(time);
    };
    if (stats.inDays == "Y") return show(std::to_string(stats.remainingtime) + " DAYS");
    RunTimer(TimerKey(TimerEventType::OnRentOutRemainingTime, std::to_string(stats.remainingtime)), stats.remainingtime,
             [show, inHours = stats.remainingtime > 3600](int seconds) { show(ShortClockText(seconds, inHours)); });
}

void Garage_CarSelection::OwnerInfoBtnOnClick() {
    const CarStats& stats = Car()->stats;
    const OwnerInfoDetails& details = ownerInfoDetailspop;
    details.ownerName->SetText(LiteralText(stats.name));
    details.totalRaces->SetText(std::to_string(stats.myStats.totalRaces));
    details.winRatio->SetText(std::to_string(stats.myStats.winRatio));
    details.totalEarnings->SetText(std::to_string(stats.totalEarnings));
    details.myEarnings->SetText(stats.myEarnings);
    Sequence bars = TweenSequence(this);
    for (size_t i = 0; i < details.daySliderValue.size(); ++i) {
        const CarEarnings day = i < stats.carEarnings.size() ? stats.carEarnings[i] : CarEarnings();
        details.daytext[i]->SetText(day.xValue);
        details.dayEarnings[i]->SetText(std::to_string(day.displayValue));
        bars.Insert(float(i) * 0.1f, TweenFill(*details.daySliderValue[i], float(day.yValue) / 100, 0.2f));
    }
    details.popup->object.SetActive(true);
    details.popup->SetAnchoredPosition({details.popup->AnchoredPosition().x, detailsOut});
    constexpr float in = -515;
    TweenAnchoredPosition(*details.popup, Axis::Y, in, 0.2f);
}

void Garage_CarSelection::CloseOwnerDetails() {
    if (ownerInfoDetailspop.popup->object.IsActiveSelf()) OwnerInfoCloseBtnOnClick();
}

void Garage_CarSelection::OwnerInfoCloseBtnOnClick() {
    TweenAnchoredPosition(*ownerInfoDetailspop.popup, Axis::Y, detailsOut, 0.2f).Then([this] {
        ownerInfoDetailspop.popup->object.SetActive(false);
        for (const Ref<Picture>& bar : ownerInfoDetailspop.daySliderValue) bar->SetFillAmount(0);
    });
}

} // namespace zento
