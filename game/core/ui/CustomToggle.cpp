#include "game/core/ui/CustomToggle.h"

#include "engine/ui/Toggle.h"
#include "game/core/audio/ClickSound.h"

namespace zento {

static const RegisterComponent<CustomToggle> registration("CustomToggle");

void CustomToggle::Created() {
    CustomUISelectable::Created();
    ConnectToggle();
    if (!isInteractable) SetInteractable(false); // shows the disabled look if the template disables the toggle
}

void CustomToggle::Activated() {
    CustomUISelectable::Activated();
    // Deactivated has given the toggle its default look, even if the toggle is on. Restore the right look.
    if (onEnableSetOn || isInteractable) SetOnWithoutNotify(onEnableSetOn || isOn());
}

// Finds the engine's toggle and listens to it. The functions that change the toggle call this, too, because they may run before Created.
void CustomToggle::ConnectToggle() {
    if (!toggle) toggle = object.Get<Toggle>();
    if (!toggle || isConnected) return;
    isConnected = true;
    toggle->changed.Add(this, [this](bool isOn) { OnValueChanged(isOn); });
}

bool CustomToggle::isOn() const {
    const Toggle* engineToggle = toggle ? toggle.Get() : object.Get<Toggle>();
    return engineToggle && engineToggle->IsOn();
}

void CustomToggle::SetIsOn(bool isOn) {
    ConnectToggle();
    if (toggle) toggle->SetOn(isOn);
}

void CustomToggle::SetOnWithoutNotify(bool isOn, bool onlyHighlight) {
    if (!onlyHighlight) {
        isSelectedUI = isOn;
        ConnectToggle();
        if (toggle) toggle->SetOnWithoutNotify(isOn);
        if (isOn && toggle && toggle->Group()) DeselectOtherToggles(*toggle->Group());
    }
    ToggleGraphicsWhenOnClicked(isOn);
}

// The group has switched its other toggles off without an event, so they still look as if they were on.
void CustomToggle::DeselectOtherToggles(const ToggleGroup& group) {
    for (const Toggle* member : group.Members()) {
        auto* other = member->object.Get<CustomToggle>();
        if (!other || other == this || !other->isSelectedUI) continue;
        other->isSelectedUI = false;
        other->ToggleGraphicsWhenOnClicked(false);
    }
}

void CustomToggle::OnGlobalCoolDownAction(bool isFree) {
    if (toggle) toggle->SetInteractable(isFree && isInteractable);
    if (isInteractable && !isSelectedUI && isPointerEnterOnUI) {
        isPointerEnterOnUI = false;
        ToggleGraphicsWhenHover(false);
    }
}

void CustomToggle::SetInteractable(bool interactable) {
    ConnectToggle();
    if (toggle) toggle->SetInteractable(interactable);
    CustomUISelectable::SetInteractable(interactable);
    if (interactable && isOn()) ToggleGraphicsWhenOnClicked(true);
}

void CustomToggle::OnValueChanged(bool isOn) {
    if (isOn) {
        if (canPlayDefaultAudio) PlayClickSound(SoundType::PopupOpen);
        if (CoolDownTimer* coolDown = SharedCoolDown()) coolDown->StartCoolDown();
    }
    isSelectedUI = isOn;
    ToggleGraphicsWhenOnClicked(isOn);
    onValueChanged.Raise(isOn);
}

void CustomToggle::Describe(Fields& fields) {
    CustomUISelectable::Describe(fields);
    fields("onEnableSetOn", onEnableSetOn)("toggle", toggle)("onValueChanged", onValueChanged);
    fields.Operation("SetIsOn", &CustomToggle::SetIsOn, this);
}

} // namespace zento
