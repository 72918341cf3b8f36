/*
 * Lists the members of the garage screen's parts under text keys, so that a template can fill them
 * by name. Each Describe hands pairs of key and member to a Fields object, whose call operator can
 * be chained, so a long list may be split over several statements. The functions keep no state and
 * don't depend on each other. A member that is left out here has no key by which the template
 * could reach it.
 */
#include "game/garage/GarageParts.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/garage/RPTuneUpgradeItem.h"

namespace zento {

// Each key is spelled exactly like its member. The compiler checks only the member, so after a
// rename the key and the template must be changed by hand.
void GaragePanels::Describe(Fields& fields) {
    fields("title", title)("carListPanel", carListPanel)("assetTabPanel", assetTabPanel)("attributesPanel", attributesPanel);
    fields("garageEditPanel", garageEditPanel)("loanPanel", loanPanel)("ownerPanel", ownerPanel)("watermark_Img", watermark_Img);
    fields("blockerImgGO", blockerImgGO)("tutorialBlocker", tutorialBlocker)("soldOut", soldOut)("carName", carName);
}

void GarageButtons::Describe(Fields& fields) {
    fields("eye_Toggle", eye_Toggle)("statsTgl", statsTgl)("vfxToggle", vfxToggle)("tradeableToggle", tradeableToggle);
    fields("nonTradeableToggle", nonTradeableToggle)("captureButton", captureButton)("carInfoBtn", carInfoBtn)("garageEditBtn", garageEditBtn);
    fields("refreshGarageBtn", refreshGarageBtn)("raceBtn", raceBtn)("changeNUmPlate_CusBtn", changeNUmPlate_CusBtn)("saveBtnHold", saveBtnHold);
    // The spelling of these keys is shared with the template, so it can only change on both sides
    // at once.
    fields("plateEditor", plateEditor)("changeNumPlateInputFeild", changeNumPlateInputFeild);
}

void GarageLock::Describe(Fields& fields) {
    fields("lockPanel_Rect", lockPanel_Rect)("lock_Rect", lock_Rect)("lockTop_Rect", lockTop_Rect)("lockBottom_Rect", lockBottom_Rect);
    fields("lockGlow_Img", lockGlow_Img)("upperStrips", upperStrips)("lowerStrips", lowerStrips)("upperTriangles", upperTriangles);
    fields("lowerTriangles", lowerTriangles)("buyCarBtn_Rect", buyCarBtn_Rect);
    fields("buyBtnStripe", buyBtnStripe)("leftArrow", leftArrow)("rightArrow", rightArrow)("buy_Txt", buy_Txt)("buyCarPrize_Txt", buyCarPrize_Txt);
    fields("topPanel", topPanel)("bottomPanel", bottomPanel)("unLockCarcoinFromPos", unLockCarcoinFromPos);
    fields("buyCarBtnRef_Rect", buyCarBtnRef_Rect)("coinPos", coinPos)("target_position", target_position);
}

void LoanProgress::Describe(Fields& fields) {
    fields("loanEarningstext", loanEarningstext)("loanRemainingTime", loanRemainingTime)("extenedUtTxt", extenedUtTxt);
    fields("loanOwnItBtn", loanOwnItBtn)("extendedLoan_Go", extendedLoan_Go);
}

void OwnerInfoPopup::Describe(Fields& fields) { fields("driverName", driverName)("remainingTime", remainingTime)("timeLeft", timeLeft); }

void OwnerInfoDetails::Describe(Fields& fields) {
    fields("popup", popup)("ownerName", ownerName)("totalRaces", totalRaces)("winRatio", winRatio)("totalEarnings", totalEarnings);
    // The last three are parallel lists: entry 0 of daytext, dayEarnings and daySliderValue
    // together form one bar of the chart, so they need the same order.
    fields("myEarnings", myEarnings)("daytext", daytext)("dayEarnings", dayEarnings)("daySliderValue", daySliderValue);
}

void AttributeBar::Describe(Fields& fields) {
    fields("minimum", minimum)("current", current)("maximum", maximum)("value", value)("improvedMark", improvedMark)("improved", improved);
}

void GarageStatsWindow::Describe(Fields& fields) {
    fields("carType_Txt", carType_Txt)("rarity_Txt", rarity_Txt)("currentXp_Txt", currentXp_Txt)("currentCards_Txt", currentCards_Txt);
    fields("cardsNeeded_Txt", cardsNeeded_Txt)("level_Txt", level_Txt)("tyreDamage_Txt", tyreDamage_Txt)("bodyDamage_Txt", bodyDamage_Txt);
    fields("typeRarityRow", typeRarityRow)("carXpLevelSlider", carXpLevelSlider)("tyreDamage_FillImage", tyreDamage_FillImage);
    fields("bodyDamage_FillImage", bodyDamage_FillImage)("levelPanel", levelPanel)("maxLevelPanel", maxLevelPanel);
    fields("shieldShine_Rect", shieldShine_Rect)("maxShines", maxShines)("charge_Txt", charge_Txt)("chargeTimer_Txt", chargeTimer_Txt);
    fields("charge_Img", charge_Img)("tabs", tabs)("statsTabs", statsTabs)("tabContents", tabContents)("statsContents", statsContents);
    fields("glowLine", glowLine)("racePoint_Txt", racePoint_Txt)("weight_Txt", weight_Txt)("plsWaitTxt_GO", plsWaitTxt_GO);
    // The order of entries matters here. Because upgradesItems is indexed by UpgradeData, swapping
    // two entries in the template would show an upgrade on the wrong item.
    fields("upgradesItems", upgradesItems)("attributes", attributes)("aiSliders", aiSliders)("aiValues", aiValues)("glowRing", glowRing);
}

// The lists differ in length: tabs, contents and cellParents have four entries, but selectionLines
// and notAvailable have two. Lists 0 and 1 share the first of these two entries, lists 2 and 3 the
// second.
void GarageAddOnPanels::Describe(Fields& fields) {
    fields("tabs", tabs)("contents", contents)("cellParents", cellParents)("selectionLines", selectionLines)("notAvailable", notAvailable);
    fields("addOnsItemPrefab", addOnsItemPrefab)("weaponsItemPrefab", weaponsItemPrefab)("prePoolParent", prePoolParent);
}

} // namespace zento
