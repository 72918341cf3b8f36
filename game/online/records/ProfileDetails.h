#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"
#include "game/online/records/CoinsBalance.h"

#include <string>

namespace zento {

// The profile of the player who is logged in.
class ProfileDetails {
public:
    std::string avatar;            // unit id of the car whose picture is the player's profile picture
    std::string pic_url;           // path of the profile picture, below GameManager::PROFILE_SPRITES_URL
    std::string profilePicKey;     // path of the picture that the profile screen shows
    AssetType avatar_type{};       // type of the car in `avatar`
    int xp_level = 0;              // level of the player
    int p_p = 0;                   // progress to the next level in percent
    std::string d_xp;              // experience as text, such as "650/1000 XP"
    std::string min_xp;            // experience at which the current level began
    std::string c, t;              // not used
    std::string can_edit_nickname; // "Y": the player can change the name now
    std::string nick_name_msg;     // text that says when the name can be changed
    std::string onboarding;        // "Y": the player still has to see the tours for new players
    std::string show_daily_reward; // "Y": a daily reward is waiting
    int user_id = 0;               // number that is shown after the name

    const std::string& nickname() const { return name; }
    void SetNickname(const std::string& newName); // keeps the first 15 characters

    // The balances, and the texts in which players see them. `ut_balance` is the balance of ZC. See CoinsBalance for the others.
    float ut_balance = 0, li_balance = 0, qp_balance = 0, earnedQp_balance = 0, marketPlaceQp_balance = 0;
    std::string zc_balance_display, li_balance_display, qp_balance_display, earnedQp_balance_display, marketPlaceQp_balance_display;

    // Change a balance together with its text. If `ignoreInvoke` is false, GameManager::OnProfileDetailsChange is raised, and all visible
    // balances are updated.
    void UpdatePlayerUt(float value, bool ignoreInvoke = false);
    void UpdatePlayerLi(float value, bool ignoreInvoke = false);
    void UpdatePlayerQp(float value, bool ignoreInvoke = false);
    void UpdatePlayerEarnedQp(float value, bool ignoreInvoke = false);
    void UpdatePlayerMarketPlaceQp(float value, bool ignoreInvoke = false);
    void UpdateBalances(const CoinsBalance& balance);
    void UpdateProfilePicKey() { profilePicKey = pic_url; }

    void Describe(engine::Fields& fields);

private:
    void SetBalance(float& balance, std::string& display, const char* currency, float value, bool ignoreInvoke);
    std::string name;
};

} // namespace zento
