/*
 * Keeps its own copy of the angles, adds 100 degrees per second to y and wraps it, so 359 plus 2
 * becomes 1.
 */
#include "game/core/ui/Rotate.h"

#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<Rotate> registration("Rotate");

void Rotate::FirstFrame() { angle = transform.LocalEuler(); }

void Rotate::Frame() {
    constexpr float speed = 100; // degrees per second
    angle.y = std::fmod(angle.y + speed * Time::Delta(), 360.0f);
    transform.SetLocalEuler(angle);
}

} // namespace zento
