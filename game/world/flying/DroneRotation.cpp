/*
 * Turns a parent object around the vertical axis through a pivot. The random speed is scaled by
 * the frame time, so slow frames turn the group further than short ones.
 */
#include "game/world/flying/DroneRotation.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<DroneRotation> droneRotation("DroneRotation");

void DroneRotation::Frame() {
    if (!_movingObjs || !_pivotObject) return;
    _rotationSpeed = Random::Range(2.0f, 10.0f);
    _movingObjs->transform.RotateAround(_pivotObject->transform.Position(), Vector3::Up(), _rotationSpeed * Time::Delta());
}

void DroneRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_movingObjs", _movingObjs)("_pivotObject", _pivotObject);
}

} // namespace zento
