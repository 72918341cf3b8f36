#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/MultiplayerRaceDetails.h"

#include <string>

namespace zento {

// ZC for watching an advertisement.
struct FreeCoinsReward {
    std::string product_id, group_id, value;
    int type = 0;
    void Describe(engine::Fields& fields);
};

// Dots of the main menu: "Y" shows one.
struct AlertsData {
    std::string inbox, missions, referral, spinWheel;
    void Describe(engine::Fields& fields);
};

// Of the texts that are kept on the device; another version means to fetch that text again.
struct StaticApiDataVersion {
    int settingsVersion = 0, helpVersion = 0, communityVersion = 0;
    void Describe(engine::Fields& fields);
};

struct GameTips {
    std::string title, desc;
    void Describe(engine::Fields& fields);
};

struct TTime {
    std::string i_d; // "Y": the times are days as text, else seconds
    std::string txt, r_time, s_time, e_time;
    void Describe(engine::Fields& fields);
};

// The tournament that the main menu announces.
struct UTour {
    int event_id = 0;
    int reg = 0; // 1: the player takes part
    int race_mode = 0;
    std::string t_img, title, t_title;
    int t_status = 0; // 1: not started, 2: running
    TTime t_time;
    MultiplayerRaceDetails rd;
    void Describe(engine::Fields& fields);
};

} // namespace zento
