#pragma once
#include "game/Game.h"
#include "game/online/records/ShopRecords.h"

namespace zento {

class CustomButton;

// The header of a section in the shop. In the QP wallet's section, this component also controls the rest of the panel. There, players choose how many
// of the QP that they have earned are moved to the marketplace.
class ShopItemsParent : public Component {
public:
    using Submit = std::function<void(int index, int id, const ShopData& data, const std::string& amount)>;

    Ref<Label> timer_Text; // the time until the section has new products; the shop sets it

    void Init(const std::string& title, bool isTimerOn);
    // Fills the wallet's panel. `index`, `id` and `data` are passed on to `action`, with the chosen amount.
    void WalletTransferInit(const std::string& title, const std::string& earnedQp, const std::string& marketPlaceQp, const std::string& note,
                            const ShopData& data, int index, int id, Submit action);
    void OnClickQPAmount(bool isIncrease);

    void Describe(Fields& fields) override;

private:
    void SetAmount(int amount);

    // ---- header ----
    Ref<Label> title_Text;
    Ref<SceneObject> timerText_GO; // contains timer_Text
    Ref<UiRect> titleBg_Rect;
    bool isLimited = false; // true for the section with the limited offer, which has a wider title

    // ---- wallet ----
    bool isWallet = false;
    Ref<Label> earnedQp_Text, marketPlaceQp_Text, note_Text;
    Ref<InputField> qpValue_Text; // shows the chosen amount
    Ref<CustomButton> walletSubmit_Btn, qpAmtIncrease_CustomButton, qpAmtDecrease_CustomButton;
    static constexpr int min_QP = 10000, step_QP = 100;
    int temp_QP = min_QP; // the chosen amount
    std::string qpAmount; // temp_QP as a text
};

} // namespace zento
