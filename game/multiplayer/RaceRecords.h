#pragma once
#include "game/core/TrackValues.h"
#include "game/multiplayer/FriendConnectionStatus.h"
#include "game/online/records/MultiplayerRaceDetails.h"
#include "game/online/records/RaceCarRecords.h"
#include "game/race/MissionsTrackingScript.h"

#include <array>
#include <map>

// What travels between the client and the race server.
namespace zento {

// ---- before the race ----

// At the registration: the room's size, the seconds to wait, names to show in free seats. Later: who has joined.
struct MMData {
    int c = 0, t = 0;
    std::vector<std::string> n;
    std::string e_fee_txt; // the entry fee
    void Describe(engine::Fields& fields) { fields("c", c)("t", t)("n", n)("e_fee_txt", e_fee_txt); }
};

struct MatchFoundData {
    int jo = 0, is_nft = 0;
    int bp_id = -1; // where the beach's things stand; negative: unchanged
    void Describe(engine::Fields& fields) { fields("jo", jo)("is_nft", is_nft)("bp_id", bp_id); }
};

struct Vector3Params {
    float x = 0, y = 0, z = 0;
    void Describe(engine::Fields& fields) { fields("x", x)("y", y)("z", z); }
};

// A racer.
struct PlayersData {
    std::string n, id, ko, pic_url;
    int jo = 0; // join order: the racer's number in every message
    Car_Details car;
    int is_nft = 0;
    int batch_id = 0;      // badge, from 1; 0 is none
    bool isActive = false; // still in the race; known by the client only
    int l_c = 1;           // laps
    float rc_t = 0;        // s at the finish; 0 before it
    int i_p = 0;           // 1: the local player
    int gender = 0;
    bool p_user = false;  // premium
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

// What lies on the track to be picked up: slots by kind.
struct PowerUps {
    int id = 0;
    std::vector<int> b, d, c, r, bo; // boost, drag, changer, ramp, bomb
    int c_id = 0;
    std::vector<int> bo_c;
    int t = 0; // teleport
    std::optional<MysteryBoxElements> m;
    std::vector<int> zc, qp, cr, rp, ac; // charge, repair, code
    void Describe(engine::Fields& fields) {
        fields("id", id)("b", b)("d", d)("c", c)("r", r)("bo", bo)("c_id", c_id)("bo_c", bo_c)("t", t)("m", m);
        fields("zc", zc)("qp", qp)("cr", cr)("rp", rp)("ac", ac);
    }
};

// Of a weapon, as the weapons know it.
struct WeaponPropertiesStruct {
    float damagePerBulletHit = 0;
    int maxAmmoCapacity = 0, availableAmmo = 0, maxMagCapacity = 0, availableBulletsInMag = 0;
    float magReloadTime = 0, bulletCoolDownTime = 0; // s
    float radiusToEffect = 0;
};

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
    std::vector<float> c_h; // by join order
    float m_h = 0;          // at most
    void Describe(engine::Fields& fields) { fields("c_h", c_h)("m_h", m_h); }
};

// What the server adds to the race once the cars are there.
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

// ---- in the race ----

struct LapData {
    int jo = 0, l_c = 1;
    float rc_t = 0; // s at the finish; 0 before it
    void Describe(engine::Fields& fields) { fields("jo", jo)("l_c", l_c)("rc_t", rc_t); }
};

// Where a resumed race goes on.
struct StartRaceData {
    std::string p; // the local car's place
    std::vector<LapData> l_c;
    float drift = 0, airborne = 0, near_miss = 0; // %
    float b_d = 0, t_d = 0;                       // damage of body and tyres
    void Describe(engine::Fields& fields) { fields("p", p)("l_c", l_c)("drift", drift)("airborne", airborne)("near_miss", near_miss)("b_d", b_d)("t_d", t_d); }
};

struct TrafficSendData {
    std::vector<std::string> d; // places of the vehicles
    void Describe(engine::Fields& fields) { fields("d", d); }
};

struct UserReconnectData {
    std::vector<int> d; // join orders of who is not there
    std::vector<LapData> l_c;
    std::vector<std::string> tfd;
    void Describe(engine::Fields& fields) { fields("d", d)("l_c", l_c)("tfd", tfd); }
};

// The race that a player comes back to.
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

// ---- at its end ----

struct RaceCompletedPlayers {
    int jo = 0;
    float c_time = 0; // s
    void Describe(engine::Fields& fields) { fields("jo", jo)("c_time", c_time); }
};

struct UserRaceCompletedAckData {
    std::vector<RaceCompletedPlayers> rcp; // in the order of finishing
    std::string p;                         // JSON: PowerUps by join order
    void Describe(engine::Fields& fields) { fields("rcp", rcp)("p", p); }
};

struct RaceCompletedData {
    int r_time = 0; // s left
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
    int i = 0; // picture, from 1
    std::string n;
    void Describe(engine::Fields& fields) { fields("i", i)("n", n); }
};

struct ResultEachPlayerData {
    std::optional<std::vector<LuckReward>> lr;
    std::string pi, pic_url;
    int jo = 0;
    std::string n, r; // name and place
    float ft = 0;     // s; -1 and less: none
    std::string tt, s, t;
    int l = 0, cl = 0, pl = 0; // level; league after and before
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
    std::string show_ads; // "Y": free coins for an advertisement
    void Describe(engine::Fields& fields) { fields("p_mode", p_mode)("jo", jo)("result", result)("e_id", e_id)("show_ads", show_ads); }
};

struct RaceServerError {
    std::string message, data;
    void Describe(engine::Fields& fields) { fields("message", message)("data", data); }
};

} // namespace zento
