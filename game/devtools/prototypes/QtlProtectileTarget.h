#pragma once
#include "game/Game.h"

namespace zento {

// What a QtlProjectiler aims at. Whoever moves it says how fast.
class QtlProtectileTarget : public Component {
public:
    Ref<Transform> aimPos;
    Vector3 velocity; // m/s

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("aimPos", aimPos)("velocity", velocity);
    }
};

} // namespace zento
