#pragma once
#include "game/core/ui/Screen_Base_Anim.h"

namespace zento {

class CustomButton;

// The player's own code to invite others with, what it has brought, and a place for the code of somebody else.
class ReferralPopup : public Screen_Base_Anim {
public:
    void CopyBtnOnClick();
    void ShareBtnOnClick();
    void OnSubmitBtnClicked();
    void OnClaimBtnClicked();
    bool HasInvitation() const { return !invitation.empty(); }

    void Created() override;
    void Show() override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

private:
    void GetDataFromServer();
    void RefreshData(const Value& reply);
    void ShowRedeemed(bool isRedeemed, const std::string& message);

    std::string referralCode, shareText, transactionId;
    std::string invitation; // the code of a link
    float claimBonus = 0;   // ZC
    Ref<Label> referralCodeTxt, redeemCountTxt, referralBonusTxt, claimableBonusTxt, alreadyClaimedGo, noteTxt, copiedTxt;
    Ref<InputField> referralCodeIF;
    Ref<SceneObject> invalidCodeGo, redeemCode_Panel;
    Ref<CustomButton> submitBtnHold, claimBtnHold;
    Ref<SceneObject> originPosition_Transform, target_RectTransform; // of the coins' flight
    Sequence copied;
};

} // namespace zento
