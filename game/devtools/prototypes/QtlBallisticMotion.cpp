/*
 * Moves a projectile in fixed steps without storing a velocity: the distance between the last two
 * positions stands for it. Initialize sets both positions to the same point, so the projectile
 * starts at rest and gets its launch speed from AddImpulse.
 */
#include "game/devtools/prototypes/QtlBallisticMotion.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<QtlBallisticMotion> qtlBallisticMotion("QtlBallisticMotion");

void QtlBallisticMotion::Initialize(Vector3 position, Vector3 target, float newGravity) {
    transform.SetPosition(position);
    lastPos = position;
    targetPos = target;
    gravity = newGravity;
}

void QtlBallisticMotion::FixedStep() {
    const float timeStep = Time::FixedDelta();
    const Vector3 position = transform.Position();
    const Vector3 lastMove = position - lastPos;
    // An impulse of 10 m/s with a step of 0.02 s adds 0.2 m to this move, and lastMove carries it
    // into the following steps.
    const Vector3 newPosition = position + lastMove + impulse * timeStep + Vector3{0, -gravity, 0} * (timeStep * timeStep);
    transform.SetPosition(newPosition);
    const Vector3 newMove = newPosition - position;
    if (newMove.Length() > 0) transform.SetRotation(Quaternion::LookRotation(newMove));
    lastPos = position;
    // An impulse that stayed set would speed up the projectile in each step.
    impulse = {};

    constexpr float hitRadius = 1;            // metres
    constexpr float maxDepthBelowTarget = 30; // metres; a projectile that has missed is destroyed there
    const bool hasHit = Distance(position, targetPos) < hitRadius;
    const bool hasMissed = position.y < targetPos.y - maxDepthBelowTarget;
    if (hasHit || hasMissed) World::Destroy(&object);
}

} // namespace zento
