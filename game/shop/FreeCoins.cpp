/*
 * Gives the player free coins for watching an advertisement. Once the advertisement has earned the
 * reward, a claim goes to the backend, and the answer leads either to a reward box with a balance
 * that counts up or to a plain message. The balance from before the request travels along in the
 * reply's closure, because the count needs both the old and the new value.
 */
#include "game/shop/FreeCoins.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/AdsManager.h"

namespace zento {

static int ZcBalance() { return int(GameDataManager::instance->profileDetails->ut_balance); }

// Shows the reward in a message box. When the player closes the box, `zcText` counts up to the new balance.
static void ShowReward(const Component* owner, const std::string& reward, Ref<Label> zcText, int balanceBefore) {
    // Read while the reply is handled, so the profile must hold the new balance by now. With 500
    // before and 600 now, the label shows "500 ZC" behind the box and counts to 600 in two seconds
    // after the box closes.
    const int balance = ZcBalance();
    const auto showBalance = [zcText](int zc) { SetText(zcText, std::to_string(zc) + " ZC"); };
    const Action countUp = [owner, balanceBefore, balance, showBalance] {
        constexpr float seconds = 2;
        TweenBetween(balanceBefore, balance, seconds, showBalance, owner).InRealTime();
    };
    showBalance(balanceBefore);
    PopupManager::instance->ShowPopup(owner, "Successfully Rewarded " + reward + " ZC", "INFO", "OK", {}, false, countUp);
}

// `requestId` stays the same if the request is sent again, so that the player gets the coins only once.
static void ClaimFreeCoins(const Component* owner, const std::string& requestId, Ref<Label> zcText, Action onAnswered) {
    const FreeCoinsReward& reward = GameDataManager::instance->mainMenuRewardsData.free_coinData;
    NetworkManager& network = *NetworkManager::instance;
    ScreensManager::instance->ShowLoading(true);
    // Runs this whole function again with the same id, so the loading display and the callbacks
    // are set up anew.
    const Action retry = [owner, requestId, zcText, onAnswered] { ClaimFreeCoins(owner, requestId, zcText, onAnswered); };
    network.RegisterTimeOutErrorCallbacks(owner, retry, nullptr);

    const FormFields fields{{"product_id", reward.product_id}, {"type", std::to_string(reward.type)}, {"group_id", reward.group_id}, {"request_id", requestId}};
    const int balanceBefore = ZcBalance();
    const auto onReply = [owner, zcText, onAnswered, balanceBefore](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // Cleared on a refusal too, and before onAnswered, so that the callback already sees the
        // new value.
        GameManager::instance->showFreeCoins = false;
        if (onAnswered) onAnswered();
        const Value& answer = reply->jObject;
        const bool isGranted = answer["response_code"].ToInt() == 1;
        if (isGranted) ShowReward(owner, answer["reward"].ToText(), zcText, balanceBefore);
        else PopupManager::instance->ShowPopup(answer["msg"].ToText(), "INFO", "OK");
    };
    network.GetApiData(owner, "validate_inapp_purchase", fields, onReply);
}

void ShowFreeCoinsAd(const Component& owner, Ref<Label> zcText, Action onAnswered) {
    if (!AdsManager::instance) return;
    // The id is made when the claim starts, so each watched advertisement gets its own. Without an
    // AdsManager nothing happens, and onAnswered isn't called.
    const Action claim = [owner = &owner, zcText, onAnswered] { ClaimFreeCoins(owner, NetworkManager::NewRequestId(), zcText, onAnswered); };
    AdsManager::instance->ShowRewardedAdOrNotice(&owner, claim);
}

} // namespace zento
