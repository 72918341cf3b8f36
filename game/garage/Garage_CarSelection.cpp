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
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<Garage_CarSelection> garageCarSelection("Garage_CarSelection");

static constexpr float slideDuration = 0.2f; // seconds

// Positions of the panels at the bottom: outside the screen, and where they are shown.
static constexpr float carListHiddenY = -300;
static constexpr float carListShownY = 0;
static constexpr float assetTabsHiddenX = -328;
static constexpr float assetTabsShownX = 60;

// Close-ups for LandingScreenRotation::ToggleCarOrGarageRotation: yaw, speed of the turn, field of view and distance.
using CameraView = std::array<float, 4>;
static constexpr CameraView plateCloseUp{90, 4, 42, 5};
static constexpr CameraView plateCloseUpOnPodium{180, 4, 20, 10};
static constexpr CameraView upgradeCloseUp{220, 3, 40, 5};
static constexpr CameraView upgradeCloseUpOnPodium{60, 4, 20, 10};

static void SetX(UiRect& rect, float x) { rect.SetAnchoredPosition({x, rect.AnchoredPosition().y}); }
static void SetY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }
static Tween SlideX(UiRect& rect, float x) { return TweenAnchoredPosition(rect, Axis::X, x, slideDuration); }
static Tween SlideY(UiRect& rect, float y) { return TweenAnchoredPosition(rect, Axis::Y, y, slideDuration); }

static PlayerDetails& Player() { return *GameDataManager::instance->playerData; }

// In the built-in garage, the camera moves around the car. In all other garages, the car stands on a podium and turns.
static bool IsCarOnPodium() { return GameDataManager::instance->tempGarageScene != 0; }

static bool ShouldStatsWindowBeOpen() {
    constexpr int opened = 0; // the value 1 means closed
    return Player()._isOnBoardingComplete && Preferences::GetInt("IsAttributeOpened") == opened;
}

// ---- views ----

bool Garage_CarSelection::canTakeInput() const {
    return m_GarageModeEnum == GarageModeEnum::DefaultView || m_GarageModeEnum == GarageModeEnum::FullView ||
           m_GarageModeEnum == GarageModeEnum::AddOnsScreenView;
}

void Garage_CarSelection::SetGarageModeView(GarageModeEnum view) {
    const bool wasCloseUp = m_GarageModeEnum == GarageModeEnum::NumPlateEditView || m_GarageModeEnum == GarageModeEnum::UpgradeVFXView;
    if (wasCloseUp) {
        cameraPivot->ToggleCarOrGarageRotation(false, {}, true);
        buttons.plateEditor->SetActive(false);
    }
    prevGarageModeView = m_GarageModeEnum;
    m_GarageModeEnum = view;
    if (view != GarageModeEnum::BackgroundView) ScreensManager::instance->Toggle_FloaterIcon_ShowHide(view == GarageModeEnum::DefaultView);
    UpdateInfoButton();

    switch (view) {
    case GarageModeEnum::DefaultView:
        GarageEditToggle(false);
        ShowHideEye({.panels = true, .effectsSwitch = true, .eyeToggle = true, .movesMenuBar = true});
        if (isAttributesOpened) SlideStatsWindowIn();
        if (CanBuyOrClaimCar()) UnitStatusForCars();
        break;
    case GarageModeEnum::FullView: ShowHideEye({.effectsSwitch = true, .eyeToggle = true, .movesMenuBar = true}); break;
    case GarageModeEnum::NumPlateEditView:
        cameraPivot->ToggleCarOrGarageRotation(true, IsCarOnPodium() ? plateCloseUpOnPodium : plateCloseUp, true);
        ShowHideEye({});
        buttons.plateEditor->SetActive(true);
        break;
    case GarageModeEnum::UpgradeVFXView:
        cameraPivot->ToggleCarOrGarageRotation(true, IsCarOnPodium() ? upgradeCloseUpOnPodium : upgradeCloseUp, true);
        ShowHideEye({.movesMenuBar = true});
        break;
    case GarageModeEnum::GarageEditView:
        ShowHideEye({});
        GarageEditToggle(true);
        break;
    case GarageModeEnum::ShareOnView:
        buttons.captureButton->object.SetActive(false);
        buttons.garageEditBtn->object.SetActive(false);
        buttons.eye_Toggle->object.SetActive(false);
        UpdateEffectsSwitchVisibility(false);
        panels.watermark_Img->SetActive(true);
        break;
    case GarageModeEnum::ShareOffView:
        panels.watermark_Img->SetActive(false);
        buttons.captureButton->object.SetActive(true);
        SetGarageModeView(GarageModeEnum::FullView);
        break;
    case GarageModeEnum::BackgroundView: ShowHideEye({}); break;
    case GarageModeEnum::CinematicView: ShowHideEye({.panels = true, .eyeToggle = true, .movesMenuBar = true}); break;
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

// Returns the main menu's top bar. It stays visible in the garage and has the back button and the balances.
static UiRect* MenuBar() {
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    const SceneObject* bar = menu ? menu->object.Find("TopBar") : nullptr;
    return bar ? UiRect::On(*bar) : nullptr;
}

// Shows or hides the panels and buttons around the car.
void Garage_CarSelection::ShowHideEye(const PanelVisibility& visibility) {
    panels.title->SetActive(visibility.panels);
    buttons.eye_Toggle->object.SetActive(visibility.eyeToggle);
    buttons.garageEditBtn->object.SetActive(visibility.panels);
    buttons.statsTgl->object.SetActive(visibility.panels);
    buttons.changeNUmPlate_CusBtn->object.SetActive(visibility.panels && CanChangePlate());
    UpdateEffectsSwitchVisibility(visibility.effectsSwitch);
    if (visibility.panels) {
        CarSelectionInAnimation();
    } else {
        CarSelectionOutAnimation();
        CloseOwnerDetailsIfOpen();
    }

    constexpr float sidePanelHiddenY = 540; // high enough to hide the offer below the loan panel, too
    constexpr Vector2 menuBarHidden{-130, 125};
    const float sidePanelY = visibility.panels ? 0 : sidePanelHiddenY;
    sidePanelSlide.Stop();
    sidePanelSlide = TweenSequence(this);
    sidePanelSlide.Insert(0, SlideY(*panels.loanPanel, sidePanelY));
    sidePanelSlide.Insert(0, SlideY(*panels.ownerPanel, sidePanelY));
    UiRect* menuBar = MenuBar();
    if (menuBar && visibility.movesMenuBar) {
        const Vector2 menuBarPosition = visibility.panels ? Vector2() : menuBarHidden;
        sidePanelSlide.Insert(0, TweenAnchoredPosition(*menuBar, menuBarPosition, slideDuration));
    }
}

// Slides the list of cars in from outside the screen.
void Garage_CarSelection::CarSelectionInAnimation() {
    buttons.statsTgl->SetOnWithoutNotify(false);
    SetX(*panels.attributesPanel, statsWindowHiddenX);
    SetY(*panels.carListPanel, carListHiddenY);
    SetX(*panels.assetTabPanel, assetTabsHiddenX);
    panels.carListPanel->object.SetActive(true);
    panels.assetTabPanel->object.SetActive(true);
    sq.Stop();
    sq = TweenSequence(this);
    sq.Insert(0, SlideY(*panels.carListPanel, carListShownY));
    sq.Insert(0, SlideX(*panels.assetTabPanel, assetTabsShownX));
}

// Slides out the list of cars, the stats window, the buy button and the list of garages.
void Garage_CarSelection::CarSelectionOutAnimation() {
    buttons.statsTgl->SetOnWithoutNotify(false);
    BuyButtonIn(false);
    GarageEditToggle(false);
    sq.Stop();
    sq = TweenSequence(this);
    sq.Insert(0, SlideX(*panels.attributesPanel, statsWindowHiddenX));
    sq.Insert(0, SlideY(*panels.carListPanel, carListHiddenY));
    sq.Insert(0, SlideX(*panels.assetTabPanel, assetTabsHiddenX));
    sq.Then([this] {
        panels.carListPanel->object.SetActive(false);
        panels.assetTabPanel->object.SetActive(false);
    });
}

// Slides the list of garages in or out.
void Garage_CarSelection::GarageEditToggle(bool isOn) {
    UiRect& garageList = *panels.garageEditPanel;
    if (isOn) garageList.object.SetActive(true);
    garageListSlide.Stop();
    garageListSlide = SlideY(garageList, isOn ? carListShownY : carListHiddenY);
    if (!isOn) garageListSlide.Then([&garageList] { garageList.object.SetActive(false); });
}

// Shows the switch for special effects if the view allows it and the car has any.
void Garage_CarSelection::UpdateEffectsSwitchVisibility(bool isAllowed) {
    const CarDetails* car = SelectedCar();
    const bool hasEffects = car && (car->flames == 1 || car->invisibility == 1);
    buttons.vfxToggle->object.SetActive(isAllowed && hasEffects);
}

void Garage_CarSelection::UpdateInfoButton() {
    const OwnedUnits* unit = SelectedListItem();
    const bool hasInfo = unit && unit->show_info == "Y";
    buttons.carInfoBtn->object.SetActive(m_GarageModeEnum == GarageModeEnum::DefaultView && hasInfo);
}

// Slides the stats window back in after another view has hidden it. Its content stays the same.
void Garage_CarSelection::SlideStatsWindowIn() {
    buttons.statsTgl->SetOnWithoutNotify(true);
    statsWindowSlide.Stop();
    statsWindowSlide = TweenSequence(this);
    statsWindowSlide.Append(SlideX(*panels.attributesPanel, statsWindowShownX));
}

void Garage_CarSelection::AttributesOpenBtnOnClick() {
    isAttributesOpened = buttons.statsTgl->isOn();
    Preferences::SetInt("IsAttributeOpened", isAttributesOpened ? 0 : 1);
    EnableAttributesWindow(isAttributesOpened);
}

const SceneObject* Garage_CarSelection::TradableTab() const { return &buttons.tradeableToggle->object; }
void Garage_CarSelection::OnBoardingBlockerStatus(bool isOn) { panels.tutorialBlocker->SetActive(isOn); }

void Garage_CarSelection::OnClickCarInfoBtn() {
    if (const CarDetails* car = SelectedCar()) PopupManager::instance->ShowPopup(car->buy_toast, "INFO", "GOT IT");
}

// ---- the camera ----

void Garage_CarSelection::PointCameraAtCar() {
    constexpr float fieldOfView = 60;         // degrees
    constexpr float fieldOfViewOnPodium = 25; // degrees
    const CarMaker* maker = SelectedCarMaker();
    if (IsCarOnPodium() && maker && maker->carGO) {
        cameraPivot->SetCameraFOV(fieldOfViewOnPodium, false, 0);
        cameraPivot->SetRotationToPodium(*maker->carGO);
        return;
    }
    cameraPivot->transform.SetEuler(threeQuarterView);
    cameraPivot->SetRotationToLocation();
    cameraPivot->SetCameraFOV(fieldOfView, false, 0);
}

// Tells the camera how much of the screen is covered on the left and on the right. The car is shown in the middle of the free part.
void Garage_CarSelection::LateFrame() {
    if (!cameraPivot) return;
    const float screenWidth = float(std::max(1, Window::Width()));
    const float coveredRight = Clamp01(1 - panels.attributesPanel->ScreenRect().x / screenWidth);

    // The buttons on the left only count while the stats window covers the right side. Otherwise, the car stays in the middle of the screen.
    constexpr float buttonsWidth = 0.1f; // share of the screen's width
    const float coveredByButtons = std::min(buttonsWidth, coveredRight);

    // The padlock pulses. Its own rectangle would make the camera shake, so this uses the panel around it.
    constexpr float padlockEnd = 0.65f; // right edge of the padlock, as a share of the panel's width
    const Rect lockPanel = lock.lockPanel_Rect->ScreenRect();
    const bool isLockVisible = lock.lockPanel_Rect->object.IsActive();
    const float coveredByPadlock = isLockVisible ? Clamp01((lockPanel.x + lockPanel.width * padlockEnd) / screenWidth) : 0;

    cameraPivot->SetCoveredSides(std::max(coveredByButtons, coveredByPadlock), coveredRight);
}

void Garage_CarSelection::Deactivated() {
    if (cameraPivot) cameraPivot->SetCoveredSides(0, 0);
}

void Garage_CarSelection::OnMovingToMainmenu() { cameraPivot->SetRotationToLocation(); }

// ---- life cycle of the screen ----

void Garage_CarSelection::Created() {
    Screen_Base::Created();
    cameraPivot = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    buttons.eye_Toggle->onValueChanged.Add(this, &Garage_CarSelection::OnEyeBtnChangedToggled);
    buttons.statsTgl->onValueChanged.Add(this, [this](bool isOn) {
        if (!isOn) PlayClickSound(SoundType::PopupClose);
        AttributesOpenBtnOnClick();
    });
    buttons.vfxToggle->onValueChanged.Add(this, &Garage_CarSelection::ToggleSpecialEffects);
    buttons.tradeableToggle->onValueChanged.Add(this, &Garage_CarSelection::OnTradeableAssetSelected);
    buttons.nonTradeableToggle->onValueChanged.Add(this, &Garage_CarSelection::OnNonTradeableAssetSelected);
    CreateShineLoops();
    SetUpAddOnPools();
}

// Creates the endless animations of reflections. They are paused until they are needed.
void Garage_CarSelection::CreateShineLoops() {
    constexpr Vector2 stripeEnd{-130, 85};
    buyBtnStripeSq = TweenSequence(this);
    buyBtnStripeSq.Wait(1).Append(TweenAnchoredPosition(*lock.buyBtnStripe, stripeEnd, 1).Eased(Ease::Linear)).Repeat(endless);
    buyBtnStripeSq.Pause();

    constexpr Vector2 shieldShineEnd{69, 69};
    sheildshineSq = TweenSequence(this);
    sheildshineSq.Wait(2).Append(TweenAnchoredPosition(*statsWindow.shieldShine_Rect, shieldShineEnd, 1)).Repeat(endless);
    sheildshineSq.Pause();

    // The reflection on the upper edge moves to the right, the one on the lower edge to the left.
    constexpr float moveDuration = 4;
    constexpr float fadeDuration = 0.3f;
    constexpr float distance = 445;
    shineSq = TweenSequence(this);
    for (size_t i = 0; i < statsWindow.maxShines.size(); ++i) {
        Picture& shine = *statsWindow.maxShines[i];
        const float endX = i == 0 ? distance : -distance;
        shineSq.Insert(0, TweenAnchoredPosition(*UiRect::On(shine.object), Axis::X, endX, moveDuration).Eased(Ease::Linear));
        shineSq.Insert(0, TweenAlpha(shine, 1, fadeDuration));
        shineSq.Insert(moveDuration - fadeDuration, TweenAlpha(shine, 0, fadeDuration));
    }
    shineSq.Repeat(endless);
    shineSq.Pause();
}

void Garage_CarSelection::PauseShineLoops() {
    buyBtnStripeSq.Pause();
    sheildshineSq.Pause();
    shineSq.Pause();
}

void Garage_CarSelection::FirstFrame() {
    InputField& plateField = *buttons.changeNumPlateInputFeild;
    plateField.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        constexpr char32_t rejected = 0;
        return InputField::IsSecondSpace(text, position, character) ? rejected : character;
    };
    plateField.changed.Add(this, [this](const std::string& text) { EditNamePlate(text); });
}

void Garage_CarSelection::Show() {
    Screen_Base::Show();
    if (!Player()._isGarageOnBoardingComplete) {
        // The tour starts with an open stats window that shows the first panel.
        Preferences::SetInt("IsAttributeOpened", 0);
        Preferences::SetInt("AttriSubIndexPrefs", 0);
        attriSubIndex1DIndex = 0;
    }
    DoLockPunchSeqSetup();
    SetX(*lock.lockPanel_Rect, lockHiddenX);
    SetX(*lock.buyCarBtn_Rect, buyButtonHiddenX);
    isAttributesOpened = false; // keep the stats window closed until its content is up to date, at the end of this function
    SetGarageModeView(GarageModeEnum::DefaultView);
    const CarMaker* maker = SelectedCarMaker();
    if (maker && maker->carGO && !carReloadingAtShow) maker->carGO->transform.SetPosition(carPosition);
    PointCameraAtCar();
    panels.blockerImgGO->SetActive(false);
    UpdateGarageUIBasedOnCar();
    UpdateEffectsSwitchState();
    if (!carItemsList.empty()) {
        PreviousSelectedIndex = carPagelistManager->SelectedIndex();
        SelectInList(PreviousSelectedIndex);
        ScheduleTour();
    }
    isAttributesOpened = ShouldStatsWindowBeOpen();
    EnableAttributesWindow(isAttributesOpened);
    buttons.refreshGarageBtn->SetInteractable(canGarageRefresh);
    GameManager::instance->ShowReviewPopUp();
}

void Garage_CarSelection::ShowAgain(ScreenName prevScreen) {
    if (prevScreen == ScreenName::CoinAnimationScreen) return; // the garage stayed visible behind the coins
    cachedCarDetails.clear();                                  // the player may have won or bought cars or blueprint cards on the other screen

    // A screen on top of the garage has switched to BackgroundView. A screen that replaced the garage has left the view unchanged.
    const bool wasInBackground = m_GarageModeEnum == GarageModeEnum::BackgroundView;
    const GarageModeEnum interruptedView = wasInBackground ? prevGarageModeView : m_GarageModeEnum;
    DoLockPunchSeqSetup();
    Screen_Base::Show();
    if (interruptedView == GarageModeEnum::NumPlateEditView) {
        SetGarageModeView(interruptedView);
        return;
    }
    if (interruptedView == GarageModeEnum::GarageEditView) {
        SetGarageModeView(interruptedView);
        if (!IsGarageUnlocked(GameDataManager::instance->tempGarageScene)) BuyButtonIn(true);
        return;
    }
    if (carItemsList.empty()) return;

    isAttributesOpened = ShouldStatsWindowBeOpen(); // another screen may have changed this setting to show the weapons
    SetGarageModeView(GarageModeEnum::DefaultView);
    EnableAttributesWindow(isAttributesOpened);
    ScheduleTour();
    const OwnedUnits* unit = SelectedListItem();
    const bool isOtherCarShown = unit && SelectedCar() && SelectedCar()->unit_id != unit->unit_id;
    if (isOtherCarShown) ReturnToSelectedCar();
    else RefreshCarInBackground();
}

// Shows the car that is selected in the list again. The matchmaking screen may have replaced it by the car that the player races with.
void Garage_CarSelection::ReturnToSelectedCar() {
    // If the selected car can't be shown, the player goes on with the car that is shown now.
    const auto shownCar = std::ranges::find(carItemsList, SelectedCar()->unit_id, &OwnedUnits::unit_id);
    if (shownCar != carItemsList.end()) PreviousSelectedIndex = int(shownCar - carItemsList.begin());
    UpdateGarageUIBasedOnCar();
    SelectInList(carPagelistManager->SelectedIndex());
}

void Garage_CarSelection::GoToBackground(ScreenName topScreen) {
    if (topScreen == ScreenName::CoinAnimationScreen) return;
    ReportSelectedCar();
    tourStart.Stop(); // the tour would cover the other screen
    SetGarageModeView(GarageModeEnum::BackgroundView);
    if (CanBuyOrClaimCar()) SetLockAndBuyButtonVisible(false);
    lock.buy_Txt->transform.SetLocalScale(1);
    ResetStripePos();
    PauseShineLoops();
}

void Garage_CarSelection::Hide(Action OnAnimComplete) {
    CloseOwnerDetailsIfOpen();
    sq.Stop();
    hX9GlowAnimation.Stop();
    ResetAddOns();
    SliderAnimationReset();
    lock.buy_Txt->transform.SetLocalScale(1);
    PauseShineLoops();
    for (Sequence& loop : lockLoops) loop.Stop();
    if (UiRect* menuBar = MenuBar()) menuBar->SetAnchoredPosition({});
    Screen_Base::Hide(std::move(OnAnimComplete));
    if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) cameraPivot->SetRotationToLocation();
}

void Garage_CarSelection::NextScreen(ScreenName nextScreen) {
    if (nextScreen == ScreenName::MainMenu) cameraPivot->transform.SetEuler(threeQuarterView);
    else ReportSelectedCar();
}

void Garage_CarSelection::DeviceBack() {
    const bool isTourRunning = !Player()._isGarageOnBoardingComplete && panels.tutorialBlocker->IsActiveSelf();
    const bool isBusy = panels.blockerImgGO->IsActiveSelf() || m_GarageModeEnum == GarageModeEnum::UpgradeVFXView || isUnlockingCar;
    if (isTourRunning || isBusy || !backCoolDown.IsCoolDownComplete()) return;
    PlaySfx(SoundType::ButtonClick_Light);
    if (ownerInfoDetailspop.popup->object.IsActiveSelf()) {
        OwnerInfoCloseBtnOnClick();
        return;
    }

    switch (m_GarageModeEnum) {
    case GarageModeEnum::DefaultView: LeaveGarage(); return;
    case GarageModeEnum::FullView:
    case GarageModeEnum::ShareOffView:
        buttons.eye_Toggle->SetIsOn(false); // its event switches to the default view
        return;
    case GarageModeEnum::GarageEditView: GarageEditOnClickGarageBtn(GameDataManager::instance->CurrentGarageScene()); break;
    case GarageModeEnum::NumPlateEditView: ChangeNumberPlateInputFeild(); break; // discards the changes
    default: break;
    }
    SetGarageModeView(GarageModeEnum::DefaultView);
}

void Garage_CarSelection::Destroyed() {
    StopExpiryTimer();
    if (EventTimer::instance && !refreshGarageTimer.empty()) EventTimer::instance->RemoveEvent(refreshGarageTimer);
}

// ---- the tour of the garage ----

void Garage_CarSelection::ScheduleTour() {
    tourStart.Stop();
    tourStart = StartRoutine(StartTourWhenReady());
}

// Waits until the list of cars is ready and the default view is shown. Then starts the next part of the player's tour, if any is left.
Routine Garage_CarSelection::StartTourWhenReady() {
    const auto isReady = [this] { return !carPagelistManager->IsLoadingNow() && m_GarageModeEnum == GarageModeEnum::DefaultView; };
    do {
        co_await Until(isReady);
        co_await Seconds(0.4f);
    } while (!isReady());

    const Ref<OnBoardingController> tour = GameManager::instance->onBoardingController;
    if (!tour || Player()._isGarageOnBoardingComplete) co_return;
    if (!Player()._isOnBoardingComplete) {
        // The first tour of the game only points at the player's car.
        ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false);
        const auto* shownCell = dynamic_cast<CarSelectionItem*>(carPagelistManager->GetCellAtIndex(PreviousSelectedIndex));
        if (shownCell) tour->UpdateToRaceModeScreenRaceButtonPosition(shownCell->transform);
        co_return;
    }

    OnBoardingBlockerStatus(true);
    EnableAttributesWindow(true); // most of the tour is about this window
    CarSelectionAttributesSlidersAnimation();
    tour->SetOnBoardingCore(OnBoardingCoreFlow::GarageScreenFlow);
    co_await sq;
    ScreensManager::instance->Toggle_FloaterIcon_ClickableState(false);
    if (tour) tour->object.SetActive(true);
}

// ---- fields and operations for the template ----

void Garage_CarSelection::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("carPagelistManager", carPagelistManager)("assetReferenceToInstantiate", assetReferenceToInstantiate)("defaultSprite", defaultSprite);
    fields("carSelectionToggleGrp", carSelectionToggleGrp)("panels", panels)("buttons", buttons)("lock", lock)("window", statsWindow)("addOns", addOns);
    fields("loanProgress", loanProgress)("ownerInfopop", ownerInfopop)("ownerInfoDetailspop", ownerInfoDetailspop);
    fields("carXpUpgradesBtnAnim", carXpUpgradesBtnAnim)("tyreRepairBtnAnim", tyreRepairBtnAnim)("bodyRepairBtnAnim", bodyRepairBtnAnim);
    fields("tuneUpBtnAnim", tuneUpBtnAnim)("attributesBtn_Rect", attributesBtn_Rect)("upgradesOpenBtn_Rect", upgradesOpenBtn_Rect)("aiBtn_Rect", aiBtn_Rect);
    fields("changeNamePlate_Rect", changeNamePlate_Rect)("inventoryPacksBtn_Rect", inventoryPacksBtn_Rect);
    fields("inventoryBluePrintsBtn_Rect", inventoryBluePrintsBtn_Rect);

    const auto addOperation = [&]<class F>(const char* name, F operation) { fields.Operation(name, operation, this); };
    using Garage = Garage_CarSelection;
    addOperation("OnClickCarInfoBtn", &Garage::OnClickCarInfoBtn);
    addOperation("OnMovingToMainmenu", &Garage::OnMovingToMainmenu);
    addOperation("RefreshTradableAssetsData", &Garage::RefreshTradableAssetsData);
    addOperation("GarageEditBtnOnClick", &Garage::GarageEditBtnOnClick);
    addOperation("OnClickBuyCarButton", &Garage::OnClickBuyCarButton);
    addOperation("OnClickOwnYesButton", &Garage::OnClickOwnYesButton);
    addOperation("OnClickOwnNoButton", &Garage::OnClickOwnNoButton);
    addOperation("OwnerInfoBtnOnClick", &Garage::OwnerInfoBtnOnClick);
    addOperation("OwnerInfoCloseBtnOnClick", &Garage::OwnerInfoCloseBtnOnClick);
    addOperation("OnChangeNumberPlateButtonClicked", &Garage::OnChangeNumberPlateButtonClicked);
    addOperation("SaveCarNumberPlate", &Garage::SaveCarNumberPlate);
    addOperation("CaptureNShareBtnOnclick", &Garage::CaptureNShareBtnOnclick);
    addOperation("CarStatsOnClick_Btn", &Garage::CarStatsOnClick_Btn);
    addOperation("UpdateAdOnsForTradableCar", &Garage::UpdateAdOnsForTradableCar);
    addOperation("OpenAttributed1DArrayIndex", &Garage::OpenAttributed1DArrayIndex);
    addOperation("CarUpgradeButton", &Garage::CarUpgradeButton);
    addOperation("CarBodyRepairButton", &Garage::CarBodyRepairButton);
    addOperation("CarTyreRepairButton", &Garage::CarTyreRepairButton);
    addOperation("CarTuneUPButton", &Garage::CarTuneUPButton);
}

void LogGarageEvent(const std::string& event, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_garage", event, value); }

} // namespace zento
