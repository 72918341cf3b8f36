#pragma once
#include "game/Game.h"

namespace zento {

// Spins its object about its own axes.
class Q_Rotator : public Component {
public:
    Vector3 rotSpeed;     // degrees a second
    Vector3 randVariance; // most that each of them differs by chance

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
};

} // namespace zento
