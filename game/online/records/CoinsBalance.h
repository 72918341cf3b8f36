#pragma once
#include "engine/data/Fields.h"

namespace zento {

// The balances that any reply may carry.
struct CoinsBalance {
    float zc_balance = 0, li_balance = 0, qp_balance = 0;
    float g_qp = 0; // QP earned in the game
    float m_qp = 0; // QP held on the marketplace
    void Describe(engine::Fields& fields);
};

} // namespace zento
