/*
 * Turns clicks of the engine's button into onClick events, limited by the shared cool-down.
 * Created subscribes to the button, and OnClick then checks the cool-down, changes the look or the
 * latch, raises the event and plays the sound, in this order. Without a game manager there is no
 * cool-down, and each click passes.
 */
#include "game/core/ui/CustomButtonNormal.h"

#include "engine/ui/Selectable.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<CustomButtonNormal> registration("CustomButtonNormal");

void CustomButtonNormal::Created() {
    CustomUISelectable::Created();
    if (!button) button = object.Get<Button>();
    if (button) button->clicked.Add(this, [this] { OnClick(); });
    if (!isInteractable) SetInteractable(false); // shows the disabled look if the template disables the button
}

void CustomButtonNormal::Activated() {
    CustomUISelectable::Activated();
    // Ends the latch that OnClick sets for a selectable button.
    isSelectedUI = false;
}

void CustomButtonNormal::OnGlobalCoolDownAction(bool isFree) {
    // The end of a cool-down must not enable a button that SetInteractable has disabled.
    if (button) button->SetInteractable(isFree && isInteractable);
}

void CustomButtonNormal::SetInteractable(bool interactable) {
    if (!button) button = object.Get<Button>(); // this function may be called before Created
    if (button) button->SetInteractable(interactable);
    CustomUISelectable::SetInteractable(interactable);
}

void CustomButtonNormal::OnClick() {
    if (CoolDownTimer* coolDown = SharedCoolDown()) {
        if (!coolDown->IsCoolDownComplete()) return;
        // Started before the event, so that listeners already find the cool-down running.
        coolDown->StartCoolDown();
    }
    if (isButtonSelectable) isSelectedUI = true;
    else ToggleGraphicsWhenOnClicked(true);
    onClick.Raise();
    if (canPlayDefaultAudio) PlaySfx(SoundType::ButtonClick_Light);
}

void CustomButtonNormal::Describe(Fields& fields) {
    CustomUISelectable::Describe(fields);
    fields("isButtonSelectable", isButtonSelectable)("button", button)("onClick", onClick);
}

} // namespace zento
