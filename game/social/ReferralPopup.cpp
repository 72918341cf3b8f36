/*
 * Lets a player share a referral code, claim the bonus earned with it and redeem the code of
 * someone else. Show resets the visible fields and then requests the details, and RefreshData
 * turns the reply into texts and button states. It also stores the share text, transaction ID and
 * bonus that later clicks use, so the claim button stays disabled until a reply with a bonus has
 * arrived. An accepted code or a failed claim requests the details again, so the display follows
 * the backend.
 */
#include "game/social/ReferralPopup.h"

#include "engine/device/Device.h"
#include "engine/device/ShareSheet.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/notifications/FireBaseInit.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<ReferralPopup> referralPopup("ReferralPopup");

// ---- opening and closing ----

// Referral codes only consist of capital letters. Converts small letters and rejects all other characters.
static char32_t ValidateCodeCharacter(const std::u32string&, int, char32_t character) {
    constexpr char32_t rejected = 0;
    const bool isSmallLetter = character >= 'a' && character <= 'z';
    // Shifts the letter by its distance from 'a': 'c' is 2 after 'a', and 2 after 'A' is 'C'.
    if (isSmallLetter) return character - 'a' + 'A';
    const bool isCapitalLetter = character >= 'A' && character <= 'Z';
    return isCapitalLetter ? character : rejected;
}

void ReferralPopup::Created() {
    Screen_Base_Anim::Created();
    referralCodeIF->validate = ValidateCodeCharacter;
    const auto onCodeChanged = [this](const std::string& text) {
        // The code must fill the field completely. With a limit of 6, five letters keep the button
        // disabled. Comparing bytes is enough here, because accepted characters are plain capital
        // letters of one byte each.
        const bool isComplete = int(Trimmed(text).size()) == referralCodeIF->CharacterLimit();
        submitBtnHold->SetInteractable(isComplete);
    };
    referralCodeIF->changed.Add(this, onCodeChanged);
}

void ReferralPopup::Show() {
    PlaySfx(SoundType::PopupOpen);
    GameDataManager::instance->_alertsData.referral = "N"; // hides the notification icon in the main menu
    for (const Ref<Label>& text : {referralCodeTxt, redeemCountTxt, referralBonusTxt, claimableBonusTxt, noteTxt}) text->SetText("");
    copiedTxt->SetAlpha(0);
    // A successful submission hides this panel, so it has to be activated again for the next
    // opening.
    redeemCode_Panel->SetActive(true);
    ShowRedeemedState(false, "");
    referralCodeIF->SetText("");
    invalidCodeGo->SetActive(false);
    submitBtnHold->SetInteractable(false); // the input field doesn't do this if it was already empty
    claimBtnHold->SetInteractable(false);
    // Read this before the request is sent, because RefreshData puts the code into the input field
    // when the reply arrives.
    invitationCode = GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup).value_or("");
    Screen_Base_Anim::Show();
    GetDataFromServer();
}

void ReferralPopup::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

// ---- loading the data ----

void ReferralPopup::GetDataFromServer() {
    ScreensManager::instance->ShowLoading(true);
    const Action onRetry = [this] { GetDataFromServer(); };
    // Without the details there is nothing to show, so cancelling also closes the popup.
    const Action onCancel = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    const auto onReply = [this](const ResponseData* reply) {
        RefreshData(reply->jObject);
        ScreensManager::instance->HideLoading();
    };
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, onRetry, onCancel);
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_myreferraldetails", {}, onReply));
}

void ReferralPopup::RefreshData(const Value& reply) {
    referralCode = reply["r_code"].ToText();
    shareText = reply["share_text"].ToText();
    transactionId = reply["trans_id"].ToText();
    // The bonus is read twice: as a number for the claim button and the coin animation, and below
    // as text, shown just as the backend formats it.
    claimBonus = reply["c_bonus"].ToFloat();
    referralCodeTxt->SetText(referralCode);
    redeemCountTxt->SetText(reply["r_count"].ToText());
    referralBonusTxt->SetText("BOTH PLAYERS WILL GET " + reply["r_bonus"].ToText());
    claimableBonusTxt->SetText(reply["c_bonus"].ToText());
    noteTxt->SetText(reply["note"].ToText());
    claimBtnHold->SetInteractable(claimBonus > 0);

    const std::string redeemedFlag = reply["is_redeemed"].ToText();
    // Either letter case counts as redeemed, any other text as not redeemed.
    const bool isRedeemed = redeemedFlag == "Y" || redeemedFlag == "y";
    ShowRedeemedState(isRedeemed, reply["msg"].ToText());
    // Changing the text also runs the callback from Created, so an invitation code of full length
    // enables the submit button. After a redemption the field is hidden and needs no code.
    if (!invitationCode.empty() && !isRedeemed) referralCodeIF->SetText(invitationCode);
}

// The message and the input field exclude each other. The parent of the field is switched, so
// whatever else it contains disappears too.
void ReferralPopup::ShowRedeemedState(bool isRedeemed, const std::string& message) {
    alreadyClaimedGo->object.SetActive(isRedeemed);
    alreadyClaimedGo->SetText(message);
    referralCodeIF->object.Parent()->SetActive(!isRedeemed);
}

// ---- the player's own code ----

void ReferralPopup::CopyBtnOnClick() {
    Device::CopyToClipboard(referralCode);
    constexpr float fadeDuration = 0.4f, displayDuration = 3; // seconds
    // Stop the previous run first. After a second tap, two sequences would otherwise change the
    // same alpha value. A full run takes 0.4 + 3 + 0.4 = 3.8 seconds.
    copiedAnimation.Stop();
    copiedAnimation = TweenSequence(this);
    copiedAnimation.InRealTime();
    copiedAnimation.Append(TweenAlpha(*copiedTxt, 1, fadeDuration));
    copiedAnimation.Wait(displayDuration);
    copiedAnimation.Append(TweenAlpha(*copiedTxt, 0, fadeDuration));
}

void ReferralPopup::ShareBtnOnClick() {
    ScreensManager::instance->ShowLoading(false);
    // The second argument has two meanings: the link on success, and the text for the popup on
    // failure. The loading screen is hidden in both cases.
    const auto onLinkCreated = [this](bool isSuccess, const std::string& linkOrError) {
        ScreensManager::instance->HideLoading();
        if (!isSuccess) {
            PopupManager::instance->ShowPopup(linkOrError, "ALERT", "OK");
            return;
        }
        ShareSheet::Open({.subject = "Share", .text = shareText + " " + linkOrError});
        GameManager::instance->FirebaseLogEvent("zen_refer_earn", "share", "clicked");
    };
    FireBaseInit& links = *FireBaseInit::instance;
    links.CreateDynamicLink("refer", referralCode, links.partnerSite, WhileAlive(this, onLinkCreated));
}

void ReferralPopup::OnClaimBtnClicked() {
    const auto onClaimed = [this](bool isSuccess) {
        if (!isSuccess) {
            GetDataFromServer(); // checks whether the bonus can still be claimed
            return;
        }
        // Disable the button at once, because the details aren't requested again after a
        // successful claim. `claimBonus` therefore still holds the claimed amount for the coins
        // and the countdown.
        claimBtnHold->SetInteractable(false);
        ShowCoinsWon(claimBonus, originPosition_Transform->transform.Position(), target_RectTransform->transform.Position(), CoinTypes::ZC);

        constexpr float countdownDuration = 2; // seconds
        const auto showRemainingBonus = [this](int remainingBonus) { claimableBonusTxt->SetText(std::to_string(remainingBonus)); };
        // Only changes the displayed text. The fraction is cut off, so a bonus of 12.5 counts from
        // 12 down to 0 within two seconds.
        TweenBetween(int(claimBonus), 0, countdownDuration, showRemainingBonus, this).InRealTime();
    };
    NetworkManager::instance->GetClaimableUTAction(this, transactionId, ClaimUTTypeEnum::Refferal, onClaimed);
}

// ---- another player's code ----

void ReferralPopup::OnSubmitBtnClicked() {
    ScreensManager::instance->ShowLoading(true);
    GameManager::instance->FirebaseLogEvent("zen_refer_earn", "code_submit", "clicked");
    const Action onCancel = [this] { GetDataFromServer(); }; // the backend may have redeemed the code although its reply was lost
    const auto onReply = [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isAccepted = reply->jObject["response_code"].ToInt() == 1;
        // Also hides the notice left by an earlier wrong code. After a refusal the panel stays
        // open, so the player can correct the input.
        invalidCodeGo->SetActive(!isAccepted);
        if (!isAccepted) return;
        redeemCode_Panel->SetActive(false);
        // Shows the redeemed state right away with the message of this reply. The request below
        // then replaces it with the state from the details.
        ShowRedeemedState(true, reply->jObject["msg"].ToText());
        GameManager::instance->FirebaseLogEvent("zen_refer_earn", "code_submit", "success");
        GetDataFromServer(); // the player can claim a bonus now
    };
    NetworkManager& network = *NetworkManager::instance;
    // The retry callback is left empty. Cancelling reloads the details, and the reply to that
    // request hides the loading screen that is still open.
    network.RegisterTimeOutErrorCallbacks(this, {}, onCancel);
    network.GetApiData(this, "redeem_referralcode", {{"r_code", referralCodeIF->Text()}}, onReply);
}

// The base class describes its fields first. The four click handlers are registered by name as
// operations, next to the fields they work with.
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
