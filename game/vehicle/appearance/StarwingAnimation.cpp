#include "game/vehicle/appearance/StarwingAnimation.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<StarwingAnimation> starwingAnimation("StarwingAnimation");

static float LocalX(const Ref<SceneObject>& part) { return part->transform.LocalPosition().x; }

// Moves the part to `newX`, unless it has already passed `stopX`. Parts move to the left, so `stopX` is negative.
static void SlideTo(const Ref<SceneObject>& part, float newX, float stopX) {
    Vector3 position = part->transform.LocalPosition();
    if (position.x < stopX) return;
    position.x = newX;
    part->transform.SetLocalPosition(position);
}

void StarwingAnimation::Frame() {
    if (!StarwingLeft0_Transform || !StarwingLeft1_Transform || !StarwingRight0_Transform || !StarwingRight1_Transform) return;
    const float step = StarwingLeft0_TargetPos * Time::Delta(); // negative, because the left parts move to the left
    SlideTo(StarwingLeft1_Transform, LocalX(StarwingLeft1_Transform) + step, StarwingLeft1_TargetPos);
    SlideTo(StarwingLeft0_Transform, LocalX(StarwingLeft0_Transform) + step, StarwingLeft0_TargetPos);
    // The right parts always follow the left parts. They are on the right side, so they never pass the negative `stopX`.
    SlideTo(StarwingRight1_Transform, step - LocalX(StarwingLeft1_Transform), StarwingLeft1_TargetPos);
    SlideTo(StarwingRight0_Transform, step - LocalX(StarwingLeft0_Transform), StarwingLeft0_TargetPos);
}

void StarwingAnimation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("StarwingLeft0_Transform", StarwingLeft0_Transform)("StarwingLeft1_Transform", StarwingLeft1_Transform);
    fields("StarwingRight0_Transform", StarwingRight0_Transform)("StarwingRight1_Transform", StarwingRight1_Transform);
    fields("StarwingLeft0_TargetPos", StarwingLeft0_TargetPos)("StarwingLeft1_TargetPos", StarwingLeft1_TargetPos);
}

} // namespace zento
