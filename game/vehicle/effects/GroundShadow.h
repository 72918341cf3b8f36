#pragma once
#include "game/Game.h"

#include <optional>

namespace zento {

// Keeps the Decal on the same object on the ground while the car above it leans or flies, and fades it with the car's height. The decal is the car's
// shadow or the light of its headlamps.
class GroundShadow : public Component {
public:
    float highest = 2.5f; // height of the car above the ground in m at which the decal disappears

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    struct Ground {
        Vector3 point; // below the middle of the car
        Vector3 normal;
    };
    std::optional<Ground> FindGround(const Transform& car) const;

    float fullAlpha = -1;     // alpha of the decal in the template; -1 before the first frame
    Vector3 positionOnGround; // relative to the point on the ground below the middle of the car
    float originHeight = 0;   // height of the car's origin above the ground while the car stands, in m
};

} // namespace zento
