#include "engine/data/Preferences.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/SimplePool.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinTypes.h"
#include "game/economy/ShopItems.h"
#include "game/garage/CarMounts.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/CarMaker.h"

#include <algorithm>

// What can be mounted on the car or used up for it: accessories, weapons, blueprint cards and packs.
namespace zento {

using Category = Car_Accessory_Or_Weapon_Categories;

static const char* const poolKeyAddOnsRows = "AddOnsItem";
static const char* const poolKeyWeaponsRows = "WeaponsItem";

static void Tell(const Garage_CarSelection* owner, const std::string& message, const std::string& title, const std::string& button, Action then = {}) {
    PopupManager::instance->ShowPopup(owner, message, title, button, {}, false, std::move(then));
}
static std::pair<Category, int> MountOf(const ShopData& accessory) {
    return accessory.accr.empty() ? std::pair(Category::None, 0) : std::pair<Category, int>(*accessory.accr.begin());
}

// ---- cells ----

void Garage_CarSelection::SetUpAddOnPools() {
    const auto setUp = [this](const char* name, const Ref<SceneObject>& blueprint, int count) {
        auto& pool = SimplePoolHelper::GetPool<ShopItems>(name);
        pool.Clear(); // those of an earlier scene
        pool.Blueprint = blueprint->Get<ShopItems>();
        pool.OnPush = [parent = addOns.prePoolParent](const Ref<ShopItems>& cell) {
            cell->object.SetParent(parent, SceneObject::KeepPose::Local);
            cell->object.SetActive(false);
        };
        pool.OnPop = [](const Ref<ShopItems>& cell) {
            if (!cell) return;
            cell->object.SetActive(true);
            cell->transform.SetPosition({});
            cell->transform.SetLocalScale(1);
        };
        pool.Populate(count);
    };
    constexpr int rows = 20, weapons = 5;
    setUp(poolKeyAddOnsRows, addOns.addOnsItemPrefab, rows);
    setUp(poolKeyWeaponsRows, addOns.weaponsItemPrefab, weapons);
}

void Garage_CarSelection::ReturnCells(bool areWeapons) {
    auto& cells = areWeapons ? weaponsListItems : addOnsListItems;
    for (const Ref<ShopItems>& cell : std::exchange(cells, {})) SimplePoolHelper::Push<ShopItems>(cell, areWeapons ? poolKeyWeaponsRows : poolKeyAddOnsRows);
}

void Garage_CarSelection::ClearAddOnCells() {
    for (const bool areWeapons : {false, true}) ReturnCells(areWeapons);
}

void Garage_CarSelection::DropAddOns() {
    addOnsData.reset();
    accessories_ID = {Category::None, -1};
    weaponEquippedId = {0, 0};
}

ShopItems* Garage_CarSelection::CellAt(bool isWeapon, int position) const {
    const auto& cells = isWeapon ? weaponsListItems : addOnsListItems;
    return position >= 0 && position < int(cells.size()) ? cells[size_t(position)].Get() : nullptr;
}

std::vector<ShopData>& Garage_CarSelection::ItemsOf(AddOnKind kind) {
    switch (kind) {
    case AddOnKind::Accessories: return addOnsData->accessories;
    case AddOnKind::Weapons: return addOnsData->weapons;
    case AddOnKind::BluePrints: return addOnsData->blueprint;
    default: return addOnsData->packs;
    }
}

// None when the data has gone or changed meanwhile.
ShopData* Garage_CarSelection::ItemAt(AddOnKind kind, int position) {
    if (!addOnsData) return nullptr;
    auto& items = ItemsOf(kind);
    return position >= 0 && position < int(items.size()) ? &items[size_t(position)] : nullptr;
}

// ---- the data ----

void Garage_CarSelection::FetchAddOnsData() {
    ScreensManager::instance->ShowLoading(true);
    const auto giveUp = [this] { // their tab could not be chosen again while it is open
        ScreensManager::instance->HideLoading();
        if (isAttributesOpened && attriSubIndex1DIndex / 3 > 0) CarStatsOnClick_Btn(0);
    };
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { FetchAddOnsData(); }, giveUp);
    // It counts as running until its routine ends, with or without a reply.
    get_addons_corotuine = network.GetApiData(this, "get_addons", UnitForm(), [this, giveUp](const ResponseData* reply) {
        get_addons_corotuine = {};
        if (reply->jObject["response_code"].ToInt() != 1) {
            giveUp();
            return Tell(this, reply->jObject["msg"].ToText(), "ERROR", "OK");
        }
        ScreensManager::instance->HideLoading();
        TakeAddOns(reply->jObject["add_ons"]);
        if (isAttributesOpened) OpenAttributed1DArrayIndex(attriSubIndex1DIndex);
    });
}

void Garage_CarSelection::TakeAddOns(const Value& reply) {
    const bool isFirstLook = !addOnsData; // at this car
    addOnsData.emplace();
    ReadRecord(reply, *addOnsData, "get_addons");
    const auto equipped = [](const std::vector<ShopData>& items) { return std::ranges::find(items, 1, &ShopData::in_equip); };
    const auto accessory = equipped(addOnsData->accessories);
    if (accessory != addOnsData->accessories.end()) accessories_ID = {MountOf(*accessory).first, int(accessory - addOnsData->accessories.begin())};
    const auto weapon = equipped(addOnsData->weapons);
    if (weapon == addOnsData->weapons.end()) return;
    weaponEquippedId = {weapon->wp_id, int(weapon - addOnsData->weapons.begin())};
    if (isFirstLook) Preferences::SetInt("SelectedWeaponIndex", weaponEquippedId.second);
}

FormFields Garage_CarSelection::UnitForm() const {
    const CarDetails& car = *Car();
    return {{"unit_id", car.unit_id}, {"car_type", std::to_string(int(car.tradeable_type))}};
}

// ---- lists ----

void Garage_CarSelection::ShowAddOns(AddOnKind kind) {
    struct List {
        const char *event, *missing;
        float line; // x of the mark under its tab
    };
    static constexpr List lists[] = {{"accessories", "NO ACCESSORIES OWNED", 0},
                                     {"weapons", "NO WEAPONS OWNED", 315},
                                     {"blueprints", "NO CARDS AVAILABLE", 0},
                                     {"packs", "NOT AVAILABLE", 315}};
    const size_t own = size_t(kind), sibling = own ^ 1, group = own / 2;
    attriSubIndex1DIndex = 3 + int(own + group); // three a tab; it comes again with new data
    addOns.tabs[own]->SetInteractable(false);
    addOns.tabs[sibling]->SetInteractable(true);
    addOns.contents[own]->object.SetActive(true);
    addOns.contents[sibling]->object.SetActive(false);
    const bool areWeapons = kind == AddOnKind::Weapons;
    ReturnCells(areWeapons);

    const bool isEmpty = !addOnsData || ItemsOf(kind).empty();
    addOns.notAvailable[group]->SetText(isEmpty ? lists[own].missing : "");
    auto& cells = areWeapons ? weaponsListItems : addOnsListItems;
    for (int i = 0; !isEmpty && i < int(ItemsOf(kind).size()); ++i) {
        const Ref<ShopItems> cell = SimplePoolHelper::Pop<ShopItems>(areWeapons ? poolKeyWeaponsRows : poolKeyAddOnsRows);
        cell->object.SetParent(addOns.cellParents[own], SceneObject::KeepPose::Local);
        cells.push_back(cell);
        PrepareCell(kind, i, *cell);
    }

    constexpr float out = 650, contentSeconds = 0.3f, lineSeconds = 0.2f;
    UiRect& content = *addOns.contents[own];
    content.SetAnchoredPosition({out, content.AnchoredPosition().y});
    addOnSlide = TweenSequence(this);
    addOnSlide.Insert(0, TweenAnchoredPosition(content, Axis::X, 0, contentSeconds));
    addOnSlide.Insert(0, TweenAnchoredPosition(*addOns.selectionLines[group], Axis::X, lists[own].line, lineSeconds));
    LogGarage(lists[own].event);
}

void Garage_CarSelection::PrepareCell(AddOnKind kind, int position, ShopItems& cell) {
    ShopData& item = ItemsOf(kind)[size_t(position)];
    if (kind == AddOnKind::BluePrints) return cell.InitBluePrintCard(item);
    constexpr int noSection = -1, packSection = 4;
    const auto onPressed = [this, kind](int pressed, int, const ShopData&) { OnAddOnPressed(kind, pressed); };
    cell.Init(item, position, kind == AddOnKind::Packs ? packSection : noSection, onPressed);
    if (kind != AddOnKind::Packs && item.purchased != "N") cell.EnableBtn(item.in_equip == 0);
    if (kind != AddOnKind::Weapons) return cell.OnClickProductBtn();
    UiRect& rect = *UiRect::On(cell.object);
    rect.SetAnchor("stretch");
    rect.SetOffsets({}, {});
    cell.OnClick_WeaponArrowBtn([this] { OnClick_WeaponLeftArrowBtn(); }, [this] { OnClick_WeaponRightArrowBtn(); });
}

void Garage_CarSelection::OnClick_AddOns_Accessories() { ShowAddOns(AddOnKind::Accessories); }
void Garage_CarSelection::OnClick_Inventory_Packs() { ShowAddOns(AddOnKind::Packs); }

void Garage_CarSelection::OnClick_Inventory_BluePrints() {
    // The cards of this car's model come first.
    if (addOnsData) {
        auto& cards = addOnsData->blueprint;
        const auto own = std::find_if(cards.rbegin(), cards.rend(), [model = Car()->baseCarID](const ShopData& card) { return card.id == model; });
        if (own != cards.rend()) std::rotate(cards.begin(), own.base() - 1, own.base());
    }
    ShowAddOns(AddOnKind::BluePrints);
}

// ---- weapons: one card at a time ----

void Garage_CarSelection::OnClick_AddOns_Weapons() {
    ShowAddOns(AddOnKind::Weapons);
    ShowWeapon(Preferences::GetInt("SelectedWeaponIndex", selectedWeaponIndex));
}

void Garage_CarSelection::ShowWeapon(int position) {
    const int count = int(weaponsListItems.size());
    selectedWeaponIndex = std::clamp(position, 0, std::max(0, count - 1)); // another car may have had more
    for (int i = 0; i < count; ++i) {
        weaponsListItems[size_t(i)]->WeaponArrowBtnUpdate(selectedWeaponIndex, count);
        weaponsListItems[size_t(i)]->object.SetActive(i == selectedWeaponIndex);
    }
}

void Garage_CarSelection::StepWeapon(int step) {
    ShowWeapon(selectedWeaponIndex + step);
    Preferences::SetInt("SelectedWeaponIndex", selectedWeaponIndex);
    LogGarage("weapons", step < 0 ? "click_left" : "click_right");
}
void Garage_CarSelection::OnClick_WeaponLeftArrowBtn() { StepWeapon(-1); }
void Garage_CarSelection::OnClick_WeaponRightArrowBtn() { StepWeapon(1); }

// ---- a cell is pressed ----

void Garage_CarSelection::OnAddOnPressed(AddOnKind kind, int position) {
    const ShopData* item = ItemAt(kind, position);
    if (!item) return;
    constexpr int forGameCurrency = 2;
    if (item->purchased == "N") {
        if (item->type != forGameCurrency) return;
        if (CanPay(item->btn_icon, std::atoi(item->btn_txt.c_str()))) InitiatePurchaseProcess(kind, position, NetworkManager::NewRequestId());
        else OnPurchaseRefused(kind, position);
    } else if (kind == AddOnKind::Packs) {
        UsePack(position);
    } else if (kind == AddOnKind::Weapons) {
        OnWeaponPressed(position);
    } else {
        OnAccessoryPressed(position);
    }
}

void Garage_CarSelection::OnAccessoryPressed(int position) {
    const ShopData& item = *ItemAt(AddOnKind::Accessories, position);
    if (item.in_equip == 1) return Equip_Or_UnEquipAddOns(false, position, true, false);
    const auto& taken = Maker()->GetEquippedWeaponCatergory();
    const bool isInTheWay = weaponEquippedId.first > 0 && std::ranges::find(taken, MountOf(item).first) != taken.end();
    Equip_Or_UnEquipAddOns(false, position, accessories_ID.first != Category::None, isInTheWay);
}

void Garage_CarSelection::OnWeaponPressed(int position) {
    const ShopData& item = *ItemAt(AddOnKind::Weapons, position);
    if (item.in_equip == 1) return Equip_Or_UnEquipAddOns(true, position, false, true);
    const bool hasWeapon = weaponEquippedId.first > 0;
    if (accessories_ID.first == Category::None) return Equip_Or_UnEquipAddOns(true, position, false, hasWeapon);
    // Its table tells whether it takes the accessory's place.
    ScreensManager::instance->ShowLoading(true);
    Maker()->LoadWeaponrySO("Weapon_" + std::to_string(item.wp_id)).WhenDone(this, [this, position, hasWeapon](const AssetHandle<CarWeaponryNew>& table) {
        if (!table.Result() || !Maker()) return ScreensManager::instance->HideLoading();
        Equip_Or_UnEquipAddOns(true, position, Maker()->isNeedToUnEquipAccessoryForWeaponLoading(accessories_ID.first), hasWeapon);
    });
}

// ---- mounting ----

void Garage_CarSelection::Equip_Or_UnEquipAddOns(bool isWeapon, int position, bool unEquipAccessory, bool unEquipWeapon) {
    const AddOnKind kind = isWeapon ? AddOnKind::Weapons : AddOnKind::Accessories;
    const ShopData* item = ItemAt(kind, position);
    if (!item) return ScreensManager::instance->HideLoading();
    const bool isEquipped = item->in_equip == 1;
    ScreensManager::instance->ShowLoading(true);
    FormFields form = UnitForm();
    form.emplace_back("product_id", item->product_id);
    form.emplace_back("type", isEquipped ? "UE" : "E");
    const ShopData* oldAccessory = ItemAt(AddOnKind::Accessories, accessories_ID.second);
    const ShopData* oldWeapon = ItemAt(AddOnKind::Weapons, weaponEquippedId.second);
    if (unEquipAccessory && oldAccessory) form.emplace_back("unequip", oldAccessory->product_id);
    if (unEquipWeapon && oldWeapon) form.emplace_back("unequip_w", oldWeapon->product_id);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, [this] { AskForAllAnew(); });
    NetworkManager::instance->GetApiData(this, "equip_addons", form, [=, this](const ResponseData* reply) {
        CarMaker* maker = Maker();
        const ShopData* mounted = ItemAt(kind, position);
        if (reply->jObject["response_code"].ToInt() != 1 || !mounted || !maker) {
            ScreensManager::instance->HideLoading();
            return Tell(this, reply->jObject["msg"].ToText(), "INFO", "GOT IT");
        }
        FetchCarQuietly();
        if (isEquipped) return OnUnequipped(isWeapon, position);
        const auto [category, number] = MountOf(*mounted);
        const InstanceHandle part =
            isWeapon ? maker->WeaponsEquip(mounted->wp_id, unEquipAccessory, true) : maker->CarAccessoriesEquip(int(category), number, unEquipWeapon);
        part.WhenDone(this, [=, this](const InstanceHandle& done) {
            ScreensManager::instance->HideLoading();
            if (done.HasSucceeded()) OnEquipped(isWeapon, position, unEquipAccessory, unEquipWeapon);
            else FetchAddOnsData(); // the backend has it mounted
        });
    });
}

void Garage_CarSelection::OnUnequipped(bool isWeapon, int position) {
    if (isWeapon) {
        weaponEquippedId = {0, 0};
        Maker()->CarWeapons_UnEquip();
    } else {
        accessories_ID = {Category::None, 0};
        Maker()->CarAccessories_UnEquip();
    }
    SetEquipped(isWeapon, position, false);
    ScreensManager::instance->HideLoading();
}

void Garage_CarSelection::OnEquipped(bool isWeapon, int position, bool unEquipAccessory, bool unEquipWeapon) {
    if (unEquipAccessory) {
        SetEquipped(false, accessories_ID.second, false);
        accessories_ID = {Category::None, 0};
    }
    if (unEquipWeapon) {
        SetEquipped(true, weaponEquippedId.second, false);
        weaponEquippedId = {0, 0};
    }
    const ShopData* item = ItemAt(isWeapon ? AddOnKind::Weapons : AddOnKind::Accessories, position);
    if (!item) return;
    if (isWeapon) weaponEquippedId = {item->wp_id, position};
    else accessories_ID = {MountOf(*item).first, position};
    SetEquipped(isWeapon, position, true);
}

void Garage_CarSelection::SetEquipped(bool isWeapon, int position, bool isEquipped) {
    if (ShopData* item = ItemAt(isWeapon ? AddOnKind::Weapons : AddOnKind::Accessories, position)) item->in_equip = isEquipped ? 1 : 0;
    // The cells of the other kind are not those that are shown.
    const bool isShown = addOns.contents[isWeapon ? 1 : 0]->object.IsActive();
    ShopItems* cell = isShown ? CellAt(isWeapon, position) : nullptr;
    if (!cell) return;
    if (isEquipped) cell->EnableBtn(false);
    else cell->UpdateAsUnEquip();
}

// ---- buying ----

void Garage_CarSelection::InitiatePurchaseProcess(AddOnKind kind, int position, const std::string& requestId) {
    const ShopData* item = ItemAt(kind, position);
    if (!item) return;
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto giveUp = [=, this] {
        OnPurchaseRefused(kind, position);
        FetchAddOnsData(); // it may have been sold nevertheless
    };
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { InitiatePurchaseProcess(kind, position, requestId); }, giveUp);
    const FormFields form{{"product_id", item->product_id}, {"type", std::to_string(item->type)}, {"group_id", "0"}, {"request_id", requestId}};
    const auto onReply = [=, this, product = item->product_id, before = *GameDataManager::instance->profileDetails](const ResponseData* answer) {
        ScreensManager::instance->HideLoading();
        const Value& reply = answer->jObject;
        const bool isBought = reply["response_code"].ToInt() == 1;
        LogGarage(product, isBought ? "success" : "cancelled");
        if (isBought) {
            AnimatePayment(reply["deduction"].ToText(), before);
            OnAddOnBought(kind, position);
        }
        Tell(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", [=, this] {
            if (!isBought) giveUp();
        });
    };
    network.GetApiData(this, "validate_inapp_purchase", form, onReply);
}

void Garage_CarSelection::OnAddOnBought(AddOnKind kind, int position) {
    ShopData* item = ItemAt(kind, position);
    if (!item) return;
    item->purchased = "Y";
    if (ShopItems* cell = CellAt(kind == AddOnKind::Weapons, position)) cell->GarageAddOnsPurchaseComplete(kind == AddOnKind::Packs);
}

// The cell's button, which went off with the press, takes the next one.
void Garage_CarSelection::OnPurchaseRefused(AddOnKind kind, int position) {
    if (ShopItems* cell = ItemAt(kind, position) ? CellAt(kind == AddOnKind::Weapons, position) : nullptr) PrepareCell(kind, position, *cell);
}

// ---- packs ----

void Garage_CarSelection::UsePack(int position) {
    ScreensManager::instance->ShowLoading(true);
    FormFields form = UnitForm();
    form.emplace_back("product_id", ItemAt(AddOnKind::Packs, position)->product_id);
    form.emplace_back("type", "E");
    form.emplace_back("car_name", Car()->car_name);
    form.emplace_back("cur_chrg", std::to_string(Car()->charge.cur_chrg)); // as the player sees it
    form.emplace_back("request_id", NetworkManager::NewRequestId());
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, [this] { AskForAllAnew(); });
    NetworkManager::instance->GetApiData(this, "equip_addons", form, [this, position](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isUsed = reply->jObject["response_code"].ToInt() == 1;
        Tell(this, reply->jObject["msg"].ToText(), "INFO", "GOT IT", [this, isUsed, position, reward = reply->jObject["reward"].ToInt()] {
            if (isUsed) ShowCharging(position, reward);
            else AskForAllAnew();
        });
    });
}

void Garage_CarSelection::ShowCharging(int position, int reward) {
    SetUnlockBlocker(true);
    if (ShopItems* cell = CellAt(false, position)) cell->UseChargerUpdate();
    constexpr float blink = 0.2f, seconds = 1;
    TweenAlpha(*window.charge_Img, 0.5f, blink).Repeat(4, Loop::Yoyo);
    const BatteryCharge before = Car()->charge;
    const auto show = [this, full = before.max_chrg](int value) { window.charge_Txt->SetText(std::to_string(value) + "/" + std::to_string(full)); };
    TweenBetween(before.cur_chrg, before.cur_chrg + reward, seconds, show, this).Then([this, after = before.cur_chrg + reward] {
        Car()->charge.cur_chrg = after;
        SetUnlockBlocker(false);
        FetchCarQuietly(); // it may be full now
        FetchAddOnsData();
    });
}

} // namespace zento
