#pragma once
#include "engine/data/Fields.h"

namespace zento {

// What the player owns of the three currencies ZC, LI and QP. Most replies of the backend contain it.
struct CoinsBalance {
    float zc_balance = 0;
    float li_balance = 0;
    float qp_balance = 0; // sum of `g_qp` and `m_qp`
    float g_qp = 0;       // QP earned in the game
    float m_qp = 0;       // QP on the marketplace
    void Describe(engine::Fields& fields);
};

} // namespace zento
