#pragma once
#include "game/Game.h"

namespace zento {

// Swings the beam of a searchlight back and forth across the sky.
class LightBeam : public Component {
public:
    float time = 6; // seconds; duration of a swing in one direction

    void Describe(Fields& fields) override;
    void FirstFrame() override;
};

} // namespace zento
