#pragma once
#include <string>

namespace zento {

class ProfileDetails;

// Currencies, as replies and messages number them. Any other number is taken as LI.
enum class CoinTypes : int { ZC = 1, QP = 2, LI = 3 };

const char* SignOf(CoinTypes kind);
float BalanceOf(const ProfileDetails& profile, CoinTypes kind);
void SetBalance(ProfileDetails& profile, CoinTypes kind, float value);

// Something was paid for in "ZC", "LI" or "QP", and the balance is what is left: all that show it count down to it, from
// what was there before.
void AnimatePayment(const std::string& currency, const ProfileDetails& before);

} // namespace zento
