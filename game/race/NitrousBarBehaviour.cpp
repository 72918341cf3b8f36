/*
 * Draws the nitrous gauge from two events of CarNitrous. One reports that a use starts or ends and
 * prepares the amounts for it; the other reports the value of the tank, from which the fills, the
 * moving mask, its highlight and the outline are updated. The value last shown is kept between the
 * calls, because the start of a single use and the glow of a full tank depend on it.
 */
#include "game/race/NitrousBarBehaviour.h"

#include "engine/math/Scalar.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/CarNitrous.h"

#include <cmath>

namespace zento {

static const RegisterComponent<NitrousBarBehaviour> nitrousBarBehaviour("NitrousBarBehaviour");

// The limits are values of the tank. Where the bars end on the picture is set separately by
// oneBarValue and twoBarValue, and FillAmountFinder() converts between the two scales.
constexpr float oneBar = 30, twoBars = 60, full = 90; // of the tank

void NitrousBarBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("filler", filler)("singleFill", singleFill)("doubleFill", doubleFill)("background", background);
    fields("outlineFullFillColor", outlineFullFillColor)("outlineSemiFillColor", outlineSemiFillColor)("mask", mask);
    fields("highlight", highlight)("highlightBG1", highlightBG1)("highlightBG2", highlightBG2)("maskXPos", maskXPos)("maskZRot", maskZRot);
    fields("firstBarGlowImage", firstBarGlowImage)("secondBarGlowImage", secondBarGlowImage)("fullBarGlowImage", fullBarGlowImage);
    fields("oneBarValue", oneBarValue)("twoBarValue", twoBarValue);
}

void NitrousBarBehaviour::Created() {
    // MaskUpdater() changes only x and the z angle, and takes the other coordinates from these
    // initial values.
    maskPosition = mask->AnchoredPosition();
    maskRotation = mask->transform.LocalEuler();
    for (const auto& glow : {highlight, highlightBG1, highlightBG2, firstBarGlowImage, secondBarGlowImage, fullBarGlowImage}) glow->SetAlpha(0);
}

void NitrousBarBehaviour::Activated() {
    CarNitrous::nitrousUsage.Add(this, &NitrousBarBehaviour::NitrousUsage);
    CarNitrous::nitrousValueLeft.Add(this, &NitrousBarBehaviour::NitrousValueLeft);
}
void NitrousBarBehaviour::Deactivated() {
    CarNitrous::nitrousUsage.Remove(this);
    CarNitrous::nitrousValueLeft.Remove(this);
}

// The middle bar is drawn longer than the others.
float NitrousBarBehaviour::FillAmountFinder(float value) const {
    // With the default fields, 15 gives 0.155, 45 gives 0.31 + 0.5 * 0.38 = 0.5, and 75 gives 0.69
    // + 0.5 * 0.31 = 0.845. The last bar is as long as the first, so a full tank gives 1 only if
    // oneBarValue and twoBarValue add up to 1.
    if (value <= oneBar) return std::max(value, 0.0f) / oneBar * oneBarValue;
    if (value <= twoBars) return oneBarValue + (value - oneBar) / oneBar * (twoBarValue - oneBarValue);
    return twoBarValue + std::min((value - twoBars) / oneBar, 1.0f) * oneBarValue;
}

void NitrousBarBehaviour::NitrousUsage(int type) {
    if (type == 1) {
        fillerAmount = 0;
        // The part above the last whole bar is left out of the picture while one bar burns. At 75
        // it is 15, so the single fill starts at 60 and has dropped to 30 when the tank is at 45.
        oneBarReductionExtraValue = nitrousValue >= full ? 0 : nitrousValue - (nitrousValue < twoBars ? oneBar : twoBars);
    } else if (type == 0 && nitrousType != 0) {
        fillerAmount = FillAmountFinder(nitrousValue);
        // Set to the bars that are left, so that ChooseAmounts() doesn't take them for newly
        // filled ones and flash their glow.
        singleAmount = nitrousValue < twoBars ? oneBarValue : twoBarValue;
        doubleAmount = 0;
    }
    nitrousType = type;
}

void NitrousBarBehaviour::NitrousValueLeft(float value, int type) {
    nitrousType = type;
    HighlightUpdater(value);
    MaskUpdater(type == 1 ? value - oneBarReductionExtraValue : value);
    background->SetColour(nitrousValue >= full || type == 2 ? outlineFullFillColor : outlineSemiFillColor);
    const Look look = ChooseAmounts(value);
    // Stored after ChooseAmounts(), which compares the new value with the previous one to notice
    // that the tank has just become full.
    nitrousValue = value;
    ShowFills(look);
}

NitrousBarBehaviour::Look NitrousBarBehaviour::ChooseAmounts(float value) {
    const float amount = FillAmountFinder(value);
    if (nitrousType == 1) {
        singleAmount = FillAmountFinder(value - oneBarReductionExtraValue);
        return Look::Single;
    }
    if (nitrousType == 2 || value >= full) {
        doubleAmount = singleAmount = fillerAmount = amount;
        if (nitrousType == 0 && value > nitrousValue) Flash(fullBarGlowImage, fullBarGlow);
        return Look::Full;
    }
    fillerAmount = amount;
    if (value < oneBar) {
        singleAmount = doubleAmount = 0;
        return Look::Empty;
    }
    const bool hasTwo = value >= twoBars;
    // The glow flashes only when the number of whole bars changes: from 29 to 31, singleAmount
    // goes from 0 to oneBarValue, and from 31 to 45 it stays the same. The exact comparison works
    // because singleAmount is copied from these same fields.
    if (const float bars = hasTwo ? twoBarValue : oneBarValue; singleAmount != bars) {
        singleAmount = bars;
        if (hasTwo) Flash(secondBarGlowImage, secondBarGlow);
        else Flash(firstBarGlowImage, firstBarGlow);
    }
    return Look::Bars;
}

void NitrousBarBehaviour::ShowFills(Look look) {
    filler->SetAlpha(look != Look::Full);
    singleFill->SetAlpha(look == Look::Bars || look == Look::Single);
    doubleFill->SetAlpha(look == Look::Full);
    constexpr float smoothTime = 0.05f;
    // Only this fill glides to its amount; the other two jump. fillerVelRef carries the speed of
    // the movement from one call to the next.
    filler->SetFillAmount(SmoothDamp(filler->FillAmount(), fillerAmount, fillerVelRef, smoothTime, Time::Delta()));
    singleFill->SetFillAmount(singleAmount);
    doubleFill->SetFillAmount(doubleAmount);
}

void NitrousBarBehaviour::Flash(const Ref<Picture>& glow, Sequence& flash) {
    // A flash that is still running is stopped first, or two sequences would change the same
    // alpha.
    flash.Stop();
    glow->SetAlpha(0);
    flash = TweenSequence(this);
    flash.Append(TweenAlpha(*glow, 1, 0.3f)).Append(TweenAlpha(*glow, 0, 0.7f));
}

// The glow at the head of the fill flickers with every twentieth of the gauge.
void NitrousBarBehaviour::HighlightUpdater(float value) {
    // The mask still has its position from the previous call here. With the default fields, it is
    // right of -180 once the fill amount exceeds about 0.059, so the highlight goes out shortly
    // before the gauge is empty.
    const bool isShown = nitrousType != 0 && mask->AnchoredPosition().x > -maskXPos;
    for (const auto& ground : {highlightBG1, highlightBG2}) ground->SetAlpha(isShown ? 0.6f : 0);
    if (!isShown) return highlight->SetAlpha(0);
    constexpr float turn = 90; // degrees a second
    highlightBG1->transform.Rotate({0, 0, turn * Time::Delta()});
    highlightBG2->transform.Rotate({0, 0, -turn * Time::Delta()});
    constexpr float wave = 0.05f, half = wave / 2;
    const float at = std::fmod(FillAmountFinder(value), wave);
    // In the first half of a wave, the alpha rises from 0.9 towards 1; in the second half, it
    // falls from 0.9 towards 0.8. For example, 0.0125 gives 0.95 and 0.0375 gives 0.85.
    highlight->SetAlpha(0.9f + 0.1f * (at < half ? at / half : (half - at) / half));
}

void NitrousBarBehaviour::MaskUpdater(float value) {
    const float amount = FillAmountFinder(value);
    // With the default maskXPos, an amount of 0.5 puts the mask at 0 and an amount of 1 at 180.
    // Below the middle, it is moved further left, by up to 24 at an amount of 0.
    float x = 2 * maskXPos * amount - 180;
    if (amount < 0.5f) x -= (1 - 2 * amount) * 24;
    mask->SetAnchoredPosition({x, maskPosition.y});
    // The mask keeps its full tilt along the first bar, turns along the middle one and keeps the
    // opposite tilt along the last. With the default fields, the angle goes from 45 through 0 at a
    // tank value of 45 to -45. The two bar values must differ, because their difference is the
    // divisor.
    const float between = Clamp01((amount - oneBarValue) / (twoBarValue - oneBarValue));
    mask->transform.SetLocalEuler({maskRotation.x, maskRotation.y, maskZRot - 2 * maskZRot * between});
}

} // namespace zento
