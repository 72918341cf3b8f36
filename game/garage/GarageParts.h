#pragma once
#include "game/Game.h"

namespace engine {
class RowLayout;
}

// Parts of the garage screen, grouped by area. The screen's template (content/ui/screens/GarageCarSelection.json) assigns them.
// Garage_CarSelection has a member of each type.
namespace zento {

class CustomButton;
class CustomToggle;
class RPTuneUpgradeItem;

// Panels that slide in and out or are shown only at times.
struct GaragePanels {
    Ref<UiRect> carListPanel;
    Ref<UiRect> assetTabPanel;   // the tabs "Cars" and "Market"
    Ref<UiRect> attributesPanel; // the stats window
    Ref<UiRect> garageEditPanel; // the list of garages to choose from
    Ref<UiRect> loanPanel;       // shown if the player has the car on loan
    Ref<UiRect> ownerPanel;      // shown if the player has rented the car out
    Ref<SceneObject> title;      // name, type and rarity of the car
    Ref<SceneObject> watermark_Img;
    Ref<SceneObject> blockerImgGO;    // covers the whole screen and blocks input
    Ref<SceneObject> tutorialBlocker; // blocks input during the tour
    Ref<SceneObject> soldOut;
    Ref<Label> carName;
    void Describe(Fields& fields);
};

struct GarageButtons {
    Ref<CustomToggle> eye_Toggle; // hides the panels to show the whole car
    Ref<CustomToggle> statsTgl;   // opens and closes the stats window
    Ref<CustomToggle> vfxToggle;  // while this is off, the car burns or is invisible
    Ref<CustomToggle> tradeableToggle;
    Ref<CustomToggle> nonTradeableToggle;
    Ref<CustomButton> captureButton; // takes a picture to share
    Ref<CustomButton> carInfoBtn;
    Ref<CustomButton> garageEditBtn;
    Ref<CustomButton> refreshGarageBtn; // reloads the cars on the market
    Ref<CustomButton> raceBtn;
    Ref<CustomButton> changeNUmPlate_CusBtn;
    Ref<CustomButton> saveBtnHold; // saves the number plate
    Ref<SceneObject> plateEditor;
    Ref<InputField> changeNumPlateInputFeild;
    void Describe(Fields& fields);
};

// The padlock in front of a car that the player can buy or claim, the buy button, and the black bars of the unlock cinematic.
struct GarageLock {
    Ref<UiRect> lockPanel_Rect;
    Ref<UiRect> lock_Rect;       // the padlock
    Ref<UiRect> lockTop_Rect;    // the shackle of the padlock
    Ref<UiRect> lockBottom_Rect; // the body of the padlock
    Ref<Picture> lockGlow_Img;

    // Three strips of arrowheads move above the padlock, and three below.
    std::vector<Ref<UiRect>> upperStrips;
    std::vector<Ref<UiRect>> lowerStrips;
    std::vector<Ref<Picture>> upperTriangles; // arrowheads 0 to 2 are on the first strip, 3 and 4 on the second, 5 on the third
    std::vector<Ref<Picture>> lowerTriangles; // distributed like upperTriangles

    Ref<UiRect> buyCarBtn_Rect;
    Ref<UiRect> buyBtnStripe; // reflection that moves across the buy button
    Ref<UiRect> leftArrow;
    Ref<UiRect> rightArrow;
    Ref<Label> buy_Txt;
    Ref<Label> buyCarPrize_Txt;

    // Black bars at the top and bottom of the unlock cinematic.
    Ref<UiRect> topPanel;
    Ref<UiRect> bottomPanel;

    // Start and target of the coins that fly after a purchase.
    Ref<UiRect> unLockCarcoinFromPos;
    Ref<UiRect> buyCarBtnRef_Rect;

    // Start and target of the coins that fly after a loan was extended.
    Ref<UiRect> coinPos;
    Ref<UiRect> target_position;
    void Describe(Fields& fields);
};

// The panel for a car on loan.
struct LoanProgress {
    Ref<Label> loanEarningstext;
    Ref<Label> loanRemainingTime;
    Ref<Label> extenedUtTxt;          // what an extension of the loan costs
    Ref<CustomButton> loanOwnItBtn;   // extends the loan, or takes the car over for good
    Ref<SceneObject> extendedLoan_Go; // asks whether to extend the loan
    void Describe(Fields& fields);
};

// The panel for a car that the player has rented out.
struct OwnerInfoPopup {
    Ref<Label> driverName; // the player who rents the car
    Ref<Label> remainingTime;
    Ref<Label> timeLeft; // shows the same as remainingTime
    void Describe(Fields& fields);
};

// The popup with the races and earnings of a car that the player has rented out.
struct OwnerInfoDetails {
    Ref<UiRect> popup;
    Ref<Label> ownerName; // the player who rents the car
    Ref<Label> totalRaces;
    Ref<Label> winRatio;
    Ref<Label> totalEarnings;
    Ref<Label> myEarnings;

    // A bar chart with the earnings of seven days.
    std::vector<Ref<Label>> daytext;
    std::vector<Ref<Label>> dayEarnings;
    std::vector<Ref<Picture>> daySliderValue;
    void Describe(Fields& fields);
};

// Shows one attribute of a car, such as its top speed.
struct AttributeBar {
    Ref<Picture> minimum; // value of the car model without upgrades
    Ref<Picture> current;
    Ref<Picture> maximum; // value of the car model with all upgrades
    Ref<Label> value;
    Ref<SceneObject> improvedMark; // shown if upgrades have improved the attribute
    Ref<Label> improved;           // how much better the attribute is now
    void Describe(Fields& fields);
};

// The stats window on the right. Its upper part shows level, damage and charge. Below are three tabs: car stats, add-ons and inventory.
// The add-ons and the inventory are in GarageAddOnPanels.
struct GarageStatsWindow {
    // ---- level, damage and charge ----
    // The car's type and rarity are in the title at the top left of the screen, not in the stats window.
    Ref<Label> carType_Txt;
    Ref<Label> rarity_Txt;
    Ref<RowLayout> typeRarityRow;

    Ref<Label> currentXp_Txt;
    Ref<Label> currentCards_Txt;
    Ref<Label> cardsNeeded_Txt; // blueprint cards needed for the next level
    Ref<Label> level_Txt;
    Ref<Picture> carXpLevelSlider;
    Ref<UiRect> levelPanel;
    Ref<UiRect> maxLevelPanel; // replaces levelPanel at the highest level
    Ref<UiRect> shieldShine_Rect;
    std::vector<Ref<Picture>> maxShines; // reflections on the upper and lower edge of maxLevelPanel
    Ref<Label> tyreDamage_Txt;
    Ref<Label> bodyDamage_Txt;
    Ref<Picture> tyreDamage_FillImage;
    Ref<Picture> bodyDamage_FillImage;
    Ref<Label> charge_Txt;
    Ref<Label> chargeTimer_Txt;
    Ref<Picture> charge_Img;
    Ref<SceneObject> plsWaitTxt_GO;

    // ---- tabs ----
    std::vector<Ref<CustomButton>> tabs; // car stats, add-ons, inventory
    std::vector<Ref<SceneObject>> tabContents;
    std::vector<Ref<CustomButton>> statsTabs; // the panels of the car stats: upgrades, attributes, AI learning
    std::vector<Ref<SceneObject>> statsContents;
    Ref<UiRect> glowLine; // marks the selected one of statsTabs

    // ---- upgrades ----
    Ref<Label> racePoint_Txt;
    std::vector<Ref<RPTuneUpgradeItem>> upgradesItems; // indexed by UpgradeData

    // ---- attributes ----
    std::vector<AttributeBar> attributes; // top speed, acceleration, handling, brakes
    Ref<Label> weight_Txt;

    // ---- AI learning ----
    std::vector<Ref<Picture>> aiSliders;
    std::vector<Ref<Label>> aiValues;
    Ref<UiRect> glowRing;
    void Describe(Fields& fields);
};

// The four lists of add-ons in the stats window: accessories, weapons, blueprint cards and packs. The first two lists belong to the tab
// "Add-ons", the others to the tab "Inventory".
struct GarageAddOnPanels {
    // One entry for each list, in the order above.
    std::vector<Ref<CustomButton>> tabs; // the buttons that open the lists
    std::vector<Ref<UiRect>> contents;
    std::vector<Ref<SceneObject>> cellParents;

    // One entry for each of the two tabs.
    std::vector<Ref<UiRect>> selectionLines; // marks the button of the open list
    std::vector<Ref<Label>> notAvailable;    // says that the open list is empty

    Ref<SceneObject> addOnsItemPrefab;  // template for the cells of all lists except weapons
    Ref<SceneObject> weaponsItemPrefab; // template for the cells of the list of weapons
    Ref<SceneObject> prePoolParent;     // parent of the cells that aren't in use
    void Describe(Fields& fields);
};

} // namespace zento
