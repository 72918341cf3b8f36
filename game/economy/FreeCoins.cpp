/*
 * Pays out coins for a watched advertisement. ShowFreeCoinsAd hands the advertisement an action
 * that runs Claim, which asks the server for the reward, ends the offer and, on success, opens a
 * box whose closing starts the label counting. Without an AdsManager nothing happens.
 */
#include "game/economy/FreeCoins.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static void Claim(const Component* owner, const std::string& requestId, Ref<Label> zcText, Action onRewarded) {
    const FreeCoinsReward& reward = GameDataManager::instance->mainMenuRewardsData.free_coinData;
    NetworkManager& network = *NetworkManager::instance;
    ScreensManager::instance->ShowLoading(true);
    // A retry passes on the same request id; only another advertisement makes a new one.
    network.RegisterTimeOutErrorCallbacks(
        owner, [=] { Claim(owner, requestId, zcText, onRewarded); }, nullptr);
    const FormFields fields{{"product_id", reward.product_id}, {"type", std::to_string(reward.type)}, {"group_id", reward.group_id}, {"request_id", requestId}};
    const int before = int(GameDataManager::instance->profileDetails->ut_balance);
    network.GetApiData(owner, "validate_inapp_purchase", fields, [=](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // This and onRewarded come before the code is checked, so a refused claim ends the offer
        // too.
        GameManager::instance->showFreeCoins = false;
        if (onRewarded) onRewarded();
        if (reply->jObject["response_code"].ToInt() != 1) return PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "INFO", "OK");
        // Read a second time, to have both ends of the count: with 500 before and 600 now, the
        // label says 500 ZC behind the box, then climbs to 600 ZC in two seconds.
        const int after = int(GameDataManager::instance->profileDetails->ut_balance);
        const auto show = [zcText](int zc) { SetText(zcText, std::to_string(zc) + " ZC"); };
        show(before); // until the box, which hides it, is closed
        PopupManager::instance->ShowPopup(owner, "Successfully Rewarded " + reply->jObject["reward"].ToText() + " ZC", "INFO", "OK", {}, false, [=] {
            constexpr float seconds = 2;
            TweenBetween(before, after, seconds, show, owner).InRealTime();
        });
    });
}

void ShowFreeCoinsAd(const Component& owner, Ref<Label> zcText, Action onRewarded) {
    if (!AdsManager::instance) return;
    AdsManager::instance->ShowRewardedAdOrNotice(&owner,
                                                 [owner = &owner, zcText, onRewarded] { Claim(owner, NetworkManager::NewRequestId(), zcText, onRewarded); });
}

} // namespace zento
