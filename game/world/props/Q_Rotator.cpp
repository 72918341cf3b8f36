/*
 * Changes the configured speed once by a random amount, then turns the object at that fixed speed
 * in every frame.
 */
#include "game/world/props/Q_Rotator.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<Q_Rotator> rotator("Q_Rotator");

void Q_Rotator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rotSpeed", rotSpeed)("randVariance", randVariance);
}

void Q_Rotator::FirstFrame() {
    const auto randomChange = [](float maxChange) { return Random::Range(-maxChange, maxChange); };
    // A speed of 90 with a variance of 10 ends up between 80 and 100; a variance of 0 leaves it
    // unchanged.
    rotSpeed = rotSpeed + Vector3{randomChange(randVariance.x), randomChange(randVariance.y), randomChange(randVariance.z)};
}

void Q_Rotator::Frame() { transform.Rotate(rotSpeed * Time::Delta()); }

} // namespace zento
