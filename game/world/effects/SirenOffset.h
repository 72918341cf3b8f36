#pragma once
#include "game/Game.h"

namespace zento {

// Makes the lights of a police car flash. The texture of the lights has two halves, which are shown in turn.
class SirenOffset : public Component {
public:
    float offsetX = 0; // current texture offset: 0 or 0.5
    void Activated() override { StartRoutine(Flash()); }

private:
    Routine Flash();
};

} // namespace zento
