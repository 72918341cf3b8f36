#pragma once
#include "game/Game.h"

namespace zento {

// Flies from the key that was taken to the box which it opens: its parent.
class KeyTrail : public Component {
public:
    Ref<SceneObject> rotator1, rotator2; // go round the way, for their trails
    float rotatorSpeed = 2;              // scales how far they jump round
    float moveSpeed = 20;                // m/s

    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
