/*
 * Animates the size of rectTransMain on top of the base class: it shrinks to 0.9 on a press, and
 * on release it returns to 1 and bounces if the pointer is still on it. The handlers share one
 * tween, so they stop it before they start another or set the scale themselves.
 */
#include "game/core/ui/CustomButton.h"

#include "engine/ui/UiRect.h"

namespace zento {

static const RegisterComponent<CustomButton> registration("CustomButton");

constexpr float pressSeconds = 0.2f, pressedScale = 0.9f;

void CustomButton::Created() {
    if (!rectTransMain) rectTransMain = UiRect::On(object);
    CustomButtonNormal::Created();
}

void CustomButton::Deactivated() {
    press.Stop();
    // The stopped tween may have left the scale between 0.9 and 1, and the button would be shown
    // again at that size.
    if (rectTransMain) rectTransMain->transform.SetLocalScale(1);
    CustomButtonNormal::Deactivated();
}

void CustomButton::OnPointerDown(PointerEvent& event) {
    if (isInteractable && rectTransMain) {
        press.Stop();
        press = TweenScale(rectTransMain->transform, pressedScale, pressSeconds).InRealTime();
    }
    CustomButtonNormal::OnPointerDown(event);
}

void CustomButton::OnPointerUp(PointerEvent& event) {
    if (isInteractable && rectTransMain) {
        press.Stop();
        // The bounce must start from the normal size, not from the pressed one.
        rectTransMain->transform.SetLocalScale(1);
        if (isPointerEnterOnUI) {
            constexpr Vector3 bounce{0.1f, 0.1f, 0.1f};
            constexpr int vibrato = 10;
            constexpr float elasticity = 0.1f;
            press = PunchScale(rectTransMain->transform, bounce, pressSeconds, vibrato, elasticity).InRealTime();
        }
    }
    CustomButtonNormal::OnPointerUp(event);
}

void CustomButton::OnPointerExit(PointerEvent& event) {
    // isInteractable isn't tested here, so a button that was disabled while pressed still grows
    // back.
    if (rectTransMain) {
        press.Stop();
        press = TweenScale(rectTransMain->transform, 1, pressSeconds).InRealTime();
    }
    CustomButtonNormal::OnPointerExit(event);
}

void CustomButton::Describe(Fields& fields) {
    CustomButtonNormal::Describe(fields);
    fields("rectTransMain", rectTransMain);
}

} // namespace zento
