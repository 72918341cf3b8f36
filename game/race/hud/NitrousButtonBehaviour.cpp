/*
 * Controls the look of the nitrous button and whether it can be pressed. Usage events fade the
 * pictures and change the size, while value events rotate the circles and enable or disable the
 * button. The interactable flag of the group also serves as memory: it tells the next value event
 * whether the look still has to change.
 */
#include "game/race/hud/NitrousButtonBehaviour.h"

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
    CarNitrous::nitrousUsage.Add(this, &NitrousButtonBehaviour::OnNitrousUsageChanged);
    CarNitrous::nitrousValueLeft.Add(this, &NitrousButtonBehaviour::OnNitrousValueChanged);
    localScale = scaled->transform.LocalScale();
    ShowReadyLook();
}
void NitrousButtonBehaviour::Deactivated() {
    CarNitrous::nitrousUsage.Remove(this);
    CarNitrous::nitrousValueLeft.Remove(this);
    fade.Stop();
    scaling.Stop();
    // Without this, a button that disappears while enlarged would take the enlarged scale as its
    // normal one in the next Activated and grow further with each use.
    scaled->transform.SetLocalScale(localScale);
}

// All four fades are inserted at time 0 and run together. The previous sequence is stopped first,
// because it would change the same alphas.
void NitrousButtonBehaviour::FadeTo(const Look& look) {
    fade.Stop();
    fade = TweenSequence(this);
    fade.Insert(0, TweenAlpha(*nitrousIcon, look.iconAlpha, tweenDuration));
    fade.Insert(0, TweenAlpha(*middleCircle, look.middleCircleAlpha, tweenDuration));
    fade.Insert(0, TweenAlpha(*outerCircle, look.otherCirclesAlpha, tweenDuration));
    fade.Insert(0, TweenAlpha(*innerCircle, look.otherCirclesAlpha, tweenDuration));
}

void NitrousButtonBehaviour::ShowReadyLook() {
    FadeTo({.iconAlpha = defaultStateAlphaValue + nitrousIconExtraAlpha,
            .middleCircleAlpha = defaultStateAlphaValue,
            .otherCirclesAlpha = defaultStateAlphaValue});
}

// The factor applies to the scale stored in Activated and not to the current one, so repeated
// calls do not add up.
void NitrousButtonBehaviour::ScaleTo(float factor) {
    scaling.Stop();
    scaling = TweenScale(scaled->transform, localScale * factor, tweenDuration);
}

void NitrousButtonBehaviour::RotateCircles(float degreesPerSecond) {
    const float degrees = degreesPerSecond * Time::Delta();
    outerCircle->transform.Rotate({0, 0, degrees});
    innerCircle->transform.Rotate({0, 0, -degrees});
}

void NitrousButtonBehaviour::OnNitrousUsageChanged(int type) {
    currentNitrousType = type;
    // Holds only until the next value event, which decides again. If a use ends with 20 in the
    // tank, that event finds the button enabled, fades the circles out and disables it.
    canvasGroup->SetInteractable(true);
    const bool isInUse = type != 0;
    if (isInUse) {
        constexpr float enlarged = 1.1f;
        FadeTo({.iconAlpha = inUseStateAlphaValue, .middleCircleAlpha = inUseStateAlphaValue, .otherCirclesAlpha = inUseStateAlphaValue});
        ScaleTo(enlarged);
    } else {
        ShowReadyLook();
        ScaleTo(1);
    }
}

void NitrousButtonBehaviour::OnNitrousValueChanged(float value, int type) {
    constexpr float oneBar = 30; // content of the tank that a single use takes
    const bool isInUse = type != 0;
    const bool isEnabled = canvasGroup->IsInteractable();
    if (isInUse) {
        RotateCircles(inUseCirclesRotationSpeed);
        // Once the use is over, the disabled state makes the next value event with at least one
        // bar show the ready look again.
        canvasGroup->SetInteractable(false);
    } else if (value >= oneBar) {
        if (isEnabled) {
            RotateCircles(circlesRotationSpeed);
        } else {
            // Runs once when the tank reaches one bar. After that the button is enabled, and
            // further events only rotate the circles.
            ShowReadyLook();
            canvasGroup->SetInteractable(true);
        }
    } else {
        // The outer circle has exactly this alpha once the fade to the ready look is complete. A
        // disabled button that still looks ready has to fade out. In other cases the fade has
        // already begun, and starting it again with each event would hold it up.
        const bool looksReady = outerCircle->GetAlpha() == defaultStateAlphaValue;
        if (!isEnabled && !looksReady) return;
        FadeTo({.iconAlpha = defaultStateAlphaValue, .middleCircleAlpha = defaultStateAlphaValue, .otherCirclesAlpha = 0});
        canvasGroup->SetInteractable(false);
    }
}

} // namespace zento
