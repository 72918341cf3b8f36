/*
 * Switches the borders and the text colour of a tab in response to the pointer and lets it bounce
 * after a click. On Android, pressing and releasing control the look; on Windows, entering and
 * leaving do, and a release also resets it. The pointer handlers do nothing while
 * isBtnInteractable is false. OnPointerEnter and OnPointerExit maintain pointerInBtn, which
 * OnPointerUp reads to decide about the bounce.
 */
#include "game/core/ui/ButtonOnHold.h"

#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<ButtonOnHold> registration("ButtonOnHold");

// Without a GameManager, the tab behaves as on Android.
static PlatformTypeEnum Platform() { return GameManager::instance ? GameManager::instance->PlatFormCode : PlatformTypeEnum::Android; }

void ButtonOnHold::Created() { button = object.Get<Button>(); }

void ButtonOnHold::ShowPressed(bool isPressed) {
    if (pressedBorder) pressedBorder->SetActive(isPressed);
    if (defaultBorder) defaultBorder->SetActive(!isPressed);
    if (shouldChangeText && text) text->SetColour(isPressed ? unHoldColor : holdColor);
}

void ButtonOnHold::OnPointerDown(PointerEvent&) {
    if (isBtnInteractable && Platform() == PlatformTypeEnum::Android) ShowPressed(true);
}

void ButtonOnHold::OnPointerUp(PointerEvent&) {
    if (!isBtnInteractable) return;
    // On Windows, the tab loses its pressed look here even if the mouse is still over it, and
    // regains it when the mouse enters again. On other platforms, neither the look nor the sound
    // is triggered.
    if (Platform() == PlatformTypeEnum::Android || Platform() == PlatformTypeEnum::Windows) {
        ShowPressed(false);
        PlaySfx(SoundType::ButtonClick_Light);
    }
    // If the pointer has left the tab before the release, there is no bounce, although the sound
    // above has already been played.
    if (!pointerInBtn || !_Buttton) return;
    constexpr Vector3 bounce{0.1f, 0.1f, 0.1f};
    constexpr float bounceSeconds = 0.2f, elasticity = 0.1f;
    constexpr int vibrato = 10;
    punch.Complete(); // restores the normal size if the last animation is still running
    punch = PunchScale(_Buttton->transform, bounce, bounceSeconds, vibrato, elasticity).InRealTime();
}

void ButtonOnHold::OnPointerEnter(PointerEvent&) {
    if (!isBtnInteractable) return;
    pointerInBtn = true;
    if (Platform() == PlatformTypeEnum::Windows) ShowPressed(true);
}

void ButtonOnHold::OnPointerExit(PointerEvent&) {
    if (!isBtnInteractable) return;
    pointerInBtn = false;
    if (Platform() == PlatformTypeEnum::Windows) ShowPressed(false);
}

void ButtonOnHold::SetButtonInteractable(bool interactable) {
    // Keeps the flag for the handlers, the Button and the two alternative objects in step, so the
    // state should be changed through this function.
    isBtnInteractable = interactable;
    if (!button) button = object.Get<Button>(); // this function may be called before Created
    if (button) button->SetInteractable(interactable);
    if (interactableGo) interactableGo->SetActive(interactable);
    if (nonInteractableGo) nonInteractableGo->SetActive(!interactable);
    // The bytes become fractions of 1: 0xB2 is 178, which gives about 0.70, and 0x3D is 61, which
    // gives about 0.24. This grey is set regardless of shouldChangeText and remains until
    // ShowPressed changes the colour.
    constexpr float light = 0xB2 / 255.0f, dark = 0x3D / 255.0f;
    const float grey = interactable ? light : dark;
    if (text) text->SetColour({grey, grey, grey, 1});
}

void ButtonOnHold::ToggleInteractable() { SetButtonInteractable(!isBtnInteractable); }

void ButtonOnHold::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultBorder", defaultBorder)("pressedBorder", pressedBorder);
    fields("interactableGo", interactableGo)("nonInteractableGo", nonInteractableGo)("_Buttton", _Buttton);
    fields("text", text)("holdColor", holdColor)("unHoldColor", unHoldColor)("shouldChangeText", shouldChangeText);
    fields("isBtnInteractable", isBtnInteractable);
    fields.Operation("SetButtonInteractable", &ButtonOnHold::SetButtonInteractable, this);
    fields.Operation("ToggleInteractable", &ButtonOnHold::ToggleInteractable, this);
}

} // namespace zento
