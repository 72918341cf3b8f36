/*
 * Maps the backend's short keys to the fields of a car. Each record lists its own keys, and
 * CarDetails::Describe joins the records into one tree. A key has a meaning only within its
 * record: "c" is a list of colours in a dynamic paint, a single colour in the body, and the points
 * spent in an upgrade.
 */
#include "game/online/records/CarDetails.h"

namespace zento {

using engine::Fields;

// The parameter has no name because its type alone selects this overload. The array is static so
// that the returned span stays valid after the call.
std::span<const engine::EnumName> NamesOf(Car_Accessory_Or_Weapon_Categories) {
    // The numbers must match the enum. None has no entry, so it has no name in the data.
    static constexpr engine::EnumName names[] = {{1, "c1"}, {2, "c2"}, {3, "c3"}, {4, "c4"}, {5, "c5"}};
    return names;
}

void NumberPlate::Describe(Fields& fields) { fields("v", num_Value)("ut", ut_value)("btn_txt", changeNumBtnTxt)("cs", changeStatus); }
// With two colours, "cst" 3 and "ctd" 1, the paint repeats after 2 * (3 + 1) = 8 seconds.
void Dynamic_CarBodyColor::Describe(Fields& fields) { fields("c", colors)("cst", colorStayTime)("ctd", colorTransistionDelay); }
void CarBody::Describe(Fields& fields) { fields("c_stat", colorStatus)("c", bodyColor)("dynamic", dynamic)("decal", decalID)("surf", surfaceID); }
void WheelRim::Describe(Fields& fields) { fields("c", rimColor)("sty", rimID)("surf", rimSurfaceID)("lin", rimLiningColor); }

void CarMyStats::Describe(Fields& fields) { fields("r_t", totalRaces)("r_w", winRatio); }
void CarEarnings::Describe(Fields& fields) { fields("x", xValue)("y", yValue)("d_ut", displayValue); }
void StatsActionExtends::Describe(Fields& fields) { fields("ut", ut)("days", days); }
void StatsAction::Describe(Fields& fields) { fields("type", type)("btn_txt", btn_txt)("extend", extend); }
void CarStats::Describe(Fields& fields) {
    // "i_d" sets the unit of "r_time": 2 means two days with "Y" and two seconds otherwise. "p_d"
    // arrives as finished text, so changing "p_p" doesn't update it.
    fields("p_p", progressValue)("p_d", progreesDisplayVal)("loan_ut", progressMaxVal)("i_d", inDays)("r_time", remainingtime)("name", name);
    fields("t_e", totalEarnings)("m_e", myEarnings)("s", myStats)("e", carEarnings)("action", carStatsAction);
}

void AttributesValues::Describe(Fields& fields) {
    fields("p", percentage)("v", value)("iv", improvedValue)("cur", gameValue)("min_p", min_percentage)("max_p", max_percentage);
}
// This record adds one level to the data: the filled part of the speed bar is found under "t_s",
// "vis", "p".
void AttributesVisValues::Describe(Fields& fields) { fields("vis", vis); }
void CarAttributes::Describe(Fields& fields) { fields("t_s", top_speedData)("a", acceleration_Data)("h", handling_Data)("b", brake_Data)("wgt", weight); }

void AIPercentage::Describe(Fields& fields) { fields("p", percentage); }
void CarAIMode::Describe(Fields& fields) {
    fields("o_a_a", obstacle_aware_acceleration)("o_s_t", optimal_steer_tracking)("d_c", drift_control);
    fields("r_p_monit", r_p_monitering)("a_c_manage", a_c_management);
}

void CarXp::Describe(Fields& fields) {
    // With "cur_bp" 5 and "max_bp" 20, the matching "p" is 25.
    fields("c_lvl", c_lvl)("p", percentage)("min_bp", min_bp)("cur_bp", cur_bp)("max_bp", max_bp)("zc", zc)("c_s_btn", c_s_btn);
}
void RepairSystem::Describe(Fields& fields) { fields("v", v)("ut", ut)("c_s_btn", c_s_btn); }
void CarRepair::Describe(Fields& fields) { fields("t", tyre_repair)("b", body_repair); }
void UpgradePercentage::Describe(Fields& fields) { fields("c", current)("m", maximum)("p", percentage); }
void CarUpgrade::Describe(Fields& fields) { fields("rp", race_point)("b", body_durabality)("l", luck_factor)("ai", ai_chip)("t", tyre_durabality); }
// "t" is a time here, but stands for the tyres in CarRepair and CarUpgrade.
void BatteryCharge::Describe(Fields& fields) { fields("max_chrg", max_chrg)("cur_chrg", cur_chrg)("t", charge_time); }
void UpgradeStats::Describe(Fields& fields) { fields("id", id)("color", color); }
void UpgrVisualization::Describe(Fields& fields) { fields("ug", ug)("trails", trails)("rim_lights", rim_lights)("led", led); }

void CarDetails::Describe(Fields& fields) {
    // "car_type" also decides the currency of "car_price" below: 1 means ZC and 2 means QP.
    fields("unit_id", unit_id)("unit_status", unit_status)("car_type", tradeable_type)("car_name", car_name)("b_car_name", b_car_name);
    fields("rarity", rarity)("car_price", car_ZC_price)("li_price", car_LI_price)("is_iap", is_iap)("product_id", product_id);
    fields("buy_toast", buy_toast)("car_cat", carCatergory)("car_cat_id", carCatID)("b_car_id", baseCarID);
    fields("n_plate", n_plate)("body", body)("rim", rim)("skirt", sideSkirt)("spoil", spoiler)("rails", roofRail);
    fields("brake_c", brakePadColor)("add_l", addLight)("front_shield", frontShield)("back_shield", backShield)("side_shield", sideShield);
    fields("flames", flames)("invisibility", invisibility)("car_status", car_status);
    fields("stats", stats)("attr", attr)("ai", ai)("repair", repair)("level", level)("upgr", upgr)("charge", charge);
    // "upgr_visualization" is optional, so code that reads it must first check that it has a
    // value. The keys of "accr" are the names from NamesOf: {"c2": 7} mounts accessory 7 in
    // category c2.
    fields("upgr_visualization", upgr_visualization)("purchase_date", purchase_date)("in_lock", in_lock)("accr", accr)("wp_id", wp_id);
}

} // namespace zento
