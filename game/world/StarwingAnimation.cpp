/*
 * Slides the two left parts along their local x until they are past their targets, and places the
 * right ones as their mirror image. The left parts have to move first, because the right ones are
 * worked out from their new places.
 */
#include "game/world/StarwingAnimation.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<StarwingAnimation> starwingAnimation("StarwingAnimation");

void StarwingAnimation::Frame() {
    if (!StarwingLeft0_Transform || !StarwingLeft1_Transform || !StarwingRight0_Transform || !StarwingRight1_Transform) return;
    const float step = StarwingLeft0_TargetPos * Time::Delta();
    const auto slide = [](SceneObject& part, float target, float x) {
        Vector3 place = part.transform.LocalPosition();
        // With a target of -0.5 and a step of -0.01, a part goes from -0.495 to -0.505 and then
        // stays. Right parts at a positive x never fall below a negative target; they come to rest
        // because the left ones do.
        if (place.x < target) return;
        place.x = x;
        part.transform.SetLocalPosition(place);
    };
    const auto across = [](const Ref<SceneObject>& part) { return part->transform.LocalPosition().x; };
    slide(*StarwingLeft1_Transform, StarwingLeft1_TargetPos, across(StarwingLeft1_Transform) + step);
    slide(*StarwingLeft0_Transform, StarwingLeft0_TargetPos, across(StarwingLeft0_Transform) + step);
    slide(*StarwingRight1_Transform, StarwingLeft1_TargetPos, step - across(StarwingLeft1_Transform));
    slide(*StarwingRight0_Transform, StarwingLeft0_TargetPos, step - across(StarwingLeft0_Transform));
}

void StarwingAnimation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("StarwingLeft0_Transform", StarwingLeft0_Transform)("StarwingLeft1_Transform", StarwingLeft1_Transform);
    fields("StarwingRight0_Transform", StarwingRight0_Transform)("StarwingRight1_Transform", StarwingRight1_Transform);
    fields("StarwingLeft0_TargetPos", StarwingLeft0_TargetPos)("StarwingLeft1_TargetPos", StarwingLeft1_TargetPos);
}

} // namespace zento
