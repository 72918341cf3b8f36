#include "engine/data/Preferences.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/SimplePool.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/CarMounts.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/ShopItems.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <algorithm>

// The tabs "Add-ons" and "Inventory" of the stats window: accessories and weapons for the car, blueprint cards, and packs that charge the car.
namespace zento {

using Category = Car_Accessory_Or_Weapon_Categories;

static const char* const poolKeyAddOnsRows = "AddOnsItem";
static const char* const poolKeyWeaponsRows = "WeaponsItem";

static void ShowMessage(const Garage_CarSelection* owner, const std::string& message, const std::string& title, const std::string& button,
                        Action onClosed = {}) {
    PopupManager::instance->ShowPopup(owner, message, title, button, {}, false, std::move(onClosed));
}

// Returns the category of an accessory, and its number in this category. The category is the place on the car where the accessory is mounted.
static std::pair<Category, int> MountOf(const ShopData& accessory) {
    if (accessory.accr.empty()) return {Category::None, 0};
    return *accessory.accr.begin();
}

// ---- cells and their items ----

// Creates a pool of cells. Cells that aren't in use are children of idleParent.
static void SetUpPool(const char* key, const Ref<SceneObject>& cellTemplate, const Ref<SceneObject>& idleParent, int cellCount) {
    auto& pool = SimplePoolHelper::GetPool<ShopItems>(key);
    pool.Clear(); // removes the cells of an earlier scene
    pool.Blueprint = cellTemplate->Get<ShopItems>();
    pool.OnPush = [idleParent](const Ref<ShopItems>& cell) {
        cell->object.SetParent(idleParent, SceneObject::KeepPose::Local);
        cell->object.SetActive(false);
    };
    pool.OnPop = [](const Ref<ShopItems>& cell) {
        if (!cell) return;
        cell->object.SetActive(true);
        cell->transform.SetPosition({});
        cell->transform.SetLocalScale(1);
    };
    pool.Populate(cellCount);
}

void Garage_CarSelection::SetUpAddOnPools() {
    SetUpPool(poolKeyAddOnsRows, addOns.addOnsItemPrefab, addOns.prePoolParent, 20);
    SetUpPool(poolKeyWeaponsRows, addOns.weaponsItemPrefab, addOns.prePoolParent, 5);
}

// The list of weapons has its own cells. The other lists share theirs, because only one of them is open at a time.
std::vector<Ref<ShopItems>>& Garage_CarSelection::CellsOf(AddOnKind kind) { return kind == AddOnKind::Weapons ? weaponsListItems : addOnsListItems; }
const char* Garage_CarSelection::PoolKeyOf(AddOnKind kind) { return kind == AddOnKind::Weapons ? poolKeyWeaponsRows : poolKeyAddOnsRows; }

void Garage_CarSelection::ReturnCellsToPool(AddOnKind kind) {
    const std::vector<Ref<ShopItems>> cells = std::exchange(CellsOf(kind), {});
    for (const Ref<ShopItems>& cell : cells) SimplePoolHelper::Push<ShopItems>(cell, PoolKeyOf(kind));
}

std::vector<ShopData>& Garage_CarSelection::ItemsOf(AddOnKind kind) {
    switch (kind) {
    case AddOnKind::Accessories: return addOnsData->accessories;
    case AddOnKind::Weapons: return addOnsData->weapons;
    case AddOnKind::BluePrints: return addOnsData->blueprint;
    default: return addOnsData->packs;
    }
}

// Returns null if the data has changed and there is no such item any more.
ShopData* Garage_CarSelection::ItemAt(AddOnKind kind, int index) {
    if (!addOnsData) return nullptr;
    std::vector<ShopData>& items = ItemsOf(kind);
    return index >= 0 && index < int(items.size()) ? &items[size_t(index)] : nullptr;
}

ShopItems* Garage_CarSelection::CellAt(AddOnKind kind, int index) {
    const std::vector<Ref<ShopItems>>& cells = CellsOf(kind);
    return index >= 0 && index < int(cells.size()) ? cells[size_t(index)].Get() : nullptr;
}

// ---- requesting the add-ons ----

void Garage_CarSelection::FetchAddOnsData() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { FetchAddOnsData(); }, [this] { OnFetchAddOnsFailed(); });
    get_addons_corotuine = network.GetApiData(this, "get_addons", SelectedCarFields(), [this](const ResponseData* reply) {
        get_addons_corotuine = {};
        OnAddOnsReceived(reply->jObject);
    });
}

// Opens the tab "Car stats". Then the player can press the other tab again, because only the button of the open tab is disabled.
void Garage_CarSelection::OnFetchAddOnsFailed() {
    ScreensManager::instance->HideLoading();
    const bool isCarStats = TabOfPanel(attriSubIndex1DIndex) == 0;
    if (isAttributesOpened && !isCarStats) CarStatsOnClick_Btn(0);
}

void Garage_CarSelection::OnAddOnsReceived(const Value& reply) {
    if (reply["response_code"].ToInt() != 1) {
        OnFetchAddOnsFailed();
        ShowMessage(this, reply["msg"].ToText(), "ERROR", "OK");
        return;
    }
    ScreensManager::instance->HideLoading();
    StoreAddOns(reply["add_ons"]);
    if (isAttributesOpened) OpenAttributed1DArrayIndex(attriSubIndex1DIndex);
}

void Garage_CarSelection::StoreAddOns(const Value& reply) {
    const bool isFirstRequestForCar = !addOnsData;
    addOnsData.emplace();
    ReadRecord(reply, *addOnsData, "get_addons");

    const std::vector<ShopData>& accessories = addOnsData->accessories;
    const auto accessory = std::ranges::find(accessories, 1, &ShopData::in_equip);
    if (accessory != accessories.end()) accessories_ID = {MountOf(*accessory).first, int(accessory - accessories.begin())};

    const std::vector<ShopData>& weapons = addOnsData->weapons;
    const auto weapon = std::ranges::find(weapons, 1, &ShopData::in_equip);
    if (weapon == weapons.end()) return;
    weaponEquippedId = {weapon->wp_id, int(weapon - weapons.begin())};
    if (isFirstRequestForCar) Preferences::SetInt("SelectedWeaponIndex", weaponEquippedId.second); // start with the card of the mounted weapon
}

// Discards the data about add-ons, for example because another car has been selected. It is requested again when a tab needs it.
void Garage_CarSelection::ResetAddOns() {
    addOnsData.reset();
    accessories_ID = {Category::None, -1};
    weaponEquippedId = {0, 0};
}

FormFields Garage_CarSelection::SelectedCarFields() const {
    const CarDetails& car = *SelectedCar();
    return {{"unit_id", car.unit_id}, {"car_type", std::to_string(int(car.tradeable_type))}};
}

// ---- showing a list ----

void Garage_CarSelection::ShowAddOns(AddOnKind kind) {
    struct List {
        StatsPanel panel;
        const char* event;
        const char* emptyText;
        float lineX; // position of the line that marks the selected list
    };
    static constexpr List lists[] = {{AccessoriesPanel, "accessories", "NO ACCESSORIES OWNED", 0},
                                     {WeaponsPanel, "weapons", "NO WEAPONS OWNED", 315},
                                     {BluePrintsPanel, "blueprints", "NO CARDS AVAILABLE", 0},
                                     {PacksPanel, "packs", "NOT AVAILABLE", 315}};
    const size_t listIndex = size_t(kind);
    const size_t tabIndex = listIndex / 2; // 0 add-ons, 1 inventory
    const bool isFirstInTab = listIndex % 2 == 0;
    const size_t otherListIndex = isFirstInTab ? listIndex + 1 : listIndex - 1;
    const List& list = lists[listIndex];

    attriSubIndex1DIndex = list.panel;
    addOns.tabs[listIndex]->SetInteractable(false);
    addOns.tabs[otherListIndex]->SetInteractable(true);
    addOns.contents[listIndex]->object.SetActive(true);
    addOns.contents[otherListIndex]->object.SetActive(false);

    ReturnCellsToPool(kind);
    const bool isEmpty = !addOnsData || ItemsOf(kind).empty();
    addOns.notAvailable[tabIndex]->SetText(isEmpty ? list.emptyText : "");
    if (!isEmpty) CreateCells(kind, *addOns.cellParents[listIndex]);

    SlideAddOnListIn(*addOns.contents[listIndex], *addOns.selectionLines[tabIndex], list.lineX);
    LogGarageEvent(list.event);
}

// Slides a list in from the right, and the selection line to the list's button.
void Garage_CarSelection::SlideAddOnListIn(UiRect& content, UiRect& selectionLine, float lineX) {
    constexpr float contentStartX = 650;
    content.SetAnchoredPosition({contentStartX, content.AnchoredPosition().y});
    addOnSlide = TweenSequence(this);
    addOnSlide.Insert(0, TweenAnchoredPosition(content, Axis::X, 0, 0.3f));
    addOnSlide.Insert(0, TweenAnchoredPosition(selectionLine, Axis::X, lineX, 0.2f));
}

void Garage_CarSelection::CreateCells(AddOnKind kind, SceneObject& parent) {
    const int itemCount = int(ItemsOf(kind).size());
    for (int i = 0; i < itemCount; ++i) {
        const Ref<ShopItems> cell = SimplePoolHelper::Pop<ShopItems>(PoolKeyOf(kind));
        cell->object.SetParent(&parent, SceneObject::KeepPose::Local);
        CellsOf(kind).push_back(cell);
        FillCell(kind, i, *cell);
    }
}

void Garage_CarSelection::FillCell(AddOnKind kind, int index, ShopItems& cell) {
    const ShopData& item = ItemsOf(kind)[size_t(index)];
    if (kind == AddOnKind::BluePrints) {
        cell.InitBluePrintCard(item);
        return;
    }
    // ShopItems also shows the sections of the shop. Accessories and weapons don't belong to any of them.
    constexpr int noSection = -1;
    constexpr int packSection = 4;
    const auto onPressed = [this, kind](int pressedIndex, int, const ShopData&) { OnAddOnPressed(kind, pressedIndex); };
    cell.Init(item, index, kind == AddOnKind::Packs ? packSection : noSection, onPressed);
    const bool canBeMounted = kind != AddOnKind::Packs && item.purchased != "N";
    if (canBeMounted) cell.EnableBtn(item.in_equip == 0);
    if (kind == AddOnKind::Weapons) {
        UiRect& rect = *UiRect::On(cell.object);
        rect.SetAnchor("stretch");
        rect.SetOffsets({}, {});
        cell.OnClick_WeaponArrowBtn([this] { OnClick_WeaponLeftArrowBtn(); }, [this] { OnClick_WeaponRightArrowBtn(); });
    } else {
        cell.OnClickProductBtn();
    }
}

void Garage_CarSelection::OnClick_AddOns_Accessories() { ShowAddOns(AddOnKind::Accessories); }
void Garage_CarSelection::OnClick_Inventory_Packs() { ShowAddOns(AddOnKind::Packs); }

void Garage_CarSelection::OnClick_Inventory_BluePrints() {
    if (addOnsData) {
        // Move the card of the selected car's model to the front. If there are several, move the last one.
        std::vector<ShopData>& cards = addOnsData->blueprint;
        const auto isForCar = [model = SelectedCar()->baseCarID](const ShopData& card) { return card.id == model; };
        const auto lastMatch = std::find_if(cards.rbegin(), cards.rend(), isForCar);
        if (lastMatch != cards.rend()) {
            const auto afterMatch = lastMatch.base();
            std::rotate(cards.begin(), afterMatch - 1, afterMatch);
        }
    }
    ShowAddOns(AddOnKind::BluePrints);
}

// ---- weapons: only one card is shown at a time ----

void Garage_CarSelection::OnClick_AddOns_Weapons() {
    ShowAddOns(AddOnKind::Weapons);
    ShowWeapon(Preferences::GetInt("SelectedWeaponIndex", selectedWeaponIndex));
}

void Garage_CarSelection::ShowWeapon(int index) {
    const int weaponCount = int(weaponsListItems.size());
    selectedWeaponIndex = std::clamp(index, 0, std::max(0, weaponCount - 1));
    for (int i = 0; i < weaponCount; ++i) {
        ShopItems& card = *weaponsListItems[size_t(i)];
        card.WeaponArrowBtnUpdate(selectedWeaponIndex, weaponCount);
        card.object.SetActive(i == selectedWeaponIndex);
    }
}

// step: -1 for the previous weapon, 1 for the next one
void Garage_CarSelection::ShowAdjacentWeapon(int step) {
    ShowWeapon(selectedWeaponIndex + step);
    Preferences::SetInt("SelectedWeaponIndex", selectedWeaponIndex);
    LogGarageEvent("weapons", step < 0 ? "click_left" : "click_right");
}
void Garage_CarSelection::OnClick_WeaponLeftArrowBtn() { ShowAdjacentWeapon(-1); }
void Garage_CarSelection::OnClick_WeaponRightArrowBtn() { ShowAdjacentWeapon(1); }

// ---- pressing the button of an item ----

// Buys the item, uses it up, mounts it or removes it from the car.
void Garage_CarSelection::OnAddOnPressed(AddOnKind kind, int index) {
    const ShopData* item = ItemAt(kind, index);
    if (!item) return;
    if (item->purchased == "N") {
        constexpr int soldForGameCurrency = 2;
        if (item->type != soldForGameCurrency) return;
        const int price = std::atoi(item->btn_txt.c_str());
        if (RequireBalance(item->btn_icon, price)) InitiatePurchaseProcess(kind, index, NetworkManager::NewRequestId());
        else ResetCell(kind, index);
    } else if (kind == AddOnKind::Packs) {
        UsePack(index);
    } else if (kind == AddOnKind::Weapons) {
        OnWeaponPressed(index);
    } else {
        OnAccessoryPressed(index);
    }
}

void Garage_CarSelection::OnAccessoryPressed(int index) {
    const ShopData& accessory = *ItemAt(AddOnKind::Accessories, index);
    const bool isMounted = accessory.in_equip == 1;
    if (isMounted) {
        Equip_Or_UnEquipAddOns({.kind = AddOnKind::Accessories, .index = index, .removesAccessory = true});
        return;
    }
    const bool hasAccessory = accessories_ID.first != Category::None;
    const bool hasWeapon = weaponEquippedId.first > 0;
    const std::vector<Category>& categoriesOfWeapon = SelectedCarMaker()->GetEquippedWeaponCatergory();
    const bool isWeaponInTheWay = hasWeapon && std::ranges::find(categoriesOfWeapon, MountOf(accessory).first) != categoriesOfWeapon.end();
    Equip_Or_UnEquipAddOns({.kind = AddOnKind::Accessories, .index = index, .removesAccessory = hasAccessory, .removesWeapon = isWeaponInTheWay});
}

void Garage_CarSelection::OnWeaponPressed(int index) {
    const ShopData& weapon = *ItemAt(AddOnKind::Weapons, index);
    const bool isMounted = weapon.in_equip == 1;
    if (isMounted) {
        Equip_Or_UnEquipAddOns({.kind = AddOnKind::Weapons, .index = index, .removesWeapon = true});
        return;
    }
    const bool hasWeapon = weaponEquippedId.first > 0;
    const bool hasAccessory = accessories_ID.first != Category::None;
    if (!hasAccessory) {
        Equip_Or_UnEquipAddOns({.kind = AddOnKind::Weapons, .index = index, .removesWeapon = hasWeapon});
        return;
    }

    // Find out whether the weapon needs the place of the mounted accessory. The weapon's data asset says so, and has to be loaded first.
    ScreensManager::instance->ShowLoading(true);
    const auto onLoaded = [this, index, hasWeapon](const AssetHandle<CarWeaponryNew>& weaponData) {
        const CarMaker* maker = SelectedCarMaker();
        if (!weaponData.Result() || !maker) {
            ScreensManager::instance->HideLoading();
            return;
        }
        const bool isAccessoryInTheWay = maker->isNeedToUnEquipAccessoryForWeaponLoading(accessories_ID.first);
        Equip_Or_UnEquipAddOns({.kind = AddOnKind::Weapons, .index = index, .removesAccessory = isAccessoryInTheWay, .removesWeapon = hasWeapon});
    };
    SelectedCarMaker()->LoadWeaponrySO("Weapon_" + std::to_string(weapon.wp_id)).WhenDone(this, onLoaded);
}

// ---- mounting and removing ----

// Asks the backend to mount an add-on, or to remove it if it is mounted. When the backend has agreed, the car in the 3D scene changes, too.
void Garage_CarSelection::Equip_Or_UnEquipAddOns(const EquipRequest& request) {
    const ShopData* item = ItemAt(request.kind, request.index);
    if (!item) {
        ScreensManager::instance->HideLoading();
        return;
    }
    const bool wasMounted = item->in_equip == 1;
    ScreensManager::instance->ShowLoading(true);
    FormFields form = SelectedCarFields();
    form.emplace_back("product_id", item->product_id);
    form.emplace_back("type", wasMounted ? "UE" : "E");
    const ShopData* mountedAccessory = ItemAt(AddOnKind::Accessories, accessories_ID.second);
    const ShopData* mountedWeapon = ItemAt(AddOnKind::Weapons, weaponEquippedId.second);
    if (request.removesAccessory && mountedAccessory) form.emplace_back("unequip", mountedAccessory->product_id);
    if (request.removesWeapon && mountedWeapon) form.emplace_back("unequip_w", mountedWeapon->product_id);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, [this] { ReloadCarAfterFailedRequest(); });
    NetworkManager::instance->GetApiData(this, "equip_addons", form,
                                         [this, request, wasMounted](const ResponseData* reply) { OnEquipReply(request, wasMounted, reply->jObject); });
}

void Garage_CarSelection::OnEquipReply(const EquipRequest& request, bool wasMounted, const Value& reply) {
    const ShopData* item = ItemAt(request.kind, request.index);
    if (reply["response_code"].ToInt() != 1 || !item || !SelectedCarMaker()) {
        ScreensManager::instance->HideLoading();
        ShowMessage(this, reply["msg"].ToText(), "INFO", "GOT IT");
        return;
    }
    RefreshCarInBackground();
    if (wasMounted) RemoveAddOn(request);
    else MountAddOn(request, *item);
}

void Garage_CarSelection::RemoveAddOn(const EquipRequest& request) {
    if (request.kind == AddOnKind::Weapons) {
        weaponEquippedId = {0, 0};
        SelectedCarMaker()->CarWeapons_UnEquip();
    } else {
        accessories_ID = {Category::None, 0};
        SelectedCarMaker()->CarAccessories_UnEquip();
    }
    MarkEquipped(request.kind, request.index, false);
    ScreensManager::instance->HideLoading();
}

void Garage_CarSelection::MountAddOn(const EquipRequest& request, const ShopData& item) {
    CarMaker& maker = *SelectedCarMaker();
    InstanceHandle model;
    if (request.kind == AddOnKind::Weapons) {
        model = maker.WeaponsEquip(item.wp_id, request.removesAccessory, true);
    } else {
        const auto [category, number] = MountOf(item);
        model = maker.CarAccessoriesEquip(int(category), number, request.removesWeapon);
    }
    model.WhenDone(this, [this, request](const InstanceHandle& loadedModel) {
        ScreensManager::instance->HideLoading();
        if (loadedModel.HasSucceeded()) OnAddOnMounted(request);
        else FetchAddOnsData(); // the 3D model could not be loaded, but the backend has mounted the add-on
    });
}

// Marks the new add-on as mounted, and those that were removed for it as not mounted.
void Garage_CarSelection::OnAddOnMounted(const EquipRequest& request) {
    if (request.removesAccessory) {
        MarkEquipped(AddOnKind::Accessories, accessories_ID.second, false);
        accessories_ID = {Category::None, 0};
    }
    if (request.removesWeapon) {
        MarkEquipped(AddOnKind::Weapons, weaponEquippedId.second, false);
        weaponEquippedId = {0, 0};
    }
    const ShopData* item = ItemAt(request.kind, request.index);
    if (!item) return;
    if (request.kind == AddOnKind::Weapons) weaponEquippedId = {item->wp_id, request.index};
    else accessories_ID = {MountOf(*item).first, request.index};
    MarkEquipped(request.kind, request.index, true);
}

// Updates an accessory or weapon in the data, and its cell if the list is visible.
void Garage_CarSelection::MarkEquipped(AddOnKind kind, int index, bool isEquipped) {
    if (ShopData* item = ItemAt(kind, index)) item->in_equip = isEquipped ? 1 : 0;
    const bool isListVisible = addOns.contents[size_t(kind)]->object.IsActive();
    ShopItems* cell = isListVisible ? CellAt(kind, index) : nullptr;
    if (!cell) return;
    if (isEquipped) cell->EnableBtn(false);
    else cell->UpdateAsUnEquip();
}

// ---- buying ----

void Garage_CarSelection::InitiatePurchaseProcess(AddOnKind kind, int index, const std::string& requestId) {
    const ShopData* item = ItemAt(kind, index);
    if (!item) return;
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, kind, index, requestId] { InitiatePurchaseProcess(kind, index, requestId); }, [this, kind, index] { OnPurchaseFailed(kind, index); });
    const FormFields form{{"product_id", item->product_id}, {"type", std::to_string(item->type)}, {"group_id", "0"}, {"request_id", requestId}};
    const ProfileDetails previousProfile = *GameDataManager::instance->profileDetails;
    const auto onReply = [this, kind, index, productId = item->product_id, previousProfile](const ResponseData* reply) {
        OnPurchaseReply(kind, index, productId, previousProfile, reply->jObject);
    };
    network.GetApiData(this, "validate_inapp_purchase", form, onReply);
}

void Garage_CarSelection::OnPurchaseReply(AddOnKind kind, int index, const std::string& productId, const ProfileDetails& previousProfile, const Value& reply) {
    ScreensManager::instance->HideLoading();
    const bool isBought = reply["response_code"].ToInt() == 1;
    LogGarageEvent(productId, isBought ? "success" : "cancelled");
    if (isBought) {
        AnimatePayment(reply["deduction"].ToText(), previousProfile);
        OnAddOnBought(kind, index);
    }
    const auto onClosed = [this, kind, index, isBought] {
        if (!isBought) OnPurchaseFailed(kind, index);
    };
    ShowMessage(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", onClosed);
}

void Garage_CarSelection::OnAddOnBought(AddOnKind kind, int index) {
    ShopData* item = ItemAt(kind, index);
    if (!item) return;
    item->purchased = "Y";
    if (ShopItems* cell = CellAt(kind, index)) cell->GarageAddOnsPurchaseComplete(kind == AddOnKind::Packs);
}

void Garage_CarSelection::OnPurchaseFailed(AddOnKind kind, int index) {
    ResetCell(kind, index);
    FetchAddOnsData(); // the backend may have sold the item nevertheless
}

// Enables the button of a cell again. The button was disabled when the player pressed it.
void Garage_CarSelection::ResetCell(AddOnKind kind, int index) {
    if (!ItemAt(kind, index)) return;
    if (ShopItems* cell = CellAt(kind, index)) FillCell(kind, index, *cell);
}

// ---- packs ----

// Charges the car with a pack, which is used up.
void Garage_CarSelection::UsePack(int index) {
    ScreensManager::instance->ShowLoading(true);
    const CarDetails& car = *SelectedCar();
    FormFields form = SelectedCarFields();
    form.emplace_back("product_id", ItemAt(AddOnKind::Packs, index)->product_id);
    form.emplace_back("type", "E");
    form.emplace_back("car_name", car.car_name);
    form.emplace_back("cur_chrg", std::to_string(car.charge.cur_chrg)); // the backend refuses the request if the player sees an outdated charge
    form.emplace_back("request_id", NetworkManager::NewRequestId());
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, [this] { ReloadCarAfterFailedRequest(); });
    NetworkManager::instance->GetApiData(this, "equip_addons", form, [this, index](const ResponseData* reply) { OnUsePackReply(index, reply->jObject); });
}

void Garage_CarSelection::OnUsePackReply(int index, const Value& reply) {
    ScreensManager::instance->HideLoading();
    const bool isUsed = reply["response_code"].ToInt() == 1;
    const int addedCharge = reply["reward"].ToInt();
    const auto onClosed = [this, index, isUsed, addedCharge] {
        if (isUsed) AnimateCharging(index, addedCharge);
        else ReloadCarAfterFailedRequest();
    };
    ShowMessage(this, reply["msg"].ToText(), "INFO", "GOT IT", onClosed);
}

// Counts the displayed charge up to its new value, and then updates the car's record.
void Garage_CarSelection::AnimateCharging(int index, int addedCharge) {
    SetInputBlocked(true);
    if (ShopItems* cell = CellAt(AddOnKind::Packs, index)) cell->UseChargerUpdate();
    constexpr float blinkDuration = 0.2f;
    TweenAlpha(*statsWindow.charge_Img, 0.5f, blinkDuration).Repeat(4, Loop::Yoyo);

    constexpr float countDuration = 1;
    const int previousCharge = SelectedCar()->charge.cur_chrg;
    const int newCharge = previousCharge + addedCharge;
    const int maxCharge = SelectedCar()->charge.max_chrg;
    const auto showCharge = [this, maxCharge](int charge) { statsWindow.charge_Txt->SetText(std::to_string(charge) + "/" + std::to_string(maxCharge)); };
    const auto onCounted = [this, newCharge] {
        SelectedCar()->charge.cur_chrg = newCharge;
        SetInputBlocked(false);
        RefreshCarInBackground();
        FetchAddOnsData();
    };
    TweenBetween(previousCharge, newCharge, countDuration, showCharge, this).Then(onCounted);
}

} // namespace zento
