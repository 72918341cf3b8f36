/*
 * Pairs the members of the settings, community and help records with the keys under which
 * engine::Fields handles them. A member added to one of these records needs an entry here too, or
 * Fields never sees it.
 */
#include "game/online/records/SettingsRecords.h"

namespace zento {

using engine::Fields;

void ContactUsApi::Describe(Fields& fields) { fields("to", to)("s", s)("b", b); }
// The key "s" is a number here but a text in ContactUsApi; each record has its own keys.
void UserGameSettings::Describe(Fields& fields) { fields("s", s)("m", m)("e_s", e_s)("t_c", t_c)("c_c", c_c); }
void CommentryTexts::Describe(Fields& fields) {
    fields("drift", drift)("airborne", airborne)("high_speed", high_speed)("near_miss", near_miss)("near_miss_police", near_miss_police);
}
void SettingApiContent::Describe(Fields& fields) {
    fields("info", info)("privacy_url", privacy_url)("credits_url", credits_url)("acc_delete", acc_delete);
    fields("contact_us", contact_us)("settings", settings)("commentry", commentry);
}
void CommunityApiContent::Describe(Fields& fields) { fields("content", content)("d_url", d_url)("f_url", f_url)("t_url", t_url)("in_url", in_url); }
void Tutorials::Describe(Fields& fields) { fields("title", title)("url", url)("dur", dur); }
void HelpApiContent::Describe(Fields& fields) { fields("content", content)("tutorials", tutorials); }

} // namespace zento
