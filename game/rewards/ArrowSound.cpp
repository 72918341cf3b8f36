#include "game/rewards/ArrowSound.h"

#include "engine/time/Time.h"
#include "game/core/audio/AudioManager.h"

#include <cmath>

namespace zento {

static const RegisterComponent<ArrowSound> arrowSound("ArrowSound");

// Returns how many pegs have gone past the pointer since the wheel was upright. The fraction shows how close the next peg is.
static float PegsPassed(const Transform& wheel, int pegs) {
    constexpr float valueWhenUpright = 0.5f;                            // the pointer of an upright wheel is in the middle between two pegs
    return valueWhenUpright - wheel.LocalEuler().z * float(pegs) / 360; // the angle decreases, because the wheel turns clockwise
}

void ArrowSound::Activated() {
    if (wheel) lastPeg = int(std::floor(PegsPassed(*wheel, pegs)));
}

void ArrowSound::Deactivated() { transform.SetLocalEuler({}); }

void ArrowSound::LateFrame() {
    constexpr float contactFraction = 0.45f;  // distance over which a peg pushes the pointer; 1 is the distance between two pegs
    constexpr double minTickInterval = 0.045; // seconds; sounds that follow each other faster would merge into a buzz
    if (!wheel) return;
    const float pegsPassed = PegsPassed(*wheel, pegs);
    const float wholePegs = std::floor(pegsPassed);
    const float nextPegFraction = pegsPassed - wholePegs; // 0: the next peg is far away; 1: it goes past the pointer
    const float pushFraction = std::max(0.0f, (nextPegFraction - 1 + contactFraction) / contactFraction);
    transform.SetLocalEuler({0, 0, push * pushFraction});

    const bool hasPassedPeg = int(wholePegs) != lastPeg;
    lastPeg = int(wholePegs);
    if (!hasPassedPeg || Time::RealNow() < nextTick) return;
    nextTick = Time::RealNow() + minTickInterval;
    PlaySfx(SoundType::SpinTick);
}

void ArrowSound::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("wheel", wheel)("pegs", pegs)("push", push);
}

} // namespace zento
