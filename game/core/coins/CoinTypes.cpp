/*
 * Maps a currency to its suffix, its balance and its displayed text, and animates that text after
 * a payment. BalanceOf and SetBalance work on the number, while SetDisplayedBalance changes the
 * text and then raises OnProfileDetailsChange so that listeners can read it. AnimatePayment takes
 * the old number from a copy of the profile and the new one from the current profile, and sends
 * the values in between through SetDisplayedBalance.
 */
#include "game/core/coins/CoinTypes.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

#include <optional>

namespace zento {

CoinTypes RewardCurrency(int rewardType) {
    const auto kind = CoinTypes(rewardType);
    // The enum has a fixed underlying type, so the cast is valid for any int. For example, 3 stays
    // LI, but 7 becomes QP.
    return kind == CoinTypes::ZC || kind == CoinTypes::LI ? kind : CoinTypes::QP;
}

const char* CurrencySuffix(CoinTypes kind) {
    switch (kind) {
    case CoinTypes::ZC: return " ZC";
    case CoinTypes::QP: return " QP";
    default: return " LI";
    }
}

float BalanceOf(const ProfileDetails& profile, CoinTypes kind) {
    switch (kind) {
    case CoinTypes::ZC: return profile.ut_balance;
    case CoinTypes::QP: return profile.qp_balance;
    default: return profile.li_balance;
    }
}

void SetBalance(ProfileDetails& profile, CoinTypes kind, float value) {
    switch (kind) {
    case CoinTypes::ZC: profile.UpdatePlayerUt(value); break;
    case CoinTypes::QP: profile.UpdatePlayerQp(value); break;
    default: profile.UpdatePlayerLi(value); break;
    }
}

void SetDisplayedBalance(ProfileDetails& profile, CoinTypes kind, float value) {
    const std::string text = NumberText(value) + CurrencySuffix(kind);
    switch (kind) {
    case CoinTypes::ZC: profile.zc_balance_display = text; break;
    case CoinTypes::QP: profile.qp_balance_display = text; break;
    default: profile.li_balance_display = text; break;
    }
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Raise();
}

static std::optional<CoinTypes> FindCurrency(const std::string& name) {
    if (name == "ZC") return CoinTypes::ZC;
    if (name == "QP") return CoinTypes::QP;
    if (name == "LI") return CoinTypes::LI;
    // An unknown name doesn't fall back to LI as in the switches above, so AnimatePayment does
    // nothing for it.
    return std::nullopt;
}

void AnimatePayment(const std::string& currency, const ProfileDetails& profileBefore) {
    constexpr float seconds = 2;
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    const std::optional<CoinTypes> paidCurrency = FindCurrency(currency);
    if (!profile || !paidCurrency) return;
    const CoinTypes kind = *paidCurrency;
    const float oldBalance = BalanceOf(profileBefore, kind);
    const float newBalance = BalanceOf(*profile, kind);

    const auto display = [profile, kind, newBalance](float value) {
        // If the balance changes again during the count, the remaining steps are skipped, because
        // they would overwrite the newer text.
        const bool hasChangedAgain = BalanceOf(*profile, kind) != newBalance;
        if (!hasChangedAgain) SetDisplayedBalance(*profile, kind, value);
    };
    const auto displayWholeNumber = [display](int value) { display(float(value)); };
    // The count uses whole numbers: from 99.5 to 49.25 it runs from 99 to 49. This last step then
    // shows 49.25.
    const auto displayWithDecimals = [display, newBalance] { display(newBalance); };
    displayWholeNumber(int(oldBalance)); // until the count starts in the next frame
    TweenBetween(int(oldBalance), int(newBalance), seconds, displayWholeNumber, GameManager::instance).Then(displayWithDecimals);
}

} // namespace zento
