#pragma once
#include "engine/data/Fields.h"

namespace zento {

// The player's own layouts of the touch controls in a race. They are stored as JSON in the user settings and on the backend.

// The position and look of one control.
struct UIRectData {
    int id = -1;
    float Size = 1, Alpha = 1;
    float PosX = 0, PosY = 0; // distance from the control's default position
    void Describe(engine::Fields& fields) { fields("id", id)("s", Size)("a", Alpha)("x", PosX)("y", PosY); }
};

// The layout for one way of steering.
struct UIRectDataInputModes {
    int inputIndex = -1; // TouchControls value
    std::vector<std::shared_ptr<UIRectData>> uIRectDatas;
    void Describe(engine::Fields& fields) { fields("mode", inputIndex)("coords", uIRectDatas); }
};

struct UIRectDataInputUtiltity {
    std::vector<UIRectDataInputModes> uIRectDataInputModes; // one entry for each TouchControls value
    void Describe(engine::Fields& fields) { fields("controls", uIRectDataInputModes); }

    // Reads the layouts from JSON. Missing and invalid values are replaced by defaults, so each control has an entry in each layout.
    static UIRectDataInputUtiltity Parse(const std::string& text, const std::vector<int>& controlIds);
    std::string ToText() const;
    std::shared_ptr<UIRectData> Find(int mode, int id) const; // returns null if there is no such entry
};

} // namespace zento
