#include "engine/time/Time.h"
#include "game/Game.h"

#include <cmath>

namespace zento {

// Circles round the middle of a scene and looks inwards.
class CameraMovement : public Component {
public:
    void Frame() override {
        const float time = float(Time::RealNow()), angle = time / 4;
        transform.SetPose({15 * std::cos(angle), 6 + 2 * std::sin(angle), 25 * std::sin(angle)}, Quaternion::FromEuler(0, -14.5f * time - 90, 0));
    }
};
static const RegisterComponent<CameraMovement> cameraMovement("CameraMovement");

// Swings to and fro in two directions, each at its own pace.
class SineMovementTest : public Component {
public:
    float amplitudeX = 10, amplitudeY = 5; // m
    float omegaX = 1, omegaZ = 5;          // radians a second
    float index = 0;                       // s
    float x = 0, z = 0;

    void FirstFrame() override { _startPosition = transform.LocalPosition(); }
    void Frame() override {
        index += Time::Delta();
        x = amplitudeX * std::cos(index * omegaX);
        z = amplitudeY * std::sin(index * omegaZ);
        transform.SetLocalPosition(_startPosition + Vector3{z, 0, x});
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("amplitudeX", amplitudeX)("amplitudeY", amplitudeY)("omegaX", omegaX)("omegaZ", omegaZ);
    }

private:
    Vector3 _startPosition;
};
static const RegisterComponent<SineMovementTest> sineMovementTest("SineMovementTest");

class SphereMovement : public Component {
public:
    float speed = 0; // m/s, ahead

    void Frame() override { transform.SetPosition(transform.Position() + transform.Forward() * (speed * Time::Delta())); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("speed", speed);
    }
};
static const RegisterComponent<SphereMovement> sphereMovement("SphereMovement");

// Fins that rise from the water and sink again.
class DynamicVfxTest : public Component {
public:
    Ref<Transform> sharkFins;
    float speed = 0, amplitude = 0; // radians a second; m

    void Frame() override {
        if (!sharkFins) return;
        Vector3 place = sharkFins->LocalPosition();
        place.y = amplitude * float(std::sin(Time::Now() * speed));
        sharkFins->SetLocalPosition(place);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("sharkFins", sharkFins)("speed", speed)("amplitude", amplitude);
    }
};
static const RegisterComponent<DynamicVfxTest> dynamicVfxTest("DynamicVfxTest");

} // namespace zento
