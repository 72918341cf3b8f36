/*
 * Gives three more texts the colour of the caption when the tab is switched or hovered. Each
 * override lets the base class change the objects first and then colours the texts.
 */
#include "game/core/ui/CustomMenuPlayerToggle.h"

#include "engine/ui/Label.h"

namespace zento {

static const RegisterComponent<CustomMenuPlayerToggle> registration("CustomMenuPlayerToggle");

void CustomMenuPlayerToggle::ColourLevel(const Colour& colour) {
    // The same switch guards the caption in ColourText.
    if (!shouldChangeText) return;
    for (const Ref<Label>& label : {levelTxt, levelValTxt, xpTxt})
        if (label) label->SetColour(colour);
}

void CustomMenuPlayerToggle::ToggleGraphicsWhenOnClicked(bool isOn) {
    CustomMenuToggle::ToggleGraphicsWhenOnClicked(isOn);
    ColourLevel(isOn ? pressedColor : defaultColor);
}

void CustomMenuPlayerToggle::ToggleGraphicsWhenHover(bool isOn) {
    CustomMenuToggle::ToggleGraphicsWhenHover(isOn);
    ColourLevel(isOn ? hoveredColor : defaultColor);
}

void CustomMenuPlayerToggle::Describe(Fields& fields) {
    CustomMenuToggle::Describe(fields);
    fields("levelTxt", levelTxt)("levelValTxt", levelValTxt)("xpTxt", xpTxt);
}

} // namespace zento
