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
    std::string show_info; // "Y": the car has an info button
    std::string pic_url;   // path of the car's picture, see ProfileDetails::pic_url
    void Describe(engine::Fields& fields) {
        fields("unit_id", unit_id)("car_type", car_type)("unit_status", unit_status)("show_info", show_info)("pic_url", pic_url);
    }
};

// One of the garages in which the player can show the cars.
struct GarageUnits {
    std::string type;  // currency of the price: "ZC" or "LI"; empty if the player has unlocked the garage
    std::string value; // price
    void Describe(engine::Fields& fields) { fields("type", type)("value", value); }
};

// The reply after the player has raised the level of a car. See CarXp for the meaning of the cards.
struct CarUpgradeResult {
    int min_bp = 0;      // cards that the player has
    int max_bp = 0;      // cards needed for the next level
    int cur_bp = 0;      // same as `min_bp`
    int lvl = 0;         // new level of the car
    int rp = 0;          // race points that the player can distribute
    int percentage = 0;  // progress to the next level
    int zc = 0;          // price of the next level
    std::string c_s_btn; // "Y": the next level can be bought now
    void Describe(engine::Fields& fields) {
        fields("min_bp", min_bp)("max_bp", max_bp)("cur_bp", cur_bp)("lvl", lvl)("rp", rp)("p", percentage)("zc", zc)("c_s_btn", c_s_btn);
    }
};

// What the garage sells for a car.
struct AddOns {
    std::vector<ShopData> packs, accessories, weapons, blueprint;
    void Describe(engine::Fields& fields) { fields("packs", packs)("accessories", accessories)("weapons", weapons)("blueprint", blueprint); }
};

// The player's progress in a chapter of the story mode.
struct StoryModeChapterData {
    int chapter = 0;       // number of the chapter, from 1
    std::vector<int> data; // stars that the player has earned in each level
    void Describe(engine::Fields& fields) { fields("chapter", chapter)("data", data); }
};

// A blueprint card. Players need the cards of a car model to raise the level of such cars.
struct BluePrintData {
    int _index = 0;    // number of the car model, from 1
    std::string _name; // title of the card
    void Describe(engine::Fields& fields) { fields("i", _index)("n", _name); }
};

struct BaseCrateDataItems {
    std::string pic_url;      // address of the picture
    std::string reward_value; // amount
    std::string reward_type;  // title below the picture, such as "ZC"
    void Describe(engine::Fields& fields) { fields("pic_url", pic_url)("reward_value", reward_value)("reward_type", reward_type); }
};
struct PowerUpData : BaseCrateDataItems {};
struct ResourceData : BaseCrateDataItems {};

// The content of a crate that the player has opened.
struct CrateData {
    std::vector<BluePrintData> blueprint_data;
    std::optional<ResourceData> resource_data; // ZC or LI, or a car
    std::optional<PowerUpData> powerup;        // cards with power-ups
    void Describe(engine::Fields& fields) { fields("blueprint_data", blueprint_data)("resource_data", resource_data)("powerup", powerup); }
};

} // namespace zento
