#pragma once
#include "game/core/TrackValues.h"
#include "game/multiplayer/FriendConnectionStatus.h"
#include "game/online/records/MultiplayerRaceDetails.h"
#include "game/online/records/RaceCarRecords.h"
#include "game/race/MissionsTrackingScript.h"

#include <array>
#include <map>

// The data in the messages between the client and the race server. Racers are identified by their join order ("jo"), which counts from 0.
namespace zento {

// ---- before the race ----

// Describes the waiting room. The server sends this record when the local player joins the room, and again each time that the players in the
// room change. Some fields mean something else then.
struct MMData {
    int c = 0;                  // at first the size of the room, later the number of players in it
    int t = 0;                  // at first the seconds until the search ends, later unused
    std::vector<std::string> n; // at first names that free seats can show, later the names of the players
    std::string e_fee_txt;      // the entry fee, as text for the player
    void Describe(engine::Fields& fields) { fields("c", c)("t", t)("n", n)("e_fee_txt", e_fee_txt); }
};

struct MatchFoundData {
    int jo = 0, is_nft = 0;
    int bp_id = -1; // number of the arrangement of props on the beach track; negative: keep the present arrangement
    void Describe(engine::Fields& fields) { fields("jo", jo)("is_nft", is_nft)("bp_id", bp_id); }
};

struct Vector3Params {
    float x = 0, y = 0, z = 0;
    void Describe(engine::Fields& fields) { fields("x", x)("y", y)("z", z); }
};

// A racer and their car.
struct PlayersData {
    std::string n;       // name
    std::string id;      // player ID
    std::string ko;      // unused
    std::string pic_url; // picture of the player's car
    int jo = 0;          // join order
    Car_Details car;
    int is_nft = 0;
    int batch_id = 0;      // number of the badge, from 1; 0: no badge
    bool isActive = false; // true while the racer is in the race; set by the client, not by the server
    int l_c = 1;           // current lap, from 1
    float rc_t = 0;        // finish time in seconds; 0: not finished yet
    int i_p = 0;           // 1: the local player
    int gender = 0;
    bool p_user = false;                      // true if the player has a premium account
    bool ch_quit = false;                     // true if the player is not allowed to leave while waiting for the result
    Vector3Params c_pos, c_rot, p_pos, p_rot; // unused
    void Describe(engine::Fields& fields) {
        fields("n", n)("id", id)("ko", ko)("pic_url", pic_url)("jo", jo)("car", car)("is_nft", is_nft)("batch_id", batch_id);
        fields("isActive", isActive)("l_c", l_c)("rc_t", rc_t)("i_p", i_p)("gender", gender)("p_user", p_user)("ch_quit", ch_quit);
        fields("c_pos", c_pos)("c_rot", c_rot)("p_pos", p_pos)("p_rot", p_rot);
    }
};

struct TrafficVehiclesSpawnData {
    std::vector<TrafficSpawnData> td; // the vehicles
    std::vector<std::string> pos;     // their positions if the race is already running; otherwise empty
    void Describe(engine::Fields& fields) { fields("td", td)("pos", pos); }
};

// The mystery box on the track, and the key that opens it.
struct MysteryBoxElements {
    int i_p = 0;   // 0: the key can't be collected
    int pType = 0; // what the box contains; see Powerups::mysteryBoxInternalPowerUpIndex
    int k_c = 0;   // 1: the key is collected
    int b_c = 0;   // 0: the box is not collected yet
    void Describe(engine::Fields& fields) { fields("i_p", i_p)("pType", pType)("k_c", k_c)("b_c", b_c); }
};

// The power-ups on the track. Each kind can only appear in certain slots. The lists contain the indices of the slots that are in use.
struct PowerUps {
    int id = 0;
    std::vector<int> b, d, c, r, bo; // boosts, drags, changers, ramps, bombs
    int c_id = 0;
    std::vector<int> bo_c; // one entry for each bomb slot; 0: the bomb has exploded
    int t = 0;             // 1: there is a teleport
    std::optional<MysteryBoxElements> m;
    std::vector<int> zc, qp, cr, rp, ac; // ZC, QP, charges, repairs, codes
    void Describe(engine::Fields& fields) {
        fields("id", id)("b", b)("d", d)("c", c)("r", r)("bo", bo)("c_id", c_id)("bo_c", bo_c)("t", t)("m", m);
        fields("zc", zc)("qp", qp)("cr", cr)("rp", rp)("ac", ac);
    }
};

// The properties of a weapon, as `BaseWeaponHandler` uses them.
struct WeaponPropertiesStruct {
    float damagePerBulletHit = 0;
    int maxAmmoCapacity = 0, availableAmmo = 0;        // rounds in reserve
    int maxMagCapacity = 0, availableBulletsInMag = 0; // rounds in the magazine
    float magReloadTime = 0, bulletCoolDownTime = 0;   // seconds
    float radiusToEffect = 0;                          // radius of the explosion in metres
};

// The properties of a weapon, as the server sends them. GetWeaponData shows what the fields mean.
struct WeaponProperties {
    int avl_ammo = 0, max_ammo = 0, b_inmag = 0, max_mag = 0;
    float r_time = 0, b_ctime = 0, damage = 0, rad = 0;
    WeaponPropertiesStruct GetWeaponData() const { return {damage, max_ammo, avl_ammo, max_mag, b_inmag, r_time, b_ctime, rad}; }
    void Describe(engine::Fields& fields) {
        fields("avl_ammo", avl_ammo)("max_ammo", max_ammo)("b_inmag", b_inmag)("max_mag", max_mag);
        fields("r_time", r_time)("b_ctime", b_ctime)("damage", damage)("rad", rad);
    }
};

struct CarHealth {
    std::vector<float> c_h; // health of each car, by join order
    float m_h = 0;          // maximum health of a car
    void Describe(engine::Fields& fields) { fields("c_h", c_h)("m_h", m_h); }
};

// The server's answer when the client has loaded all cars. It contains what the client needs for the race besides the track and the cars.
struct CarsLoadedAckData {
    MissionsTrackingScript::Missions md;
    std::map<int, std::map<int, int>> ach; // for each achievement, the values that the client has to measure
    std::optional<TrafficVehiclesSpawnData> tfd;
    std::optional<PowerUps> p_sync;
    std::optional<WeaponProperties> wp; // the weapon on the local player's car
    std::optional<CarHealth> hl;
    std::optional<std::vector<std::string>> spu; // the power-up cards that the player has selected
    void Describe(engine::Fields& fields) { fields("md", md)("ach", ach)("tfd", tfd)("p_sync", p_sync)("wp", wp)("hl", hl)("spu", spu); }
};

// ---- during the race ----

// How far a racer is.
struct LapData {
    int jo = 0;
    int l_c = 1;    // current lap, from 1
    float rc_t = 0; // finish time in seconds; 0: not finished yet
    void Describe(engine::Fields& fields) { fields("jo", jo)("l_c", l_c)("rc_t", rc_t); }
};

// The state of a running race that the local player joins. Except for the laps, it is about the local player's car.
struct StartRaceData {
    std::string p;                                // position; see MultiplayerPlayersController::UpdatePlayerCarPosition
    std::vector<LapData> l_c;                     // the laps of all racers
    float drift = 0, airborne = 0, near_miss = 0; // scores in %
    float b_d = 0, t_d = 0;                       // damage to body and tyres
    void Describe(engine::Fields& fields) { fields("p", p)("l_c", l_c)("drift", drift)("airborne", airborne)("near_miss", near_miss)("b_d", b_d)("t_d", t_d); }
};

struct TrafficSendData {
    std::vector<std::string> d; // positions of the traffic vehicles
    void Describe(engine::Fields& fields) { fields("d", d); }
};

// The server's answer after a reconnection.
struct UserReconnectData {
    std::vector<int> d; // join orders of the racers who are not connected, and of the free seats
    std::vector<LapData> l_c;
    std::vector<std::string> tfd; // positions of the traffic vehicles
    void Describe(engine::Fields& fields) { fields("d", d)("l_c", l_c)("tfd", tfd); }
};

// Everything that the client needs to load a race again, or later than the opponents.
struct SpawnReconnectData {
    std::string r_id;          // room ID
    std::string id;            // the local player's ID
    int jo = 0;                // the local player's join order
    int mp = 0, a_p = 0;       // size of the room, number of active racers
    int st = 0;                // see MySocketManager::extraScoreSendTime
    std::string p_data;        // JSON of a list of PlayersData
    std::string bm, ti;        // map and track; see MySocketManager::SetTrack
    std::string mn;            // the track's name, as players see it
    int lc = 0;                // number of laps
    int bp_id = -1;            // see MatchFoundData
    int e_id = 0, pid = 0;     // unused
    MultiplayerRaceDetails rd; // unused
    void Describe(engine::Fields& fields) {
        fields("r_id", r_id)("id", id)("jo", jo)("mp", mp)("a_p", a_p)("st", st)("p_data", p_data)("bm", bm)("mn", mn)("ti", ti);
        fields("lc", lc)("bp_id", bp_id)("e_id", e_id)("pid", pid)("rd", rd);
    }
};

// ---- the end of the race ----

// A racer who has finished or was eliminated.
struct RaceCompletedPlayers {
    int jo = 0;
    float c_time = 0; // finish time in seconds
    void Describe(engine::Fields& fields) { fields("jo", jo)("c_time", c_time); }
};

// The server's answer when the local player has finished.
struct UserRaceCompletedAckData {
    std::vector<RaceCompletedPlayers> rcp; // in the order of finishing
    std::string p;                         // JSON of the PowerUps that each racer can still collect, by join order
    void Describe(engine::Fields& fields) { fields("rcp", rcp)("p", p); }
};

// The state of a race that the local player had finished before returning to it.
struct RaceCompletedData {
    int r_time = 0; // seconds left in the race
    std::vector<LapData> players;
    std::string p; // see UserRaceCompletedAckData
    void Describe(engine::Fields& fields) { fields("r_time", r_time)("players", players)("p", p); }
};

// A reward that the player has won by chance.
struct LuckReward {
    std::string value; // for example "50 ZC"
    int img = -1;      // index of the picture
    void Describe(engine::Fields& fields) { fields("value", value)("img", img); }
};

// A blueprint card that the player has won.
struct BPCardsResultData {
    int i = 0;     // number of the picture, from 1
    std::string n; // name
    void Describe(engine::Fields& fields) { fields("i", i)("n", n); }
};

// The result of one racer.
struct ResultEachPlayerData {
    std::optional<std::vector<LuckReward>> lr;
    std::string pi, pic_url; // pictures of the profile and of the car
    int jo = 0;
    std::string n;              // name
    std::string r;              // rank, or another text such as "TIME OUT"
    float ft = 0;               // finish time in seconds; -1 or less: not finished
    std::string tt;             // unused
    std::string s;              // score
    std::string t;              // identifies the racer in a report
    int l = 0;                  // level
    int cl = 0, pl = 0;         // league after the race, and before it
    std::string ln;             // name of the league
    int w = 0, wr = 0;          // number of wins, wins in % of the races
    int dp = 0, np = 0, ap = 0; // scores for drifts, turns and racing
    int xpp = 0, rrp = 0;       // gained XP and RR
    int xp = 0, rr = 0;         // XP and RR before the race
    int pmixp = 0, pmxp = 0;    // XP at which the level begins and ends
    int mxp = 0;                // XP at which the level after the race ends
    int zc = 0, e_zc = 0;       // ZC balance, gained ZC
    int qp = 0, e_qp = 0;       // QP balance, gained QP
    int is_nft = 0;
    int batch_id = 0; // number of the badge, from 1; 0: no badge
    int a_car_type = 0;
    int car_l = 0, car_max_l = 0;       // level of the car, highest level
    int car_min_xp = 0, car_max_xp = 0; // number of cards at which the car's level begins and ends
    int car_c_xp = 0, e_car_xp = 0;     // number of cards for the car, gained cards
    int t_rp = 0, b_rp = 0;             // condition of tyres and body in %
    std::string c_cr;                   // the car's charge, for example "3/5"
    bool isreported = false;            // true if the local player has reported this racer
    FriendConnectionStatus c_s = FriendConnectionStatus::None;
    int user_id = 0;
    int is_b = 0; // 1: blocked
    std::vector<BPCardsResultData> b_p_cards;
    void Describe(engine::Fields& fields);
};

struct FinalResultData {
    int p_mode = 0;                           // unused
    int jo = 0;                               // the local player's join order
    std::vector<ResultEachPlayerData> result; // in the order of finishing
    int e_id = 0;                             // ID of the event
    std::string show_ads;                     // "Y": the result screen offers free coins for watching an advertisement
    void Describe(engine::Fields& fields) { fields("p_mode", p_mode)("jo", jo)("result", result)("e_id", e_id)("show_ads", show_ads); }
};

// The reason why the player can't race.
struct RaceServerError {
    std::string message; // kind of the error: "Authentication", "Info", "Bet" or "carsoldout"
    std::string data;    // text for the player, or details that depend on the kind
    void Describe(engine::Fields& fields) { fields("message", message)("data", data); }
};

} // namespace zento
