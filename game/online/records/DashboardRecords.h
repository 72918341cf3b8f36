#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/MultiplayerRaceDetails.h"

#include <string>

// Parts of the reply to "get_dashboarddetails", which contains everything that the main menu shows.
namespace zento {

// The ZC that the player gets for watching an advertisement.
struct FreeCoinsReward {
    std::string product_id, group_id; // identify the reward when it is claimed
    std::string value;                // text for the player, such as "50 ZC"
    int type = 0;                     // value of the field "type" in the request that claims the reward
    void Describe(engine::Fields& fields);
};

// Which buttons of the main menu have a red dot: "Y" if there is something new.
struct AlertsData {
    std::string inbox, missions, referral, spinWheel;
    void Describe(engine::Fields& fields);
};

// Versions of texts that are stored on the device. If the backend has another version of a text, the text is downloaded again.
struct StaticApiDataVersion {
    int settingsVersion = 0, helpVersion = 0, communityVersion = 0;
    void Describe(engine::Fields& fields);
};

// A tip on a loading screen.
struct GameTips {
    std::string title, desc;
    void Describe(engine::Fields& fields);
};

struct TTime {
    std::string i_d;    // "Y": the times are days; otherwise they are seconds
    std::string txt;    // label of the countdown
    std::string r_time; // not used
    std::string s_time; // time until the tournament starts
    std::string e_time; // time until the tournament ends; before the start, its duration
    void Describe(engine::Fields& fields);
};

// The tournament that the main menu announces.
struct UTour {
    int event_id = 0;
    int reg = 0;         // 1 if the player is registered
    int race_mode = 0;   // not used
    std::string t_img;   // address of the banner's picture
    std::string title;   // title on the banner
    std::string t_title; // not shown
    int t_status = 0;    // 1: starts later; 2: is running; 0: is over
    TTime t_time;
    MultiplayerRaceDetails rd; // for joining a race of the tournament
    void Describe(engine::Fields& fields);
};

} // namespace zento
