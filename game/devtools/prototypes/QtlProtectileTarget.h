#pragma once
#include "game/Game.h"

namespace zento {

// The target of a QtlProjectiler. The component that moves the target must also set its velocity.
class QtlProtectileTarget : public Component {
public:
    Ref<Transform> aimPos; // the projectiles are aimed at this point
    Vector3 velocity;      // m/s

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("aimPos", aimPos)("velocity", velocity);
    }
};

} // namespace zento
