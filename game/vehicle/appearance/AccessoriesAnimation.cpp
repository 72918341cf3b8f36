/*
 * Moves a hovering part a little each frame by letting SmoothDamp chase a target. The sideways
 * target is one of two fixed ends, and Frame swaps them when the part gets close; the other two
 * axes get a small sine offset from where the part is now. multiplier and SmoothDampVelocity carry
 * the state from one frame to the next.
 */
#include "game/vehicle/appearance/AccessoriesAnimation.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<AccessoriesAnimation> accessoriesAnimation("AccessoriesAnimation");

void AccessoriesAnimation::Frame() {
    if (!accessoriesGO_Transform) return;
    constexpr float smoothTime = 2;           // seconds
    constexpr float turnBackDistance = 0.05f; // metres; the accessory turns back when it is this close to the end of its path
    const float seconds = Time::Delta();
    Transform& accessory = accessoriesGO_Transform->transform;
    const Vector3 position = accessory.LocalPosition();

    const auto floatingOffset = [seconds](float strength, float radiansPerSecond) {
        return strength * seconds * float(std::sin(Time::Now() * double(radiansPerSecond)));
    };
    const Vector3 target{
        moveXpos * multiplier,
        position.y + floatingOffset(floatingFrequency, floatingSpeedMultiplier),
        position.z + floatingOffset(floatingFrequency_Z, floatingSpeedMultiplier_Z),
    };
    const Vector3 newPosition = SmoothDamp(position, target, SmoothDampVelocity, smoothTime, seconds);
    accessory.SetLocalPosition(newPosition);

    // SmoothDamp slows down near its target, so the turn comes a little early. With moveXpos 0.3
    // and multiplier 1, the target is 0.3 and the part turns at 0.25; then the target is -0.3 and
    // it turns at -0.25.
    const bool isMovingLeft = target.x < 0;
    const bool isAtEnd = isMovingLeft ? newPosition.x <= target.x + turnBackDistance : newPosition.x >= target.x - turnBackDistance;
    if (isAtEnd) multiplier = -multiplier;
}

void AccessoriesAnimation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("accessoriesGO_Transform", accessoriesGO_Transform)("moveXpos", moveXpos)("multiplier", multiplier);
    fields("floatingFrequency", floatingFrequency)("floatingSpeedMultiplier", floatingSpeedMultiplier);
    fields("floatingFrequency_Z", floatingFrequency_Z)("floatingSpeedMultiplier_Z", floatingSpeedMultiplier_Z);
}

} // namespace zento
