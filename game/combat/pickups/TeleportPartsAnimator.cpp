/*
 * Starts one endless tween that scales the object linearly to MaxScale and back; speed is its
 * duration, so a larger value makes it slower.
 */
#include "game/combat/pickups/TeleportPartsAnimator.h"

#include "engine/time/Tween.h"

namespace zento {

static const RegisterComponent<TeleportPartsAnimator> teleportPartsAnimator("TeleportPartsAnimator");

void TeleportPartsAnimator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("MaxScale", MaxScale)("speed", speed);
}

void TeleportPartsAnimator::FirstFrame() { TweenScale(transform, MaxScale, speed).Eased(Ease::Linear).Repeat(endless, Loop::Yoyo); }

} // namespace zento
