/*
 * Flies the object through its parent's local space to a point one unit above the parent, while
 * two lights circle around its viewing direction, and destroys it on arrival.
 */
#include "game/combat/pickups/KeyTrail.h"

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
    if (const SceneObject* mysteryBox = object.Parent()) transform.LookAt(mysteryBox->transform.Position());

    for (SceneObject* rotator : {rotator1.Get(), rotator2.Get()}) {
        if (!rotator) continue;
        // The step scales with the frame time. For example, a drawn 180 in a frame of 0.02 s gives
        // 2 * 180 * 0.02 = 7.2 degrees.
        const float degrees = rotatorSpeed * float(Random::Range(0, 360)) * Time::Delta();
        rotator->transform.RotateAround(transform.Position(), transform.Forward(), degrees);
    }

    constexpr Vector3 aboveTheBox = Vector3::Up(); // local position, because the box is the parent
    transform.SetLocalPosition(MoveTowards(transform.LocalPosition(), aboveTheBox, moveSpeed * Time::Delta()));
    const bool hasArrived = Distance(transform.LocalPosition(), aboveTheBox) < 1e-5f;
    if (hasArrived) World::Destroy(&object);
}

} // namespace zento
