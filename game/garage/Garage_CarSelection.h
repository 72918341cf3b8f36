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
enum class CoinTypes : int;
enum class SoundType : int;

enum class GarageModeEnum : int {
    DefaultView = 0,
    FullView = 1,
    NumPlateEditView = 2,
    UpgradeVFXView = 3,
    GarageEditView = 4,
    ShareOnView = 5,
    ShareOffView = 6,
    BackgroundView = 7,
    CinematicView = 8,
    AddOnsScreenView = 9,
    AddOnsScreenOffView = 10,
};

// The garage: the player's cars one at a time in a showroom, and all that can be done with them. Its sources, by area:
//   Garage_CarSelection   views, panels, showing and hiding
//   GarageCars            the list, choosing a car, building it
//   GarageScenes          the places around the car, and the way back to the menu
//   GarageOwnership       buying, claiming, loans, rent
//   GarageUnlock          the short film of a new car
//   GaragePlate           number plate, full view, sharing a picture
//   GarageStats           the window at the right: stats, race points, attributes, learning
//   GarageAddOns          accessories, weapons, cards and packs in that window
//   GarageWorkshop        level upgrade, repair, tune-up
class Garage_CarSelection : public Screen_Base, public ICellDataSource {
public:
    // ---- views, in Garage_CarSelection ----
    GarageModeEnum m_GarageModeEnum = GarageModeEnum::DefaultView, prevGarageModeView = GarageModeEnum::DefaultView;
    GarageModeEnum GarageModeView() const { return m_GarageModeEnum; }
    void SetGarageModeView(GarageModeEnum view);
    bool canTakeInput() const; // turns the car by touch
    void OnBoardingBlockerStatus(bool isOn);
    const SceneObject* TradableTab() const;
    void OnMovingToMainmenu();
    void OnClickCarInfoBtn();
    void AttributesOpenBtnOnClick(); // the window's switch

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

    // ---- cars, in GarageCars ----
    void Initialize(AssetType requiresType, Action onComplete);
    void CacheCarDetails(const std::string& unitId, const std::string& carDetails); // JSON
    void OnTradeableAssetSelected(bool isOn);
    void OnNonTradeableAssetSelected(bool isOn);
    void RefreshTradableAssetsData();
    void UpdateAsLastSelectedCar(int index);
    void ReportSelectedCar();
    int GetItemCount() override { return int(carItemsList.size()); }
    void SetCellData(ICell& cell, int index) override;

    // ---- places, in GarageScenes ----
    const std::vector<GarageUnits>& GetOwnedGarageData() const { return owned_garage; }
    bool IsUnlocked(int garage) const;
    void AssignGarageSceneInstance(Scene* instance) { _garageSceneInstance = instance; }
    void GarageEditBtnOnClick();
    void GarageEditOnClickGarageBtn(int garageID);
    void BuyButtonIn(bool status);
    void SetGarageBuyButton(const GarageUnits& gUnit);
    void OnBackUnloadSceneAndContinue(Action customAction);
    void RestoreOwnedCar(Action onDone);
    Action unlockSelectedGarage; // told to the picker while that is open

    // ---- ownership, in GarageOwnership ----
    void OnClickBuyCarButton();
    void OnClickOwnYesButton();
    void OnClickOwnNoButton();
    void OwnerInfoBtnOnClick();
    void OwnerInfoCloseBtnOnClick();

    // ---- plate, full view, sharing, in GaragePlate ----
    void OnEyeBtnChangedToggled(bool isOn);
    void OnChangeNumberPlateButtonClicked();
    void SaveCarNumberPlate();
    void CaptureNShareBtnOnclick();

    // ---- the window, in GarageStats ----
    void EnableAttributesWindow(bool open);
    void CarStatsOnClick_Btn(int tab); // 0 car stats, 1 add-ons, 2 inventory
    void OpenAttributed1DArrayIndex(int index);
    void CarSelectionUpgradesSlidersAnimation();
    void CarSelectionAttributesSlidersAnimation();
    void CarSelectionAISlidersAnimation();
    void UpdateAdOnsForTradableCar();
    void ToggleSpecialEffects(bool isOn);
    void UpdatedChargeForSelectedCar();

    // ---- add-ons, in GarageAddOns ----
    void FetchAddOnsData();
    void OnClick_AddOns_Accessories();
    void OnClick_AddOns_Weapons();
    void OnClick_Inventory_BluePrints();
    void OnClick_Inventory_Packs();
    void OnClick_WeaponLeftArrowBtn();
    void OnClick_WeaponRightArrowBtn();

    // ---- workshop, in GarageWorkshop ----
    void CarUpgradeButton();
    void CarBodyRepairButton();
    void CarTyreRepairButton();
    void CarTuneUPButton();

    // What tours point at.
    Ref<UiRect> attributesBtn_Rect, upgradesOpenBtn_Rect, aiBtn_Rect, changeNamePlate_Rect, inventoryPacksBtn_Rect, inventoryBluePrintsBtn_Rect;
    Ref<ProgressAnimButton> carXpUpgradesBtnAnim, tyreRepairBtnAnim, bodyRepairBtnAnim, tuneUpBtnAnim;

private:
    // ---- views ----
    struct PanelStates {
        bool isOn, hasEffectsSwitch, hasEye, movesMenu;
    };
    void ShowHideEye(PanelStates states);
    void CarSelectionInAnimation();
    void CarSelectionOutAnimation();
    void GarageEditToggle(bool isOn);
    void ShowEffectsSwitch(bool isShown); // only for cars that have something to switch
    void ShowInfoButton(bool isShown);
    void SlideWindowIn();
    void FrameCar(); // for the place it stands in
    void SetUpLoops();
    void PauseShines();
    void StartTour();
    Routine ShowTourWhenReady();

    GaragePanels panels;
    GarageButtons buttons;
    Ref<LandingScreenRotation> pivot; // of the camera
    CoolDownTimer backCoolDown;
    Sequence sq, sidePanels, windowSlide;
    RoutineHandle tourStart;
    Tween pickerSlide;
    static constexpr Vector3 carPlace{0, 0.5f, 0}, threeQuarter{0, 230, 0};
    static constexpr float windowOut = 1100, windowIn = -20; // x

    // ---- cars ----
    using ListLoaded = std::function<void(bool isSuccess, int count, const std::string& errorMsg)>;
    void FetchNewDataFromServer(AssetType requiresType, ListLoaded onComplete);
    void TakeList(const Value& reply, const ListLoaded& onComplete);
    void StartRefreshCoolDown(int seconds);
    void SetUpPages(int selected);
    void SetUpList(Action onReady);
    int AppendPage(int page, bool atEnd); // how many cars it has
    void FetchDataOnCarAssetTypeChanged(AssetType assetType);
    void ShowAssetType(AssetType type);
    void ChooseInList(int index); // after scrolling there
    void KeepShownCar();
    void OnSelectedTheCar(int index, bool fromInit);
    void OnClick_Car(const std::string& unitID, AssetType carType);
    void BuildCar();
    void OnCarBuilt(SceneObject& car, CarMaker* old);
    void OnBuildFailed(const std::shared_ptr<CarMaker>& old);
    void UpdateGarageUIBasedOnCar();
    void TakeCarDetails(const std::string& unitId, const Value& car);
    void FetchCarQuietly();
    void TakeChangedCar(const Value& record);
    void ShowTakenCar();
    void RefreshCar();
    void AskForAllAnew();
    bool IsShown(const std::string& unitID, AssetType carType) const;
    bool IsNotOwned() const; // but may become so
    bool HasPlateToChange() const;
    const OwnedUnits* SelectedUnit() const;
    CarDetails* Car() const;
    CarMaker* Maker() const;
    HttpFields UnitForm() const;

    Ref<PaginatedResueScrollList> carPagelistManager;
    Ref<ToggleGroup> carSelectionToggleGrp;
    AssetReference assetReferenceToInstantiate; // of the cells
    Asset<Sprite> defaultSprite;
    ListPagerHelper pager{0, 0, 1, 1};
    std::vector<OwnedUnits> owned_units, carItemsList; // all, and those of the pages that are loaded
    int PreviousSelectedIndex = -1;
    int selectionReports = 0;
    std::map<std::string, std::string> cachedCarDetails; // JSON by unit id
    std::string unitBeingBuilt;
    std::string lookBefore;            // of the shown car, which may look different by now
    std::set<std::string> unbuildable; // failed since a car was last shown
    int carFetches = 0;                // quiet ones
    bool initialized = false;          // the list tells of every choice
    bool carReloadingAtShow = false;   // the list has just been loaded, and its first car is being built
    bool garageRefresh = false, canGarageRefresh = true;
    std::string refreshGarageTimer;

    // ---- places ----
    void UnloadGarageScene(bool changeGarageSet, Action onUnloaded);
    void LoadGarage(int garageID);
    void OnGarageLoaded();
    void OnGarageSceneUnloaded();
    void LeaveAfterFailure();

    std::vector<GarageUnits> owned_garage; // by number
    Ref<Scene> _garageSceneInstance;       // of content
    Tween buySlide;

    // ---- ownership ----
    void UnitStatusForCars();
    void ShowLock(bool isShown);
    void SetBuyTexts(const std::string& caption, const std::string& price);
    std::string FindPurchaseType(); // the price that is shown
    int PriceOfCar() const;
    bool CanPay(const std::string& currency, int price); // else the player hears of it
    void PurchaseNonTradableCar();
    void PurchaseCarAPI(const std::string& requestId);
    GarageUnits* PreviewedGarage();
    void PurchaseGarage();
    void PurchaseGarageAPI(const std::string& requestId);
    void ShowIfUnlocked();
    void FetchPlaces();
    void OfferSignUp(const std::string& way, Action onChosen);
    void SignUp();
    void UpdateCarLockStatus();
    void ShowStatusInList();
    void FlyCoins(float from, float to, const UiRect& origin, const UiRect& target, CoinTypes kind);
    void LoanInfoUIUpdate();
    void OwerInfoUIUpdate();
    void CloseOwnerDetails();
    void SendLoanStatus(bool isExtension, const std::string& requestId);
    void RunTimer(const std::string& key, int seconds, std::function<void(int)> onTick, Action onEnd = {});
    void StopTimer();
    void OnLoanOver();
    void DoLockPunchSeqSetup();
    void ResetStripePos();
    void SetUnlockBlocker(bool isOn); // of the main menu

    GarageLock lock;
    LoanProgress loanProgress;
    OwnerInfoPopup ownerInfopop;
    OwnerInfoDetails ownerInfoDetailspop;
    std::string ntCarPurchaseType;     // "ZC" or "LI"
    std::string timerKey;              // of the countdown of a loan or a rent
    std::array<Sequence, 6> lockLoops; // lock, arrows of the buy button, and the strips: upper, second upper, lower, second lower
    Sequence buyBtnStripeSq;
    Tween lockSlide;
    static constexpr float lockOut = -1000, buyOut = 500, detailsOut = 650; // x, x, y

    // ---- the film of a new car ----
    void BuyCarUnLockAnimation();
    void BreakLock();
    void GarageCarUnlocked();
    Routine AddDelay(float seconds);
    Routine DefaultCamRotation();
    void EndFilm();
    void SwitchPanelActiveState(bool state);
    void SlideBars(float y);

    bool isUnlockingCar = false;
    int shotId = 0;
    Sequence unLockSq, lockShakeSq;

    // ---- plate and sharing ----
    void ChangeNumberPlateInputFeild();
    void EditNamePlate(const std::string& text);
    void AskToSavePlate(const std::string& requestId, Action onCancel);
    void SendNumberPlate(const std::string& requestId);
    Routine CaptureAndShare();

    // ---- the window ----
    void ReadEffectsSwitch();
    void ShowWindowTexts();
    void ShowLevel(int level);
    void ShowStatsPanel(int panel, SoundType sound, const char* event);
    void ShowUpgrades();
    void SliderAnimationReset();
    void ImprovedStatsValues(const CarAttributes& attributes);
    void CarLvlReachedMaxLevelUIUpdate();
    void ResetShineValuesAndKillAnimation();
    void CountToNextCharge();
    void ShowTimeToNextCharge();
    void OnTunePositiveBtnClicked(int row, const RPTuneUpgradeItem::Reply& confirm);
    void OnTuneNegativeBtnClicked(int row, const RPTuneUpgradeItem::Reply& confirm);
    void ToggleOtherRows(int row, bool canAdd, bool canSubtract);
    int RacePoints() const;
    void ShowRacePoints(int points);

    GarageWindow window;
    bool isAttributesOpened = false;     // as the player left it; some views have no room for it
    int carAttributesSelected_Index = 1; // upgrades, attributes, learning
    int attriSubIndex1DIndex = 1;        // over all tabs, three each
    int tunableData = 0;                 // race points that are not given out
    Sequence statsSq, sheildshineSq, shineSq;
    Tween hX9GlowAnimation;
    static constexpr Colour damageColour{1, 0, 0, 1};

    // ---- workshop ----
    void ResetWork(ProgressAnimButton& button, bool isInteractable);
    void Work(ProgressAnimButton& button, const std::string& progressText, const std::string& endpoint, HttpFields form,
              std::function<void(const Value& reply)> onDone);
    HttpFields WorkForm(const HttpFields& more) const; // for one try, however often it is sent
    void CarUpgradeAction();
    void OnUpgraded(const Value& reply);
    void PlayUpgrade(const Value& reply, const CarUpgradeResult& result);
    Routine FetchAllApisAfterUpgradeFinished();
    RepairSystem& DamageOf(bool isBody) const;
    void AskToRepair(bool isBody);
    void RepairAction(bool isBody);
    void OnRepaired(bool isBody);
    void EmptyDamageBar(bool isBody);
    void OnTunedUp(const Value& reply);
    void OnTuneUpSeen();
    Sequence workSq;

    // ---- add-ons ----
    enum class AddOnKind { Accessories, Weapons, BluePrints, Packs };
    void SetUpAddOnPools();
    void ReturnCells(bool areWeapons);
    void ClearAddOnCells();
    void DropAddOns();
    void TakeAddOns(const Value& reply);
    void ShowAddOns(AddOnKind kind);
    void PrepareCell(AddOnKind kind, int position, ShopItems& cell);
    void ShowWeapon(int position);
    void StepWeapon(int step);
    void OnAddOnPressed(AddOnKind kind, int position);
    void OnAccessoryPressed(int position);
    void OnWeaponPressed(int position);
    void Equip_Or_UnEquipAddOns(bool isWeapon, int position, bool unEquipAccessory, bool unEquipWeapon);
    void OnEquipped(bool isWeapon, int position, bool unEquipAccessory, bool unEquipWeapon);
    void OnUnequipped(bool isWeapon, int position);
    void SetEquipped(bool isWeapon, int position, bool isEquipped);
    void InitiatePurchaseProcess(AddOnKind kind, int position, const std::string& requestId);
    void OnAddOnBought(AddOnKind kind, int position);
    void OnPurchaseRefused(AddOnKind kind, int position);
    void UsePack(int position);
    void ShowCharging(int position, int reward);
    std::vector<ShopData>& ItemsOf(AddOnKind kind);
    ShopData* ItemAt(AddOnKind kind, int position);
    ShopItems* CellAt(bool isWeapon, int position) const;

    GarageAddOnPanels addOns;
    std::optional<AddOns> addOnsData; // of the selected car
    RoutineHandle get_addons_corotuine;
    std::pair<Car_Accessory_Or_Weapon_Categories, int> accessories_ID{Car_Accessory_Or_Weapon_Categories::None,
                                                                      -1}; // mounted: where, and its place in the list
    std::pair<int, int> weaponEquippedId{0, 0};                            // its id, and its place in the list
    int selectedWeaponIndex = 0;
    std::vector<Ref<ShopItems>> addOnsListItems, weaponsListItems;
    Sequence addOnSlide;
};

// What was done there, for the statistics.
void LogGarage(const std::string& event, const std::string& value = "clicked");

} // namespace zento
