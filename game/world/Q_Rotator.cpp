/*
 * Adds a random part to the speed once, on the first frame, and then turns the object by speed
 * times frame length.
 */
#include "game/world/Q_Rotator.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<Q_Rotator> rotator("Q_Rotator");

void Q_Rotator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rotSpeed", rotSpeed)("randVariance", randVariance);
}

void Q_Rotator::FirstFrame() {
    const auto vary = [](float most) { return Random::Range(-most, most); };
    // A speed of 30 with a variance of 10 ends up between 20 and 40.
    rotSpeed = rotSpeed + Vector3{vary(randVariance.x), vary(randVariance.y), vary(randVariance.z)};
}

void Q_Rotator::Frame() { transform.Rotate(rotSpeed * Time::Delta()); }

} // namespace zento
