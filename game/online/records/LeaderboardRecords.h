#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

namespace zento {

struct SponsersData {
    std::vector<std::string> names;
    std::string color_code;
    void Describe(engine::Fields& fields) { fields("names", names)("color_code", color_code); }
};

// The head of a leaderboard.
struct LB {
    int lbtype = 0;
    std::string lb_Info, note_txt, lbHeading, lb_EventTitle, lb_Id;
    int lb_Endtime = 0; // seconds until it ends
    std::string lb_duration;
    int lb_event_id = 0;
    SponsersData sponsors;
    void Describe(engine::Fields& fields) {
        fields("type", lbtype)("info", lb_Info)("d_txt", note_txt)("heading", lbHeading)("n", lb_EventTitle)("i_d", lb_Id);
        fields("e_time", lb_Endtime)("lb_dur", lb_duration)("event_id", lb_event_id)("sponsors", sponsors);
    }
};

struct EventNames {
    int event_ID = 0;
    std::string event_Names;
    int t_state = 0; // 2: it runs
    void Describe(engine::Fields& fields) { fields("event_id", event_ID)("event_name", event_Names)("t_state", t_state); }
};

struct Winner {
    int position = 0;
    std::string name;
    int league = 0;
    std::string owned_unit;
    int batch_id = 0; // from 1
    std::string score, current_player, rewardValue, rewardType;
    void Describe(engine::Fields& fields) {
        fields("p", position)("n", name)("l", league)("o_u", owned_unit)("batch_id", batch_id)("s", score)("c_p", current_player);
        fields("r_v", rewardValue)("r_t", rewardType);
    }
};

// The player's own row.
struct currentplayer {
    int position = 0; // 0: none
    std::string name, league, owned_unit;
    int batch_id = 0; // from 1
    std::string score, total_wins, current_player, rewardValue, rewardType;
    void Describe(engine::Fields& fields) {
        fields("p", position)("n", name)("l", league)("o_u", owned_unit)("batch_id", batch_id)("s", score)("w", total_wins);
        fields("c_p", current_player)("r_v", rewardValue)("r_t", rewardType);
    }
};

struct LeaderBoardData {
    std::vector<Winner> winnersList;
    LB lb;
    currentplayer _currentplayer;
    std::vector<EventNames> event_names;
    std::vector<Winner> positionList; // around a player beyond the tenth place
    void Describe(engine::Fields& fields) {
        fields("winners", winnersList)("lb", lb)("current_player", _currentplayer)("event_names", event_names);
        fields("position_list", positionList);
    }
};

} // namespace zento
