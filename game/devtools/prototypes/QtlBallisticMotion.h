#pragma once
#include "game/Game.h"

namespace zento {

// A projectile that flies by its last two places, and ends at its target.
class QtlBallisticMotion : public Component {
public:
    Vector3 targetPos, lastPos;
    Vector3 impulse; // m/s, taken up by the next step
    float gravity = 9.8f;

    void Initialize(Vector3 position, Vector3 target, float newGravity);
    void AddImpulse(Vector3 added) { impulse = impulse + added; }
    void FixedStep() override;
};

} // namespace zento
