/*
 * Fills one cell of the shop or the garage from a ShopData and keeps it up to date. Init settles
 * whether the product is available, then sets the texts, starts loading the picture and finally
 * chooses one of three buttons by product type and coin. Pictures and advertisements become ready
 * later, so their callbacks must cope with a cell that has been given another product or has been
 * deactivated. The remaining methods adjust a filled cell in place, for example after a purchase
 * or when a weapon arrow is pressed.
 */
#include "game/shop/ShopItems.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/AdsManager.h"

namespace zento {

static const RegisterComponent<ShopItems> shopItems("ShopItems");

// Colours of the ribbon with the offer.
static constexpr Colour blue{0.6f, 0.667f, 1}, purple{0.808f, 0.216f, 0.886f}, lightPurple{0.804f, 0.471f, 1};

static const char* const claimed = "CLAIMED";

// The template of a cell has only the buttons that the cell needs. All others are null.
static void SetInteractable(CustomButton* button, bool isInteractable) {
    if (button) button->SetInteractable(isInteractable);
}
// Replaces the handlers instead of adding one, because a cell can be filled again and a press must
// not also run the action of the earlier product. An empty action leaves the button without a
// handler.
static void SetClickAction(CustomButton* button, Action action) {
    if (!button) return;
    button->onClick.Clear();
    if (action) button->onClick.Add(std::move(action));
}

static bool IsInGarage() { return ScreensManager::instance && ScreensManager::instance->currentScreen == ScreenName::Garage_CarSelection; }

void ShopItems::Init(const ShopData& data, int index, int id, Press action) {
    // Products with features skip this step, so their blocker and ribbon stay as they were.
    if (!data.features) ShowAvailability(data, id);
    shopData = data;
    SetText(title_Text, data.desc);
    SetText(offer_Text, data.offer_txt);
    if (data.features) {
        ShowFeatures(*data.features);
        SetText(rarity, data.features->rarity);
    }
    SetText(coinValue_Text, data.sub_desc);
    LoadPicture(data.img);

    SetActive(equip_Btn, false);
    // ShowButton sets actions only on buttons that the new product uses. Without this, the others
    // would keep the action of the previous product.
    for (CustomButton* button : {free_Btn.Get(), shopReward_Btn.Get(), equip_Btn.Get()}) SetClickAction(button, nullptr);
    // Copies the data, because the press comes long after Init has returned and the caller's
    // object may be gone by then.
    const Action onPressed = [action = std::move(action), index, id, data] {
        if (action) action(index, id, data);
    };
    // For advertisement products this changes the free button's text and action but not whether it
    // is enabled, so a claimed reward stays disabled.
    ShowButton(data, id, onPressed);
}

// ---- availability ----

void ShopItems::ShowAvailability(const ShopData& data, int sectionId) {
    constexpr int freeCoinsSection = 1, viewableSection = 3; // ids of the shop's sections
    // Switches back to the normal layout in case InitBluePrintCard has changed it.
    if (data.type != ForAd) {
        SetActive(shopItem_GO, true);
        SetActive(bluePrintCardItem_GO, false);
    }
    SetActive(view_Btn, sectionId == viewableSection && !IsInGarage());
    const bool needsAd = sectionId == freeCoinsSection || data.type == CrateForAd;
    const bool isAvailable = data.btn_status == 1;
    // The two groups read btn_status differently. A status of 2, for example, leaves an ordinary
    // product open but blocks one that needs an advertisement, because there only 1 means
    // available.
    if (!needsAd) SetActive(blocker_GO, data.btn_status == 0);
    else if (isAvailable) DisableBlockerWhenAdIsLoaded();
    else EnableBlocker();
    SetActive(offer_Img, !data.offer_txt.empty()); // EnableBlocker hides the ribbon, but rewards that open later keep it
}

// Opens the cell at once unless an advertisement is still loading. In that case the blocker stays
// up until the AdsManager reports that one is available.
void ShopItems::DisableBlockerWhenAdIsLoaded() {
    SetInteractable(free_Btn, true);
    AdsManager* ads = AdsManager::instance;
    const bool mustWait = ads && ads->IsRewardedAdLoading();
    if (!mustWait) {
        DisableBlocker();
        return;
    }
    SetActive(blocker_GO, true);
    // This method can run several times for the same cell, so remove the earlier callback to keep
    // just one.
    ads->callbackOnRewardedAdsAvailable.Remove(this);
    ads->callbackOnRewardedAdsAvailable.Add(this, [this] {
        // One report is enough; later ones must not open a cell that has been blocked again since.
        AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
        DisableBlocker();
    });
}

// A deactivated cell no longer waits for an advertisement. It registers again when
// DisableBlockerWhenAdIsLoaded next runs.
void ShopItems::Deactivated() {
    if (AdsManager::instance) AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
}

void ShopItems::EnableBlocker() {
    SetActive(blocker_GO, true);
    shopData.btn_txt = claimed;
    UpdateAfterVideoWatch(claimed);
}
void ShopItems::DisableBlocker() { SetActive(blocker_GO, false); }

// Turns the free button into a plain label such as "CLAIMED" or "OWNED": visible but not
// clickable. DisableBlockerWhenAdIsLoaded makes it clickable again.
void ShopItems::UpdateAfterVideoWatch(const std::string& btnTxt) {
    ShowOnlyButton(ButtonKind::Free);
    SetActive(offer_Img, false);
    SetInteractable(free_Btn, false);
    SetText(freebtn_Text, btnTxt);
}

void ShopItems::DelayDisableBlockerForAdRewarded() {
    // The button text doubles as the state here: a cell whose stored text is "CLAIMED" stays
    // blocked.
    const bool isClaimed = shopData.btn_txt == claimed;
    if (!isClaimed) CallAfter(0.5f, [this] { DisableBlockerWhenAdIsLoaded(); });
}

void ShopItems::ProductPuchaseUpdate() {
    SetActive(blocker_GO, true);
    UpdateAfterVideoWatch("OWNED");
}

// ---- texts and pictures ----

void ShopItems::ShowFeatures(const Features& features) {
    SetText(rateOfFrire, features.rof);
    SetText(damagePerRound, features.dpr);
    SetText(ammoCapacity, features.a_c);
    SetText(reloadTime, features.r_t);
    SetText(accuracy, features.a);
    SetText(areaOfEffect, features.aoe);
}

void ShopItems::LoadPicture(const std::string& url) {
    ++pictureRequestId;
    if (product_Img) product_Img->SetEnabled(false); // until the new picture has loaded
    // The lambda keeps the id of its own request, while pictureRequestId moves on. If request 1
    // answers after request 2 has started, 1 differs from 2 and the reply is dropped, so a slow
    // old picture can't replace the newer one.
    NetworkManager::instance->GetTexture(this, url, [this, requestId = pictureRequestId](bool isSuccess, SpriteAsset picture) {
        const bool isOutdated = requestId != pictureRequestId;
        if (isOutdated) return;
        if (isSuccess && product_Img) {
            product_Img->SetSprite(picture);
            product_Img->SetEnabled(true);
        }
        // A product without a picture is hidden. Weapons stay, because the player needs the cell's arrows to get to the other weapons.
        const bool isWeapon = weaponLeftArrow_Btn != nullptr;
        if (!isSuccess && !isWeapon) object.SetActive(false);
    });
}

void ShopItems::BorderImageUpdate(int column, int productCount) {
    // Columns 0 and 1 get the first border in blue. With five or more products, columns 2 and 3
    // get the second border in light purple and later ones the third in purple. With fewer than
    // five, columns 2 and 3 already get the third, and columns above 3 keep what they have.
    const bool isShortList = productCount < 5;
    if (isShortList && column > 3) return;
    const Asset<Sprite>* border = &borderType3_Sprite;
    Colour ribbonColour = purple;
    if (column <= 1) {
        border = &borderType1_Sprite;
        ribbonColour = blue;
    } else if (column <= 3 && !isShortList) {
        border = &borderType2_Sprite;
        ribbonColour = lightPurple;
    }
    if (border_Img) border_Img->SetSprite(border->value);
    if (offer_Img) offer_Img->SetColour(ribbonColour);
}

// ---- the button ----

void ShopItems::ShowOnlyButton(ButtonKind kind) {
    // These three buttons exclude each other. The view, play and arrow buttons are controlled
    // separately.
    SetActive(free_Btn, kind == ButtonKind::Free);
    SetActive(shopReward_Btn, kind == ButtonKind::Price);
    SetActive(equip_Btn, kind == ButtonKind::Equip);
}

void ShopItems::ShowButton(const ShopData& data, int id, const Action& onPressed) {
    // With a type not handled here, the free and price buttons stay as they were and the equip
    // button stays hidden by Init.
    if (data.type == ForAd || data.type == CrateForAd) {
        ShowOnlyButton(ButtonKind::Free);
        SetText(freebtn_Text, data.btn_txt);
        SetClickAction(free_Btn, onPressed);
    } else if (data.type == ForCoins) {
        ShowPrice(data, id, onPressed);
    }
}

// btn_icon does two jobs: it selects the coin picture, and a value other than the three known ones
// means that there is no price to show. The free button then serves as a disabled label for
// btn_txt.
void ShopItems::ShowPrice(const ShopData& data, int id, const Action& onPressed) {
    const Asset<Sprite>* coin = nullptr;
    if (data.btn_icon == "ZC") coin = &zc_Sprite;
    else if (data.btn_icon == "LI") coin = &li_Sprite;
    else if (data.btn_icon == "QP") coin = &qp_Sprite;
    if (!coin) { // the product was bought already, or can't be bought now
        ShowOnlyButton(ButtonKind::Free);
        SetInteractable(free_Btn, false);
        SetText(freebtn_Text, data.btn_txt);
        return;
    }
    ShowOnlyButton(ButtonKind::Price);
    SetText(rewardbtn_Text, data.btn_txt);
    if (coin_Img) coin_Img->SetSprite(coin->value);
    if (IsInGarage()) ShowGarageButton(data, id, onPressed);
    else SetClickAction(shopReward_Btn, onPressed);
}

void ShopItems::ShowGarageButton(const ShopData& data, int id, const Action& onPressed) {
    // Set even if the product isn't owned yet, so that the button already works when
    // GarageAddOnsPurchaseComplete reveals it after a purchase. The flag flips before onPressed
    // runs, so a handler that calls CarAccessoriesEquip gets the label for the new state.
    SetClickAction(equip_Btn, [this, onPressed] {
        equip = !equip;
        onPressed();
    });
    // Only exactly "N" means not bought; an empty text counts as owned.
    const bool isOwned = data.purchased != "N";
    if (isOwned) {
        GarageAddOnsPurchaseComplete(true);
    } else {
        // An earlier press may have left the button disabled.
        SetInteractable(shopReward_Btn, true);
        SetClickAction(shopReward_Btn, [this, onPressed] {
            SetInteractable(shopReward_Btn, false); // disable the button first, because onPressed may enable it again
            onPressed();
        });
    }
    // Logged when the cell is filled, not when the button is pressed. For id 7 the last value is
    // "prod_use_7".
    GameManager::instance->FirebaseLogEvent("zen_garage", "packs", "prod_use_" + std::to_string(id));
}

// ---- for the garage ----

void ShopItems::GarageAddOnsPurchaseComplete(bool isPacks) {
    // Swaps the price for the equip button, both right after a purchase and for products that were
    // owned from the start.
    ShowOnlyButton(ButtonKind::Equip);
    SetText(equipbtn_Text, isPacks ? "USE" : "EQUIP");
}
// Changes only the label, despite its name. The button stays as clickable as it was;
// DisableWeaponsEquipBtn is what blocks presses.
void ShopItems::EnableBtn(bool canEquip) { SetText(equipbtn_Text, canEquip ? "EQUIP" : "UNEQUIP"); }
void ShopItems::DisableBtn() { EnableBtn(false); }
void ShopItems::DisableWeaponsEquipBtn() { SetInteractable(equip_Btn, false); }
void ShopItems::CarAccessoriesEquip() { EnableBtn(equip); }
void ShopItems::UpdateAsUnEquip() {
    shopData.in_equip = 0;
    EnableBtn(true);
}
void ShopItems::UseChargerUpdate() { object.SetActive(false); }

void ShopItems::WeaponArrowBtnUpdate(int index, int count) {
    // For three weapons, index 0 allows only the right arrow, 1 both and 2 only the left. With a
    // single weapon both are disabled.
    SetInteractable(weaponRightArrow_Btn, index < count - 1);
    SetInteractable(weaponLeftArrow_Btn, index > 0);
}
void ShopItems::OnClick_WeaponArrowBtn(Action left, Action right) {
    // An empty action keeps the arrow's present handler, so a caller can replace just one of the
    // two.
    if (left) SetClickAction(weaponLeftArrow_Btn, std::move(left));
    if (right) SetClickAction(weaponRightArrow_Btn, std::move(right));
}
void ShopItems::OnClick_WeaponLeftArrowBtn(const ShopData& data, int) {
    // Features without a rate of fire are taken as not filled in, and the previous values stay.
    // Both arrows end up here, since the direction makes no difference to the texts.
    if (data.features && !data.features->rof.empty()) ShowFeatures(*data.features);
}
void ShopItems::OnClick_WeaponRightArrowBtn(const ShopData& data, int index) { OnClick_WeaponLeftArrowBtn(data, index); }

void ShopItems::OnClickProductBtn() {
    if (border_Img) border_Img->SetSprite(borderTypeAdOns_Sprite.value);
}

void ShopItems::InitBluePrintCard(const ShopData& data) {
    SetActive(shopItem_GO, false);
    SetActive(bluePrintCardItem_GO, true);
    const auto& carPictures = GameManager::instance->bluePrintsCar_Sprite;
    // Ids start at 1 and the list at 0, so id 1 takes element 0. With 12 pictures, ids 0 and 13
    // hide the picture. The check also keeps the subtraction below from wrapping around.
    const bool hasPicture = data.id >= 1 && data.id <= int(carPictures.size());
    SetActive(bluePrintCardCar_Img, hasPicture);
    if (bluePrintCardCar_Img && hasPicture) bluePrintCardCar_Img->SetSprite(carPictures[size_t(data.id) - 1].value);
    SetText(bluePrintCardTitle_Text, data.c_name);
    SetText(bluePrintCardValue_Text, "X" + std::to_string(data.count));
}
// Also hides the whole cell after setting the count, so it has to be activated again before the
// new value can be seen.
void ShopItems::InitBluePrintCardUpdate(int value) {
    SetText(bluePrintCardValue_Text, "X" + std::to_string(value));
    object.SetActive(false);
}
void ShopItems::PlayIconBtnStatus(bool isOn) { SetActive(playIcon_Btn, isOn); }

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
    // These methods can also be reached by the names given here, so a search for direct calls
    // doesn't find every use.
    fields.Operation("DisableWeaponsEquipBtn", &ShopItems::DisableWeaponsEquipBtn, this)
        .Operation("CarAccessoriesEquip", &ShopItems::CarAccessoriesEquip, this);
    fields.Operation("DisableBtn", &ShopItems::DisableBtn, this).Operation("InitBluePrintCardUpdate", &ShopItems::InitBluePrintCardUpdate, this);
    fields.Operation("PlayIconBtnStatus", &ShopItems::PlayIconBtnStatus, this);
    fields.Operation("OnClickShopAccessoriesPreviewBtn", &ShopItems::OnClickShopAccessoriesPreviewBtn, this);
}

} // namespace zento
