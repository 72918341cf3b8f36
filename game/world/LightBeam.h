#pragma once
#include "game/Game.h"

namespace zento {

// A search light that swings through the sky and back.
class LightBeam : public Component {
public:
    float time = 6; // s of each swing

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
