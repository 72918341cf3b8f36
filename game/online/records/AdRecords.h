#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>
#include <vector>

namespace zento {

struct AdsSettings {
    bool enable_ads = false;
    int ads_duration = 0;                  // seconds from the end of one advertisement to the next
    int max_ads = 0, max_rewarded_ads = 0; // a run
    int mediation = 0;
    void Describe(engine::Fields& fields);
};

// A poster in the world.
struct DynamicAds {
    int catergoryID = 0, materialID = 0;
    void Describe(engine::Fields& fields);
};

// Posters by map, with "LS" for the landing scene.
struct AdsData {
    int adsVersion = 0;
    std::map<std::string, std::vector<DynamicAds>> ads;
    void Describe(engine::Fields& fields);
};

struct FlyingObjectAds_Data {
    int flying_obj_adsVersion = 0;
    std::string blimp, airBallon; // their banners
    void Describe(engine::Fields& fields);
};

} // namespace zento
