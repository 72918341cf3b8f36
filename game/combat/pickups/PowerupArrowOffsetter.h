#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Moves the arrows on a boost or drag pad step by step. Changes the offset of their texture for this.
class PowerupArrowOffsetter : public Component {
public:
    float offsetX = 0;         // current texture offset
    float offsetValue = 1.15f; // change of the offset in each step
    float timeDelay = 0.2f;    // seconds between two steps

    void UpdateMethod();

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override { UpdateMethod(); }

private:
    std::shared_ptr<Material> material; // only used by this object
    float timer = 0;                    // seconds since the last step
};

} // namespace zento
