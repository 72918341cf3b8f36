#pragma once
#include "game/Game.h"

namespace zento {

// Keeps a car's shadow on the ground while the car flies, and fades it with the height. The shadow is the Decal on the same object, which must
// be a child of the car.
class GroundShadow : public Component {
public:
    float highest = 2.5f; // height above the ground in m at which the shadow disappears

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    float fullAlpha = -1; // alpha of the decal in the template; -1 before the first frame
};

} // namespace zento
