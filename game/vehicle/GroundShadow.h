#pragma once
#include "game/Game.h"

namespace zento {

// The shadow right under a car, beside a Decal and below the car's object. It stays on the ground and fades while the car flies.
class GroundShadow : public Component {
public:
    float highest = 2.5f; // m above the ground: from there on nothing is left of it

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    float strength = -1; // the decal's own alpha
};

} // namespace zento
