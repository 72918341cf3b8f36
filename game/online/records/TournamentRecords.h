#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/EnvelopeRecords.h"
#include "game/online/records/LeaderboardRecords.h"

#include <string>
#include <vector>

namespace zento {

struct TournamentsInfoTime {
    std::string i_d; // "Y": days
    int r_time = 0;
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("r_time", r_time); }
};

struct Reward {
    std::string p; // ranks
    std::string r_v;
    std::string r_t; // "QP" or "ZC"
    void Describe(engine::Fields& fields) { fields("p", p)("r_v", r_v)("r_t", r_t); }
};

struct InfoStats {
    int r = 0;       // rank
    int t_r = 0;     // races
    int t_w = 0;     // wins
    int lb = 0;      // points
    std::string w;   // winnings
    std::string r_t; // their currency
    void Describe(engine::Fields& fields) { fields("r", r)("t_r", t_r)("t_w", t_w)("lb", lb)("w", w)("r_t", r_t); }
};

// The player in an event, and what can be won there.
struct TournamentsInfoData {
    std::string status;
    int response_code = 0;
    std::string msg;
    AppConfig app_config;
    std::string name;
    TournamentsInfoTime t_time;
    std::vector<Reward> reward;
    std::string info;
    InfoStats stats;
    std::string note;
    void Describe(engine::Fields& fields) {
        fields("status", status)("response_code", response_code)("msg", msg)("app_config", app_config)("name", name)("t_time", t_time);
        fields("reward", reward)("info", info)("stats", stats)("note", note);
    }
};

struct TournamentWinnersInfo {
    int position = 0;
    std::string name, lbPoints;
    std::string c_p; // "Y": this player
    int qp = 0;
    void Describe(engine::Fields& fields) { fields("p", position)("n", name)("s", lbPoints)("c_p", c_p)("qp", qp); }
};

struct Player_stats {
    int _playerRank = 0;
    std::string _playerName;
    int _playerTotalRaces = 0, _playerTotalWins = 0, _playerLbPoints = 0, _playerWinnings = 0;
    void Describe(engine::Fields& fields) {
        fields("p", _playerRank)("n", _playerName)("rs", _playerTotalRaces)("w", _playerTotalWins)("s", _playerLbPoints);
        fields("qp", _playerWinnings);
    }
};

// The leaderboard of an event.
struct TournamentInfoData {
    std::vector<TournamentWinnersInfo> winnersList;
    Player_stats player_stats;
    SponsersData sponsors;
    void Describe(engine::Fields& fields) { fields("winners", winnersList)("player_stats", player_stats)("sponsors", sponsors); }
};

} // namespace zento
