#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>
#include <vector>

namespace zento {

// How often the game may show advertisements.
struct AdsSettings {
    bool enable_ads = false;
    int ads_duration = 0;     // seconds that have to pass between two advertisements
    int max_ads = 0;          // maximum number of advertisements between races, counted from the start of the game
    int max_rewarded_ads = 0; // maximum number of advertisements that the player can watch for a reward, counted in the same way
    int mediation = 0;        // not used
    void Describe(engine::Fields& fields);
};

// An advertisement on a poster board beside a track.
struct DynamicAds {
    int catergoryID = 0; // format of the board, from 1
    int materialID = 0;  // number of the picture
    void Describe(engine::Fields& fields);
};

struct AdsData {
    int adsVersion = 0;
    std::map<std::string, std::vector<DynamicAds>> ads; // by the name of the map; "LS" is the landing scene
    void Describe(engine::Fields& fields);
};

// Advertisements on flying objects.
struct FlyingObjectAds_Data {
    int flying_obj_adsVersion = 0;
    std::string blimp;     // content key of the banner on the blimp
    std::string airBallon; // content key of the banner on the hot-air balloon
    void Describe(engine::Fields& fields);
};

} // namespace zento
