#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"
#include "game/online/records/CoinsBalance.h"

#include <string>

namespace zento {

// The player's account, as the backend knows it. Flags are "Y" and "N".
class ProfileDetails {
public:
    std::string avatar; // unit id of the car whose picture it is
    std::string pic_url;
    std::string profilePicKey; // of the picture shown
    AssetType avatar_type{};
    int xp_level = 0;
    int p_p = 0; // progress to the next level
    std::string d_xp, min_xp;
    std::string c, t;
    std::string can_edit_nickname, nick_name_msg;
    std::string onboarding;
    std::string show_daily_reward;
    int user_id = 0;

    const std::string& nickname() const { return name; }
    void SetNickname(const std::string& newName); // its first 15 characters

    // Balances with the texts that show them; changed by the operations below.
    float ut_balance = 0, li_balance = 0, qp_balance = 0, earnedQp_balance = 0, marketPlaceQp_balance = 0;
    std::string zc_balance_display, li_balance_display, qp_balance_display, earnedQp_balance_display, marketPlaceQp_balance_display;

    // Tell the game manager's OnProfileDetailsChange, unless `ignoreInvoke`.
    void UpdatePlayerUt(float value, bool ignoreInvoke = false);
    void UpdatePlayerLi(float value, bool ignoreInvoke = false);
    void UpdatePlayerQp(float value, bool ignoreInvoke = false);
    void UpdatePlayerEarnedQp(float value, bool ignoreInvoke = false);
    void UpdatePlayerMarketPlaceQp(float value, bool ignoreInvoke = false);
    void UpdateBalances(const CoinsBalance& balance);
    void UpdateProfilePicKey() { profilePicKey = pic_url; }

    void Describe(engine::Fields& fields);

private:
    void Update(float& balance, std::string& display, const char* currency, float value, bool ignoreInvoke);
    std::string name;
};

} // namespace zento
