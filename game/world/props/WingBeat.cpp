/*
 * Turns the two wings by opposite angles that follow a sine wave, so both tips rise and fall
 * together.
 */
#include "game/world/props/WingBeat.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<WingBeat> wingBeat("WingBeat");

void WingBeat::Created() {
    left = object.Find("Left");
    right = object.Find("Right");
    // A random start keeps the birds of a flock from beating in step.
    phase = Random::Range(0.0f, 2 * pi);
}

void WingBeat::Frame() {
    if (!left || !right) return;
    // At 1.6 beats per second, 0.1 s adds 0.16 of a full circle. The remainder keeps the phase
    // small and therefore precise.
    phase = std::fmod(phase + Time::Delta() * beats * 2 * pi, 2 * pi);
    const float angle = std::sin(phase) * reach;
    left->transform.SetLocalEuler({0, 0, -angle});
    right->transform.SetLocalEuler({0, 0, angle});
}

void WingBeat::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("beats", beats)("reach", reach);
}

} // namespace zento
