#pragma once
#include "engine/data/Fields.h"

namespace zento {

// How a player has laid out the controls of the race: JSON in the user settings, and on the backend.

struct UIRectData { // of one control
    int id = -1;
    float Size = 1, Alpha = 1;
    float PosX = 0, PosY = 0; // from its place in the layout
    void Describe(engine::Fields& fields) { fields("id", id)("s", Size)("a", Alpha)("x", PosX)("y", PosY); }
};

struct UIRectDataInputModes { // of one layout
    int inputIndex = -1;      // TouchControls
    std::vector<std::shared_ptr<UIRectData>> uIRectDatas;
    void Describe(engine::Fields& fields) { fields("mode", inputIndex)("coords", uIRectDatas); }
};

struct UIRectDataInputUtiltity {
    std::vector<UIRectDataInputModes> uIRectDataInputModes; // by mode
    void Describe(engine::Fields& fields) { fields("controls", uIRectDataInputModes); }

    // What is missing in the text, or makes no sense, gets its default: every control has a rectangle in each mode.
    static UIRectDataInputUtiltity Parse(const std::string& text, const std::vector<int>& controlIds);
    std::string ToText() const;
    std::shared_ptr<UIRectData> Find(int mode, int id) const; // none for unknown ones
};

} // namespace zento
