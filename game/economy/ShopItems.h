#pragma once
#include "game/Game.h"
#include "game/online/records/ShopRecords.h"

namespace zento {

class CustomButton;

// A cell for one thing to have: in the shop, and in the garage's lists of add-ons. It decides what it shows; what a press
// does is its owner's.
class ShopItems : public Component {
public:
    using Press = std::function<void(int index, int id, const ShopData& data)>; // id: of the shop's section, or -1

    ShopData shopData;                 // the last one given to Init
    Ref<SceneObject> coinAnimRef_Rect; // where the coins of a reward start

    void Init(const ShopData& data, int index, int id, Press action);
    void BorderImageUpdate(int column, int productCount);

    // ---- for the shop ----
    void EnableBlocker();
    void DisableBlocker();
    void UpdateAfterVideoWatch(const std::string& btnTxt); // nothing is left to press
    void DelayDisableBlockerForAdRewarded();               // the one before it was watched
    void ProductPuchaseUpdate();                           // owned

    // ---- for the garage ----
    void EnableBtn(bool canEquip);
    void DisableBtn();
    void DisableWeaponsEquipBtn();
    void CarAccessoriesEquip();
    void UpdateAsUnEquip();
    void GarageAddOnsPurchaseComplete(bool isPacks);
    void UseChargerUpdate(); // used up
    void WeaponArrowBtnUpdate(int index, int count);
    void OnClick_WeaponArrowBtn(Action left, Action right);
    void OnClick_WeaponLeftArrowBtn(const ShopData& data, int index);
    void OnClick_WeaponRightArrowBtn(const ShopData& data, int index);
    void OnClickProductBtn();
    void OnClickShopAccessoriesPreviewBtn() {}
    void InitBluePrintCard(const ShopData& data);
    void InitBluePrintCardUpdate(int value);
    void PlayIconBtnStatus(bool isOn);

    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void ShowAvailability(const ShopData& data, int id);
    void OpenWhenAdIsThere();
    void ShowFeatures(const Features& features, bool withRarity);
    void ShowPicture(const std::string& address);
    void ShowButton(const ShopData& data, int id, const Action& press);
    void ShowPrice(const ShopData& data, int id, const Action& press);
    void ShowGaragePrice(const ShopData& data, int id, const Action& press);
    enum class Shown { None, Free, Price, Equip };
    void ShowOnly(Shown shown);

    Ref<SceneObject> shopItem_GO, bluePrintCardItem_GO;
    Ref<Picture> bluePrintCardCar_Img;
    Ref<Label> bluePrintCardTitle_Text, bluePrintCardValue_Text;
    Ref<Label> title_Text, offer_Text, coinValue_Text, freebtn_Text, rewardbtn_Text, equipbtn_Text;
    Ref<Label> rateOfFrire, damagePerRound, ammoCapacity, reloadTime, accuracy, areaOfEffect, rarity;
    Ref<Picture> product_Img, coin_Img, border_Img, offer_Img;
    Asset<Sprite> zc_Sprite, li_Sprite, qp_Sprite;
    Asset<Sprite> borderType1_Sprite, borderType2_Sprite, borderType3_Sprite, borderTypeAdOns_Sprite;
    Ref<SceneObject> blocker_GO, view_Btn, playIcon_Btn;
    Ref<CustomButton> free_Btn, shopReward_Btn, equip_Btn, weaponLeftArrow_Btn, weaponRightArrow_Btn;
    bool equip = false;   // turned over by each press
    int pictureCount = 0; // asked for; only the last one is shown
};

} // namespace zento
