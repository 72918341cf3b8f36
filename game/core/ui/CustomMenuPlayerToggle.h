#pragma once
#include "game/core/ui/CustomMenuToggle.h"

namespace zento {

// The tab with the player's level and experience points. These texts always have the same colour as the caption.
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
