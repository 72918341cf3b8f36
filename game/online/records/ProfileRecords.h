#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"

#include <string>
#include <vector>

// What the pages of the player's profile show.
namespace zento {

// A car whose picture the player can choose as the profile picture.
struct OwnedUnitIDs {
    std::string unit_ID;
    std::string pic_url; // path of the picture, see ProfileDetails::pic_url
    AssetType car_Type{};
    void Describe(engine::Fields& fields) { fields("unit_id", unit_ID)("pic_url", pic_url)("car_type", car_Type); }
};

// Multiplayer races of the player.
struct Stats {
    std::string w; // number of races won
    int s = 0;     // number of races won in a row
    int r = 0;     // share of the races won, in percent
    void Describe(engine::Fields& fields) { fields("w", w)("s", s)("r", r); }
};

// What the player owns.
struct Owned {
    int m = 0;                // number of maps
    int c = 0;                // number of cars
    int r = 0;                // not used
    std::string grg_unlocked; // unlocked garages, such as "2/6"
    void Describe(engine::Fields& fields) { fields("m", m)("c", c)("r", r)("grg_unlocked", grg_unlocked); }
};

// The league that the player is in.
struct CLeague {
    std::string rr;       // rank rating, the points that decide about the league
    int c_l = 0;          // number of the level within all leagues; the player's emblem shows it
    std::string h_l_name; // name of the highest league that the player has reached
    void Describe(engine::Fields& fields) { fields("rr", rr)("c_l", c_l)("h_l_name", h_l_name); }
};

struct SExpiry {
    std::string i_d; // "Y": `t` is in days; otherwise it is in seconds
    int t = 0;       // time until the season ends
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("t", t); }
};

// A level of a league.
struct Level {
    int id = 0;
    std::string d_rr; // rank rating that the player needs for this level
    void Describe(engine::Fields& fields) { fields("id", id)("d_rr", d_rr); }
};

struct League {
    std::string l_name; // name
    std::vector<Level> levels;
    void Describe(engine::Fields& fields) { fields("l_name", l_name)("levels", levels); }
};

struct PremiumLeague {
    std::vector<Level> levels;
    void Describe(engine::Fields& fields) { fields("levels", levels); }
};

struct Season {
    std::string canShowSeasonTime; // "Y": show when the season ends
    std::string s_name, s_id;
    SExpiry s_expiry;
    std::vector<League> leagues;
    std::vector<PremiumLeague> premium_leagues;
    void Describe(engine::Fields& fields) {
        fields("c_s", canShowSeasonTime)("s_name", s_name)("s_id", s_id)("s_expiry", s_expiry)("leagues", leagues);
        fields("premium_leagues", premium_leagues);
    }
};

// A past race of the player. All texts are shown as they are.
struct RaceHistory {
    std::string pos; // rank, or "TIME OUT"
    std::string mode, map;
    std::string rr;        // rank rating after the race
    int league_id = 0;     // see CLeague::c_l
    std::string earned_ut; // ZC won
    std::string earned_rr; // change of the rank rating; starts with "-" if it fell
    std::string r_date;    // date of the race
    std::string r_time;    // time of day
    void Describe(engine::Fields& fields) {
        fields("pos", pos)("mode", mode)("map", map)("rr", rr)("league_id", league_id)("earned_ut", earned_ut)("earned_rr", earned_rr);
        fields("r_date", r_date)("r_time", r_time);
    }
};

// A prize that the player has won in a tournament or on a leaderboard.
struct MyWinnings {
    std::string r; // rank
    std::string t; // title of the tournament or leaderboard
    std::string s; // points
    std::string date;
    std::string rewardValue; // prize
    std::string rewardType;  // currency of the prize, such as "ZC"
    void Describe(engine::Fields& fields) { fields("r", r)("t", t)("s", s)("date", date)("r_v", rewardValue)("r_t", rewardType); }
};

} // namespace zento
