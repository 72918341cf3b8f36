#include "game/garage/RPTuneUpgradeItem.h"

#include "engine/math/Random.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<RPTuneUpgradeItem> tuneUpgradeItem("RPTuneUpgradeItem");

static constexpr EnumName rowNames[] = {{0, "body_durability"}, {1, "luck_factor"}, {2, "ai_learning"}, {3, "tyre_durability"}};
std::span<const EnumName> NamesOf(UpgradeData) { return rowNames; }

void RPTuneUpgradeItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("tunedSlider", tunedSlider)("tunningSlider", tunningSlider)("glowFillSlider", glowFillSlider);
    fields("minusBtn", minusBtn)("addBtn", addBtn)("progressTxt", progressTxt);
}

void RPTuneUpgradeItem::Init(UpgradeData upgradeData, const std::string& colorCode, const UpgradePercentage& pUpgradeable, bool isRPAvailable, Ask OnTuneAdd,
                             Ask OnTuneSub) {
    row = upgradeData;
    pendingColour = colorCode;
    upgradeable = pUpgradeable;
    tunableCount = 0;
    tunableAmount = upgradeable.maximum > 0 ? 1.0f / float(upgradeable.maximum) : 0;
    ShowProgress();
    ToggleTuneUpBtns(isRPAvailable, false);

    const auto bind = [this](CustomButton& button, Ask ask, int points, const char* event) {
        button.onClick.Remove(this);
        button.onClick.Add(this, [this, ask = std::move(ask), points, event] {
            ask(row, [this, points, event](bool isTuned, bool canAdd, bool canSubtract) {
                if (isTuned) Change(points, event);
                ToggleTuneUpBtns(canAdd, canSubtract);
            });
        });
    };
    bind(*addBtn, std::move(OnTuneAdd), 1, "increase");
    bind(*minusBtn, std::move(OnTuneSub), -1, "decrease");
}

void RPTuneUpgradeItem::Change(int points, const char* event) {
    tunableCount += points;
    tunningSlider->SetFillAmount(tunningSlider->FillAmount() + float(points) * tunableAmount);
    ShowProgress();
    GameManager::instance->FirebaseLogEvent("zen_garage", event, rowNames[size_t(row)].name);
}

void RPTuneUpgradeItem::ShowProgress() {
    std::string value = std::to_string(upgradeable.current + tunableCount);
    if (tunableCount != 0) value = "<color=#" + pendingColour + ">" + value + "</color>";
    progressTxt->SetText(value + "/" + std::to_string(upgradeable.maximum));
}

void RPTuneUpgradeItem::ToggleTuneUpBtns(bool addition, bool subtraction) {
    const bool isFull = upgradeable.current > 0 && upgradeable.current == upgradeable.maximum;
    addBtn->SetInteractable(addition && !isFull && tunableCount + upgradeable.current < upgradeable.maximum);
    minusBtn->SetInteractable(subtraction && !isFull && tunableCount > 0);
}

UpgradePercentage RPTuneUpgradeItem::GetUpdatedData() {
    upgradeable.current += tunableCount;
    upgradeable.percentage = GetTunedPercentageOnSuccess() * 100;
    return upgradeable;
}

float RPTuneUpgradeItem::GetTunedPercentageOnSuccess() const { return tunningSlider->FillAmount(); }

void RPTuneUpgradeItem::SetTuneUpOnSuccess() {
    const bool isTuned = std::exchange(tunableCount, 0) > 0;
    ShowProgress();
    ToggleTuneUpBtns(false, false);
    tunningSlider->SetFillAmount(0);
    if (!isTuned) return SetTuneOnAfterAnim();
    glowFillSlider->SetAlpha(1);
    flash = TweenAlpha(*glowFillSlider, 0, Random::Range(0.2f, 0.5f));
    flash.Repeat(4, Loop::Yoyo).Then([this] {
        glowFillSlider->SetAlpha(0);
        SetTuneOnAfterAnim();
    });
}

void RPTuneUpgradeItem::SetTuneOnAfterAnim() { tunningSlider->SetFillAmount(upgradeable.percentage * 0.01f); }

void RPTuneUpgradeItem::Clear() {
    flash.Stop();
    glowFillSlider->SetAlpha(0);
    tunedSlider->SetFillAmount(0);
    tunningSlider->SetFillAmount(0);
    upgradeable = {};
    tunableAmount = 0;
    tunableCount = 0;
}

} // namespace zento
