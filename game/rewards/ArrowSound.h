#pragma once
#include "game/Game.h"

namespace zento {

// The pointer of the spin wheel. Each peg on the wheel pushes the pointer aside. When the pointer snaps back, it makes a ticking sound.
class ArrowSound : public Component {
public:
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override; // runs after the wheel has turned
    void Describe(Fields& fields) override;

private:
    Ref<Transform> wheel;
    int pegs = 24;       // number of pegs on the wheel
    float push = 24;     // degrees; how far a peg pushes the pointer
    int lastPeg = 0;     // number of the last peg that went past the pointer
    double nextTick = 0; // earliest time of the next sound, in real seconds
};

} // namespace zento
