#include "game/world/props/LightBeam.h"

#include "engine/time/Tween.h"

namespace zento {

static const RegisterComponent<LightBeam> lightBeam("LightBeam");

void LightBeam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("time", time);
}

void LightBeam::FirstFrame() {
    constexpr float swingAngle = 100; // degrees
    const Quaternion startRotation = transform.LocalRotation();
    // Rotate relative to the start. The beam's own Euler angles can't be used, because they jump when the beam points straight up.
    const auto setAngle = [this, startRotation](float angle) { transform.SetLocalRotation(startRotation * Quaternion::FromEuler(angle, 0, 0)); };
    TweenBetween(0.0f, swingAngle, time, setAngle, this).Repeat(endless, Loop::Yoyo);
}

} // namespace zento
