/*
 * Turns the events of CarNitrous into the nitrous gauge. A usage event prepares the amounts for
 * the start or the end of a use. A value event then moves the glow, picks a state and sets the
 * length and visibility of the fill pictures from it. There is no frame update here, so the
 * smoothing and the rotating rays advance only when a value event arrives.
 */
#include "game/race/hud/NitrousBarBehaviour.h"

#include "engine/math/Scalar.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/CarNitrous.h"

#include <cmath>

namespace zento {

static const RegisterComponent<NitrousBarBehaviour> nitrousBarBehaviour("NitrousBarBehaviour");

// Contents of the tank.
constexpr float oneBar = 30;
constexpr float twoBars = 60;
constexpr float fullTank = 90;

// Values of nitrousType.
constexpr int notInUse = 0;
constexpr int singleUse = 1;
constexpr int doubleUse = 2;

void NitrousBarBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("filler", filler)("singleFill", singleFill)("doubleFill", doubleFill)("background", background);
    fields("outlineFullFillColor", outlineFullFillColor)("outlineSemiFillColor", outlineSemiFillColor)("mask", mask);
    fields("highlight", highlight)("highlightBG1", highlightBG1)("highlightBG2", highlightBG2)("maskXPos", maskXPos)("maskZRot", maskZRot);
    fields("firstBarGlowImage", firstBarGlowImage)("secondBarGlowImage", secondBarGlowImage)("fullBarGlowImage", fullBarGlowImage);
    fields("oneBarValue", oneBarValue)("twoBarValue", twoBarValue);
}

void NitrousBarBehaviour::Created() {
    // MaskUpdater changes only x of the position and z of the rotation. The other parts are kept
    // from here.
    maskPosition = mask->AnchoredPosition();
    maskRotation = mask->transform.LocalEuler();
    for (const auto& fill : {filler, singleFill, doubleFill}) fill->SetFillAmount(0);
    for (const auto& glow : {highlight, highlightBG1, highlightBG2, firstBarGlowImage, secondBarGlowImage, fullBarGlowImage}) glow->SetAlpha(0);
}

void NitrousBarBehaviour::Activated() {
    CarNitrous::nitrousUsage.Add(this, &NitrousBarBehaviour::OnNitrousUsageChanged);
    CarNitrous::nitrousValueLeft.Add(this, &NitrousBarBehaviour::OnNitrousValueChanged);
}
void NitrousBarBehaviour::Deactivated() {
    CarNitrous::nitrousUsage.Remove(this);
    CarNitrous::nitrousValueLeft.Remove(this);
}

// The three bars hold the same amount, but the middle bar is drawn longer.
float NitrousBarBehaviour::FillAmountFinder(float value) const {
    // With the default bar ends, a content of 15 gives 0.155, 45 gives 0.5 and 75 gives 0.845. The
    // last bar is as long as the first, so a full tank gives exactly 1 only if oneBarValue and
    // twoBarValue add up to 1. Content below 0 or above 90 is limited to the ends.
    if (value <= oneBar) return std::max(value, 0.0f) / oneBar * oneBarValue;
    if (value <= twoBars) return oneBarValue + (value - oneBar) / oneBar * (twoBarValue - oneBarValue);
    return twoBarValue + std::min((value - twoBars) / oneBar, 1.0f) * oneBarValue;
}

void NitrousBarBehaviour::OnNitrousUsageChanged(int type) {
    // Compares with the previous type, so it has to come before nitrousType is replaced at the
    // end.
    const bool hasEnded = type == notInUse && nitrousType != notInUse;
    if (type == singleUse) {
        const float wholeBars = nitrousValue < twoBars ? oneBar : twoBars;
        // For a content of 75, the extra value is 15 and the gauge drains from 60. A full tank has
        // nothing to hide and drains from 90.
        oneBarReductionExtraValue = nitrousValue >= fullTank ? 0 : nitrousValue - wholeBars;
        // The filler stays visible during a single use, so it has to shrink away for singleFill
        // alone to show the draining bars.
        fillerAmount = 0;
    } else if (hasEnded) {
        // The hidden remainder appears again. If 45 is left, the filler goes to 0.5 while
        // singleFill shows one bar at 0.31.
        fillerAmount = FillAmountFinder(nitrousValue);
        singleAmount = nitrousValue < twoBars ? oneBarValue : twoBarValue; // otherwise the bars that are left would flash as if they were new
        doubleAmount = 0;
    }
    nitrousType = type;
}

void NitrousBarBehaviour::OnNitrousValueChanged(float value, int type) {
    // Stored first, because the methods called below read the type from the field.
    nitrousType = type;
    HighlightUpdater(value);
    MaskUpdater(type == singleUse ? value - oneBarReductionExtraValue : value);
    background->SetColour(nitrousValue >= fullTank || type == doubleUse ? outlineFullFillColor : outlineSemiFillColor);

    const GaugeState state = StateFor(value);
    UpdateFillAmounts(state, value);
    ShowFills(state);
    // Replaced last, because UpdateFillAmounts compares the new value with the previous one.
    nitrousValue = value;
}

// The use is checked before the content. A single use that starts with a full tank therefore
// drains singleFill and not doubleFill.
NitrousBarBehaviour::GaugeState NitrousBarBehaviour::StateFor(float value) const {
    if (nitrousType == singleUse) return GaugeState::SingleUse;
    if (nitrousType == doubleUse || value >= fullTank) return GaugeState::FullOrDoubleUse;
    return value < oneBar ? GaugeState::LessThanOneBar : GaugeState::WholeBars;
}

// Sets the target length of the fill pictures. Lets a bar flash if it has become full since the last update.
void NitrousBarBehaviour::UpdateFillAmounts(GaugeState state, float value) {
    switch (state) {
    case GaugeState::LessThanOneBar:
        fillerAmount = FillAmountFinder(value);
        singleAmount = 0;
        doubleAmount = 0;
        break;
    case GaugeState::WholeBars: {
        fillerAmount = FillAmountFinder(value);
        const bool hasTwoBars = value >= twoBars;
        const float wholeBarsAmount = hasTwoBars ? twoBarValue : oneBarValue;
        // singleAmount remembers which bars have already been announced. When the content rises
        // from 29 to 31, it changes from 0 to 0.31 and the first bar flashes once. The exact
        // comparison works because the amount was copied from the same fields.
        if (singleAmount == wholeBarsAmount) break;
        singleAmount = wholeBarsAmount;
        if (hasTwoBars) Flash(secondBarGlowImage, secondBarGlow);
        else Flash(firstBarGlowImage, firstBarGlow);
        break;
    }
    case GaugeState::SingleUse: singleAmount = FillAmountFinder(value - oneBarReductionExtraValue); break;
    case GaugeState::FullOrDoubleUse: {
        fillerAmount = FillAmountFinder(value);
        singleAmount = fillerAmount;
        doubleAmount = fillerAmount;
        // Only a rising content counts, so a full tank that is reported again does not flash
        // again.
        const bool hasBecomeFull = nitrousType == notInUse && value > nitrousValue;
        if (hasBecomeFull) Flash(fullBarGlowImage, fullBarGlow);
        break;
    }
    }
}

void NitrousBarBehaviour::ShowFills(GaugeState state) {
    const bool isFull = state == GaugeState::FullOrDoubleUse;
    const bool showsWholeBars = state == GaugeState::WholeBars || state == GaugeState::SingleUse;
    filler->SetAlpha(isFull ? 0 : 1);
    singleFill->SetAlpha(showsWholeBars ? 1 : 0);
    doubleFill->SetAlpha(isFull ? 1 : 0);

    constexpr float smoothTime = 0.05f; // seconds
    // Only the filler glides to its target. The other two fills jump, so a whole bar appears at
    // once.
    filler->SetFillAmount(SmoothDamp(filler->FillAmount(), fillerAmount, fillerVelRef, smoothTime, Time::Delta()));
    singleFill->SetFillAmount(singleAmount);
    doubleFill->SetFillAmount(doubleAmount);
}

void NitrousBarBehaviour::Flash(const Ref<Picture>& glow, Sequence& flash) {
    constexpr float fadeInTime = 0.3f;  // seconds
    constexpr float fadeOutTime = 0.7f; // seconds
    // A flash that is still running is cut off and starts again from transparent, so that two
    // sequences never change the same picture.
    flash.Stop();
    glow->SetAlpha(0);
    flash = TweenSequence(this);
    flash.Append(TweenAlpha(*glow, 1, fadeInTime)).Append(TweenAlpha(*glow, 0, fadeOutTime));
}

void NitrousBarBehaviour::HighlightUpdater(float value) {
    const bool isInUse = nitrousType != notInUse;
    // Uses the position from the previous update, because MaskUpdater runs after this method. With
    // the default values, the extra offset takes the mask past this limit when less than about
    // 0.06 of the gauge is left, so the glow goes out shortly before the tank is empty.
    const bool isAtEmptyEnd = mask->AnchoredPosition().x <= -maskXPos;
    const bool isShown = isInUse && !isAtEmptyEnd;
    for (const auto& ray : {highlightBG1, highlightBG2}) ray->SetAlpha(isShown ? 0.6f : 0);
    if (!isShown) {
        highlight->SetAlpha(0);
        return;
    }
    constexpr float rotationSpeed = 90; // degrees per second
    highlightBG1->transform.Rotate({0, 0, rotationSpeed * Time::Delta()});
    highlightBG2->transform.Rotate({0, 0, -rotationSpeed * Time::Delta()});

    // While the fill shrinks, the glow flickers between an alpha of 0.8 and 1.
    constexpr float flickerLength = 0.05f; // the part of the gauge that drains during one flicker
    constexpr float halfLength = flickerLength / 2;
    const float position = std::fmod(FillAmountFinder(value), flickerLength);
    // A position of 0.0125 gives 0.5 and an alpha of 0.95. A position of 0.0375 gives -0.5 and an
    // alpha of 0.85.
    const float flicker = position < halfLength ? position / halfLength : (halfLength - position) / halfLength; // -1 to 1
    highlight->SetAlpha(0.9f + 0.1f * flicker);
}

// Moves the mask to the end of the fill. On the middle bar, the mask turns gradually from one tilt to the opposite one.
void NitrousBarBehaviour::MaskUpdater(float value) {
    constexpr float leftEndX = -180;  // left end of the gauge in UI units
    constexpr float extraOffset = 24; // moves the mask further to the left at the empty end, and less towards the middle
    const float amount = FillAmountFinder(value);
    // With a maskXPos of 180, the amounts 0, 0.5 and 1 give -204, 0 and 180. The extra offset
    // fades out towards the middle, so the movement has no jump there.
    float x = 2 * maskXPos * amount + leftEndX;
    if (amount < 0.5f) x -= (1 - 2 * amount) * extraOffset;
    mask->SetAnchoredPosition({x, maskPosition.y});

    // Stays 0 on the first bar and 1 on the last. With a maskZRot of 45, the tilt is 45 degrees,
    // then 0 in the middle of the gauge, and then -45.
    const float middleBarFraction = Clamp01((amount - oneBarValue) / (twoBarValue - oneBarValue));
    mask->transform.SetLocalEuler({maskRotation.x, maskRotation.y, maskZRot - 2 * maskZRot * middleBarFraction});
}

} // namespace zento
