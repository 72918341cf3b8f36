#pragma once
#include "game/Game.h"

namespace zento {

// Rotates its object around the vertical axis.
class Rotate : public Component {
public:
    void FirstFrame() override;
    void Frame() override;

private:
    Vector3 angle; // the object's local rotation in degrees
};

} // namespace zento
