#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/MultiplayerRaceDetails.h"

#include <string>
#include <vector>

namespace zento {

struct RaceModesTTime {
    std::string i_d; // "N": seconds
    std::string s_time, e_time;
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("s_time", s_time)("e_time", e_time); }
};

// A race or tournament on offer.
struct RaceModesEvent {
    int in_queue = 0, bg_img = 0;
    std::string elimination_mode; // "Y": one prize only
    int t_state = 0;              // 1 to come, 2 live, else over
    int t_status = 0;
    RaceModesTTime t_time;
    std::string timing, prize, entry, players;
    int entry_fee = 0;
    int entry_method = 0; // 1 ZC, 2 QP, 3 LI
    std::string winners, races_available, btn_txt, reg;
    bool btn_disabled = false, registered = false;
    std::vector<std::string> reward_info;
    std::string info, lock_Icon, lock_txt;
    int animation_id = 0;
    int border = 0; // 1: highlighted
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields) {
        fields("in_queue", in_queue)("bg_img", bg_img)("elimination_mode", elimination_mode)("t_state", t_state)("t_status", t_status);
        fields("t_time", t_time)("timing", timing)("prize", prize)("entry", entry)("players", players)("entry_fee", entry_fee);
        fields("entry_method", entry_method)("winners", winners)("races_available", races_available)("btn_txt", btn_txt)("reg", reg);
        fields("btn_disabled", btn_disabled)("registered", registered)("reward_info", reward_info)("info", info)("lock", lock_Icon);
        fields("lock_txt", lock_txt)("animation_id", animation_id)("border", border)("rd", rd);
    }
};

struct PrivateRace {
    std::string title, info;
    std::vector<std::string> bet_amt;
    std::vector<int> max_players;
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields) { fields("title", title)("info", info)("bet_amt", bet_amt)("max_players", max_players)("rd", rd); }
};

// Power-up cards that the player has.
struct PowerupCount {
    int ib = 0, it = 0, nt = 0, us = 0, nos = 0;
    void Describe(engine::Fields& fields) { fields("ib", ib)("it", it)("nt", nt)("us", us)("nos", nos); }
};

} // namespace zento
