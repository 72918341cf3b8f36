#include "game/economy/ArrowSound.h"

#include "engine/time/Time.h"
#include "game/core/audio/AudioManager.h"

#include <cmath>

namespace zento {

static const RegisterComponent<ArrowSound> arrowSound("ArrowSound");

static float PegsPassed(const Transform& wheel, int pegs) {
    return 0.5f - wheel.LocalEuler().z * float(pegs) / 360;
} // it turns clockwise, and rests between two

void ArrowSound::Activated() {
    if (wheel) passed = int(std::floor(PegsPassed(*wheel, pegs)));
}

void ArrowSound::Deactivated() { transform.SetLocalEuler({}); }

void ArrowSound::LateFrame() {
    constexpr float touching = 0.45f;   // the part of the way to the next peg on which this one is felt
    constexpr double mostOften = 0.045; // seconds; more is a buzz
    if (!wheel) return;
    const float way = PegsPassed(*wheel, pegs);
    const float whole = std::floor(way), rest = way - whole;
    transform.SetLocalEuler({0, 0, push * std::max(0.0f, (rest - 1 + touching) / touching)});
    if (std::exchange(passed, int(whole)) == int(whole) || Time::RealNow() < nextTick) return;
    nextTick = Time::RealNow() + mostOften;
    PlaySfx(SoundType::SpinTick);
}

void ArrowSound::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("wheel", wheel)("pegs", pegs)("push", push);
}

} // namespace zento
