#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/EnvelopeRecords.h"
#include "game/online/records/LeaderboardRecords.h"

#include <string>
#include <vector>

namespace zento {

struct TournamentsInfoTime {
    std::string i_d; // "Y": `r_time` is in days; otherwise it is in seconds
    int r_time = 0;  // time until the end
    void Describe(engine::Fields& fields) { fields("i_d", i_d)("r_time", r_time); }
};

// A row of the table of prizes.
struct Reward {
    std::string p;   // the rank that wins the prize, or several ranks
    std::string r_v; // prize
    std::string r_t; // currency of the prize: "QP" or "ZC"
    void Describe(engine::Fields& fields) { fields("p", p)("r_v", r_v)("r_t", r_t); }
};

// The player's results in a tournament.
struct InfoStats {
    int r = 0;       // rank
    int t_r = 0;     // number of races
    int t_w = 0;     // number of races won
    int lb = 0;      // points
    std::string w;   // prize
    std::string r_t; // currency of the prize
    void Describe(engine::Fields& fields) { fields("r", r)("t_r", t_r)("t_w", t_w)("lb", lb)("w", w)("r_t", r_t); }
};

// The reply to "get_racemodes_info": the player's results in a tournament, and its prizes.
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

// A row of a tournament's leaderboard.
struct TournamentWinnersInfo {
    int position = 0; // rank
    std::string name;
    std::string lbPoints; // points
    std::string c_p;      // "Y": the row belongs to the player who uses this device
    int qp = 0;           // prize
    void Describe(engine::Fields& fields) { fields("p", position)("n", name)("s", lbPoints)("c_p", c_p)("qp", qp); }
};

// The row of the player who uses this device.
struct Player_stats {
    int _playerRank = 0;
    std::string _playerName;
    int _playerTotalRaces = 0, _playerTotalWins = 0, _playerLbPoints = 0, _playerWinnings = 0;
    void Describe(engine::Fields& fields) {
        fields("p", _playerRank)("n", _playerName)("rs", _playerTotalRaces)("w", _playerTotalWins)("s", _playerLbPoints);
        fields("qp", _playerWinnings);
    }
};

// The reply to "get_tournament_info": the leaderboard of a tournament.
struct TournamentInfoData {
    std::vector<TournamentWinnersInfo> winnersList;
    Player_stats player_stats;
    SponsersData sponsors;
    void Describe(engine::Fields& fields) { fields("winners", winnersList)("player_stats", player_stats)("sponsors", sponsors); }
};

} // namespace zento
