/*
 * Moves a model in its local space from side to side, with a sine sway in y and z. Each frame
 * builds a target, lets SmoothDamp approach it, and flips the sign of multiplier near the end of
 * the way.
 */
#include "game/world/AccessoriesAnimation.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<AccessoriesAnimation> accessoriesAnimation("AccessoriesAnimation");

void AccessoriesAnimation::Frame() {
    if (!accessoriesGO_Transform) return;
    constexpr float smoothTime = 2, near = 0.05f; // s, m
    const float seconds = Time::Delta();
    Transform& model = accessoriesGO_Transform->transform;
    const Vector3 place = model.LocalPosition();
    // The sway is an offset from the current place, scaled by the frame time, not a position
    // around a fixed centre.
    const auto sway = [&](float frequency, float speed) { return frequency * seconds * float(std::sin(Time::Now() * double(speed))); };
    const Vector3 target{moveXpos * multiplier, place.y + sway(floatingFrequency, floatingSpeedMultiplier),
                         place.z + sway(floatingFrequency_Z, floatingSpeedMultiplier_Z)};
    const Vector3 moved = SmoothDamp(place, target, SmoothDampVelocity, smoothTime, seconds);
    model.SetLocalPosition(moved);
    // SmoothDamp slows down towards its target, so the turn comes 0.05 m early: at 0.25 and -0.25
    // for moveXpos 0.3 and multiplier 1.
    if (target.x < 0 ? moved.x <= target.x + near : moved.x >= target.x - near) multiplier = -multiplier;
}

void AccessoriesAnimation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("accessoriesGO_Transform", accessoriesGO_Transform)("moveXpos", moveXpos)("multiplier", multiplier);
    fields("floatingFrequency", floatingFrequency)("floatingSpeedMultiplier", floatingSpeedMultiplier);
    fields("floatingFrequency_Z", floatingFrequency_Z)("floatingSpeedMultiplier_Z", floatingSpeedMultiplier_Z);
}

} // namespace zento
