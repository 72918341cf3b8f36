#pragma once
#include "game/core/TrackValues.h"
#include "game/multiplayer/FriendConnectionStatus.h"
#include "game/online/records/MultiplayerRaceDetails.h"
#include "game/online/records/RaceCarRecords.h"
#include "game/race/MissionsTrackingScript.h"

#include <array>
#include <map>

// The records that the client and the race server exchange.
namespace zento {

// ---- before the race ----

// The state of the waiting room. At the registration: the room's size (c), the seconds left to wait (t) and names to show in free seats (n). Later, each
// time that a player joins: the number of players (c) and their names (n).
struct MMData {
    int c = 0, t = 0;
    std::vector<std::string> n;
    std::string e_fee_txt; // the entry fee
    void Describe(engine::Fields& fields) { fields("c", c)("t", t)("n", n)("e_fee_txt", e_fee_txt); }
};

struct MatchFoundData {
    int jo = 0, is_nft = 0;
    int bp_id = -1; // arrangement of the props on the beach track; negative: unchanged
    void Describe(engine::Fields& fields) { fields("jo", jo)("is_nft", is_nft)("bp_id", bp_id); }
};

struct Vector3Params {
    float x = 0, y = 0, z = 0;
    void Describe(engine::Fields& fields) { fields("x", x)("y", y)("z", z); }
};

// A racer, as the server describes them to all clients.
struct PlayersData {
    std::string n, id, ko, pic_url;
    int jo = 0; // join order: the racer's number in every message
    Car_Details car;
    int is_nft = 0;
    int batch_id = 0;      // badge number, from 1; 0: no badge
    bool isActive = false; // still in the race; set by the client, not by the server
    int l_c = 1;           // current lap, from 1
    float rc_t = 0;        // finish time in seconds; 0: not finished yet
    int i_p = 0;           // 1: the local player
    int gender = 0;
    bool p_user = false;  // has premium
    bool ch_quit = false; // may not leave while waiting for the result
    Vector3Params c_pos, c_rot, p_pos, p_rot;
    void Describe(engine::Fields& fields) {
        fields("n", n)("id", id)("ko", ko)("pic_url", pic_url)("jo", jo)("car", car)("is_nft", is_nft)("batch_id", batch_id);
        fields("isActive", isActive)("l_c", l_c)("rc_t", rc_t)("i_p", i_p)("gender", gender)("p_user", p_user)("ch_quit", ch_quit);
        fields("c_pos", c_pos)("c_rot", c_rot)("p_pos", p_pos)("p_rot", p_rot);
    }
};

struct TrafficVehiclesSpawnData {
    std::vector<TrafficSpawnData> td;
    std::vector<std::string> pos;
    void Describe(engine::Fields& fields) { fields("td", td)("pos", pos); }
};

struct MysteryBoxElements {
    int i_p = 0, pType = 0, k_c = 0, b_c = 0;
    void Describe(engine::Fields& fields) { fields("i_p", i_p)("pType", pType)("k_c", k_c)("b_c", b_c); }
};

// The power-ups on the track. Each list has the slots that are occupied by one kind.
struct PowerUps {
    int id = 0;
    std::vector<int> b, d, c, r, bo; // boost, drag, changer, ramp, bomb
    int c_id = 0;
    std::vector<int> bo_c;
    int t = 0; // teleport
    std::optional<MysteryBoxElements> m;
    std::vector<int> zc, qp, cr, rp, ac; // ZC, QP, charge, repair, code
    void Describe(engine::Fields& fields) {
        fields("id", id)("b", b)("d", d)("c", c)("r", r)("bo", bo)("c_id", c_id)("bo_c", bo_c)("t", t)("m", m);
        fields("zc", zc)("qp", qp)("cr", cr)("rp", rp)("ac", ac);
    }
};

// The properties of a weapon, in the form that the weapon components use.
struct WeaponPropertiesStruct {
    float damagePerBulletHit = 0;
    int maxAmmoCapacity = 0, availableAmmo = 0, maxMagCapacity = 0, availableBulletsInMag = 0;
    float magReloadTime = 0, bulletCoolDownTime = 0; // s
    float radiusToEffect = 0;
};

// The properties of a weapon, as the server sends them.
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
    float m_h = 0;          // maximum health
    void Describe(engine::Fields& fields) { fields("c_h", c_h)("m_h", m_h); }
};

// The server's answer when the client has loaded all cars: missions, traffic, power-ups, weapons and health.
struct CarsLoadedAckData {
    MissionsTrackingScript::Missions md;
    std::map<int, std::map<int, int>> ach;
    std::optional<TrafficVehiclesSpawnData> tfd;
    std::optional<PowerUps> p_sync;
    std::optional<WeaponProperties> wp;
    std::optional<CarHealth> hl;
    std::optional<std::vector<std::string>> spu; // the power-up cards that the player has chosen
    void Describe(engine::Fields& fields) { fields("md", md)("ach", ach)("tfd", tfd)("p_sync", p_sync)("wp", wp)("hl", hl)("spu", spu); }
};

// ---- during the race ----

struct LapData {
    int jo = 0, l_c = 1;
    float rc_t = 0; // finish time in seconds; 0: not finished yet
    void Describe(engine::Fields& fields) { fields("jo", jo)("l_c", l_c)("rc_t", rc_t); }
};

// The state of a running race, for a player who comes back to it.
struct StartRaceData {
    std::string p; // position record of the local car, see `UpdatePlayerCarPosition`
    std::vector<LapData> l_c;
    float drift = 0, airborne = 0, near_miss = 0; // %
    float b_d = 0, t_d = 0;                       // damage to body and tyres
    void Describe(engine::Fields& fields) { fields("p", p)("l_c", l_c)("drift", drift)("airborne", airborne)("near_miss", near_miss)("b_d", b_d)("t_d", t_d); }
};

struct TrafficSendData {
    std::vector<std::string> d; // positions of the vehicles
    void Describe(engine::Fields& fields) { fields("d", d); }
};

struct UserReconnectData {
    std::vector<int> d; // join orders of the racers who are not connected
    std::vector<LapData> l_c;
    std::vector<std::string> tfd;
    void Describe(engine::Fields& fields) { fields("d", d)("l_c", l_c)("tfd", tfd); }
};

// Everything that the client needs to load a race again when the player comes back to it.
struct SpawnReconnectData {
    std::string r_id, id;
    int jo = 0, mp = 0, a_p = 0, st = 0;
    std::string p_data; // JSON: a list of PlayersData
    std::string bm, mn, ti;
    int lc = 0, bp_id = -1, e_id = 0, pid = 0;
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields) {
        fields("r_id", r_id)("id", id)("jo", jo)("mp", mp)("a_p", a_p)("st", st)("p_data", p_data)("bm", bm)("mn", mn)("ti", ti);
        fields("lc", lc)("bp_id", bp_id)("e_id", e_id)("pid", pid)("rd", rd);
    }
};

// ---- the end of the race ----

struct RaceCompletedPlayers {
    int jo = 0;
    float c_time = 0; // finish time in seconds
    void Describe(engine::Fields& fields) { fields("jo", jo)("c_time", c_time); }
};

struct UserRaceCompletedAckData {
    std::vector<RaceCompletedPlayers> rcp; // in the order of finishing
    std::string p;                         // JSON: PowerUps by join order
    void Describe(engine::Fields& fields) { fields("rcp", rcp)("p", p); }
};

struct RaceCompletedData {
    int r_time = 0; // seconds left in the race
    std::vector<LapData> players;
    std::string p;
    void Describe(engine::Fields& fields) { fields("r_time", r_time)("players", players)("p", p); }
};

struct LuckReward {
    std::string value;
    int img = -1;
    void Describe(engine::Fields& fields) { fields("value", value)("img", img); }
};

struct BPCardsResultData {
    int i = 0; // picture number, from 1
    std::string n;
    void Describe(engine::Fields& fields) { fields("i", i)("n", n); }
};

struct ResultEachPlayerData {
    std::optional<std::vector<LuckReward>> lr;
    std::string pi, pic_url;
    int jo = 0;
    std::string n, r; // name and rank
    float ft = 0;     // finish time in seconds; -1 or less: not finished
    std::string tt, s, t;
    int l = 0, cl = 0, pl = 0; // level; league after the race and before it
    std::string ln;
    int w = 0, wr = 0;
    int dp = 0, np = 0, ap = 0; // scores for drifts, turns and racing
    int xpp = 0, rrp = 0, xp = 0, mxp = 0, pmxp = 0, pmixp = 0, rr = 0;
    int zc = 0, e_zc = 0, qp = 0, e_qp = 0;
    int is_nft = 0, batch_id = 0, a_car_type = 0;
    int car_l = 0, car_c_xp = 0, car_max_xp = 0, car_min_xp = 0, car_max_l = 0, e_car_xp = 0, t_rp = 0, b_rp = 0;
    std::string c_cr;
    bool isreported = false;
    FriendConnectionStatus c_s = FriendConnectionStatus::None;
    int user_id = 0, is_b = 0;
    std::vector<BPCardsResultData> b_p_cards;
    void Describe(engine::Fields& fields);
};

struct FinalResultData {
    int p_mode = 0, jo = 0;
    std::vector<ResultEachPlayerData> result; // in the order of finishing
    int e_id = 0;
    std::string show_ads; // "Y": offer free coins for watching an advertisement
    void Describe(engine::Fields& fields) { fields("p_mode", p_mode)("jo", jo)("result", result)("e_id", e_id)("show_ads", show_ads); }
};

struct RaceServerError {
    std::string message, data;
    void Describe(engine::Fields& fields) { fields("message", message)("data", data); }
};

} // namespace zento
