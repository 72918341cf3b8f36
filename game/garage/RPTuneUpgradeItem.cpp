/*
 * Counts the points that a player assigns to one property of a car, and shows them as a number and
 * a bar. A button press only sends a request; the count, bar and text change together in
 * ChangePoints once Confirm reports that the point is accepted. At a tune-up, GetUpdatedData adds
 * the assigned points to the permanent ones, and SetTuneUpOnSuccess then resets the count and
 * flashes the bar. After Clear, the row needs Init again.
 */
#include "game/garage/RPTuneUpgradeItem.h"

#include "engine/math/Random.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<RPTuneUpgradeItem> tuneUpgradeItem("RPTuneUpgradeItem");

// Must stay in the order of the UpgradeData values, because ChangePoints uses the row as an index.
static constexpr EnumName rowNames[] = {{0, "body_durability"}, {1, "luck_factor"}, {2, "ai_learning"}, {3, "tyre_durability"}};
std::span<const EnumName> NamesOf(UpgradeData) { return rowNames; }

void RPTuneUpgradeItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("tunedSlider", tunedSlider)("tunningSlider", tunningSlider)("glowFillSlider", glowFillSlider);
    fields("minusBtn", minusBtn)("addBtn", addBtn)("progressTxt", progressTxt);
}

void RPTuneUpgradeItem::Init(UpgradeData upgradeData, const std::string& colorCode, const UpgradePercentage& pUpgradeable, bool isRPAvailable,
                             PointRequest OnTuneAdd, PointRequest OnTuneSub) {
    row = upgradeData;
    pendingColour = colorCode;
    upgradeable = pUpgradeable;
    tunableCount = 0;
    // With a maximum of 20, each point fills 0.05 of the bar. A maximum of 0 must not get into the
    // division.
    tunableAmount = upgradeable.maximum > 0 ? 1.0f / float(upgradeable.maximum) : 0;
    ShowProgress();
    ToggleTuneUpBtns(isRPAvailable, false);
    SetButtonAction(*addBtn, std::move(OnTuneAdd), 1, "increase");
    SetButtonAction(*minusBtn, std::move(OnTuneSub), -1, "decrease");
}

// Lets a button add or take back a point. The garage screen has to confirm each point first.
void RPTuneUpgradeItem::SetButtonAction(CustomButton& button, PointRequest request, int pointChange, const char* event) {
    const Confirm confirm = [this, pointChange, event](bool isAccepted, bool canAdd, bool canSubtract) {
        // Points change before the buttons, because ToggleTuneUpBtns reads the new count. A
        // refused point still updates the buttons.
        if (isAccepted) ChangePoints(pointChange, event);
        ToggleTuneUpBtns(canAdd, canSubtract);
    };
    // Init can run again for another car, and the handler with the earlier request must not stay.
    button.onClick.Remove(this);
    button.onClick.Add(this, [this, request = std::move(request), confirm] { request(row, confirm); });
}

void RPTuneUpgradeItem::ChangePoints(int pointChange, const char* event) {
    tunableCount += pointChange;
    tunningSlider->SetFillAmount(tunningSlider->FillAmount() + float(pointChange) * tunableAmount);
    ShowProgress();
    GameManager::instance->FirebaseLogEvent("zen_garage", event, rowNames[size_t(row)].name);
}

void RPTuneUpgradeItem::ShowProgress() {
    std::string value = std::to_string(upgradeable.current + tunableCount);
    // With 5 permanent points, 2 assigned and a maximum of 20, the text is "7/20" with only the 7
    // coloured.
    if (tunableCount != 0) value = "<color=#" + pendingColour + ">" + value + "</color>";
    progressTxt->SetText(value + "/" + std::to_string(upgradeable.maximum));
}

// Enables or disables the two buttons. They also stay disabled if there is no room for another point, or no point to take back.
void RPTuneUpgradeItem::ToggleTuneUpBtns(bool addition, bool subtraction) {
    const bool isFull = upgradeable.current > 0 && upgradeable.current == upgradeable.maximum;
    // With 5 permanent points and a maximum of 8, the add button goes off after 3 assigned points,
    // while the minus button can stay on.
    const bool hasRoom = tunableCount + upgradeable.current < upgradeable.maximum;
    addBtn->SetInteractable(addition && !isFull && hasRoom);
    minusBtn->SetInteractable(subtraction && !isFull && tunableCount > 0);
}

UpgradePercentage RPTuneUpgradeItem::GetUpdatedData() {
    // Call this once per tune-up. The count isn't reset here, so a second call would add the same
    // points again.
    upgradeable.current += tunableCount;
    upgradeable.percentage = GetTunedPercentageOnSuccess() * 100;
    return upgradeable;
}

float RPTuneUpgradeItem::GetTunedPercentageOnSuccess() const { return tunningSlider->FillAmount(); }

void RPTuneUpgradeItem::SetTuneUpOnSuccess() {
    const bool hasNewPoints = tunableCount > 0;
    tunableCount = 0;
    ShowProgress();
    ToggleTuneUpBtns(false, false);
    tunningSlider->SetFillAmount(0);
    if (!hasNewPoints) {
        SetTuneOnAfterAnim();
        return;
    }
    glowFillSlider->SetAlpha(1);
    // The random duration lets the rows flash out of step with each other.
    flash = TweenAlpha(*glowFillSlider, 0, Random::Range(0.2f, 0.5f));
    flash.Repeat(4, Loop::Yoyo).Then([this] {
        glowFillSlider->SetAlpha(0);
        SetTuneOnAfterAnim();
    });
}

// Fills tunningSlider up to the permanent points. From then on, this bar grows with each point that the player assigns. They may have assigned some already
// while the panel was still opening.
void RPTuneUpgradeItem::SetTuneOnAfterAnim() {
    const float assignedShare = float(tunableCount) * tunableAmount;
    // The percentage goes from 0 to 100 and the bar from 0 to 1. 25 percent and 2 points of 0.05
    // each fill 0.35.
    tunningSlider->SetFillAmount(upgradeable.percentage * 0.01f + assignedShare);
}

void RPTuneUpgradeItem::Clear() {
    // Stopped first, so that the flash can't go on changing a row that is being emptied.
    flash.Stop();
    glowFillSlider->SetAlpha(0);
    tunedSlider->SetFillAmount(0);
    tunningSlider->SetFillAmount(0);
    upgradeable = {};
    tunableAmount = 0;
    tunableCount = 0;
}

} // namespace zento
