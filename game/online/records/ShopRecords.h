#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/CarDetails.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace zento {

// What the card of a weapon says about the weapon. All values are texts for the player.
struct Features {
    std::string rof; // rate of fire
    std::string dpr; // damage of each shot
    std::string a_c; // ammunition
    std::string r_t; // reload time
    std::string a;   // accuracy
    std::string aoe; // area of effect
    std::string rarity;
    void Describe(engine::Fields& fields);
};

// Something that the shop or the garage sells.
struct ShopData {
    std::string product_id;
    std::string img;                                        // address of the picture
    std::string desc;                                       // title
    std::string sub_desc;                                   // text below the title
    int type = 0;                                           // how to get it: 1 and 4 by watching an advertisement, 2 for ZC, LI or QP, 3 for real money
    std::string offer_txt;                                  // text of the ribbon for special offers; empty if there is none
    int in_equip = 0;                                       // 1: mounted on the selected car
    std::string btn_txt;                                    // text of the button, usually the price
    int btn_status = 0;                                     // 0: can't be bought now
    std::string btn_icon;                                   // currency of the price: "ZC", "LI" or "QP"
    std::string purchased;                                  // "N": the player hasn't bought it yet
    int wp_id = 0;                                          // ID of the weapon; 0 if the product isn't a weapon
    std::map<Car_Accessory_Or_Weapon_Categories, int> accr; // ID of the accessory, by its category; empty if the product isn't an accessory
    std::string c_name;                                     // for a blueprint card: title of the card
    int count = 0;                                          // number of items that the player has
    int id = 0;                                             // for a blueprint card: number of the car model
    std::optional<Features> features;                       // only set for weapons
    void Describe(engine::Fields& fields);
};

struct ShopTTime {
    std::string i_d;    // "N": `r_time` is in seconds; otherwise it is a text
    std::string r_time; // time until the section changes
    void Describe(engine::Fields& fields);
};

// A section of the shop.
struct Shop {
    int id = 0;
    std::string menu_title;  // not used
    std::string card_title;  // title of the section
    std::string layout_type; // panel that shows the section: "LIST", "BANNER", "GRID", "EXCHANGE", "CREATOR_CODE" or "HORIZONTAL"
    ShopTTime time;
    std::string c_s_time;  // "Y": shows `time`
    std::string c_s_title; // "Y": the section has a tab
    std::vector<ShopData> data;
    std::string earned_qp, marketPlace_qp, note; // not used
    void Describe(engine::Fields& fields);
};

} // namespace zento
