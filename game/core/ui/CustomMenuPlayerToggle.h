#pragma once
#include "game/core/ui/CustomMenuToggle.h"

namespace zento {

// Its texts of level and experience take the caption's colour.
class CustomMenuPlayerToggle : public CustomMenuToggle {
public:
    void ToggleGraphicsWhenOnClicked(bool isOn) override;
    void ToggleGraphicsWhenHover(bool isOn) override;
    void Describe(Fields& fields) override;

private:
    void ColourLevel(const Colour& colour);
    Ref<Label> levelTxt, levelValTxt, xpTxt;
};

} // namespace zento
