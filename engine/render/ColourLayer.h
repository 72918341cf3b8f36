#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

#include <optional>

namespace engine {

// Colour grading with two colours. Dark parts of the image move towards one colour, and bright parts towards the other.
struct ColourLook {
    Colour shadows{0, 0, 0, 1}; // colour for dark parts
    Colour lights{1, 1, 1, 1};  // colour for bright parts
    float keepsColours = 0.4f;  // share of the original colours that remains, from 0 to 1
    float contribution = 0;     // strength of the effect, from 0 to 1
    void Describe(Fields& fields);
};

// Applies colour grading to the 3D image. The user interface keeps its colours. If several layers have a weight above 0, only
// one of them is used, usually the one that was activated last.
class ColourLayer : public Component {
public:
    float weight = 0; // multiplies the contribution of the look, from 0 to 1
    std::optional<ColourLook> look;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static ColourLook Current(); // returns the look that the renderer applies; its contribution already includes the weight
    size_t rosterIndex = 0;
    static Roster<ColourLayer> running;
};

} // namespace engine
