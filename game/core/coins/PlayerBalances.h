#pragma once
#include "game/Game.h"

namespace zento {

// Shows the player's balances of ZC, LI and QP, and keeps them up to date.
class PlayerBalances : public Component {
public:
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void ShowBalances();
    Ref<Label> zc, li, qp;
};

} // namespace zento
