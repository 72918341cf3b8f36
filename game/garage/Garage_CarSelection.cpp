#include "game/garage/Garage_CarSelection.h"

#include "engine/app/Window.h"
#include "engine/data/Preferences.h"
#include "engine/math/Scalar.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/CarSelectionItem.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<Garage_CarSelection> garageCarSelection("Garage_CarSelection");

static constexpr float slide = 0.2f; // s
// Where panels wait outside of the picture, and where they stand.
static constexpr float carListOut = -300, carListIn = 0, tabsOut = -328, tabsIn = 60;
static constexpr std::array<float, 4> closeUpOfPlate{90, 4, 42, 5}, closeUpOfPlateOnPodium{180, 4, 20, 10};
static constexpr std::array<float, 4> closeUpOfUpgrade{220, 3, 40, 5}, closeUpOfUpgradeOnPodium{60, 4, 20, 10};

static void PlaceX(UiRect& rect, float x) { rect.SetAnchoredPosition({x, rect.AnchoredPosition().y}); }
static void PlaceY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }
static Tween SlideX(UiRect& rect, float x) { return TweenAnchoredPosition(rect, Axis::X, x, slide); }
static Tween SlideY(UiRect& rect, float y) { return TweenAnchoredPosition(rect, Axis::Y, y, slide); }

static PlayerDetails& Player() { return *GameDataManager::instance->playerData; }
static bool IsOnPodium() { return GameDataManager::instance->tempGarageScene != 0; }
static bool IsWindowWanted() { return Player()._isOnBoardingComplete && Preferences::GetInt("IsAttributeOpened") == 0; }

// ---- views ----

bool Garage_CarSelection::canTakeInput() const {
    return m_GarageModeEnum == GarageModeEnum::DefaultView || m_GarageModeEnum == GarageModeEnum::FullView ||
           m_GarageModeEnum == GarageModeEnum::AddOnsScreenView;
}

void Garage_CarSelection::SetGarageModeView(GarageModeEnum view) {
    if (m_GarageModeEnum == GarageModeEnum::NumPlateEditView || m_GarageModeEnum == GarageModeEnum::UpgradeVFXView) {
        pivot->ToggleCarOrGarageRotation(false, {}, true);
        buttons.plateEditor->SetActive(false);
    }
    prevGarageModeView = std::exchange(m_GarageModeEnum, view);
    if (view != GarageModeEnum::BackgroundView) ScreensManager::instance->Toggle_FloaterIcon_ShowHide(view == GarageModeEnum::DefaultView);
    ShowInfoButton(view == GarageModeEnum::DefaultView);

    switch (view) {
    case GarageModeEnum::DefaultView:
        GarageEditToggle(false);
        ShowHideEye({true, true, true, true});
        if (isAttributesOpened) SlideWindowIn();
        if (IsNotOwned()) UnitStatusForCars();
        break;
    case GarageModeEnum::FullView: ShowHideEye({false, true, true, true}); break;
    case GarageModeEnum::NumPlateEditView:
        pivot->ToggleCarOrGarageRotation(true, IsOnPodium() ? closeUpOfPlateOnPodium : closeUpOfPlate, true);
        ShowHideEye({false, false, false, false});
        buttons.plateEditor->SetActive(true);
        break;
    case GarageModeEnum::UpgradeVFXView:
        pivot->ToggleCarOrGarageRotation(true, IsOnPodium() ? closeUpOfUpgradeOnPodium : closeUpOfUpgrade, true);
        ShowHideEye({false, false, false, true});
        break;
    case GarageModeEnum::GarageEditView:
        ShowHideEye({false, false, false, false});
        GarageEditToggle(true);
        break;
    case GarageModeEnum::ShareOnView:
        for (const auto& button : {buttons.captureButton, buttons.garageEditBtn}) button->object.SetActive(false);
        buttons.eye_Toggle->object.SetActive(false);
        ShowEffectsSwitch(false);
        panels.watermark_Img->SetActive(true);
        break;
    case GarageModeEnum::ShareOffView:
        panels.watermark_Img->SetActive(false);
        buttons.captureButton->object.SetActive(true);
        SetGarageModeView(GarageModeEnum::FullView);
        break;
    case GarageModeEnum::BackgroundView: ShowHideEye({false, false, false, false}); break;
    case GarageModeEnum::CinematicView: ShowHideEye({true, false, true, true}); break;
    case GarageModeEnum::AddOnsScreenView:
        buttons.captureButton->object.SetActive(false);
        buttons.eye_Toggle->object.SetActive(true);
        buttons.garageEditBtn->object.SetActive(true);
        break;
    case GarageModeEnum::AddOnsScreenOffView:
        buttons.captureButton->object.SetActive(false);
        SetGarageModeView(GarageModeEnum::DefaultView);
        break;
    }
}

// It stays above the garage, with the way back and the balances.
static UiRect* MenuBar() {
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    const SceneObject* bar = menu ? menu->object.Find("TopBar") : nullptr;
    return bar ? UiRect::On(*bar) : nullptr;
}

void Garage_CarSelection::ShowHideEye(PanelStates states) {
    panels.title->SetActive(states.isOn);
    buttons.eye_Toggle->object.SetActive(states.hasEye);
    for (SceneObject* button : {&buttons.garageEditBtn->object, &buttons.statsTgl->object}) button->SetActive(states.isOn);
    buttons.changeNUmPlate_CusBtn->object.SetActive(states.isOn && HasPlateToChange());
    ShowEffectsSwitch(states.hasEffectsSwitch);
    if (states.isOn) CarSelectionInAnimation();
    else CarSelectionOutAnimation();
    if (!states.isOn) CloseOwnerDetails();
    constexpr float panelOut = 540; // y, above the picture with all that hangs on them
    constexpr Vector2 menuOut{-130, 125};
    sidePanels.Stop();
    sidePanels = TweenSequence(this);
    sidePanels.Insert(0, SlideY(*panels.loanPanel, states.isOn ? 0 : panelOut)).Insert(0, SlideY(*panels.ownerPanel, states.isOn ? 0 : panelOut));
    if (UiRect* bar = MenuBar(); bar && states.movesMenu) sidePanels.Insert(0, TweenAnchoredPosition(*bar, states.isOn ? Vector2() : menuOut, slide));
}

void Garage_CarSelection::CarSelectionInAnimation() {
    buttons.statsTgl->SetOnWithoutNotify(false);
    PlaceX(*panels.attributesPanel, windowOut);
    PlaceY(*panels.carListPanel, carListOut);
    PlaceX(*panels.assetTabPanel, tabsOut);
    for (const auto& panel : {panels.carListPanel, panels.assetTabPanel}) panel->object.SetActive(true);
    sq.Stop();
    sq = TweenSequence(this);
    sq.Insert(0, SlideY(*panels.carListPanel, carListIn)).Insert(0, SlideX(*panels.assetTabPanel, tabsIn));
}

void Garage_CarSelection::CarSelectionOutAnimation() {
    buttons.statsTgl->SetOnWithoutNotify(false);
    BuyButtonIn(false);
    GarageEditToggle(false);
    sq.Stop();
    sq = TweenSequence(this);
    sq.Insert(0, SlideX(*panels.attributesPanel, windowOut)).Insert(0, SlideY(*panels.carListPanel, carListOut));
    sq.Insert(0, SlideX(*panels.assetTabPanel, tabsOut));
    sq.Then([this] {
        for (const auto& panel : {panels.carListPanel, panels.assetTabPanel}) panel->object.SetActive(false);
    });
}

void Garage_CarSelection::GarageEditToggle(bool isOn) {
    UiRect& picker = *panels.garageEditPanel;
    if (isOn) picker.object.SetActive(true);
    pickerSlide.Stop();
    pickerSlide = SlideY(picker, isOn ? carListIn : carListOut);
    if (!isOn) pickerSlide.Then([&picker] { picker.object.SetActive(false); });
}

void Garage_CarSelection::ShowEffectsSwitch(bool isShown) {
    const CarDetails* car = Car();
    buttons.vfxToggle->object.SetActive(isShown && car && (car->flames == 1 || car->invisibility == 1));
}

void Garage_CarSelection::ShowInfoButton(bool isShown) {
    const OwnedUnits* unit = SelectedUnit();
    buttons.carInfoBtn->object.SetActive(isShown && unit && unit->show_info == "Y");
}

// With what it showed before the car had the picture to itself.
void Garage_CarSelection::SlideWindowIn() {
    buttons.statsTgl->SetOnWithoutNotify(true);
    windowSlide.Stop();
    windowSlide = TweenSequence(this);
    windowSlide.Append(SlideX(*panels.attributesPanel, windowIn));
}

void Garage_CarSelection::AttributesOpenBtnOnClick() {
    isAttributesOpened = buttons.statsTgl->isOn();
    Preferences::SetInt("IsAttributeOpened", isAttributesOpened ? 0 : 1);
    EnableAttributesWindow(isAttributesOpened);
}

const SceneObject* Garage_CarSelection::TradableTab() const { return &buttons.tradeableToggle->object; }
void Garage_CarSelection::OnBoardingBlockerStatus(bool isOn) { panels.tutorialBlocker->SetActive(isOn); }

void Garage_CarSelection::OnClickCarInfoBtn() {
    if (const CarDetails* car = Car()) PopupManager::instance->ShowPopup(car->buy_toast, "INFO", "GOT IT");
}

// ---- the camera ----

void Garage_CarSelection::FrameCar() {
    constexpr float onPodium = 25, inRoom = 60; // degrees
    const CarMaker* maker = Maker();
    if (IsOnPodium() && maker && maker->carGO) {
        pivot->SetCameraFOV(onPodium, false, 0);
        pivot->SetRotationToPodium(*maker->carGO);
        return;
    }
    pivot->transform.SetEuler(threeQuarter);
    pivot->SetRotationToLocation();
    pivot->SetCameraFOV(inRoom, false, 0);
}

// The car stands between what slides in at both sides.
void Garage_CarSelection::LateFrame() {
    if (!pivot) return;
    const float width = float(std::max(1, Window::Width()));
    const float right = Clamp01(1 - panels.attributesPanel->ScreenRect().x / width);
    constexpr float names = 0.1f;       // of the width is taken by them and buttons
    constexpr float padlockEnd = 0.65f; // of its panel's width; it breathes itself
    const Rect panel = lock.lockPanel_Rect->ScreenRect();
    const float padlock = lock.lockPanel_Rect->object.IsActive() ? Clamp01((panel.x + panel.width * padlockEnd) / width) : 0;
    pivot->SetCoveredSides(std::max(std::min(names, right), padlock), right);
}
void Garage_CarSelection::Deactivated() {
    if (pivot) pivot->SetCoveredSides(0, 0);
}

void Garage_CarSelection::OnMovingToMainmenu() { pivot->SetRotationToLocation(); }

// ---- steps of the screen ----

void Garage_CarSelection::Created() {
    Screen_Base::Created();
    pivot = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    buttons.eye_Toggle->onValueChanged.Add(this, &Garage_CarSelection::OnEyeBtnChangedToggled);
    buttons.statsTgl->onValueChanged.Add(this, [this](bool isOn) {
        if (!isOn) PlayClickSound(SoundType::PopupClose);
        AttributesOpenBtnOnClick();
    });
    buttons.vfxToggle->onValueChanged.Add(this, &Garage_CarSelection::ToggleSpecialEffects);
    buttons.tradeableToggle->onValueChanged.Add(this, &Garage_CarSelection::OnTradeableAssetSelected);
    buttons.nonTradeableToggle->onValueChanged.Add(this, &Garage_CarSelection::OnNonTradeableAssetSelected);
    SetUpLoops();
    SetUpAddOnPools();
}

// The loops that need no reset between two visits.
void Garage_CarSelection::SetUpLoops() {
    constexpr Vector2 stripeEnd{-130, 85};
    buyBtnStripeSq = TweenSequence(this);
    buyBtnStripeSq.Wait(1).Append(TweenAnchoredPosition(*lock.buyBtnStripe, stripeEnd, 1).Eased(Ease::Linear)).Repeat(endless);
    buyBtnStripeSq.Pause();

    constexpr Vector2 shieldEnd{69, 69};
    sheildshineSq = TweenSequence(this);
    sheildshineSq.Wait(2).Append(TweenAnchoredPosition(*window.shieldShine_Rect, shieldEnd, 1)).Repeat(endless);
    sheildshineSq.Pause();

    constexpr float passing = 4, fade = 0.3f, far = 445;
    shineSq = TweenSequence(this);
    for (size_t i = 0; i < window.maxShines.size(); ++i) {
        Picture& shine = *window.maxShines[i];
        shineSq.Insert(0, TweenAnchoredPosition(*UiRect::On(shine.object), Axis::X, i == 0 ? far : -far, passing).Eased(Ease::Linear));
        shineSq.Insert(0, TweenAlpha(shine, 1, fade)).Insert(passing - fade, TweenAlpha(shine, 0, fade));
    }
    shineSq.Repeat(endless);
    shineSq.Pause();
}

void Garage_CarSelection::FirstFrame() {
    InputField& plate = *buttons.changeNumPlateInputFeild;
    plate.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        return InputField::IsSecondSpace(text, position, character) ? 0 : character;
    };
    plate.changed.Add(this, [this](const std::string& text) { EditNamePlate(text); });
}

void Garage_CarSelection::Show() {
    Screen_Base::Show();
    if (!Player()._isGarageOnBoardingComplete) {
        for (const char* key : {"IsAttributeOpened", "AttriSubIndexPrefs"}) Preferences::SetInt(key, 0);
        attriSubIndex1DIndex = 0;
    }
    DoLockPunchSeqSetup();
    PlaceX(*lock.lockPanel_Rect, lockOut);
    PlaceX(*lock.buyCarBtn_Rect, buyOut); // until a car is for sale
    isAttributesOpened = false;           // until it has been filled
    SetGarageModeView(GarageModeEnum::DefaultView);
    if (const CarMaker* maker = Maker(); maker && maker->carGO && !carReloadingAtShow) maker->carGO->transform.SetPosition(carPlace);
    FrameCar();
    panels.blockerImgGO->SetActive(false);
    UpdateGarageUIBasedOnCar();
    ReadEffectsSwitch();
    if (!carItemsList.empty()) {
        PreviousSelectedIndex = carPagelistManager->SelectedIndex();
        ChooseInList(PreviousSelectedIndex);
        StartTour();
    }
    isAttributesOpened = IsWindowWanted();
    EnableAttributesWindow(isAttributesOpened);
    buttons.refreshGarageBtn->SetInteractable(canGarageRefresh);
    GameManager::instance->ShowReviewPopUp();
}

void Garage_CarSelection::ShowAgain(ScreenName prevScreen) {
    if (prevScreen == ScreenName::CoinAnimationScreen) return;
    cachedCarDetails.clear(); // cars, and cards for them, may have been won, bought, or given for signing up
    // Screens that take this one's place leave the view as it was; those above it put it into the background.
    const GarageModeEnum interrupted = m_GarageModeEnum == GarageModeEnum::BackgroundView ? prevGarageModeView : m_GarageModeEnum;
    DoLockPunchSeqSetup();
    Screen_Base::Show();
    if (interrupted == GarageModeEnum::GarageEditView || interrupted == GarageModeEnum::NumPlateEditView) {
        SetGarageModeView(interrupted);
        if (interrupted == GarageModeEnum::GarageEditView && !IsUnlocked(GameDataManager::instance->tempGarageScene)) BuyButtonIn(true);
        return;
    }
    if (carItemsList.empty()) return;
    isAttributesOpened = IsWindowWanted(); // another screen may have sent the player to something in it
    SetGarageModeView(GarageModeEnum::DefaultView);
    EnableAttributesWindow(isAttributesOpened);
    StartTour();
    if (const OwnedUnits* unit = SelectedUnit(); unit && Car() && Car()->unit_id != unit->unit_id) { // a lobby has shown the own one
        const auto own = std::ranges::find(carItemsList, Car()->unit_id, &OwnedUnits::unit_id);
        if (own != carItemsList.end()) PreviousSelectedIndex = int(own - carItemsList.begin()); // which stays when the other can't be had
        UpdateGarageUIBasedOnCar();
        ChooseInList(carPagelistManager->SelectedIndex());
    } else {
        FetchCarQuietly();
    }
}

void Garage_CarSelection::GoToBackground(ScreenName topScreen) {
    if (topScreen == ScreenName::CoinAnimationScreen) return;
    ReportSelectedCar();
    tourStart.Stop(); // it would lie over that screen
    SetGarageModeView(GarageModeEnum::BackgroundView);
    if (IsNotOwned()) ShowLock(false);
    lock.buy_Txt->transform.SetLocalScale(1);
    ResetStripePos();
    PauseShines();
}

void Garage_CarSelection::PauseShines() {
    for (Sequence* shine : {&buyBtnStripeSq, &sheildshineSq, &shineSq}) shine->Pause();
}

void Garage_CarSelection::Hide(Action OnAnimComplete) {
    CloseOwnerDetails();
    sq.Stop();
    hX9GlowAnimation.Stop();
    DropAddOns();
    SliderAnimationReset();
    lock.buy_Txt->transform.SetLocalScale(1);
    PauseShines();
    for (Sequence& loop : lockLoops) loop.Stop();
    if (UiRect* bar = MenuBar()) bar->SetAnchoredPosition({});
    Screen_Base::Hide(std::move(OnAnimComplete));
    if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) pivot->SetRotationToLocation();
}

void Garage_CarSelection::NextScreen(ScreenName nextScreen) {
    if (nextScreen == ScreenName::MainMenu) pivot->transform.SetEuler(threeQuarter);
    else ReportSelectedCar();
}

void Garage_CarSelection::DeviceBack() {
    const bool isTouring = !Player()._isGarageOnBoardingComplete && panels.tutorialBlocker->IsActiveSelf();
    const bool isBusy = panels.blockerImgGO->IsActiveSelf() || m_GarageModeEnum == GarageModeEnum::UpgradeVFXView || isUnlockingCar;
    if (isTouring || isBusy || !backCoolDown.IsCoolDownComplete()) return;
    PlaySfx(SoundType::ButtonClick_Light);
    if (ownerInfoDetailspop.popup->object.IsActiveSelf()) return OwnerInfoCloseBtnOnClick();
    switch (m_GarageModeEnum) {
    case GarageModeEnum::DefaultView:
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->LeaveGarage();
        return;
    case GarageModeEnum::FullView:
    case GarageModeEnum::ShareOffView: buttons.eye_Toggle->SetIsOn(false); return;
    case GarageModeEnum::GarageEditView: GarageEditOnClickGarageBtn(GameDataManager::instance->CurrentGarageScene()); break;
    case GarageModeEnum::NumPlateEditView: ChangeNumberPlateInputFeild(); break; // the saved one comes back on the car
    default: break;
    }
    SetGarageModeView(GarageModeEnum::DefaultView);
}

void Garage_CarSelection::Destroyed() {
    StopTimer();
    if (EventTimer::instance && !refreshGarageTimer.empty()) EventTimer::instance->RemoveEvent(refreshGarageTimer);
}

// ---- the tour of the garage ----

void Garage_CarSelection::StartTour() {
    tourStart.Stop();
    tourStart = StartRoutine(ShowTourWhenReady());
}

Routine Garage_CarSelection::ShowTourWhenReady() {
    const auto isReady = [this] { return !carPagelistManager->IsLoadingNow() && m_GarageModeEnum == GarageModeEnum::DefaultView; };
    do {
        co_await Until(isReady);
        co_await Seconds(0.4f);
    } while (!isReady());
    const Ref<OnBoardingController> tour = GameManager::instance->onBoardingController;
    if (!tour || Player()._isGarageOnBoardingComplete) co_return;
    if (!Player()._isOnBoardingComplete) {
        ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false);
        if (const auto* shown = dynamic_cast<CarSelectionItem*>(carPagelistManager->GetCellAtIndex(PreviousSelectedIndex)))
            tour->UpdateToRaceModeScreenRaceButtonPosition(shown->transform);
        co_return;
    }
    OnBoardingBlockerStatus(true);
    EnableAttributesWindow(true); // most of the tour is about what is in there
    CarSelectionAttributesSlidersAnimation();
    tour->SetOnBoardingCore(OnBoardingCoreFlow::GarageScreenFlow);
    co_await sq;
    ScreensManager::instance->Toggle_FloaterIcon_ClickableState(false);
    if (tour) tour->object.SetActive(true);
}

// ---- what is authored ----

void Garage_CarSelection::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("carPagelistManager", carPagelistManager)("assetReferenceToInstantiate", assetReferenceToInstantiate)("defaultSprite", defaultSprite);
    fields("carSelectionToggleGrp", carSelectionToggleGrp)("panels", panels)("buttons", buttons)("lock", lock)("window", window)("addOns", addOns);
    fields("loanProgress", loanProgress)("ownerInfopop", ownerInfopop)("ownerInfoDetailspop", ownerInfoDetailspop);
    fields("carXpUpgradesBtnAnim", carXpUpgradesBtnAnim)("tyreRepairBtnAnim", tyreRepairBtnAnim)("bodyRepairBtnAnim", bodyRepairBtnAnim);
    fields("tuneUpBtnAnim", tuneUpBtnAnim)("attributesBtn_Rect", attributesBtn_Rect)("upgradesOpenBtn_Rect", upgradesOpenBtn_Rect)("aiBtn_Rect", aiBtn_Rect);
    fields("changeNamePlate_Rect", changeNamePlate_Rect)("inventoryPacksBtn_Rect", inventoryPacksBtn_Rect);
    fields("inventoryBluePrintsBtn_Rect", inventoryBluePrintsBtn_Rect);

    const auto call = [&]<class F>(const char* name, F operation) { fields.Operation(name, operation, this); };
    using Garage = Garage_CarSelection;
    call("OnClickCarInfoBtn", &Garage::OnClickCarInfoBtn);
    call("OnMovingToMainmenu", &Garage::OnMovingToMainmenu);
    call("RefreshTradableAssetsData", &Garage::RefreshTradableAssetsData);
    call("GarageEditBtnOnClick", &Garage::GarageEditBtnOnClick);
    call("OnClickBuyCarButton", &Garage::OnClickBuyCarButton);
    call("OnClickOwnYesButton", &Garage::OnClickOwnYesButton);
    call("OnClickOwnNoButton", &Garage::OnClickOwnNoButton);
    call("OwnerInfoBtnOnClick", &Garage::OwnerInfoBtnOnClick);
    call("OwnerInfoCloseBtnOnClick", &Garage::OwnerInfoCloseBtnOnClick);
    call("OnChangeNumberPlateButtonClicked", &Garage::OnChangeNumberPlateButtonClicked);
    call("SaveCarNumberPlate", &Garage::SaveCarNumberPlate);
    call("CaptureNShareBtnOnclick", &Garage::CaptureNShareBtnOnclick);
    call("CarStatsOnClick_Btn", &Garage::CarStatsOnClick_Btn);
    call("UpdateAdOnsForTradableCar", &Garage::UpdateAdOnsForTradableCar);
    call("OpenAttributed1DArrayIndex", &Garage::OpenAttributed1DArrayIndex);
    call("CarUpgradeButton", &Garage::CarUpgradeButton);
    call("CarBodyRepairButton", &Garage::CarBodyRepairButton);
    call("CarTyreRepairButton", &Garage::CarTyreRepairButton);
    call("CarTuneUPButton", &Garage::CarTuneUPButton);
}

void LogGarage(const std::string& event, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_garage", event, value); }

} // namespace zento
