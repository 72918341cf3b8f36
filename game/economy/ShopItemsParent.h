#pragma once
#include "game/Game.h"
#include "game/online/records/ShopRecords.h"

namespace zento {

class CustomButton;

// The head of a shop section's panel. On the panel where earned QP are moved to the marketplace it is the whole panel.
class ShopItemsParent : public Component {
public:
    using Submit = std::function<void(int index, int id, const ShopData& data, const std::string& amount)>;

    Ref<Label> timer_Text; // written by the shop

    void Init(const std::string& title, bool isTimerOn);
    void WalletTransferInit(const std::string& title, const std::string& earnedQp, const std::string& marketPlaceQp, const std::string& note,
                            const ShopData& data, int index, int id, Submit action);
    void OnClickQPAmount(bool isIncrease);

    void Describe(Fields& fields) override;

private:
    void ChooseAmount(int amount);

    Ref<Label> title_Text;
    Ref<SceneObject> timerText_GO; // its holder
    Ref<UiRect> titleBg_Rect;
    bool isLimited = false, isWallet = false;

    Ref<Label> earnedQp_Text, marketPlaceQp_Text, note_Text;
    Ref<InputField> qpValue_Text;
    Ref<CustomButton> walletSubmit_Btn, qpAmtIncrease_CustomButton, qpAmtDecrease_CustomButton;
    static constexpr int min_QP = 10000;
    int temp_QP = min_QP;
    std::string qpAmount; // the same as a text
};

} // namespace zento
