#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Lets the lights of a strip run along it.
class LEDStripsOffseter : public Component {
public:
    float offsetX = 0, offsetValue = 0.8f; // of the texture; lengths of it a second
    void Frame() override;
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("offsetValue", offsetValue);
    }
};

} // namespace zento
