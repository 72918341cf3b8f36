/*
 * Turns a press in the shop into a Claim and carries it through an advertisement, if the product
 * needs one, to the backend and on to the player. StartClaim chooses the path by the product's
 * type, and one of two requests follows. A granted claim updates the cells and then opens a crate
 * or a message, and a refused one leads to a reload of the shop. Replies arrive later, so cells
 * are looked up again by section and index instead of being kept as pointers.
 */
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/AdsManager.h"
#include "game/shop/CrateRewardScreen.h"
#include "game/shop/ShopItems.h"
#include "game/shop/ShopScreen.h"

// What happens after a button in the shop was pressed: the request to the backend, and how the player sees what they get.
namespace zento {

// Ids of sections, as the backend defines them.
static constexpr int dealSection = 4, crateSection = 12;
static bool SellsPermanentProducts(int sectionId) { return sectionId == 2 || sectionId == 3; }

static void LogStoreEvent(const ShopData& data, const char* outcome) { GameManager::instance->FirebaseLogEvent("zen_store", data.product_id, outcome); }

static bool IsGranted(const Value& reply) { return reply["response_code"].ToInt() == 1; }
static bool HasCoinAnimation(const Value& reply) { return reply["animation_id"].ToInt() == 1; }
static CoinTypes RewardCurrencyIn(const Value& reply) { return RewardCurrency(reply["reward_type"].ToInt()); }

// Returns null for an unknown section, for an index outside its list and for sections without
// cells, such as the wallet. Callers rely on this, because a reload empties the lists while a
// request may still be running.
ShopItems* ShopScreen::FindCell(int sectionId, int index) {
    const ShopCategory* category = FindCategory(sectionId);
    const bool exists = category && index >= 0 && index < int(category->list.size());
    return exists ? category->list[size_t(index)].Get() : nullptr;
}

// ---- buttons ----

void ShopScreen::OnClick_ShopBtn_Wallet(int index, int id, const ShopData& data, const std::string& amount) {
    // The request id is made once per press and is part of the claim. A retry after a timeout
    // copies the claim and so sends the same id again. The amount is copied here too, before the
    // wallet's panel resets its own text.
    StartClaim({.id = id, .index = index, .data = data, .amount = amount, .requestId = NetworkManager::NewRequestId()});
}
void ShopScreen::OnClick_ShopBtn(int index, int id, const ShopData& data) {
    StartClaim({.id = id, .index = index, .data = data, .amount = "", .requestId = NetworkManager::NewRequestId()});
}

// For the two advertisement types, the request is sent from the callback passed to the ads
// manager, not from the press itself. Without an ads manager such a press does nothing, and
// neither does a type outside the enum, such as 3.
void ShopScreen::StartClaim(const Claim& claim) {
    AdsManager* ads = AdsManager::instance;
    switch (claim.data.type) {
    case ShopItems::ForAd:
        if (ads) ads->ShowRewardedAdOrNotice(this, [this, claim] { InitiatePurchaseProcess(claim); });
        break;
    case ShopItems::CrateForAd:
        if (ads) ads->ShowRewardedAdOrNotice(this, [this, claim] { InitiateAdsApiProcess(claim); });
        break;
    case ShopItems::ForCoins: InitiatePurchaseProcess(claim); break;
    default: break;
    }
}

// ---- requests ----

void ShopScreen::InitiatePurchaseProcess(const Claim& claim) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    // Holds a copy of the claim, since the reference passed in is gone by the time a timeout is
    // reported.
    const auto retry = [this, claim] { InitiatePurchaseProcess(claim); };
    const auto reload = [this] { RelaunchAPIForced(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, reload);

    const FormFields fields{{"product_id", claim.data.product_id},
                            {"type", std::to_string(claim.data.type)},
                            {"group_id", std::to_string(claim.data.id)},
                            {"exchange_value", claim.amount},
                            {"request_id", claim.requestId}};
    const auto profile = GameDataManager::instance->profileDetails;
    // Copied by value before the request, so that AnimatePayment gets the balances from before the
    // payment even if the profile is updated in the meantime. Without a profile, a default one is
    // used.
    const ProfileDetails profileBefore = profile ? *profile : ProfileDetails();
    network.GetApiData(this, "validate_inapp_purchase", fields, [this, claim, profileBefore](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (!IsGranted(reply->jObject)) {
            OnClaimRefused(claim, reply->jObject);
            return;
        }
        AnimatePayment(reply->jObject["deduction"].ToText(), profileBefore);
        OnPurchased(claim, reply->jObject);
    });
}

void ShopScreen::InitiateAdsApiProcess(const Claim& claim) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this, claim] { InitiateAdsApiProcess(claim); };
    const auto reload = [this] { RelaunchAPIForced(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, reload);

    const FormFields fields{{"product_id", claim.data.product_id},
                            {"type", std::to_string(claim.data.type)},
                            {"group_id", std::to_string(claim.id)},
                            {"request_id", claim.requestId}};
    network.GetApiData(this, "ad_rewards", fields, [this, claim](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (!IsGranted(reply->jObject)) {
            OnClaimRefused(claim, reply->jObject);
            return;
        }
        BlockWatchedCell(claim);
        LogStoreEvent(claim.data, "success");
        // Here the crate's contents are nested in reward_data, while the reply to a purchase has
        // crate_data at its top level. OpenCrate therefore takes the contents separately from the
        // reply.
        OpenCrate(reply->jObject, reply->jObject["reward_data"]["crate_data"]);
    });
}

// Tells the player why, then loads the shop again. The product may have been out of date, and would be refused each time.
void ShopScreen::OnClaimRefused(const Claim& claim, const Value& reply) {
    LogStoreEvent(claim.data, "cancelled");
    // Set before the popup opens, so that the wish to reload outlasts a popup that closes while
    // another screen is on top. ClearSections resets it.
    isRelaunchAPIRequired = true;
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", "", false, [this] { ReloadIfRequired(); });
}

// If another screen covers the shop, ShowAgain loads the shop later.
void ShopScreen::ReloadIfRequired() {
    const bool isOnTop = ScreensManager::instance->currentScreen == ScreenName::ShopScreen;
    if (isRelaunchAPIRequired && isOnTop) RelaunchAPIForced();
}

void ShopScreen::OnPurchased(const Claim& claim, const Value& reply) {
    if (reply["reload_api"].ToBool()) isRelaunchAPIRequired = true;
    ShopItems* cell = FindCell(claim.id, claim.index);
    if (claim.data.type == ShopItems::ForAd) BlockWatchedCell(claim);
    if (cell && claim.id == dealSection) cell->EnableBlocker();
    if (cell && SellsPermanentProducts(claim.id)) cell->ProductPuchaseUpdate();
    LogStoreEvent(claim.data, "success");
    // A crate has its own reward screen, so the message and the coin animation below are skipped.
    if (claim.id == crateSection) {
        OpenCrate(reply, reply["crate_data"]);
        return;
    }
    // Done before the message opens, because the coins fly only after it has been closed. Until
    // then, the displayed balance should not include them. ShowPurchasedCoins later uses the same
    // reward and currency.
    if (HasCoinAnimation(reply)) HideRewardFromDisplayedBalance(reply["reward"].ToFloat(), RewardCurrencyIn(reply));
    const Action onClosed = [this, claim, reply] { OnPurchaseMessageClosed(claim, reply); };
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", "", false, onClosed);
}

// Blocks the cell whose advertisement was watched, and opens the next one.
void ShopScreen::BlockWatchedCell(const Claim& claim) {
    if (ShopItems* cell = FindCell(claim.id, claim.index)) cell->EnableBlocker();
    // For the last cell there is no next one: with 5 cells and index 4, FindCell gets 5 and
    // returns null.
    if (ShopItems* nextCell = FindCell(claim.id, claim.index + 1)) nextCell->DelayDisableBlockerForAdRewarded();
}

// ---- what the player gets ----

void ShopScreen::OpenCrate(const Value& reply, const Value& contents) {
    CrateData crate;
    ReadRecord(contents, crate, "crate_data");
    ShowCrateReward(reply["crate_type"].ToInt(), reply["popup_title"].ToText(), crate);
}

void ShopScreen::OnPurchaseMessageClosed(const Claim& claim, const Value& reply) {
    if (HasCoinAnimation(reply)) ShowPurchasedCoins(claim, reply);
    else ReloadIfRequired();
}

// The coins fly from the product, or from the section's panel if the section has no cells.
void ShopScreen::ShowPurchasedCoins(const Claim& claim, const Value& reply) {
    // The screen's own object is the last resort, for instance when a reload has removed both the
    // cell and its section.
    const SceneObject* origin = &object;
    const ShopItems* cell = FindCell(claim.id, claim.index);
    const ShopCategory* category = FindCategory(claim.id);
    if (cell && cell->coinAnimRef_Rect) origin = cell->coinAnimRef_Rect;
    else if (category && category->rect) origin = &category->rect->object;

    const CoinTypes kind = RewardCurrencyIn(reply);
    // A currency other than ZC and LI flies to the QP icon.
    const Ref<UiRect>& balanceIcon = kind == CoinTypes::ZC ? zcCoinRef_Rect : kind == CoinTypes::LI ? liCoinRef_Rect : qpCoinRef_Rect;
    ShowCoinsWon(reply["reward"].ToFloat(), origin->transform.Position(), balanceIcon->transform.Position(), kind);
}

} // namespace zento
