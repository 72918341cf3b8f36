#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/DashboardRecords.h"

#include <string>
#include <vector>

namespace zento {

// The reply to a one-time password.
struct OTPVerifiedData {
    std::string status, msg, gid, token;
    int response_code = 0;
    std::string cs_name_screen; // "Y": the player needs a name
    std::string dn_claim_pop;   // "Y": a reward of the earlier game waits
    std::string od_login;       // "Y": the account is in use on another device
    int r_bonus = 0;            // ZC for bringing a friend
    std::vector<GameTips> game_tips;
    void Describe(engine::Fields& fields) {
        fields("status", status)("msg", msg)("gid", gid)("token", token)("response_code", response_code)("cs_name_screen", cs_name_screen);
        fields("dn_claim_pop", dn_claim_pop)("od_login", od_login)("r_bonus", r_bonus)("game_tips", game_tips);
    }
};

} // namespace zento
