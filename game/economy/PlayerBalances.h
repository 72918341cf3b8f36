#pragma once
#include "game/Game.h"

namespace zento {

// What the player has, wherever it is shown.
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
