#include "game/core/ui/CustomToggle.h"

#include "engine/ui/Toggle.h"
#include "game/core/audio/ClickSound.h"

namespace zento {

static const RegisterComponent<CustomToggle> registration("CustomToggle");

void CustomToggle::Created() {
    CustomUISelectable::Created();
    Listen();
    if (!isInteractable) SetInteractable(false); // as authored
}

void CustomToggle::Activated() {
    CustomUISelectable::Activated();
    // Going inactive switched the hover graphics off, and with them the look of being on.
    if (onEnableSetOn || isInteractable) SetOnWithoutNotify(onEnableSetOn || isOn());
}

// Whoever sets it may do so before it was ever active.
void CustomToggle::Listen() {
    if (!toggle) toggle = object.Get<Toggle>();
    if (toggle && !std::exchange(isListening, true)) toggle->changed.Add(this, [this](bool isOn) { OnValueChanged(isOn); });
}

bool CustomToggle::isOn() const {
    const Toggle* found = toggle ? toggle.Get() : object.Get<Toggle>();
    return found && found->IsOn();
}

void CustomToggle::SetIsOn(bool isOn) {
    Listen();
    if (toggle) toggle->SetOn(isOn);
}

void CustomToggle::SetOnWithoutNotify(bool isOn, bool onlyHighlight) {
    if (!onlyHighlight) {
        isSelectedUI = isOn;
        Listen();
        if (toggle) toggle->SetOnWithoutNotify(isOn);
        if (isOn && toggle && toggle->Group()) SwitchOthersOff(*toggle->Group());
    }
    ToggleGraphicsWhenOnClicked(isOn);
}

// Their engine toggles went off silently, too.
void CustomToggle::SwitchOthersOff(const ToggleGroup& group) {
    for (const Toggle* member : group.Members())
        if (auto* other = member->object.Get<CustomToggle>(); other && other != this && other->isSelectedUI) {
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
    Listen();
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
