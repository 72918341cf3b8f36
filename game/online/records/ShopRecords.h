#pragma once
#include "engine/data/Fields.h"
#include "game/online/records/CarDetails.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace zento {

// Texts on the card of a weapon.
struct Features {
    std::string rof, dpr, a_c, r_t, a, aoe, rarity;
    void Describe(engine::Fields& fields);
};

struct ShopData {
    std::string product_id, img, desc, sub_desc;
    int type = 0; // 1 and 4: for watching an advertisement, 2: for game currency, 3: for money
    std::string offer_txt;
    int in_equip = 0;
    std::string btn_txt;
    int btn_status = 0;
    std::string btn_icon;  // "ZC", "LI" or "QP"
    std::string purchased; // "N": not yet
    int wp_id = 0;
    std::map<Car_Accessory_Or_Weapon_Categories, int> accr;
    std::string c_name;
    int count = 0, id = 0;
    std::optional<Features> features;
    void Describe(engine::Fields& fields);
};

struct ShopTTime {
    std::string i_d; // "Y": days
    std::string r_time;
    void Describe(engine::Fields& fields);
};

// A section of the shop.
struct Shop {
    int id = 0;
    std::string menu_title, card_title;
    std::string layout_type; // "LIST", "BANNER", "GRID", "EXCHANGE", "CREATOR_CODE" or "HORIZONTAL"
    ShopTTime time;
    std::string c_s_time, c_s_title; // "Y": shown
    std::vector<ShopData> data;
    std::string earned_qp, marketPlace_qp, note;
    void Describe(engine::Fields& fields);
};

} // namespace zento
