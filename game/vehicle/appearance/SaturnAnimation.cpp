/*
 * Turns two objects around their y axes in each frame, by the same angle in opposite directions.
 */
#include "game/vehicle/appearance/SaturnAnimation.h"

#include "game/core/FrameRate.h"

namespace zento {

static const RegisterComponent<SaturnAnimation> saturnAnimation("SaturnAnimation");

void SaturnAnimation::Frame() {
    // Counts in frames of 1/60 second: at 30 frames per second, a speed of 2 gives 4 degrees.
    const float degrees = saturnRotationSpeed * FramesAt60Fps();
    if (saturn_Transform) saturn_Transform->transform.Rotate({0, degrees, 0});
    if (saturnRing_Transform) saturnRing_Transform->transform.Rotate({0, -degrees, 0});
}

void SaturnAnimation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("saturn_Transform", saturn_Transform)("saturnRing_Transform", saturnRing_Transform)("saturnRotationSpeed", saturnRotationSpeed);
}

} // namespace zento
