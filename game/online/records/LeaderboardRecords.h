#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

namespace zento {

// The logos of the sponsors of a leaderboard.
struct SponsersData {
    std::vector<std::string> names; // content keys of the logos
    std::string color_code;         // background colour
    void Describe(engine::Fields& fields) { fields("names", names)("color_code", color_code); }
};

// General data about a leaderboard.
struct LB {
    int lbtype = 0;        // not used
    std::string lb_Info;   // text that is shown if the leaderboard is empty
    std::string note_txt;  // text below the leaderboard
    std::string lbHeading; // not used
    std::string lb_EventTitle;
    std::string lb_Id;       // not used
    int lb_Endtime = 0;      // seconds until the leaderboard ends
    std::string lb_duration; // text that replaces the countdown when the leaderboard has ended
    int lb_event_id = 0;     // see EventNames::event_ID
    SponsersData sponsors;
    void Describe(engine::Fields& fields) {
        fields("type", lbtype)("info", lb_Info)("d_txt", note_txt)("heading", lbHeading)("n", lb_EventTitle)("i_d", lb_Id);
        fields("e_time", lb_Endtime)("lb_dur", lb_duration)("event_id", lb_event_id)("sponsors", sponsors);
    }
};

// An entry in the list from which the player chooses a leaderboard.
struct EventNames {
    int event_ID = 0;
    std::string event_Names; // title
    int t_state = 0;         // 2 while the event is running
    void Describe(engine::Fields& fields) { fields("event_id", event_ID)("event_name", event_Names)("t_state", t_state); }
};

// A row of a leaderboard.
struct Winner {
    int position = 0; // rank
    std::string name;
    int league = 0;             // number of the league
    std::string owned_unit;     // not used
    int batch_id = 0;           // number of the player's badge, from 1
    std::string score;          // points
    std::string current_player; // not used
    std::string rewardValue;    // prize
    std::string rewardType;     // currency of the prize
    void Describe(engine::Fields& fields) {
        fields("p", position)("n", name)("l", league)("o_u", owned_unit)("batch_id", batch_id)("s", score)("c_p", current_player);
        fields("r_v", rewardValue)("r_t", rewardType);
    }
};

// The row of the player who uses this device. See `Winner` for the fields.
struct currentplayer {
    int position = 0; // rank; 0 if the player has none
    std::string name, league, owned_unit;
    int batch_id = 0;
    std::string score;
    std::string total_wins; // not used
    std::string current_player, rewardValue, rewardType;
    void Describe(engine::Fields& fields) {
        fields("p", position)("n", name)("l", league)("o_u", owned_unit)("batch_id", batch_id)("s", score)("w", total_wins);
        fields("c_p", current_player)("r_v", rewardValue)("r_t", rewardType);
    }
};

struct LeaderBoardData {
    std::vector<Winner> winnersList; // the best players
    LB lb;
    currentplayer _currentplayer;
    std::vector<EventNames> event_names;
    std::vector<Winner> positionList; // the rows around the player; they are shown if the player isn't among the first ten
    void Describe(engine::Fields& fields) {
        fields("winners", winnersList)("lb", lb)("current_player", _currentplayer)("event_names", event_names);
        fields("position_list", positionList);
    }
};

} // namespace zento
