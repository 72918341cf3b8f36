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
    constexpr float hitRadius = 1, lostBelow = 30; // m
    const float step = Time::FixedDelta();
    const Vector3 place = transform.Position();
    const Vector3 next = place + (place - lastPos) + impulse * step + Vector3{0, -gravity, 0} * (step * step);
    transform.SetPosition(next);
    if (const Vector3 way = next - place; way.Length() > 0) transform.SetRotation(Quaternion::LookRotation(way));
    lastPos = place;
    impulse = {};
    // One that was led ahead of a moving target, or has missed, would fall for ever.
    if (Distance(place, targetPos) < hitRadius || place.y < targetPos.y - lostBelow) World::Destroy(&object);
}

} // namespace zento
