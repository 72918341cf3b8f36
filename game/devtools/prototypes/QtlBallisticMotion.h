#pragma once
#include "game/Game.h"

namespace zento {

// A projectile that flies on an arc and is destroyed when it reaches its target. It has no RigidBody: each step is calculated from its last
// two positions.
class QtlBallisticMotion : public Component {
public:
    Vector3 targetPos;
    Vector3 lastPos;      // position before the last step
    Vector3 impulse;      // m/s; added to the velocity in the next step
    float gravity = 9.8f; // m/s²

    void Initialize(Vector3 position, Vector3 target, float newGravity);
    void AddImpulse(Vector3 velocityChange) { impulse = impulse + velocityChange; }
    void FixedStep() override;
};

} // namespace zento
