#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/CarDetails.h"
#include "game/online/records/ShopRecords.h"

#include <optional>
#include <string>
#include <vector>

namespace zento {

// A car in the garage's list.
struct OwnedUnits {
    std::string unit_id;
    AssetType car_type{};
    CarTypeEnum unit_status{};
    std::string show_info, pic_url;
    void Describe(engine::Fields& fields) {
        fields("unit_id", unit_id)("car_type", car_type)("unit_status", unit_status)("show_info", show_info)("pic_url", pic_url);
    }
};

struct GarageUnits {
    std::string type;  // currency of its price; empty: it is unlocked
    std::string value; // the price
    void Describe(engine::Fields& fields) { fields("type", type)("value", value); }
};

struct CarUpgradeResult {
    int min_bp = 0, max_bp = 0, cur_bp = 0;
    int lvl = 0; // the new one
    int rp = 0;  // race points
    int percentage = 0;
    int zc = 0; // price of the next one
    std::string c_s_btn;
    void Describe(engine::Fields& fields) {
        fields("min_bp", min_bp)("max_bp", max_bp)("cur_bp", cur_bp)("lvl", lvl)("rp", rp)("p", percentage)("zc", zc)("c_s_btn", c_s_btn);
    }
};

struct AddOns {
    std::vector<ShopData> packs, accessories, weapons, blueprint;
    void Describe(engine::Fields& fields) { fields("packs", packs)("accessories", accessories)("weapons", weapons)("blueprint", blueprint); }
};

struct StoryModeChapterData {
    int chapter = 0;       // from 1
    std::vector<int> data; // stars of each level
    void Describe(engine::Fields& fields) { fields("chapter", chapter)("data", data); }
};

struct BluePrintData {
    int _index = 0; // from 1
    std::string _name;
    void Describe(engine::Fields& fields) { fields("i", _index)("n", _name); }
};

struct BaseCrateDataItems {
    std::string pic_url, reward_value, reward_type;
    void Describe(engine::Fields& fields) { fields("pic_url", pic_url)("reward_value", reward_value)("reward_type", reward_type); }
};
struct PowerUpData : BaseCrateDataItems {};
struct ResourceData : BaseCrateDataItems {};

// What was in a crate.
struct CrateData {
    std::vector<BluePrintData> blueprint_data;
    std::optional<ResourceData> resource_data;
    std::optional<PowerUpData> powerup;
    void Describe(engine::Fields& fields) { fields("blueprint_data", blueprint_data)("resource_data", resource_data)("powerup", powerup); }
};

} // namespace zento
