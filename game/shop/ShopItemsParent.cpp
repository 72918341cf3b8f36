/*
 * Fills the title bar of a section and, for a wallet section, runs the choice of an amount.
 * Changes of the amount go through SetAmount, which keeps the number, its text and the two step
 * buttons in agreement. The submit button passes the text to the caller's action.
 */
#include "game/shop/ShopItemsParent.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<ShopItemsParent> shopItemsParent("ShopItemsParent");

// Gives 0 without a manager or a profile, which leaves submit and increase disabled.
static float EarnedQp() {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    return profile ? profile->earnedQp_balance : 0;
}

void ShopItemsParent::Init(const std::string& title, bool isTimerOn) {
    title_Text->SetText(title);
    timerText_GO->SetActive(isTimerOn);
    constexpr float widthWithTimer = 430, widthOfLimitedOffer = 240, usualWidth = 200;
    // The timer wins over isLimited: a limited section with a timer gets 430, not 240.
    titleBg_Rect->SetWidth(isTimerOn ? widthWithTimer : isLimited ? widthOfLimitedOffer : usualWidth);
}

void ShopItemsParent::WalletTransferInit(const std::string& title, const std::string& earnedQp, const std::string& marketPlaceQp, const std::string& note,
                                         const ShopData& data, int index, int id, Submit action) {
    if (!isWallet) return;
    title_Text->SetText(title);
    earnedQp_Text->SetText(earnedQp);
    marketPlaceQp_Text->SetText(marketPlaceQp);
    note_Text->SetText(note);
    // Without this, filling the panel again would add a second listener, and one press would
    // submit twice.
    walletSubmit_Btn->onClick.Clear();
    walletSubmit_Btn->onClick.Add([this, action = std::move(action), data, index, id] {
        if (action) action(index, id, data, qpAmount);
        // Must follow the action, which receives qpAmount itself; SetAmount overwrites that text.
        SetAmount(min_QP);
    });
    SetAmount(temp_QP);
    walletSubmit_Btn->SetInteractable(EarnedQp() >= min_QP);
}

void ShopItemsParent::OnClickQPAmount(bool isIncrease) { SetAmount(temp_QP + (isIncrease ? step_QP : -step_QP)); }

void ShopItemsParent::SetAmount(int amount) {
    temp_QP = amount;
    qpAmount = std::to_string(temp_QP);
    qpValue_Text->SetTextWithoutNotify(qpAmount);
    qpAmtDecrease_CustomButton->SetInteractable(temp_QP > min_QP);
    // Looks one step ahead. With 10050 QP earned and 10000 chosen, 10100 is out of reach, so the
    // button is disabled.
    qpAmtIncrease_CustomButton->SetInteractable(EarnedQp() >= float(temp_QP + step_QP));
}

void ShopItemsParent::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("title_Text", title_Text)("timer_Text", timer_Text)("timerText_GO", timerText_GO)("titleBg_Rect", titleBg_Rect);
    fields("isLimited", isLimited)("isWallet", isWallet)("earnedQp_Text", earnedQp_Text)("marketPlaceQp_Text", marketPlaceQp_Text);
    fields("note_Text", note_Text)("qpValue_Text", qpValue_Text)("walletSubmit_Btn", walletSubmit_Btn);
    fields("qpAmtIncrease_CustomButton", qpAmtIncrease_CustomButton)("qpAmtDecrease_CustomButton", qpAmtDecrease_CustomButton);
    fields.Operation("OnClickQPAmount", &ShopItemsParent::OnClickQPAmount, this);
}

} // namespace zento
