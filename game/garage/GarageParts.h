#pragma once
#include "game/Game.h"

namespace engine {
class RowLayout;
}

// What the garage's screen is authored of, by area.
namespace zento {

class CustomButton;
class CustomToggle;
class RPTuneUpgradeItem;

struct GaragePanels {
    Ref<UiRect> carListPanel, assetTabPanel, attributesPanel, garageEditPanel, loanPanel, ownerPanel;
    Ref<SceneObject> title, watermark_Img, blockerImgGO, tutorialBlocker, soldOut;
    Ref<Label> carName;
    void Describe(Fields& fields);
};

struct GarageButtons {
    Ref<CustomToggle> eye_Toggle, statsTgl, vfxToggle, tradeableToggle, nonTradeableToggle;
    Ref<CustomButton> captureButton, carInfoBtn, garageEditBtn, refreshGarageBtn, raceBtn;
    Ref<CustomButton> changeNUmPlate_CusBtn, saveBtnHold;
    Ref<SceneObject> plateEditor;
    Ref<InputField> changeNumPlateInputFeild;
    void Describe(Fields& fields);
};

// Over a car that is not the player's yet, with the button that changes this.
struct GarageLock {
    Ref<UiRect> lockPanel_Rect, lock_Rect, lockTop_Rect, lockBottom_Rect;
    Ref<Picture> lockGlow_Img;
    std::vector<Ref<UiRect>> upperStrips, lowerStrips;        // outer, second, inner
    std::vector<Ref<Picture>> upperTriangles, lowerTriangles; // three on the outer strip, two on the second, one on the inner
    Ref<UiRect> buyCarBtn_Rect, buyBtnStripe, leftArrow, rightArrow;
    Ref<Label> buy_Txt, buyCarPrize_Txt;
    Ref<UiRect> topPanel, bottomPanel;                                             // bars of the film
    Ref<UiRect> unLockCarcoinFromPos, buyCarBtnRef_Rect, coinPos, target_position; // where coins fly
    void Describe(Fields& fields);
};

struct LoanProgress {
    Ref<Label> loanEarningstext, loanRemainingTime, extenedUtTxt;
    Ref<CustomButton> loanOwnItBtn;
    Ref<SceneObject> extendedLoan_Go;
    void Describe(Fields& fields);
};

struct OwnerInfoPopup {
    Ref<Label> driverName, remainingTime, timeLeft;
    void Describe(Fields& fields);
};

struct OwnerInfoDetails {
    Ref<UiRect> popup;
    Ref<Label> ownerName, totalRaces, winRatio, totalEarnings, myEarnings;
    std::vector<Ref<Label>> daytext, dayEarnings;
    std::vector<Ref<Picture>> daySliderValue;
    void Describe(Fields& fields);
};

// One attribute of a car: the range that upgrades can reach, and where it is.
struct AttributeBar {
    Ref<Picture> minimum, current, maximum;
    Ref<Label> value;
    Ref<SceneObject> improvedMark;
    Ref<Label> improved;
    void Describe(Fields& fields);
};

struct GarageWindow {
    Ref<Label> carType_Txt, rarity_Txt, currentXp_Txt, currentCards_Txt, cardsNeeded_Txt, level_Txt, tyreDamage_Txt, bodyDamage_Txt;
    Ref<RowLayout> typeRarityRow;
    Ref<Picture> carXpLevelSlider, tyreDamage_FillImage, bodyDamage_FillImage;
    Ref<UiRect> levelPanel, maxLevelPanel, shieldShine_Rect;
    std::vector<Ref<Picture>> maxShines; // above and below
    Ref<Label> charge_Txt, chargeTimer_Txt;
    Ref<Picture> charge_Img;
    std::vector<Ref<CustomButton>> tabs, statsTabs; // car stats, add-ons, inventory; upgrades, attributes, learning
    std::vector<Ref<SceneObject>> tabContents, statsContents;
    Ref<UiRect> glowLine; // under the chosen one of statsTabs
    Ref<Label> racePoint_Txt, weight_Txt;
    Ref<SceneObject> plsWaitTxt_GO;
    std::vector<Ref<RPTuneUpgradeItem>> upgradesItems; // by UpgradeData
    std::vector<AttributeBar> attributes;              // top speed, acceleration, handling, brake
    std::vector<Ref<Picture>> aiSliders;
    std::vector<Ref<Label>> aiValues;
    Ref<UiRect> glowRing;
    void Describe(Fields& fields);
};

struct GarageAddOnPanels {
    std::vector<Ref<CustomButton>> tabs; // accessories, weapons, cards, packs
    std::vector<Ref<UiRect>> contents;   // slide in
    std::vector<Ref<SceneObject>> cellParents;
    std::vector<Ref<UiRect>> selectionLines; // of add-ons, and of the inventory
    std::vector<Ref<Label>> notAvailable;    // of add-ons, and of the inventory
    Ref<SceneObject> addOnsItemPrefab, weaponsItemPrefab, prePoolParent;
    void Describe(Fields& fields);
};

} // namespace zento
