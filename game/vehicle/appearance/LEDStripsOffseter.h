#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Makes the lights of an LED strip run along the strip. Scrolls the texture of the strip for this.
class LEDStripsOffseter : public Component {
public:
    float offsetX = 0;        // current texture offset; 1 is the whole length of the texture
    float offsetValue = 0.8f; // change of the offset per second

    void Frame() override;
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("offsetValue", offsetValue);
    }
};

} // namespace zento
