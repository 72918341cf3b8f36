#pragma once
#include "game/Game.h"

namespace zento {

// The pointer of the spin wheel: each peg pushes it aside, and it ticks when it snaps back. It hangs from its pivot.
class ArrowSound : public Component {
public:
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override; // the wheel has turned
    void Describe(Fields& fields) override;

private:
    Ref<Transform> wheel;
    int pegs = 24;
    float push = 24;     // degrees, the furthest
    int passed = 0;      // the peg that went by last
    double nextTick = 0; // real seconds
};

} // namespace zento
