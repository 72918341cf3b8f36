#pragma once
#include "game/core/ui/Screen_Base_Anim.h"

namespace zento {

class CustomButton;

// The popup for referral codes. The player can share their own code and claim the bonus for players who have redeemed it. They can also redeem
// another player's code once.
class ReferralPopup : public Screen_Base_Anim {
public:
    void CopyBtnOnClick();
    void ShareBtnOnClick();
    void OnSubmitBtnClicked();
    void OnClaimBtnClicked();
    bool HasInvitation() const { return !invitationCode.empty(); } // true if the popup was opened by another player's link

    void Created() override;
    void Show() override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

private:
    void GetDataFromServer();
    void RefreshData(const Value& reply);
    // If a code has been redeemed, shows the message instead of the input field.
    void ShowRedeemedState(bool isRedeemed, const std::string& message);

    std::string referralCode; // the player's own code
    std::string shareText;
    std::string transactionId;  // needed to claim the bonus
    std::string invitationCode; // the code from the link that opened the popup; empty if there was none
    float claimBonus = 0;       // ZC
    Ref<Label> referralCodeTxt, redeemCountTxt, referralBonusTxt, claimableBonusTxt, alreadyClaimedGo, noteTxt, copiedTxt;
    Ref<InputField> referralCodeIF;
    Ref<SceneObject> invalidCodeGo, redeemCode_Panel;
    Ref<CustomButton> submitBtnHold, claimBtnHold;
    Ref<SceneObject> originPosition_Transform, target_RectTransform; // start and end of the coin animation
    Sequence copiedAnimation;                                        // shows the text "copied" for a few seconds
};

} // namespace zento
