#pragma once
#include "game/Game.h"

namespace zento {

// Makes a part of a teleport's portal grow and shrink again and again.
class TeleportPartsAnimator : public Component {
public:
    Vector3 MaxScale{1.2f, 1.2f, 1.2f};
    float speed = 1; // seconds from the smallest to the largest size

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
