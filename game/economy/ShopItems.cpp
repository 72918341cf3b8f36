/*
 * Fills one reusable cell with a product and chooses which of its buttons is to be seen. Init is
 * the way in: it sets texts and picture, clears old clicks and picks the button by the data's
 * type, its coin and whether the garage is open. Presses go back to the owner through the action
 * given to Init; the owner then calls the small update methods to show the outcome. Two things
 * arrive later, the picture and the news that an advertisement is ready, and both are guarded
 * because the cell may have changed or gone inactive by then.
 */
#include "game/economy/ShopItems.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<ShopItems> shopItems("ShopItems");

// Tints for the ribbon behind the offer, each paired with a border in BorderImageUpdate.
static constexpr Colour blue{0.6f, 0.667f, 1}, purple{0.808f, 0.216f, 0.886f}, gradient{0.804f, 0.471f, 1};

// Cells of different panels leave out what they have no use for.
static void SetInteractable(CustomButton* button, bool isInteractable) {
    if (button) button->SetInteractable(isInteractable);
}
static void SetClick(CustomButton* button, Action action) {
    if (!button) return;
    // Cells are filled again and again, so the old action has to go, or one press would run both.
    // An empty action just leaves the button without any.
    button->onClick.Clear();
    if (action) button->onClick.Add(std::move(action));
}

// Serves as text on the button and as a mark: DelayDisableBlockerForAdRewarded compares with it,
// so both places must use this constant.
static const char* const claimed = "CLAIMED";

// False as well when there is no screens manager.
static bool IsInGarage() { return ScreensManager::instance && ScreensManager::instance->currentScreen == ScreenName::Garage_CarSelection; }

// May be called again on the same cell. Data with features is shown with its figures, while data
// without them goes through the check of whether it can be had now.
void ShopItems::Init(const ShopData& data, int index, int id, Press action) {
    if (!data.features) ShowAvailability(data, id);
    shopData = data;
    SetText(title_Text, data.desc);
    SetText(offer_Text, data.offer_txt);
    if (data.features) ShowFeatures(*data.features, true);
    SetText(coinValue_Text, data.sub_desc);
    ShowPicture(data.img);
    SetActive(equip_Btn, false);
    // All three are cleared, since the new data may use another button than the old, whose action
    // would otherwise stay behind.
    for (CustomButton* button : {free_Btn.Get(), shopReward_Btn.Get(), equip_Btn.Get()}) SetClick(button, nullptr);
    // The wrapper tests the owner's action, so the methods below may call press without a check.
    // It keeps its own copy of the data, so the owner gets what was given to Init, without later
    // changes to shopData.
    ShowButton(data, id, [action = std::move(action), index, id, data] {
        if (action) action(index, id, data);
    });
}

// ---- whether it can be had now ----

void ShopItems::ShowAvailability(const ShopData& data, int id) {
    constexpr int adSection = 1, viewedSection = 3;
    // Type 1 keeps whichever of the two panels is active; the others go back to the ordinary one,
    // which InitBluePrintCard may have hidden.
    if (data.type != 1) {
        SetActive(shopItem_GO, true);
        SetActive(bluePrintCardItem_GO, false);
    }
    SetActive(view_Btn, id == viewedSection && !IsInGarage());
    // Outside the advertisement section, and for types other than 4, the status alone decides: 0
    // blocks. In the other case only 1 opens the cell, and then perhaps not before an
    // advertisement has loaded; any other status shows it as claimed.
    if (id != adSection && data.type != 4) {
        SetActive(blocker_GO, data.btn_status == 0);
    } else if (data.btn_status != 1) {
        EnableBlocker();
    } else {
        OpenWhenAdIsThere();
    }
    SetActive(offer_Img, !data.offer_txt.empty()); // also of one that opens later
}

// Opens the cell at once if no advertisement is being loaded or there is no manager for them.
// Otherwise the blocker stays up until the manager reports one.
void ShopItems::OpenWhenAdIsThere() {
    SetInteractable(free_Btn, true);
    AdsManager* ads = AdsManager::instance;
    if (!ads || !ads->IsRewardedAdLoading()) return DisableBlocker();
    SetActive(blocker_GO, true);
    // Removed before it is added, so that repeated calls leave one registration for this cell.
    ads->callbackOnRewardedAdsAvailable.Remove(this);
    ads->callbackOnRewardedAdsAvailable.Add(this, [this] {
        AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
        DisableBlocker();
    });
}

// An inactive cell is not to be called when an advertisement arrives. The manager may already be
// gone at that time, hence the test.
void ShopItems::Deactivated() {
    if (AdsManager::instance) AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
}

void ShopItems::EnableBlocker() {
    SetActive(blocker_GO, true);
    shopData.btn_txt = claimed;
    UpdateAfterVideoWatch(claimed);
}
void ShopItems::DisableBlocker() { SetActive(blocker_GO, false); }

// The free button serves as a plain label here: it is the only one shown, it cannot be pressed,
// and it carries the given text, such as CLAIMED or OWNED.
void ShopItems::UpdateAfterVideoWatch(const std::string& btnTxt) {
    ShowOnly(Shown::Free);
    SetActive(offer_Img, false); // it was had
    SetInteractable(free_Btn, false);
    SetText(freebtn_Text, btnTxt);
}

void ShopItems::DelayDisableBlockerForAdRewarded() {
    if (shopData.btn_txt == claimed) return; // an advertisement would be watched for nothing
    // The half second passes before the state of the advertisements is asked for, not after it.
    CallAfter(0.5f, [this] { OpenWhenAdIsThere(); });
}

void ShopItems::ProductPuchaseUpdate() {
    SetActive(blocker_GO, true);
    UpdateAfterVideoWatch("OWNED");
}

// ---- how it looks ----

void ShopItems::ShowFeatures(const Features& features, bool withRarity) {
    SetText(rateOfFrire, features.rof);
    SetText(damagePerRound, features.dpr);
    SetText(ammoCapacity, features.a_c);
    SetText(reloadTime, features.r_t);
    SetText(accuracy, features.a);
    SetText(areaOfEffect, features.aoe);
    if (withRarity) SetText(rarity, features.rarity);
}

void ShopItems::ShowPicture(const std::string& address) {
    // Replies can come in another order than the requests. If picture 1 is asked for and then
    // picture 2, a late reply for 1 carries count 1 while pictureCount is 2, and it is dropped.
    const int count = ++pictureCount;
    if (product_Img) product_Img->SetEnabled(false); // until it has one
    NetworkManager::instance->GetTexture(this, address, [this, count](bool isSuccess, SpriteAsset picture) {
        if (count != pictureCount) return;                                      // it shows something else by now
        // A cell whose picture fails is taken away as a whole, unless it has a left arrow; that
        // one stays, with its picture still disabled.
        if (!isSuccess && !weaponLeftArrow_Btn) return object.SetActive(false); // with its arrows all other weapons would go
        if (!isSuccess || !product_Img) return;
        product_Img->SetSprite(picture);
        product_Img->SetEnabled(true);
    });
}

// Columns up to 1 get the first look. With five products or more, columns 2 and 3 get the middle
// one and later columns the last. With fewer, columns 2 and 3 get the last look and those beyond
// keep what they have. So column 2 is purple among 4 products, but has the gradient colour among
// 6.
void ShopItems::BorderImageUpdate(int column, int productCount) {
    struct Look {
        const Asset<Sprite>& border;
        Colour ribbon;
    };
    const Look first{borderType1_Sprite, blue}, middle{borderType2_Sprite, gradient}, last{borderType3_Sprite, purple};
    const bool isShort = productCount < 5;
    if (isShort && column > 3) return;
    const Look& look = column <= 1 ? first : column <= 3 && !isShort ? middle : last;
    if (border_Img) border_Img->SetSprite(look.border.value);
    if (offer_Img) offer_Img->SetColour(look.ribbon);
}

// ---- its button ----

void ShopItems::ShowOnly(Shown shown) {
    SetActive(free_Btn, shown == Shown::Free);
    SetActive(shopReward_Btn, shown == Shown::Price);
    SetActive(equip_Btn, shown == Shown::Equip);
}

// Types 1 and 4 use the free button and type 2 the one with a price. Any other type leaves the
// free and price buttons as visible as they were.
void ShopItems::ShowButton(const ShopData& data, int id, const Action& press) {
    if (data.type == 1 || data.type == 4) {
        ShowOnly(Shown::Free);
        SetText(freebtn_Text, data.btn_txt);
        SetClick(free_Btn, press);
    } else if (data.type == 2) {
        ShowPrice(data, id, press);
    }
}

void ShopItems::ShowPrice(const ShopData& data, int id, const Action& press) {
    const Asset<Sprite>* coin = data.btn_icon == "ZC" ? &zc_Sprite : data.btn_icon == "LI" ? &li_Sprite : data.btn_icon == "QP" ? &qp_Sprite : nullptr;
    // Without a known coin there is no price to show, so the text stands on a free button that
    // cannot be pressed.
    if (!coin) {
        ShowOnly(Shown::Free);
        SetInteractable(free_Btn, false);
        SetText(freebtn_Text, data.btn_txt);
        return;
    }
    ShowOnly(Shown::Price);
    SetText(rewardbtn_Text, data.btn_txt);
    if (coin_Img) coin_Img->SetSprite(coin->value);
    if (IsInGarage()) ShowGaragePrice(data, id, press);
    else SetClick(shopReward_Btn, press);
}

void ShopItems::ShowGaragePrice(const ShopData& data, int id, const Action& press) {
    // Set even if the thing is not bought yet, because the purchase only swaps the visible button
    // and does not come through here again. The flag turns before the owner is told, so whatever
    // the owner calls from press sees the new value.
    SetClick(equip_Btn, [this, press] {
        equip = !equip;
        press();
    });
    // Only exactly "N" offers it for sale; any other value, an empty one too, counts as bought.
    if (data.purchased == "N") {
        SetInteractable(shopReward_Btn, true);
        SetClick(shopReward_Btn, [this, press] {
            // A second press is not to buy it twice while the first is under way.
            SetInteractable(shopReward_Btn, false);
            press(); // which may give it back at once
        });
    } else {
        GarageAddOnsPurchaseComplete(true);
    }
    GameManager::instance->FirebaseLogEvent("zen_garage", "packs", "prod_use_" + std::to_string(id));
}

// ---- for the garage ----

void ShopItems::GarageAddOnsPurchaseComplete(bool isPacks) {
    ShowOnly(Shown::Equip);
    SetText(equipbtn_Text, isPacks ? "USE" : "EQUIP");
}
void ShopItems::EnableBtn(bool canEquip) { SetText(equipbtn_Text, canEquip ? "EQUIP" : "UNEQUIP"); }
void ShopItems::DisableBtn() { EnableBtn(false); }
void ShopItems::DisableWeaponsEquipBtn() { SetInteractable(equip_Btn, false); }
void ShopItems::CarAccessoriesEquip() { EnableBtn(equip); }
void ShopItems::UpdateAsUnEquip() {
    shopData.in_equip = 0;
    EnableBtn(true);
}
void ShopItems::UseChargerUpdate() { object.SetActive(false); }

// Index counts from 0. Of 3 weapons, 0 turns the left arrow off and 2 the right one; with a single
// weapon both are off.
void ShopItems::WeaponArrowBtnUpdate(int index, int count) {
    SetInteractable(weaponRightArrow_Btn, index < count - 1);
    SetInteractable(weaponLeftArrow_Btn, index > 0);
}
// An empty action leaves that arrow's present click in place, so one side can be set without the
// other.
void ShopItems::OnClick_WeaponArrowBtn(Action left, Action right) {
    if (left) SetClick(weaponLeftArrow_Btn, std::move(left));
    if (right) SetClick(weaponRightArrow_Btn, std::move(right));
}
// Only the figures change, and only if there is a rate of fire to show; otherwise the old ones
// stay. The index is not used, and the right arrow shares this method.
void ShopItems::OnClick_WeaponLeftArrowBtn(const ShopData& data, int) {
    if (data.features && !data.features->rof.empty()) ShowFeatures(*data.features, false);
}
void ShopItems::OnClick_WeaponRightArrowBtn(const ShopData& data, int index) { OnClick_WeaponLeftArrowBtn(data, index); }

void ShopItems::OnClickProductBtn() {
    if (border_Img) border_Img->SetSprite(borderTypeAdOns_Sprite.value);
}

// Swaps the ordinary panel for the blueprint one. It does not touch shopData.
void ShopItems::InitBluePrintCard(const ShopData& data) {
    SetActive(shopItem_GO, false);
    SetActive(bluePrintCardItem_GO, true);
    const auto& cars = GameManager::instance->bluePrintsCar_Sprite;
    // Ids count from 1 and the pictures from 0, so id 3 shows cars[2]. An id of 0 or beyond the
    // list hides the picture and is never used as an index.
    const bool hasPicture = data.id >= 1 && data.id <= int(cars.size());
    SetActive(bluePrintCardCar_Img, hasPicture);
    if (bluePrintCardCar_Img && hasPicture) bluePrintCardCar_Img->SetSprite(cars[size_t(data.id) - 1].value);
    SetText(bluePrintCardTitle_Text, data.c_name);
    SetText(bluePrintCardValue_Text, "X" + std::to_string(data.count));
}
void ShopItems::InitBluePrintCardUpdate(int value) {
    SetText(bluePrintCardValue_Text, "X" + std::to_string(value));
    object.SetActive(false);
}
void ShopItems::PlayIconBtnStatus(bool isOn) { SetActive(playIcon_Btn, isOn); }

// Leaves out shopData, equip and pictureCount, which only have meaning while the cell is in use.
void ShopItems::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("coinAnimRef_Rect", coinAnimRef_Rect)("shopItem_GO", shopItem_GO)("bluePrintCardItem_GO", bluePrintCardItem_GO);
    fields("bluePrintCardCar_Img", bluePrintCardCar_Img)("bluePrintCardTitle_Text", bluePrintCardTitle_Text)("bluePrintCardValue_Text",
                                                                                                             bluePrintCardValue_Text);
    fields("title_Text", title_Text)("offer_Text", offer_Text)("coinValue_Text", coinValue_Text)("freebtn_Text", freebtn_Text);
    fields("rewardbtn_Text", rewardbtn_Text)("equipbtn_Text", equipbtn_Text);
    fields("rateOfFrire", rateOfFrire)("damagePerRound", damagePerRound)("ammoCapacity", ammoCapacity)("reloadTime", reloadTime);
    fields("accuracy", accuracy)("areaOfEffect", areaOfEffect)("rarity", rarity);
    fields("product_Img", product_Img)("coin_Img", coin_Img)("border_Img", border_Img)("offer_Img", offer_Img);
    fields("zc_Sprite", zc_Sprite)("li_Sprite", li_Sprite)("qp_Sprite", qp_Sprite);
    fields("borderType1_Sprite", borderType1_Sprite)("borderType2_Sprite", borderType2_Sprite)("borderType3_Sprite", borderType3_Sprite);
    fields("borderTypeAdOns_Sprite", borderTypeAdOns_Sprite)("blocker_GO", blocker_GO)("view_Btn", view_Btn)("playIcon_Btn", playIcon_Btn);
    fields("free_Btn", free_Btn)("shopReward_Btn", shopReward_Btn)("equip_Btn", equip_Btn);
    fields("weaponLeftArrow_Btn", weaponLeftArrow_Btn)("weaponRightArrow_Btn", weaponRightArrow_Btn);
    fields.Operation("DisableWeaponsEquipBtn", &ShopItems::DisableWeaponsEquipBtn, this)
        .Operation("CarAccessoriesEquip", &ShopItems::CarAccessoriesEquip, this);
    fields.Operation("DisableBtn", &ShopItems::DisableBtn, this).Operation("InitBluePrintCardUpdate", &ShopItems::InitBluePrintCardUpdate, this);
    fields.Operation("PlayIconBtnStatus", &ShopItems::PlayIconBtnStatus, this);
    fields.Operation("OnClickShopAccessoriesPreviewBtn", &ShopItems::OnClickShopAccessoriesPreviewBtn, this);
}

} // namespace zento
