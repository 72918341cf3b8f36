/*
 * Pairs five balances with reply keys that are spelled like the members.
 */
#include "game/online/records/CoinsBalance.h"

namespace zento {

void CoinsBalance::Describe(engine::Fields& fields) {
    fields("zc_balance", zc_balance)("li_balance", li_balance)("qp_balance", qp_balance)("g_qp", g_qp)("m_qp", m_qp);
}

} // namespace zento
