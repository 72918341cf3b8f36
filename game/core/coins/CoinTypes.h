#pragma once
#include <string>

namespace zento {

class ProfileDetails;

// The currencies of the game. Replies and messages between screens use these numbers. Functions treat any other number as LI.
enum class CoinTypes : int { ZC = 1, QP = 2, LI = 3 };

// Returns the currency of a reward from the number in a reply. Here, any number other than those of ZC and LI means QP.
CoinTypes RewardCurrency(int rewardType);
const char* CurrencySuffix(CoinTypes kind); // " ZC", " QP" or " LI"

float BalanceOf(const ProfileDetails& profile, CoinTypes kind);
void SetBalance(ProfileDetails& profile, CoinTypes kind, float value);
// Changes only the text that the screens show. The balance itself stays the same.
void SetDisplayedBalance(ProfileDetails& profile, CoinTypes kind, float value);

// Makes the displayed balance count down after a payment in `currency` ("ZC", "LI" or "QP"). The player's profile already has the new balance.
// `profileBefore` is a copy of the profile from before the payment.
void AnimatePayment(const std::string& currency, const ProfileDetails& profileBefore);

} // namespace zento
