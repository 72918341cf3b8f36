#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

#include <optional>

namespace engine {

// What becomes of the picture's colours: dark parts go towards one colour and bright ones towards another.
struct ColourLook {
    Colour shadows{0, 0, 0, 1}, lights{1, 1, 1, 1};
    float keepsColours = 0.4f; // 0: only those two are left
    float contribution = 0;    // 0 to 1
    void Describe(Fields& fields);
};

// Changes the picture below the user interface as far as it has weight. The last one that does counts.
class ColourLayer : public Component {
public:
    float weight = 0; // 0 to 1
    std::optional<ColourLook> look;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static ColourLook Current(); // its contribution is as strong as the weight lets it be
    size_t rosterPlace = 0;
    static Roster<ColourLayer> running;
};

} // namespace engine
