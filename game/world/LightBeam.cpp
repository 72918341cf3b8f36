#include "game/world/LightBeam.h"

#include "engine/time/Tween.h"

namespace zento {

static const RegisterComponent<LightBeam> lightBeam("LightBeam");

void LightBeam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("time", time);
}

void LightBeam::FirstFrame() {
    constexpr float width = 100; // degrees
    // Not by its angles: over the top they turn round.
    TweenBetween(
        0.0f, width, time, [this, start = transform.LocalRotation()](float angle) { transform.SetLocalRotation(start * Quaternion::FromEuler(angle, 0, 0)); },
        this)
        .Repeat(endless, Loop::Yoyo);
}

} // namespace zento
