/*
 * Flies an object to one unit above its parent's origin, turning two others about its line of
 * flight, and destroys it on arrival.
 */
#include "game/world/KeyTrail.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<KeyTrail> keyTrail("KeyTrail");

void KeyTrail::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rotator1", rotator1)("rotator2", rotator2)("rotatorSpeed", rotatorSpeed)("moveSpeed", moveSpeed);
}

void KeyTrail::Frame() {
    if (const SceneObject* box = object.Parent()) transform.LookAt(box->transform.Position());
    for (SceneObject* rotator : {rotator1.Get(), rotator2.Get()})
        if (rotator) rotator->transform.RotateAround(transform.Position(), transform.Forward(), rotatorSpeed * float(Random::Range(0, 360)) * Time::Delta());
    constexpr Vector3 overTheBox = Vector3::Up();
    // MoveTowards doesn't overshoot, so the test below is met in the end.
    transform.SetLocalPosition(MoveTowards(transform.LocalPosition(), overTheBox, moveSpeed * Time::Delta()));
    if (Distance(transform.LocalPosition(), overTheBox) < 1e-5f) World::Destroy(&object);
}

} // namespace zento
