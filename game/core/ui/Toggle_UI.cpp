/*
 * Plays a click sound and recolours a graphic when a toggle changes, and passes the switching on
 * to an action with an index.
 */
#include "game/core/ui/Toggle_UI.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Toggle.h"
#include "game/core/audio/ClickSound.h"

namespace zento {

static const RegisterComponent<Toggle_UI> registration("Toggle_UI");

void Toggle_UI::Created() {
    if (!_toggle) _toggle = object.Get<Toggle>();
    if (_toggle) _toggle->changed.Add(this, &Toggle_UI::ChangeGraphicColor2);
}

void Toggle_UI::ChangeGraphicColor2(bool isON) {
    PlayClickSound(SoundType::ButtonClick_Light);
    if (_graphic) _graphic->SetColour(isON ? highLightColor : defaultColor);
}

void Toggle_UI::AddListener(std::function<void(int)> action, int index) {
    if (!_toggle) _toggle = object.Get<Toggle>();
    if (!_toggle) return;
    // Clearing also drops the handler that Created() added. Without adding it again, the click
    // sound and the colour change would stop.
    _toggle->changed.Clear();
    _toggle->changed.Add(this, &Toggle_UI::ChangeGraphicColor2);
    _toggle->changed.Add(this, [action = std::move(action), index](bool isON) {
        // An empty action is ignored, and so is switching off: with index 2, only switching on
        // calls action(2).
        if (isON && action) action(index);
    });
}

// A missing toggle counts as off.
bool Toggle_UI::isOn() const { return _toggle && _toggle->IsOn(); }

void Toggle_UI::SetIsOn(bool isOn) {
    if (_toggle) _toggle->SetOn(isOn);
}

void Toggle_UI::SetIsOnWithoutNotify(bool isOn) {
    if (_toggle) _toggle->SetOnWithoutNotify(isOn);
}

void Toggle_UI::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_graphic", _graphic)("defaultColor", defaultColor)("highLightColor", highLightColor)("_toggle", _toggle);
    fields.Operation("ChangeGraphicColor2", &Toggle_UI::ChangeGraphicColor2, this);
}

} // namespace zento
