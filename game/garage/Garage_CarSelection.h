#pragma once
#include "engine/net/Http.h"
#include "engine/time/Tween.h"
#include "engine/ui/Sprite.h"
#include "game/core/CoolDownTimer.h"
#include "game/core/ui/ListPagerHelper.h"
#include "game/core/ui/ReuseScrollList.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/content/AssetReference.h"
#include "game/garage/GarageParts.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/online/records/GarageRecords.h"

#include <map>
#include <optional>
#include <set>

namespace zento {

class CarMaker;
class LandingScreenRotation;
class PaginatedResueScrollList;
class ProgressAnimButton;
class ShopItems;
struct ProfileDetails;
enum class CoinTypes : int;
enum class SoundType : int;

enum class GarageModeEnum : int {
    DefaultView = 0,          // the car with all panels
    FullView = 1,             // the car without panels
    NumPlateEditView = 2,     // close-up of the number plate
    UpgradeVFXView = 3,       // close-up of the car during the effect of an upgrade, repair or tune-up
    GarageEditView = 4,       // choosing another garage
    ShareOnView = 5,          // taking a picture to share
    ShareOffView = 6,         // the share dialog has closed; switches to FullView at once
    BackgroundView = 7,       // another screen is on top
    CinematicView = 8,        // the car has just been bought, and its padlock breaks
    AddOnsScreenView = 9,     // not used at present
    AddOnsScreenOffView = 10, // not used at present
};

// The garage screen. It shows one car at a time in a 3D scene. Players choose, buy, repair, upgrade and equip their cars here.
//
// How it works:
//  1. MainScreen::OpenGarage loads the 3D scene and calls Initialize. Initialize requests the list of cars from the backend. Then MainScreen
//     shows this screen.
//  2. When the player chooses a car in the list, OnSelectedTheCar requests the car's record and BuildCar builds the car. The previous car
//     stays visible until the new one is complete.
//  3. GameDataManager::selectedCarDetails is the record of the selected car. All panels show this record. After each change,
//     RefreshCarInBackground requests the record again, because only the backend knows all consequences.
//  4. SetGarageModeView switches between the views, such as the close-up of the number plate.
//  5. OnBackUnloadSceneAndContinue unloads the 3D scene and returns to the main menu.
//
// Some terms: A "unit" is one car, and `unit_id` identifies it. "Garage" also means the 3D scene around the car. Players can buy more garages.
// Garage 0 belongs to everybody. ZC, LI and QP are the game's currencies.
//
// Each area has its own source file. The sections of this class are in the same order:
//   Garage_CarSelection.cpp  views, panels and the tour; start with SetGarageModeView
//   GarageCars.cpp           the list of cars; selecting and building a car
//   GarageScenes.cpp         changing, previewing and leaving garages
//   GarageOwnership.cpp      buying and claiming cars; cars on loan and rented-out cars
//   GaragePlate.cpp          full view, number plate, sharing a picture
//   GarageStats.cpp          the stats window: level, damage, charge, race points, attributes
//   GarageAddOns.cpp         the add-ons and the inventory in the stats window
//   GarageWorkshop.cpp       upgrading, repairing and tuning the car
//   GarageUnlock.cpp         the cinematic that shows a new car
class Garage_CarSelection : public Screen_Base, public ICellDataSource {
public:
    // ---- views ----
    GarageModeEnum m_GarageModeEnum = GarageModeEnum::DefaultView;   // the current view
    GarageModeEnum prevGarageModeView = GarageModeEnum::DefaultView; // the view before the current one
    GarageModeEnum GarageModeView() const { return m_GarageModeEnum; }
    void SetGarageModeView(GarageModeEnum view);
    bool canTakeInput() const;               // true if the player can turn the car by dragging
    void OnBoardingBlockerStatus(bool isOn); // blocks all input during the tour
    const SceneObject* TradableTab() const;  // the tab "Market"
    void OnMovingToMainmenu();               // moves the camera to its position for the main menu
    void OnClickCarInfoBtn();
    void AttributesOpenBtnOnClick(); // opens or closes the stats window, as its toggle says, and remembers this for the next visit

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Show() override;
    void LateFrame() override;
    void Deactivated() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void GoToBackground(ScreenName topScreen) override;
    void NextScreen(ScreenName nextScreen) override;
    void DeviceBack() override;
    void Destroyed() override;

    // ---- cars ----
    // Requests the list of cars and starts to build the selected car. Calls onComplete when the list is ready. If there are no cars on the
    // market, opens the tab "Cars" instead. If the request fails, returns to the main menu.
    void Initialize(AssetType requiresType, Action onComplete);
    void CacheCarDetails(const std::string& unitId, const std::string& carDetails); // stores a car's record as JSON, for the next time it is selected
    void OnTradeableAssetSelected(bool isOn);                                       // called when the tab "Market" is switched on or off
    void OnNonTradeableAssetSelected(bool isOn);                                    // called when the tab "Cars" is switched on or off
    void RefreshTradableAssetsData();                                               // reloads the cars on the market
    void UpdateAsLastSelectedCar(int index); // tells the backend that the player has selected this car, and then shows it
    void ReportSelectedCar();                // tells the backend which car the player will race with
    int GetItemCount() override { return int(carItemsList.size()); }
    void SetCellData(ICell& cell, int index) override;

    // ---- garages ----
    const std::vector<GarageUnits>& GetOwnedGarageData() const { return owned_garage; } // includes the garages that the player can buy
    bool IsGarageUnlocked(int garageID) const;
    void AssignGarageSceneInstance(Scene* instance) { _garageSceneInstance = instance; }
    void GarageEditBtnOnClick();                            // opens the list of garages
    void GarageEditOnClickGarageBtn(int garageID);          // moves the car to this garage; a garage that isn't unlocked is only a preview
    void BuyButtonIn(bool status);                          // slides the buy button in or out
    void SetGarageBuyButton(const GarageUnits& gUnit);      // shows the price of a garage on the buy button
    void OnBackUnloadSceneAndContinue(Action customAction); // leaves the garage and then calls customAction
    void RestoreOwnedCar(Action onDone);                    // shows the car that the player races with, instead of one that they only looked at
    Action unlockSelectedGarage;                            // called when the previewed garage has been bought; null while the list of garages is closed

    // ---- ownership ----
    void OnClickBuyCarButton(); // buys or claims the selected car, or buys the previewed garage
    void OnClickOwnYesButton(); // extends the loan of the car
    void OnClickOwnNoButton();
    void OwnerInfoBtnOnClick(); // shows what a rented-out car has earned
    void OwnerInfoCloseBtnOnClick();

    // ---- full view, number plate, sharing ----
    void OnEyeBtnChangedToggled(bool isOn); // true: hides the panels to show the whole car; false: shows the panels again
    void OnChangeNumberPlateButtonClicked();
    void SaveCarNumberPlate();
    void CaptureNShareBtnOnclick();

    // ---- stats window ----
    // The panels of the stats window. 0 to 2 belong to the tab "Car stats", 3 to 5 to "Add-ons" and 6 to 8 to "Inventory". 5 and 8 aren't used.
    enum StatsPanel : int {
        UpgradesPanel = 0,
        AttributesPanel = 1,
        AiLearningPanel = 2,
        AccessoriesPanel = 3,
        WeaponsPanel = 4,
        BluePrintsPanel = 6,
        PacksPanel = 7,
    };
    void EnableAttributesWindow(bool open);     // opens the stats window and updates its content, or closes it
    void CarStatsOnClick_Btn(int tab);          // selects a tab: 0 car stats, 1 add-ons, 2 inventory
    void OpenAttributed1DArrayIndex(int index); // opens a StatsPanel; its tab must be selected already
    void UpdateAdOnsForTradableCar();           // updates the stats window if it is open
    void ToggleSpecialEffects(bool isOn);       // true: the car looks normal; false: it burns or is invisible, if it can
    void UpdatedChargeForSelectedCar();
    // Each of these functions opens a panel of the car stats and animates its bars.
    void CarSelectionUpgradesSlidersAnimation();
    void CarSelectionAttributesSlidersAnimation();
    void CarSelectionAISlidersAnimation();

    // ---- add-ons and inventory ----
    void FetchAddOnsData();
    void OnClick_AddOns_Accessories();
    void OnClick_AddOns_Weapons();
    void OnClick_Inventory_BluePrints();
    void OnClick_Inventory_Packs();
    void OnClick_WeaponLeftArrowBtn();
    void OnClick_WeaponRightArrowBtn();

    // ---- workshop ----
    void CarUpgradeButton();
    void CarBodyRepairButton();
    void CarTyreRepairButton();
    void CarTuneUPButton();

    // Buttons that the tour points at.
    Ref<UiRect> attributesBtn_Rect, upgradesOpenBtn_Rect, aiBtn_Rect, changeNamePlate_Rect, inventoryPacksBtn_Rect, inventoryBluePrintsBtn_Rect;
    Ref<ProgressAnimButton> carXpUpgradesBtnAnim, tyreRepairBtnAnim, bodyRepairBtnAnim, tuneUpBtnAnim;

private:
    // ---- views ----
    struct PanelVisibility {
        bool panels = false;
        bool effectsSwitch = false;
        bool eyeToggle = false;
        bool movesMenuBar = false; // true if the main menu's top bar slides in and out together with the panels
    };
    void ShowHideEye(const PanelVisibility& visibility);
    void CarSelectionInAnimation();
    void CarSelectionOutAnimation();
    void GarageEditToggle(bool isOn);
    void UpdateEffectsSwitchVisibility(bool isAllowed);
    void UpdateInfoButton();
    void SlideStatsWindowIn();
    void PointCameraAtCar();
    void CreateShineLoops();
    void PauseShineLoops();
    void ReturnToSelectedCar();
    void ScheduleTour();
    Routine StartTourWhenReady();

    GaragePanels panels;
    GarageButtons buttons;
    Ref<LandingScreenRotation> cameraPivot;
    CoolDownTimer backCoolDown; // blocks the back key for a moment after a car has been selected
    Sequence sq;                // slides the list of cars and its tabs in or out
    Sequence sidePanelSlide;    // slides the loan panel, the panel of a rented-out car and the main menu's top bar
    Sequence statsWindowSlide;
    Tween garageListSlide;
    RoutineHandle tourStart;
    static constexpr Vector3 carPosition{0, 0.5f, 0};
    static constexpr Vector3 threeQuarterView{0, 230, 0}; // rotation of the camera pivot that shows the front and one side of the car
    static constexpr float statsWindowHiddenX = 1100;
    static constexpr float statsWindowShownX = -20;

    // ---- cars: the list ----
    using CarListLoaded = std::function<void(bool isSuccess, int count, const std::string& errorMsg)>; // errorMsg: empty if the player cancelled
    void FetchNewDataFromServer(AssetType requiresType, CarListLoaded onComplete);
    void OnCarListReceived(const Value& reply, const CarListLoaded& onComplete);
    void OnInitializeFailed(AssetType requiresType, const std::string& errorMsg, Action onComplete);
    void StartRefreshCoolDown(int seconds);
    void FillCarList(int selectedIndex);
    void CreateListCells(Action onReady);
    void ShowInitialCar();
    int LoadPage(bool isNext);
    int AppendPage(int page);
    int PrependPage(int page);
    std::vector<OwnedUnits> UnitsOnPage(int page) const;
    void FetchDataOnCarAssetTypeChanged(AssetType assetType);
    void ShowNewCarList();
    void OnCarListFailed(AssetType assetType, const std::string& errorMsg);
    void HighlightAssetTab(AssetType assetType);
    static void DiscardCarPictures();

    Ref<PaginatedResueScrollList> carPagelistManager; // the list of cars; its selected index is the selected car
    Ref<ToggleGroup> carSelectionToggleGrp;
    AssetReference assetReferenceToInstantiate; // template of the list's cells
    Asset<Sprite> defaultSprite;                // shown until the picture of a car has been downloaded
    ListPagerHelper pager{0, 0, 1, 1};
    std::vector<OwnedUnits> owned_units;  // all cars of the selected tab, including those that the player can buy
    std::vector<OwnedUnits> carItemsList; // the cars on the pages that the list has loaded
    bool initialized = false;             // true when the list is ready
    bool garageRefresh = false;           // true if the next request also refreshes the market
    bool canGarageRefresh = true;         // false during the cool-down after a refresh of the market
    std::string refreshGarageTimer;       // key of the timer for the market's cool-down; empty if no cool-down is running

    // ---- cars: selecting and building ----
    void SelectInList(int index);
    void ReselectPreviousCar();
    void OnSelectedTheCar(int index, bool fromInit);
    void OnSelectionReply(const std::string& unitId, const std::string& cachedRecord, const Value& reply);
    void OnClick_Car(const std::string& unitID, AssetType carType);
    void BuildCar();
    void OnCarBuilt(SceneObject& car, CarMaker* previousMaker);
    void OnBuildFailed(const std::shared_ptr<CarMaker>& previousMaker);
    void RetryBuild();
    void SelectCarInsteadOfFailedOne(const std::shared_ptr<CarMaker>& previousMaker);

    int PreviousSelectedIndex = -1; // list index of the car that is shown or being built; selected again if another car isn't available
    std::string unitIdBeingBuilt;
    std::set<std::string> failedUnitIds; // cars that could not be built; cleared when a car is complete
    bool carReloadingAtShow = false;     // true while the first car of a new list is being requested or built
    int selectionReportCount = 0;

    // ---- cars: keeping the record up to date ----
    void StoreSelectedCar(std::string unitId, const Value& record);
    void UpdateGarageUIBasedOnCar();
    void RefreshCarInBackground();
    void ApplyRefreshedCar(const Value& record);
    void UpdateShownCar();
    void ReloadSelectedCar();
    void ReloadCarAfterFailedRequest();
    bool IsShownAndUpToDate(const std::string& unitID, AssetType carType) const;
    bool CanBuyOrClaimCar() const;
    bool CanChangePlate() const;
    const OwnedUnits* SelectedListItem() const; // the selected car's entry in the list; null if the list is empty
    CarDetails* SelectedCar() const;            // the selected car's record; null if there is none yet
    CarMaker* SelectedCarMaker() const;         // the builder of the selected car; null if there is none yet
    HttpFields SelectedCarFields() const;       // form fields that identify the selected car in a request

    std::map<std::string, std::string> cachedCarDetails; // car records as JSON, by unit id
    // Appearance of the shown car before a failed request that may have changed it nevertheless. Empty if the shown car is up to date.
    std::string appearanceBeforeFailedRequest;
    int backgroundRefreshCount = 0;

    // ---- garages ----
    void UnloadGarageScene(bool changeGarageSet, Action onUnloaded);
    void LoadGarageScene(int garageID);
    void LoadBuiltInGarageScene();
    void LoadDownloadedGarageScene(int garageID);
    void OnGarageSceneLoaded();
    void OnGarageSceneFailed(int garageID, const std::string& message);
    void LoadCurrentGarageInsteadOf(int failedGarageID);
    void OnGarageSceneUnloaded();
    void LeaveGarage();

    std::vector<GarageUnits> owned_garage; // price of each garage, by garage number
    Ref<Scene> _garageSceneInstance;       // the garage's 3D scene; null if it is the built-in garage 0
    Tween buyButtonSlide;

    // ---- ownership: buying and claiming ----
    void UnitStatusForCars();
    void SetLockAndBuyButtonVisible(bool isVisible);
    void SetBuyButtonTexts(const std::string& caption, const std::string& price);
    std::string FindPurchaseType();
    int CarPrice() const;
    bool RequireBalance(const std::string& currency, int price);
    void PurchaseNonTradableCar();
    void PurchaseCarAPI(const std::string& requestId);
    void OnCarPurchaseReply(const std::string& unitId, const Value& reply);
    void OnCarPurchaseFailed();
    void OnCarBought();
    GarageUnits* PreviewedGarage();
    void PurchaseGarage();
    void PurchaseGarageAPI(const std::string& requestId);
    void OnGaragePurchaseReply(const std::string& garageID, const Value& reply);
    void UsePreviewedGarageIfUnlocked();
    void FetchGarages();
    void OnGaragesReceived(const Value& garageRecords);
    void OfferSignUp(const std::string& signUpText, Action onSignUp);
    void OpenSignUp();
    void UpdateCarLockStatus();
    void UpdateStatusInList();
    void AnimateFlyingCoins(CoinTypes currency, float price, const UiRect& start, const UiRect& target);
    void SetInputBlocked(bool isBlocked);
    void DoLockPunchSeqSetup();
    void ResetStripePos();

    GarageLock lock;
    std::string ntCarPurchaseType; // currency of the selected car's price: "ZC", "LI" or "QP"; empty if the car isn't for sale
    enum LockLoop { PadlockLoop, BuyArrowsLoop, UpperFirstStripLoop, UpperOtherStripsLoop, LowerFirstStripLoop, LowerOtherStripsLoop, LockLoopCount };
    std::array<Sequence, LockLoopCount> lockLoops; // endless animations of the padlock, the buy button and the strips; indexed by LockLoop
    Sequence buyBtnStripeSq;
    Tween lockSlide;
    static constexpr float lockHiddenX = -1000;
    static constexpr float buyButtonHiddenX = 500;

    // ---- ownership: loans and rentals ----
    enum class LoanRequest { TakeOver, Extend };
    void LoanInfoUIUpdate();
    void ShowRemainingLoanTime(const CarStats& stats);
    void SetUpLoanButton(const StatsAction& action);
    void OnLoanButtonPressed(const StatsAction& action);
    void SendLoanStatus(LoanRequest request, const std::string& requestId);
    void OnCarTakenOver();
    void OnLoanExtended(float price);
    void OnLoanEnded();
    void OwerInfoUIUpdate();
    void CloseOwnerDetailsIfOpen();
    void StartExpiryTimer(const std::string& key, int seconds, std::function<void(int)> onTick, Action onEnd = {});
    void StopExpiryTimer();

    LoanProgress loanProgress;
    OwnerInfoPopup ownerInfopop;
    OwnerInfoDetails ownerInfoDetailspop;
    std::string timerKey; // key of the timer until the selected car's loan or rental ends; empty if none is running
    static constexpr float ownerDetailsHiddenY = 650;

    // ---- full view, number plate, sharing ----
    void ChangeNumberPlateInputFeild();
    void EditNamePlate(const std::string& text);
    void ConfirmPlateChange(const std::string& requestId, Action onCancel);
    void SendNumberPlate(const std::string& requestId);
    void OnNumberPlateReply(const std::string& text, const Value& reply);
    Routine CaptureAndShare();

    // ---- stats window ----
    static int TabOfPanel(int panel) { return panel / 3; } // panel: a StatsPanel
    void UpdateStatsTexts();
    void ShowLevel(int level);
    void EmptyLevelAndDamageBars();
    void OpenStatsWindow();
    void CloseStatsWindow();
    void SwitchStatsPanel(StatsPanel panel, SoundType sound, const char* event);
    void OpenUpgradesPanel();
    void SliderAnimationReset();
    void ImprovedStatsValues(const CarAttributes& attributes);
    void CarLvlReachedMaxLevelUIUpdate();
    void ResetShineValuesAndKillAnimation();
    void StartChargeTimer();
    void ShowTimeToNextCharge();
    void OnTunePositiveBtnClicked(int row, const RPTuneUpgradeItem::Confirm& confirm);
    void OnTuneNegativeBtnClicked(int row, const RPTuneUpgradeItem::Confirm& confirm);
    void SetButtonsOfOtherRows(int row, bool canAdd, bool canSubtract);
    int RacePoints() const;
    void ShowRacePoints(int points);
    bool HasAssignedPoints() const;
    void UpdateEffectsSwitchState();

    GarageStatsWindow statsWindow;
    bool isAttributesOpened = false;                   // true if the player has opened the stats window; some views hide it for a while
    int carAttributesSelected_Index = AttributesPanel; // the last opened panel of the car stats
    int attriSubIndex1DIndex = AttributesPanel;        // the last opened StatsPanel of any tab
    int tunableData = 0;                               // race points that the player can still assign
    Sequence statsSq;                                  // fills the bars of the open panel
    Sequence sheildshineSq, shineSq;                   // reflections on the shield and on the edges of the panel for the highest level
    Tween hX9GlowAnimation;                            // turns the ring of the AI learning panel
    static constexpr Colour damageColour{1, 0, 0, 1};

    // ---- add-ons and inventory ----
    enum class AddOnKind { Accessories, Weapons, BluePrints, Packs };
    struct EquipRequest {
        AddOnKind kind;                // accessory or weapon
        int index;                     // position in the list of accessories or weapons
        bool removesAccessory = false; // true if the mounted accessory has to be removed
        bool removesWeapon = false;    // true if the mounted weapon has to be removed
    };
    void SetUpAddOnPools();
    void ReturnCellsToPool(AddOnKind kind);
    void ResetAddOns();
    void OnFetchAddOnsFailed();
    void OnAddOnsReceived(const Value& reply);
    void StoreAddOns(const Value& reply);
    void ShowAddOns(AddOnKind kind);
    void SlideAddOnListIn(UiRect& content, UiRect& selectionLine, float lineX);
    void CreateCells(AddOnKind kind, SceneObject& parent);
    void FillCell(AddOnKind kind, int index, ShopItems& cell);
    void ShowWeapon(int index);
    void ShowAdjacentWeapon(int step);
    void OnAddOnPressed(AddOnKind kind, int index);
    void OnAccessoryPressed(int index);
    void OnWeaponPressed(int index);
    void Equip_Or_UnEquipAddOns(const EquipRequest& request);
    void OnEquipReply(const EquipRequest& request, bool wasMounted, const Value& reply);
    void RemoveAddOn(const EquipRequest& request);
    void MountAddOn(const EquipRequest& request, const ShopData& item);
    void OnAddOnMounted(const EquipRequest& request);
    void MarkEquipped(AddOnKind kind, int index, bool isEquipped);
    void InitiatePurchaseProcess(AddOnKind kind, int index, const std::string& requestId);
    void OnPurchaseReply(AddOnKind kind, int index, const std::string& productId, const ProfileDetails& previousProfile, const Value& reply);
    void OnAddOnBought(AddOnKind kind, int index);
    void OnPurchaseFailed(AddOnKind kind, int index);
    void ResetCell(AddOnKind kind, int index);
    void UsePack(int index);
    void OnUsePackReply(int index, const Value& reply);
    void AnimateCharging(int index, int addedCharge);
    std::vector<ShopData>& ItemsOf(AddOnKind kind);
    std::vector<Ref<ShopItems>>& CellsOf(AddOnKind kind);
    static const char* PoolKeyOf(AddOnKind kind);
    ShopData* ItemAt(AddOnKind kind, int index);
    ShopItems* CellAt(AddOnKind kind, int index);

    GarageAddOnPanels addOns;
    std::optional<AddOns> addOnsData;   // add-ons for the selected car; empty until they have been requested
    RoutineHandle get_addons_corotuine; // the running request for addOnsData
    // Category and list index of the mounted accessory. The category None means that there is no accessory.
    std::pair<Car_Accessory_Or_Weapon_Categories, int> accessories_ID{Car_Accessory_Or_Weapon_Categories::None, -1};
    std::pair<int, int> weaponEquippedId{0, 0}; // id and list index of the mounted weapon; id 0 means that there is no weapon
    int selectedWeaponIndex = 0;                // the weapon whose card is shown
    std::vector<Ref<ShopItems>> weaponsListItems;
    std::vector<Ref<ShopItems>> addOnsListItems; // cells of the last opened list of accessories, blueprint cards or packs
    Sequence addOnSlide;

    // ---- workshop ----
    enum class DamagedPart { Body, Tyres };
    void ResetWorkshopButton(ProgressAnimButton& button, bool isInteractable);
    void SendWorkshopRequest(ProgressAnimButton& button, const std::string& progressText, const std::string& endpoint, HttpFields form,
                             std::function<void(const Value& reply)> onAccepted);
    HttpFields WorkshopFields(const HttpFields& additionalFields) const;
    void CarUpgradeAction();
    void OnUpgraded(const Value& reply);
    void ApplyUpgrade(const Value& reply, const CarUpgradeResult& result);
    void OnUpgradeEffectEnded(const Value& reply);
    Routine FetchAllApisAfterUpgradeFinished();
    RepairSystem& DamageOf(DamagedPart part) const;
    ProgressAnimButton& RepairButtonOf(DamagedPart part) const;
    void ConfirmRepair(DamagedPart part);
    void SendRepair(DamagedPart part);
    void OnRepaired(DamagedPart part);
    void OnRepairEffectEnded(DamagedPart part);
    void EmptyDamageBar(DamagedPart part);
    void FlashRepairedBar(DamagedPart part, Picture& bar);
    void OnTunedUp(const Value& reply);
    void PlayTuneUpEffect(std::array<int, 4> assignedPoints);
    void OnTuneUpEffectEnded();
    Sequence workSq; // animates the stats window after a successful request

    // ---- unlock cinematic ----
    void BuyCarUnLockAnimation();
    void BreakLock();
    void StartCinematic();
    void GarageCarUnlocked();
    Routine AddDelay(float seconds);
    Routine DefaultCamRotation();
    void EndCinematic();
    void SwitchPanelActiveState(bool state);
    void SlideBlackBars(float y);

    bool isUnlockingCar = false; // true while the unlock animation and the cinematic of a new car play
    int shotId = 0;              // the current camera shot, from 0 to 4
    Sequence unLockSq, lockShakeSq;
};

// Logs an event in the garage for the usage statistics.
void LogGarageEvent(const std::string& event, const std::string& value = "clicked");

} // namespace zento
