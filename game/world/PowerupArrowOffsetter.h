#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Lets the arrows on a pad run on step by step.
class PowerupArrowOffsetter : public Component {
public:
    float offsetX = 0, offsetValue = 1.15f; // of the texture; of each step
    float timeDelay = 0.2f;                 // s from step to step

    void UpdateMethod();

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override { UpdateMethod(); }

private:
    std::shared_ptr<Material> material; // the arrow's own
    float timer = 0;
};

} // namespace zento
