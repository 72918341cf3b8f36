#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/MultiplayerRaceDetails.h"

#include <string>
#include <vector>

namespace zento {

struct RaceModesTTime {
    std::string i_d;    // "N": `s_time` is in seconds and is shown as a countdown; otherwise it is a text for the player
    std::string s_time; // time until the start
    std::string e_time; // seconds until the end, or a text; before the start, the duration
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("s_time", s_time)("e_time", e_time); }
};

// A race or tournament that the player can choose.
struct RaceModesEvent {
    int in_queue = 0;             // not used
    int bg_img = 0;               // number of the background picture
    std::string elimination_mode; // not used
    int t_state = 0;              // 1: starts later; 2: is running; otherwise it is over
    int t_status = 0;             // not used
    RaceModesTTime t_time;
    std::string timing, prize, entry, players; // texts about the duration, the first prize, the entry fee and the number of players
    int entry_fee = 0;
    int entry_method = 0;        // currency of the entry fee: 1 for ZC, 2 for QP, 3 for LI
    std::string winners;         // text about the number of winners
    std::string races_available; // text about the number of races that the player can still drive
    std::string btn_txt;         // text of the button
    std::string reg;             // "Y": the button registers the player; otherwise it starts a race
    bool btn_disabled = false;
    bool registered = false;              // true if the player is registered
    std::vector<std::string> reward_info; // prizes by rank, as texts
    std::string info;
    std::string lock_Icon; // "Y": shows a lock, with the text of `lock_txt`
    std::string lock_txt;
    int animation_id = 0; // 1: a shine runs over the entry
    int border = 0;       // 1: the entry has a bright border
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields) {
        fields("in_queue", in_queue)("bg_img", bg_img)("elimination_mode", elimination_mode)("t_state", t_state)("t_status", t_status);
        fields("t_time", t_time)("timing", timing)("prize", prize)("entry", entry)("players", players)("entry_fee", entry_fee);
        fields("entry_method", entry_method)("winners", winners)("races_available", races_available)("btn_txt", btn_txt)("reg", reg);
        fields("btn_disabled", btn_disabled)("registered", registered)("reward_info", reward_info)("info", info)("lock", lock_Icon);
        fields("lock_txt", lock_txt)("animation_id", animation_id)("border", border)("rd", rd);
    }
};

// What the player can choose when creating a private room.
struct PrivateRace {
    std::string title, info;
    std::vector<std::string> bet_amt; // bets that each player pays; the winner gets all of them
    std::vector<int> max_players;     // numbers of players
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields) { fields("title", title)("info", info)("bet_amt", bet_amt)("max_players", max_players)("rd", rd); }
};

// How many power-up cards of each kind the player has.
struct PowerupCount {
    int ib = 0;  // "Body guard": crashes don't damage the body of the car
    int it = 0;  // "Tyre guard": the tyres don't wear
    int nt = 0;  // "Full nitrous": the race starts with a full tank of nitrous
    int us = 0;  // "Pad shield": bombs and drag pads have no effect
    int nos = 0; // "Magnet": nitrous on the road flies to the car
    void Describe(engine::Fields& fields) { fields("ib", ib)("it", it)("nt", nt)("us", us)("nos", nos); }
};

} // namespace zento
