#pragma once
#include "game/Game.h"

namespace zento {

// Turns its object about the upright axis.
class Rotate : public Component {
public:
    void FirstFrame() override;
    void Frame() override;

private:
    Vector3 angle; // degrees
};

} // namespace zento
