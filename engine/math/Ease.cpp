/*
 * Converts the elapsed fraction of an animation into its progress along a chosen curve. Only the
 * "In" curves have formulas of their own; the other forms mirror or join them. ApplyEase handles
 * both ends itself, so the formulas only run for fractions between 0 and 1.
 */
#include "engine/math/Ease.h"

#include <algorithm>
#include <cmath>

namespace engine {

std::span<const EnumName> NamesOf(Ease) {
    // Static, because the returned span only points to this array.
    static const EnumName names[] = {
        {int(Ease::Default), "default"},
        {int(Ease::Linear), "linear"},
        {int(Ease::InSine), "inSine"},
        {int(Ease::OutSine), "outSine"},
        {int(Ease::InOutSine), "inOutSine"},
        {int(Ease::InQuad), "inQuad"},
        {int(Ease::OutQuad), "outQuad"},
        {int(Ease::InOutQuad), "inOutQuad"},
        {int(Ease::InCubic), "inCubic"},
        {int(Ease::OutCubic), "outCubic"},
        {int(Ease::InOutCubic), "inOutCubic"},
        {int(Ease::InExpo), "inExpo"},
        {int(Ease::OutExpo), "outExpo"},
        {int(Ease::InOutExpo), "inOutExpo"},
        {int(Ease::InCirc), "inCirc"},
        {int(Ease::OutCirc), "outCirc"},
        {int(Ease::InOutCirc), "inOutCirc"},
        {int(Ease::InBack), "inBack"},
        {int(Ease::OutBack), "outBack"},
        {int(Ease::InOutBack), "inOutBack"},
        {int(Ease::InElastic), "inElastic"},
        {int(Ease::OutElastic), "outElastic"},
        {int(Ease::InOutElastic), "inOutElastic"},
    };
    return names;
}

// These functions are the "In" forms. `Out` and `InOut` derive the other forms from them.
static float Sine(float t) { return 1 - std::cos(t * pi / 2); }
static float Quad(float t) { return t * t; }
static float Cubic(float t) { return t * t * t; }
static float Expo(float t) {
    // The power below is 1/1024 at the start. This value is subtracted so that the curve starts exactly at 0.
    constexpr float valueAtStart = 1.0f / 1024;
    // The correction fades out towards the end: at t = 1 it is 0, and the result is exactly 1.
    return std::pow(2.0f, 10 * (t - 1)) - valueAtStart * (1 - t);
}
static float Circ(float t) { return 1 - std::sqrt(std::max(0.0f, 1 - t * t)); }
static float Back(float t) {
    constexpr float overshoot = 1.70158f; // makes the animation move backwards by up to 10 % first
    // Below 0 until t = 1.70158 / 2.70158, about 0.63, and lowest near t = 0.42. At t = 1, the
    // bracket is 1.
    return t * t * ((overshoot + 1) * t - overshoot);
}
static float Elastic(float t) {
    constexpr float period = 0.3f; // duration of one swing, as a fraction of the animation's duration
    // 1.075 is 1 + period / 4. At t = 1 the sine is therefore -1 and the result 1, so a new period
    // needs a new offset.
    return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1.075f) * 2 * pi / period);
}

// Turns the curve by half a turn. With Quad and t = 0.25, the result is 1 - 0.75 * 0.75 = 0.4375.
static float Out(float (*in)(float), float t) { return 1 - in(1 - t); }
// Each half runs the curve at double speed and half height. The halves meet at 0.5 because the
// curves reach 1 at their end. With Quad and t = 0.75, the result is 1 - 0.25 / 2 = 0.875.
static float InOut(float (*in)(float), float t) { return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2; }

float ApplyEase(Ease ease, float timeFraction) {
    const float t = timeFraction;
    // Elastic doesn't start exactly at 0, so this line also makes its start exact.
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    switch (ease) {
    case Ease::Linear: return t;
    case Ease::InSine: return Sine(t);
    case Ease::OutSine: return Out(Sine, t);
    case Ease::InOutSine: return InOut(Sine, t);
    case Ease::InQuad: return Quad(t);
    case Ease::Default:
    case Ease::OutQuad: return Out(Quad, t);
    case Ease::InOutQuad: return InOut(Quad, t);
    case Ease::InCubic: return Cubic(t);
    case Ease::OutCubic: return Out(Cubic, t);
    case Ease::InOutCubic: return InOut(Cubic, t);
    case Ease::InExpo: return Expo(t);
    case Ease::OutExpo: return Out(Expo, t);
    case Ease::InOutExpo: return InOut(Expo, t);
    case Ease::InCirc: return Circ(t);
    case Ease::OutCirc: return Out(Circ, t);
    case Ease::InOutCirc: return InOut(Circ, t);
    case Ease::InBack: return Back(t);
    case Ease::OutBack: return Out(Back, t);
    case Ease::InOutBack: return InOut(Back, t);
    case Ease::InElastic: return Elastic(t);
    case Ease::OutElastic: return Out(Elastic, t);
    case Ease::InOutElastic: return InOut(Elastic, t);
    }
    // Reached only if `ease` holds a number that isn't in the enum; the animation is then linear.
    return t;
}

} // namespace engine
