#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/AssetType.h"

#include <string>
#include <vector>

// The pages of the player's profile.
namespace zento {

// A car that can be the player's picture.
struct OwnedUnitIDs {
    std::string unit_ID, pic_url;
    AssetType car_Type{};
    void Describe(engine::Fields& fields) { fields("unit_id", unit_ID)("pic_url", pic_url)("car_type", car_Type); }
};

struct Stats {
    std::string w; // races won
    int s = 0;     // wins in a row
    int r = 0;     // percent won
    void Describe(engine::Fields& fields) { fields("w", w)("s", s)("r", r); }
};

struct Owned {
    int m = 0; // maps
    int c = 0; // cars
    int r = 0;
    std::string grg_unlocked; // garages
    void Describe(engine::Fields& fields) { fields("m", m)("c", c)("r", r)("grg_unlocked", grg_unlocked); }
};

struct CLeague {
    std::string rr;       // rank rating
    int c_l = 0;          // current league
    std::string h_l_name; // the highest reached
    void Describe(engine::Fields& fields) { fields("rr", rr)("c_l", c_l)("h_l_name", h_l_name); }
};

struct SExpiry {
    std::string i_d; // "Y": days, else seconds
    int t = 0;
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("t", t); }
};

struct Level {
    int id = 0;
    std::string d_rr; // rank rating
    void Describe(engine::Fields& fields) { fields("id", id)("d_rr", d_rr); }
};

struct League {
    std::string l_name;
    std::vector<Level> levels;
    void Describe(engine::Fields& fields) { fields("l_name", l_name)("levels", levels); }
};

struct PremiumLeague {
    std::vector<Level> levels;
    void Describe(engine::Fields& fields) { fields("levels", levels); }
};

struct Season {
    std::string canShowSeasonTime; // "Y": it is
    std::string s_name, s_id;
    SExpiry s_expiry;
    std::vector<League> leagues;
    std::vector<PremiumLeague> premium_leagues;
    void Describe(engine::Fields& fields) {
        fields("c_s", canShowSeasonTime)("s_name", s_name)("s_id", s_id)("s_expiry", s_expiry)("leagues", leagues);
        fields("premium_leagues", premium_leagues);
    }
};

// A race that was driven.
struct RaceHistory {
    std::string pos; // with markup, or "TIME OUT"
    std::string mode, map, rr;
    int league_id = 0;
    std::string earned_ut, earned_rr, r_date, r_time;
    void Describe(engine::Fields& fields) {
        fields("pos", pos)("mode", mode)("map", map)("rr", rr)("league_id", league_id)("earned_ut", earned_ut)("earned_rr", earned_rr);
        fields("r_date", r_date)("r_time", r_time);
    }
};

struct MyWinnings {
    std::string r; // rank
    std::string t; // tournament
    std::string s; // points
    std::string date, rewardValue;
    std::string rewardType; // "ZC", "QP" or another currency
    void Describe(engine::Fields& fields) { fields("r", r)("t", t)("s", s)("date", date)("r_v", rewardValue)("r_t", rewardType); }
};

} // namespace zento
