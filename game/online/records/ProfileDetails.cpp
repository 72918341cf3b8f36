/*
 * Keeps the profile's derived values in step with their sources: the name within its length limit,
 * each balance with its text, and the picture key with the path. The balance updates all go
 * through SetBalance, which can raise the change event. Describe uses setters where plain
 * assignment would skip such a step.
 */
#include "game/online/records/ProfileDetails.h"

#include "game/core/GameManager.h"

namespace zento {

static constexpr size_t maxNicknameLength = 15; // characters

void ProfileDetails::SetNickname(const std::string& newName) {
    // Counts characters, not bytes: of 16 two-byte characters, the loop stops at byte 30 and keeps
    // 15. Shorter names, and empty ones, stay whole.
    size_t characterCount = 0;
    size_t end = 0; // index of the first byte that is cut off
    for (; end < newName.size(); ++end) {
        const bool startsCharacter = (newName[end] & 0xC0) != 0x80; // The other bytes of a UTF-8 character have the form 10xxxxxx.
        // Skipping before the limit check keeps the last bytes of the 15th character.
        if (!startsCharacter) continue;
        if (characterCount == maxNicknameLength) break;
        ++characterCount;
    }
    name = newName.substr(0, end);
}

void ProfileDetails::SetBalance(float& balance, std::string& display, const char* currency, float value, bool ignoreInvoke) {
    // Number and text are both set before the event, so listeners never see one without the other.
    balance = value;
    display = NumberText(value) + currency;
    if (!ignoreInvoke && GameManager::instance) GameManager::instance->OnProfileDetailsChange.Raise();
}

void ProfileDetails::UpdatePlayerUt(float value, bool ignoreInvoke) { SetBalance(ut_balance, zc_balance_display, " ZC", value, ignoreInvoke); }
void ProfileDetails::UpdatePlayerLi(float value, bool ignoreInvoke) { SetBalance(li_balance, li_balance_display, " LI", value, ignoreInvoke); }
void ProfileDetails::UpdatePlayerQp(float value, bool ignoreInvoke) { SetBalance(qp_balance, qp_balance_display, " QP", value, ignoreInvoke); }
void ProfileDetails::UpdatePlayerEarnedQp(float value, bool ignoreInvoke) {
    SetBalance(earnedQp_balance, earnedQp_balance_display, " QP", value, ignoreInvoke);
}
void ProfileDetails::UpdatePlayerMarketPlaceQp(float value, bool ignoreInvoke) {
    SetBalance(marketPlaceQp_balance, marketPlaceQp_balance_display, " QP", value, ignoreInvoke);
}

// Raises the event once per balance if a GameManager exists. The QP total is taken as it comes,
// not added up here.
void ProfileDetails::UpdateBalances(const CoinsBalance& balance) {
    UpdatePlayerUt(balance.zc_balance);
    UpdatePlayerLi(balance.li_balance);
    UpdatePlayerQp(balance.qp_balance);
    UpdatePlayerEarnedQp(balance.g_qp);
    UpdatePlayerMarketPlaceQp(balance.m_qp);
}

void ProfileDetails::Describe(Fields& fields) {
    // The setter applies the length limit to names that arrive through Fields too.
    fields.Property(
        "nickname", [this] { return name; }, [this](const std::string& newName) { SetNickname(newName); });
    fields("avatar", avatar);
    fields.Property(
        "pic_url", [this] { return pic_url; },
        [this](const std::string& key) {
            pic_url = key;
            UpdateProfilePicKey();
        });
    fields("a_car_type", avatar_type)("xp_level", xp_level)("p_p", p_p)("d_xp", d_xp)("min_xp", min_xp)("c", c)("t", t);
    fields("can_edit_nickname", can_edit_nickname)("nick_name_msg", nick_name_msg)("onboarding", onboarding);
    fields("show_daily_reward", show_daily_reward)("user_id", user_id);
}

} // namespace zento
