#include "game/world/PropsRotation.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<PropsRotation> propsRotation("PropsRotation");

static Vector3 OnCircle(float radius, float degrees) {
    const float angle = degrees * degreesToRadians;
    return {std::sin(angle) * radius, 0, std::cos(angle) * radius};
}

PropsRotation::Flyer& PropsRotation::Spawn(const Ref<SceneObject>& original, Vector3 centre, float radius, float speed) {
    Flyer& flyer = flyers.emplace_back();
    flyer.object = &World::Copy(*original, &object);
    flyer.object->SetActive(true);
    flyer.centre = centre;
    flyer.radius = radius;
    flyer.angle = Random::Range(0.0f, 360.0f);
    flyer.speed = speed;
    return flyer;
}

void PropsRotation::InstantiateProps() {
    if (!flyers.empty()) return;
    turbineSpeeds.clear();
    for (size_t i = 0; i < turbines.size(); ++i) turbineSpeeds.push_back(Random::Range(25.0f, 60.0f));

    if (plane) Spawn(plane, {0, Random::Range(75.0f, 95.0f), 0}, 260, 7);
    if (bird) {
        const Vector3 flock = OnCircle(Random::Range(18.0f, 30.0f), Random::Range(0.0f, 360.0f));
        for (int i = Random::Range(7, 12); i > 0; --i) {
            Flyer& one = Spawn(bird, flock + Random::InUnitBall() * 5 + Vector3{0, 15, 0}, Random::Range(9.0f, 16.0f), Random::Range(24.0f, 34.0f));
            one.sway = 0.8f;
            one.leftWing = one.object->Find("Left");
            one.rightWing = one.object->Find("Right");
        }
    }
    if (balloons.empty()) return;
    const int count = Random::Range(4, 7);
    const float first = Random::Range(0.0f, 360.0f);
    for (int i = 0; i < count; ++i) { // all around, so that there is one wherever the camera looks
        const Ref<SceneObject>& original = balloons[size_t(i) % balloons.size()];
        const Vector3 place = OnCircle(Random::Range(110.0f, 190.0f), first + 360.0f * float(i) / float(count));
        if (!original) continue;
        Flyer& balloon = Spawn(original, place + Vector3{0, Random::Range(38.0f, 62.0f), 0}, 8, 2);
        balloon.sway = 2.5f;
        balloon.looksAhead = false;
    }
}

void PropsRotation::DestroyProps() {
    for (const Flyer& flyer : std::exchange(flyers, {}))
        if (flyer.object) World::Destroy(flyer.object);
}

void PropsRotation::Frame() {
    const float seconds = Time::Delta();
    for (size_t i = 0; i < turbineSpeeds.size(); ++i)
        if (turbines[i]) turbines[i]->transform.Rotate({0, 0, turbineSpeeds[i] * seconds});
    for (Flyer& flyer : flyers) {
        if (!flyer.object) continue;
        flyer.angle = std::fmod(flyer.angle + flyer.speed * seconds, 360.0f);
        const float phase = flyer.angle * degreesToRadians;
        Transform& place = flyer.object->transform;
        place.SetLocalPosition(flyer.centre + OnCircle(flyer.radius, flyer.angle) + Vector3{0, std::sin(phase * 3) * flyer.sway, 0});
        constexpr float bank = -18;
        if (flyer.looksAhead) place.SetLocalEuler({0, flyer.angle + 90, bank});
        if (!flyer.leftWing || !flyer.rightWing) continue;
        const float beat = std::sin(phase * 60) * 32; // many beats a round
        flyer.leftWing->transform.SetLocalEuler({0, 0, -beat});
        flyer.rightWing->transform.SetLocalEuler({0, 0, beat});
    }
}

void PropsRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("turbines", turbines)("plane", plane)("bird", bird)("balloons", balloons);
}

} // namespace zento
