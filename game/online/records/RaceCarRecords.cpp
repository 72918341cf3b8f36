/*
 * Describes a racer's car as a tree of records. Car_Details holds Attr, whose four parts each
 * contain a full Phy, so the keys of Phy occur four times per car and only the path tells them
 * apart, such as "attr", "a", "phy", "cur_accl".
 */
#include "game/online/records/RaceCarRecords.h"

namespace zento {

using engine::Fields;

void Phy::Describe(Fields& fields) {
    fields("min_rpm", min_rpm)("max_rpm", max_rpm)("cur_rpm", cur_rpm);
    fields("min_t_s", min_t_s)("max_t_s", max_t_s)("cur_t_s", cur_t_s);
    fields("min_accl", min_accl)("max_accl", max_accl)("cur_accl", cur_accl);
    fields("min_s", min_s)("max_s", max_s)("cur_s", cur_s);
    fields("min_n_d_fev", min_n_d_fev)("max_n_d_fev", max_n_d_fev)("cur_n_d_fev", cur_n_d_fev);
    fields("min_d_fev", min_d_fev)("max_d_fev", max_d_fev)("cur_d_fev", cur_d_fev);
    fields("min_b_p", min_b_p)("max_b_p", max_b_p)("cur_b_p", cur_b_p);
}

// CarDetails reads the JSON text made from these keys, so a key changed here must change there
// too.
void Car_Details::Describe(Fields& fields) {
    fields("unit_id", unit_id)("car_type", car_type)("car_name", car_name)("car_cat", car_cat)("car_cat_id", car_cat_id);
    fields("b_car_id", b_car_id)("rarity", rarity)("races_held", races_held)("n_plate", n_plate)("body", body)("rim", rim);
    fields("skirt", skirt)("spoil", spoil)("rails", rails)("brake_c", brake_c)("add_l", add_l)("attr", attr)("repair", repair);
    fields("upgr_visualization", upgr_visualization)("accr", accr)("wp_id", wp_id);
    fields("front_shield", front_shield)("back_shield", back_shield)("side_shield", side_shield);
    fields("flames", flames)("invisibility", invisibility);
}

} // namespace zento
