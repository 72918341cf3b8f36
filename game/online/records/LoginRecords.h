#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/DashboardRecords.h"

#include <string>
#include <vector>

namespace zento {

// The reply after a player has logged in as a guest or with a one-time password.
struct OTPVerifiedData {
    std::string status, msg;
    std::string gid;            // id of the player
    std::string token;          // proves in later requests that the player is logged in
    int response_code = 0;      // 1 on success
    std::string cs_name_screen; // "Y": the player hasn't chosen a name yet
    std::string dn_claim_pop;   // "Y": the player can claim the reward for players of the earlier game
    std::string od_login;       // "Y": the account is in use on another device
    int r_bonus = 0;            // ZC that players get for inviting a friend
    std::vector<GameTips> game_tips;
    void Describe(engine::Fields& fields) {
        fields("status", status)("msg", msg)("gid", gid)("token", token)("response_code", response_code)("cs_name_screen", cs_name_screen);
        fields("dn_claim_pop", dn_claim_pop)("od_login", od_login)("r_bonus", r_bonus)("game_tips", game_tips);
    }
};

} // namespace zento
