/*
 * Fades, scales and turns the parts of the nitrous button and switches whether it can be pressed.
 * The start and the end of a use trigger the fades and the change of size, while each report of
 * the tank's value turns the circles or switches the button on or off. The interactable state of
 * the canvas group also serves as memory: it tells whether the ready look has already been
 * started, so that the fades aren't restarted at each report.
 */
#include "game/race/NitrousButtonBehaviour.h"

#include "engine/ui/UiTweens.h"
#include "game/vehicle/CarNitrous.h"

namespace zento {

static const RegisterComponent<NitrousButtonBehaviour> nitrousButtonBehaviour("NitrousButtonBehaviour");

void NitrousButtonBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nitrousIcon", nitrousIcon)("innerCircle", innerCircle)("middleCircle", middleCircle)("outerCircle", outerCircle);
    fields("canvasGroup", canvasGroup)("scaled", scaled)("defaultStateAlphaValue", defaultStateAlphaValue)("inUseStateAlphaValue", inUseStateAlphaValue);
    fields("circlesRotationSpeed", circlesRotationSpeed)("inUseCirclesRotationSpeed", inUseCirclesRotationSpeed);
    fields("tweenDuration", tweenDuration)("nitrousIconExtraAlpha", nitrousIconExtraAlpha);
}

void NitrousButtonBehaviour::Activated() {
    CarNitrous::nitrousUsage.Add(this, &NitrousButtonBehaviour::NitrousUsage);
    CarNitrous::nitrousValueLeft.Add(this, &NitrousButtonBehaviour::NitrousValueLeft);
    // Grow() multiplies this stored scale instead of the current one, so repeated uses don't add
    // up.
    localScale = scaled->transform.LocalScale();
    ShowReady();
}
void NitrousButtonBehaviour::Deactivated() {
    CarNitrous::nitrousUsage.Remove(this);
    CarNitrous::nitrousValueLeft.Remove(this);
    look.Stop();
    growth.Stop();
    // Without this, a button deactivated during a use would keep its larger size, and the next
    // Activated() would store that as the normal one.
    scaled->transform.SetLocalScale(localScale);
}

void NitrousButtonBehaviour::Fade(float icon, float middle, float others) {
    look.Stop();
    look = TweenSequence(this);
    // Everything is inserted at time 0, so the four parts fade together.
    look.Insert(0, TweenAlpha(*nitrousIcon, icon, tweenDuration)).Insert(0, TweenAlpha(*middleCircle, middle, tweenDuration));
    look.Insert(0, TweenAlpha(*outerCircle, others, tweenDuration)).Insert(0, TweenAlpha(*innerCircle, others, tweenDuration));
}
void NitrousButtonBehaviour::ShowReady() { Fade(defaultStateAlphaValue + nitrousIconExtraAlpha, defaultStateAlphaValue, defaultStateAlphaValue); }

void NitrousButtonBehaviour::Grow(float factor) {
    growth.Stop();
    growth = TweenScale(scaled->transform, localScale * factor, tweenDuration);
}

void NitrousButtonBehaviour::TurnCircles(float degreesPerSecond) {
    outerCircle->transform.Rotate({0, 0, degreesPerSecond * Time::Delta()});
    innerCircle->transform.Rotate({0, 0, -degreesPerSecond * Time::Delta()});
}

void NitrousButtonBehaviour::NitrousUsage(int type) {
    currentNitrousType = type;
    // Also set at the end of a use, so that the next value report finds the button pressable. With
    // a full bar left, it then only turns the circles; with less, it fades them out and disables
    // the button.
    canvasGroup->SetInteractable(true);
    if (type != 0) Fade(inUseStateAlphaValue, inUseStateAlphaValue, inUseStateAlphaValue);
    else ShowReady();
    Grow(type != 0 ? 1.1f : 1);
}

void NitrousButtonBehaviour::NitrousValueLeft(float value, int type) {
    constexpr float oneBar = 30;
    const bool canPress = canvasGroup->IsInteractable();
    if (type != 0) {
        TurnCircles(inUseCirclesRotationSpeed);
        canvasGroup->SetInteractable(false);
    } else if (value >= oneBar) {
        // Already shown as ready, so only the circles turn; another ShowReady() would restart the
        // fade.
        if (canPress) return TurnCircles(circlesRotationSpeed);
        ShowReady();
        canvasGroup->SetInteractable(true);
    } else if (canPress || outerCircle->GetAlpha() == defaultStateAlphaValue) {
        Fade(defaultStateAlphaValue, defaultStateAlphaValue, 0);
        canvasGroup->SetInteractable(false);
    }
}

} // namespace zento
