/*
 * Pairs each member of ResultEachPlayerData with the key that stands for it in the server's
 * message.
 */
#include "game/multiplayer/RaceRecords.h"

namespace zento {

// A new member needs its own pair here, or it is left out of the described fields. The key strings
// belong to the message format, so renaming a member must leave its key unchanged.
void ResultEachPlayerData::Describe(engine::Fields& fields) {
    fields("lr", lr)("pi", pi)("pic_url", pic_url)("jo", jo)("n", n)("r", r)("ft", ft)("tt", tt)("s", s)("t", t);
    fields("l", l)("cl", cl)("pl", pl)("ln", ln)("w", w)("wr", wr)("dp", dp)("np", np)("ap", ap);
    fields("xpp", xpp)("rrp", rrp)("xp", xp)("mxp", mxp)("pmxp", pmxp)("pmixp", pmixp)("rr", rr);
    fields("zc", zc)("e_zc", e_zc)("qp", qp)("e_qp", e_qp)("is_nft", is_nft)("batch_id", batch_id)("a_car_type", a_car_type);
    fields("car_l", car_l)("car_c_xp", car_c_xp)("car_max_xp", car_max_xp)("car_min_xp", car_min_xp)("car_max_l", car_max_l);
    fields("e_car_xp", e_car_xp)("t_rp", t_rp)("b_rp", b_rp)("c_cr", c_cr)("isreported", isreported)("c_s", c_s);
    fields("user_id", user_id)("is_b", is_b)("b_p_cards", b_p_cards);
}

} // namespace zento
