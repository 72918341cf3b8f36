#include "game/world/LightBeam.h"

#include "engine/time/Routine.h"
#include "engine/time/Tween.h"

namespace zento {

static const RegisterComponent<LightBeam> lightBeam("LightBeam");

void LightBeam::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("time", time);
}

void LightBeam::FirstFrame() { StartRoutine(SwingOn()); }

Routine LightBeam::SwingOn() {
    constexpr float width = 100; // degrees
    const float start = transform.LocalEuler().x;
    for (bool isOut = false;; isOut = !isOut) {
        const Tween swing = TweenTurn(transform, {start + (isOut ? width : 0), transform.LocalEuler().y, 0}, time);
        co_await swing;
    }
}

} // namespace zento
