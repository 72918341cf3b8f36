#pragma once
#include "game/Game.h"
#include "game/online/records/ShopRecords.h"

namespace zento {

class CustomButton;

// A cell that shows one product. The shop uses it, and so do the garage's lists of add-ons. The cell's owner decides what a press on its button does.
class ShopItems : public Component {
public:
    // Called when the button is pressed. `index` is the cell's position in its list. `id` is the id of the shop's section. The garage uses 4 for packs
    // and -1 for all other add-ons.
    using Press = std::function<void(int index, int id, const ShopData& data)>;
    // Values of ShopData::type.
    enum ProductType { ForAd = 1, ForCoins = 2, CrateForAd = 4 };

    ShopData shopData;                 // the product that is shown
    Ref<SceneObject> coinAnimRef_Rect; // coins fly from here when the player has bought some

    void Init(const ShopData& data, int index, int id, Press action);
    void BorderImageUpdate(int column, int productCount); // sets the border's colour by the cell's position in its list

    // ---- for the shop ----
    void EnableBlocker();                                  // shows that the reward has been claimed
    void DisableBlocker();                                 // lets the player press the cell's button
    void UpdateAfterVideoWatch(const std::string& btnTxt); // shows a disabled button with this text
    void DelayDisableBlockerForAdRewarded();               // half a second after the previous reward was claimed, lets the player press this one
    void ProductPuchaseUpdate();                           // shows that the player owns the product

    // ---- for the garage ----
    void EnableBtn(bool canEquip); // sets only the button's text
    void DisableBtn();             // sets only the button's text, to "UNEQUIP"
    void DisableWeaponsEquipBtn();
    void CarAccessoriesEquip();
    void UpdateAsUnEquip();
    void GarageAddOnsPurchaseComplete(bool isPacks);
    void UseChargerUpdate(); // hides the cell after its pack was used up
    void WeaponArrowBtnUpdate(int index, int count);
    void OnClick_WeaponArrowBtn(Action left, Action right); // sets what the arrow buttons do
    // These two show the features of a weapon.
    void OnClick_WeaponLeftArrowBtn(const ShopData& data, int index);
    void OnClick_WeaponRightArrowBtn(const ShopData& data, int index);
    void OnClickProductBtn(); // gives the cell the border of an add-on
    void OnClickShopAccessoriesPreviewBtn() {}
    void InitBluePrintCard(const ShopData& data); // shows a blueprint card instead of a product
    void InitBluePrintCardUpdate(int value);      // sets the number of blueprints and hides the cell
    void PlayIconBtnStatus(bool isOn);

    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void ShowAvailability(const ShopData& data, int sectionId);
    void DisableBlockerWhenAdIsLoaded();
    void ShowFeatures(const Features& features);
    void LoadPicture(const std::string& url);
    void ShowButton(const ShopData& data, int id, const Action& onPressed);
    void ShowPrice(const ShopData& data, int id, const Action& onPressed);
    void ShowGarageButton(const ShopData& data, int id, const Action& onPressed);
    enum class ButtonKind { Free, Price, Equip };
    void ShowOnlyButton(ButtonKind kind);

    Ref<SceneObject> shopItem_GO, bluePrintCardItem_GO; // only one of them is shown
    Ref<Picture> bluePrintCardCar_Img;
    Ref<Label> bluePrintCardTitle_Text, bluePrintCardValue_Text;
    Ref<Label> title_Text, offer_Text, coinValue_Text, freebtn_Text, rewardbtn_Text, equipbtn_Text;
    Ref<Label> rateOfFrire, damagePerRound, ammoCapacity, reloadTime, accuracy, areaOfEffect, rarity;
    Ref<Picture> product_Img, coin_Img, border_Img, offer_Img;
    Asset<Sprite> zc_Sprite, li_Sprite, qp_Sprite;
    Asset<Sprite> borderType1_Sprite, borderType2_Sprite, borderType3_Sprite, borderTypeAdOns_Sprite;
    Ref<SceneObject> blocker_GO; // covers the cell, so that its button can't be pressed
    Ref<SceneObject> view_Btn, playIcon_Btn;
    Ref<CustomButton> free_Btn, shopReward_Btn, equip_Btn, weaponLeftArrow_Btn, weaponRightArrow_Btn;
    bool equip = false;       // changes with each press of the equip button
    int pictureRequestId = 0; // the latest request for a picture; replies to earlier requests are ignored
};

} // namespace zento
