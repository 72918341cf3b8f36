/*
 * Draws one random speed for each metal rotor on the first frame, then turns all rotors and the
 * banner a little in each frame. Every step is scaled by the frame time, so the speed doesn't
 * depend on the frame rate.
 */
#include "game/world/props/DesertPropsRotation.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<DesertPropsRotation> desertPropsRotation("DesertPropsRotation");

void DesertPropsRotation::FirstFrame() {
    // Frame reads the speeds with the index of the rotor, so both lists must keep the same length
    // and order.
    windMillRotationSpeed.resize(windMillfan.size());
    for (float& speed : windMillRotationSpeed) speed = Random::Range(minWindMillSpeed, maxWindMillSpeed);
}

void DesertPropsRotation::Frame() {
    constexpr float bannerSpeed = 40;         // degrees per second
    constexpr float woodenWindMillSpeed = 50; // degrees per second
    const float seconds = Time::Delta();
    for (size_t i = 0; i < windMillfan.size(); ++i)
        if (windMillfan[i]) windMillfan[i]->transform.Rotate({0, 0, -windMillRotationSpeed[i] * seconds});
    // At 40 degrees per second, a frame of 0.02 seconds turns the banner by 0.8 degrees.
    if (arcadeBanner) arcadeBanner->transform.Rotate({0, bannerSpeed * seconds, 0});
    for (const Ref<SceneObject>& rotor : woodenWindMillFan)
        if (rotor) rotor->transform.Rotate({-woodenWindMillSpeed * seconds, 0, 0});
}

void DesertPropsRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("windMillfan", windMillfan)("woodenWindMillFan", woodenWindMillFan)("arcadeBanner", arcadeBanner);
    fields("minWindMillSpeed", minWindMillSpeed)("maxWindMillSpeed", maxWindMillSpeed);
}

} // namespace zento
