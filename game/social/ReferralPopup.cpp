#include "game/social/ReferralPopup.h"

#include "engine/device/Device.h"
#include "engine/device/ShareSheet.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinAnimationb.h"
#include "game/online/notifications/FireBaseInit.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<ReferralPopup> referralPopup("ReferralPopup");

// ---- coming and going ----

void ReferralPopup::Created() {
    Screen_Base_Anim::Created();
    referralCodeIF->validate = [](const std::u32string&, int, char32_t character) -> char32_t {
        if (character >= 'a' && character <= 'z') return character - 'a' + 'A';
        return character >= 'A' && character <= 'Z' ? character : 0;
    };
    referralCodeIF->changed.Add(
        this, [this](const std::string& text) { submitBtnHold->SetInteractable(int(Trimmed(text).size()) == referralCodeIF->CharacterLimit()); });
}

void ReferralPopup::Show() {
    PlaySfx(SoundType::PopupOpen);
    GameDataManager::instance->_alertsData.referral = "N";
    for (const Ref<Label>& text : {referralCodeTxt, redeemCountTxt, referralBonusTxt, claimableBonusTxt, noteTxt}) text->SetText("");
    copiedTxt->SetAlpha(0);
    redeemCode_Panel->SetActive(true);
    ShowRedeemed(false, "");
    referralCodeIF->SetText("");
    invalidCodeGo->SetActive(false);
    submitBtnHold->SetInteractable(false); // a field that was empty already changes nothing
    claimBtnHold->SetInteractable(false);
    invitation = GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup).value_or("");
    Screen_Base_Anim::Show();
    GetDataFromServer();
}

void ReferralPopup::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

// ---- what the backend says ----

void ReferralPopup::GetDataFromServer() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { GetDataFromServer(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    const auto onReply = [this](const ResponseData* reply) {
        RefreshData(reply->jObject);
        ScreensManager::instance->HideLoading();
    };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_myreferraldetails", {}, onReply));
}

void ReferralPopup::RefreshData(const Value& reply) {
    referralCode = reply["r_code"].ToText();
    shareText = reply["share_text"].ToText();
    transactionId = reply["trans_id"].ToText();
    claimBonus = reply["c_bonus"].ToFloat();
    referralCodeTxt->SetText(referralCode);
    redeemCountTxt->SetText(reply["r_count"].ToText());
    referralBonusTxt->SetText("BOTH PLAYERS WILL GET " + reply["r_bonus"].ToText());
    claimableBonusTxt->SetText(reply["c_bonus"].ToText());
    noteTxt->SetText(reply["note"].ToText());
    claimBtnHold->SetInteractable(claimBonus > 0);

    const std::string redeemed = reply["is_redeemed"].ToText();
    const bool isRedeemed = redeemed == "Y" || redeemed == "y";
    ShowRedeemed(isRedeemed, reply["msg"].ToText());
    if (!invitation.empty() && !isRedeemed) referralCodeIF->SetText(invitation);
}

void ReferralPopup::ShowRedeemed(bool isRedeemed, const std::string& message) {
    alreadyClaimedGo->object.SetActive(isRedeemed);
    alreadyClaimedGo->SetText(message);
    referralCodeIF->object.Parent()->SetActive(!isRedeemed);
}

// ---- the own code ----

void ReferralPopup::CopyBtnOnClick() {
    Device::CopyToClipboard(referralCode);
    constexpr float fade = 0.4f, shown = 3; // s
    copied.Stop();
    copied = TweenSequence(this);
    copied.InRealTime();
    copied.Append(TweenAlpha(*copiedTxt, 1, fade)).Wait(shown).Append(TweenAlpha(*copiedTxt, 0, fade));
}

void ReferralPopup::ShareBtnOnClick() {
    ScreensManager::instance->ShowLoading(false);
    FireBaseInit& links = *FireBaseInit::instance;
    links.CreateDynamicLink("refer", referralCode, links.partnerSite, WhileAlive(this, [this](bool isMade, const std::string& link) {
                                ScreensManager::instance->HideLoading();
                                if (!isMade) return PopupManager::instance->ShowPopup(link, "ALERT", "OK");
                                ShareSheet::Open({"Share", shareText + " " + link, {}});
                                GameManager::instance->FirebaseLogEvent("zen_refer_earn", "share", "clicked");
                            }));
}

void ReferralPopup::OnClaimBtnClicked() {
    const auto onClaimed = [this](bool isSuccess) {
        if (!isSuccess) return GetDataFromServer(); // whether the bonus is still there
        claimBtnHold->SetInteractable(false);
        ShowCoinsWon(claimBonus, originPosition_Transform->transform.Position(), target_RectTransform->transform.Position(), CoinTypes::ZC);
        constexpr float seconds = 2;
        TweenBetween(
            int(claimBonus), 0, seconds, [this](int left) { claimableBonusTxt->SetText(std::to_string(left)); }, this)
            .InRealTime();
    };
    NetworkManager::instance->GetClaimableUTAction(this, transactionId, ClaimUTTypeEnum::Refferal, onClaimed);
}

// ---- somebody else's code ----

void ReferralPopup::OnSubmitBtnClicked() {
    ScreensManager::instance->ShowLoading(true);
    GameManager::instance->FirebaseLogEvent("zen_refer_earn", "code_submit", "clicked");
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, {}, [this] { GetDataFromServer(); }); // it may have been redeemed
    network.GetApiData(this, "redeem_referralcode", {{"r_code", referralCodeIF->Text()}}, [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isAccepted = reply->jObject["response_code"].ToInt() == 1;
        invalidCodeGo->SetActive(!isAccepted);
        if (!isAccepted) return;
        redeemCode_Panel->SetActive(false);
        ShowRedeemed(true, reply->jObject["msg"].ToText());
        GameManager::instance->FirebaseLogEvent("zen_refer_earn", "code_submit", "success");
        GetDataFromServer(); // there is a bonus to claim now
    });
}

void ReferralPopup::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("referralCodeTxt", referralCodeTxt)("redeemCountTxt", redeemCountTxt)("referralBonusTxt", referralBonusTxt);
    fields("claimableBonusTxt", claimableBonusTxt)("alreadyClaimedGo", alreadyClaimedGo)("noteTxt", noteTxt)("copiedTxt", copiedTxt);
    fields("referralCodeIF", referralCodeIF)("invalidCodeGo", invalidCodeGo)("redeemCode_Panel", redeemCode_Panel);
    fields("submitBtnHold", submitBtnHold)("claimBtnHold", claimBtnHold);
    fields("originPosition_Transform", originPosition_Transform)("target_RectTransform", target_RectTransform);
    fields.Operation("CopyBtnOnClick", &ReferralPopup::CopyBtnOnClick, this).Operation("ShareBtnOnClick", &ReferralPopup::ShareBtnOnClick, this);
    fields.Operation("OnSubmitBtnClicked", &ReferralPopup::OnSubmitBtnClicked, this).Operation("OnClaimBtnClicked", &ReferralPopup::OnClaimBtnClicked, this);
}

} // namespace zento
