#pragma once
#include "game/Game.h"

namespace zento {

// Shows the two halves of a picture by turns: the lights of a siren.
class SirenOffset : public Component {
public:
    float offsetX = 0; // of the picture
    void Activated() override { StartRoutine(Flash()); }

private:
    Routine Flash();
};

} // namespace zento
