/*
 * Pairs the members of the main menu's records with the short keys of the backend's reply. UTour
 * nests two records, TTime under "t_time" and MultiplayerRaceDetails under "rd", which describe
 * their own fields.
 */
#include "game/online/records/DashboardRecords.h"

namespace zento {

using engine::Fields;

void FreeCoinsReward::Describe(Fields& fields) { fields("product_id", product_id)("group_id", group_id)("value", value)("type", type); }
// The keys differ from the member names, so renaming a member leaves the format unchanged.
void AlertsData::Describe(Fields& fields) { fields("i", inbox)("m", missions)("r", referral)("s", spinWheel); }
void StaticApiDataVersion::Describe(Fields& fields) { fields("s", settingsVersion)("h", helpVersion)("c", communityVersion); }
void GameTips::Describe(Fields& fields) { fields("title", title)("desc", desc); }
void TTime::Describe(Fields& fields) { fields("i_d", i_d)("txt", txt)("r_time", r_time)("s_time", s_time)("e_time", e_time); }
void UTour::Describe(Fields& fields) {
    fields("event_id", event_id)("reg", reg)("race_mode", race_mode)("t_img", t_img)("title", title)("t_title", t_title);
    fields("t_status", t_status)("t_time", t_time)("rd", rd);
}

} // namespace zento
