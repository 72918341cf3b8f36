/*
 * Each press becomes a Claim: the item, its section and cell, and a request id made once for that
 * press. Buy picks the way by the item's type, through a rewarded ad or straight to the backend. A
 * reply is either refused with a popup, or the cells are marked, the outcome is logged and a crate
 * or a popup is shown, after which coins may fly. Cells are looked up by section and index when a
 * reply arrives, since the store can be rebuilt while a claim is under way.
 */
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/CoinAnimationb.h"
#include "game/economy/CrateRewardScreen.h"
#include "game/economy/ShopItems.h"
#include "game/economy/ShopScreen.h"
#include "game/online/rest/NetworkManager.h"

// What a press in the shop buys, and how it arrives.
namespace zento {

static constexpr int dealSection = 4, crateSection = 12; // as the backend numbers them
static bool IsOwnedForGood(int section) { return section == 2 || section == 3; }

static void NoteStore(const ShopData& data, const char* outcome) { GameManager::instance->FirebaseLogEvent("zen_store", data.product_id, outcome); }

// A number other than those of ZC and LI counts as QP, so an unknown type still has a place to fly
// to.
static CoinTypes KindOf(const Value& rewardType) {
    const auto kind = CoinTypes(rewardType.ToInt());
    return kind == CoinTypes::ZC || kind == CoinTypes::LI ? kind : CoinTypes::QP;
}

static bool DoCoinsFly(const Value& reply) { return reply["animation_id"].ToInt() == 1; }

// Null for a section that is not there or an index outside its list; MarkWatched counts on this
// when it asks for the cell after the last one.
ShopItems* ShopScreen::Cell(int id, int index) {
    const ShopCategory* category = Category(id);
    return category && index >= 0 && index < int(category->list.size()) ? category->list[size_t(index)].Get() : nullptr;
}

// ---- presses ----

void ShopScreen::OnClick_ShopBtn_Wallet(int index, int id, const ShopData& data, const std::string& amount) {
    Buy({id, index, data, amount, NetworkManager::NewRequestId()});
}
void ShopScreen::OnClick_ShopBtn(int index, int id, const ShopData& data) { Buy({id, index, data, "", NetworkManager::NewRequestId()}); }

void ShopScreen::Buy(const Claim& claim) {
    // The inner function copies process and claim because it runs after the ad, when Buy has
    // returned.
    const auto watchFirst = [&](void (ShopScreen::*process)(const Claim&)) {
        if (AdsManager::instance) AdsManager::instance->ShowRewardedAdOrNotice(this, [this, process, claim] { (this->*process)(claim); });
    };
    // Type 1 takes an ad and then the purchase request, type 2 the purchase request alone, type 4
    // an ad and then the ad request. Other types do nothing.
    if (claim.data.type == 1) watchFirst(&ShopScreen::InitiatePurchaseProcess);
    else if (claim.data.type == 2) InitiatePurchaseProcess(claim);
    else if (claim.data.type == 4) watchFirst(&ShopScreen::InitiateAdsApiProcess);
}

// ---- claims ----

void ShopScreen::InitiatePurchaseProcess(const Claim& claim) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, claim] { InitiatePurchaseProcess(claim); }, [this] { RelaunchAPIForced(); });
    // exchange_value is empty for an ordinary product; the wallet press fills it.
    const FormFields fields{{"product_id", claim.data.product_id},
                            {"type", std::to_string(claim.data.type)},
                            {"group_id", std::to_string(claim.data.id)},
                            {"exchange_value", claim.amount},
                            {"request_id", claim.requestId}};
    // Copied before the request goes out, as the profile may have changed when the reply comes and
    // AnimatePayment is to get the earlier balances. Without a profile an empty one stands in.
    const auto profile = GameDataManager::instance->profileDetails;
    network.GetApiData(this, "validate_inapp_purchase", fields, [this, claim, before = profile ? *profile : ProfileDetails()](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1) return Refuse(claim, reply->jObject);
        AnimatePayment(reply->jObject["deduction"].ToText(), before);
        OnPurchased(claim, reply->jObject);
    });
}

void ShopScreen::InitiateAdsApiProcess(const Claim& claim) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, claim] { InitiateAdsApiProcess(claim); }, [this] { RelaunchAPIForced(); });
    const FormFields fields{{"product_id", claim.data.product_id},
                            {"type", std::to_string(claim.data.type)},
                            {"group_id", std::to_string(claim.id)},
                            {"request_id", claim.requestId}};
    network.GetApiData(this, "ad_rewards", fields, [this, claim](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt() != 1) return Refuse(claim, reply->jObject);
        MarkWatched(claim);
        NoteStore(claim.data, "success");
        // The contents lie one level deeper than for a bought crate, but the crate's type and
        // title are read from the top of the reply in both cases.
        ShowCrate(reply->jObject, reply->jObject["reward_data"]["crate_data"]);
    });
}

// What is shown may be out of date, and would be refused again.
void ShopScreen::Refuse(const Claim& claim, const Value& reply) {
    NoteStore(claim.data, "cancelled");
    // Set before the popup, because the popup's callback tests it. Clear resets it when the reload
    // begins.
    isRelaunchAPIRequired = true;
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", "", false, [this] { ReloadIfAsked(); });
}

void ShopScreen::ReloadIfAsked() {
    if (isRelaunchAPIRequired && ScreensManager::instance->currentScreen == ScreenName::ShopScreen) RelaunchAPIForced(); // else when it is shown again
}

void ShopScreen::OnPurchased(const Claim& claim, const Value& reply) {
    // Only noted here: a reload at once would destroy the cells that are marked below.
    if (reply["reload_api"].ToBool()) isRelaunchAPIRequired = true;
    ShopItems* cell = Cell(claim.id, claim.index);
    if (claim.data.type == 1) MarkWatched(claim);
    if (cell && claim.id == dealSection) cell->EnableBlocker();
    if (cell && IsOwnedForGood(claim.id)) cell->ProductPuchaseUpdate();
    NoteStore(claim.data, "success");
    if (claim.id == crateSection) return ShowCrate(reply, reply["crate_data"]);
    if (DoCoinsFly(reply)) HideCoinsWon(reply["reward"].ToFloat(), KindOf(reply["reward_type"]));
    // Claim and reply are copied, since the popup outlasts this call.
    const Action settle = [this, claim, reply] { Settle(claim, reply); };
    PopupManager::instance->ShowPopup(this, reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT", "", false, settle);
}

// The next reward of the row opens.
void ShopScreen::MarkWatched(const Claim& claim) {
    // After cell 2 is watched, cell 2 is blocked and cell 3 is told to open. After the last cell
    // there is no next one and nothing opens.
    if (ShopItems* cell = Cell(claim.id, claim.index)) cell->EnableBlocker();
    if (ShopItems* next = Cell(claim.id, claim.index + 1)) next->DelayDisableBlockerForAdRewarded();
}

// ---- how it arrives ----

void ShopScreen::ShowCrate(const Value& reply, const Value& contents) {
    CrateData crate;
    ReadRecord(contents, crate, "crate_data");
    ShowCrateReward(reply["crate_type"].ToInt(), reply["popup_title"].ToText(), crate);
}

void ShopScreen::Settle(const Claim& claim, const Value& reply) {
    // A reload would destroy the cell that the coins start from, so it is tried here only when
    // none fly.
    if (!DoCoinsFly(reply)) return ReloadIfAsked();
    const CoinTypes kind = KindOf(reply["reward_type"]);
    const Ref<UiRect>& target = kind == CoinTypes::ZC ? zcCoinRef_Rect : kind == CoinTypes::LI ? liCoinRef_Rect : qpCoinRef_Rect;
    const ShopItems* cell = Cell(claim.id, claim.index);
    const ShopCategory* category = Category(claim.id);
    // The start falls back from the cell's own marker to the section's panel and then to the
    // screen, so there is one even if the cells went while the popup was open.
    const SceneObject* origin = cell && cell->coinAnimRef_Rect ? cell->coinAnimRef_Rect.Get() : category && category->rect ? &category->rect->object : &object;
    ShowCoinsWon(reply["reward"].ToFloat(), origin->transform.Position(), target->transform.Position(), kind);
}

} // namespace zento
