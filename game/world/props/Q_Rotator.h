#pragma once
#include "game/Game.h"

namespace zento {

// Rotates its object around the object's own axes.
class Q_Rotator : public Component {
public:
    Vector3 rotSpeed;     // degrees per second around each axis
    Vector3 randVariance; // degrees per second; the speed around each axis changes once by a random amount up to this value

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
};

} // namespace zento
