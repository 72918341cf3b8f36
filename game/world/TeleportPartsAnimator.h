#pragma once
#include "game/Game.h"

namespace zento {

// A part of a portal that grows and shrinks again and again.
class TeleportPartsAnimator : public Component {
public:
    Vector3 MaxScale{1.2f, 1.2f, 1.2f};
    float speed = 1; // s from one size to the other

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
