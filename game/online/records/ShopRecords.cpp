/*
 * Pairs the members of a shop section, its products and their weapon features with their keys,
 * from Shop down through ShopData to Features.
 */
#include "game/online/records/ShopRecords.h"

namespace zento {

using engine::Fields;

void Features::Describe(Fields& fields) { fields("rof", rof)("dpr", dpr)("a_c", a_c)("r_t", r_t)("a", a)("aoe", aoe)("rarity", rarity); }
void ShopData::Describe(Fields& fields) {
    fields("product_id", product_id)("img", img)("desc", desc)("sub_desc", sub_desc)("type", type)("offer_txt", offer_txt);
    fields("in_equip", in_equip)("btn_txt", btn_txt)("btn_status", btn_status)("btn_icon", btn_icon)("purchased", purchased);
    // `features` has no value unless the product is a weapon, so check it before reading.
    fields("wp_id", wp_id)("accr", accr)("c_name", c_name)("count", count)("id", id)("features", features);
}
// `r_time` is a text even when it holds seconds: with "N", "90" means 90 seconds.
void ShopTTime::Describe(Fields& fields) { fields("i_d", i_d)("r_time", r_time); }
void Shop::Describe(Fields& fields) {
    fields("id", id)("menu_title", menu_title)("card_title", card_title)("layout_type", layout_type)("time", time);
    fields("c_s_time", c_s_time)("c_s_title", c_s_title)("data", data);
    fields("earned_qp", earned_qp)("marketPlace_qp", marketPlace_qp)("note", note);
}

} // namespace zento
