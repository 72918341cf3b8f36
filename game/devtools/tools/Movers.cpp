#include "engine/time/Time.h"
#include "game/Game.h"

#include <cmath>

namespace zento {

// Moves a camera around the centre of the scene. The camera looks inwards.
class CameraMovement : public Component {
public:
    void Frame() override {
        const float seconds = float(Time::RealNow());
        const float angle = seconds / 4; // radians
        const Vector3 position{15 * std::cos(angle), 6 + 2 * std::sin(angle), 25 * std::sin(angle)};
        transform.SetPose(position, Quaternion::FromEuler(0, -14.5f * seconds - 90, 0));
    }
};
static const RegisterComponent<CameraMovement> cameraMovement("CameraMovement");

// Moves an object back and forth along the x and z axes.
class SineMovementTest : public Component {
public:
    // Despite their names, `amplitudeX`, `omegaX` and `x` belong to the movement along the z axis. `amplitudeY`, `omegaZ`
    // and `z` belong to the x axis.
    float amplitudeX = 10, amplitudeY = 5; // metres
    float omegaX = 1, omegaZ = 5;          // radians per second
    float x = 0, z = 0;                    // metres from the start position
    float index = 0;                       // seconds since the start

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

// Moves an object forwards at a constant speed.
class SphereMovement : public Component {
public:
    float speed = 0; // m/s

    void Frame() override { transform.SetPosition(transform.Position() + transform.Forward() * (speed * Time::Delta())); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("speed", speed);
    }
};
static const RegisterComponent<SphereMovement> sphereMovement("SphereMovement");

// Makes shark fins rise out of the water and sink again.
class DynamicVfxTest : public Component {
public:
    Ref<Transform> sharkFins;
    float speed = 0;     // radians per second
    float amplitude = 0; // metres

    void Frame() override {
        if (!sharkFins) return;
        Vector3 position = sharkFins->LocalPosition();
        position.y = amplitude * float(std::sin(Time::Now() * speed));
        sharkFins->SetLocalPosition(position);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("sharkFins", sharkFins)("speed", speed)("amplitude", amplitude);
    }
};
static const RegisterComponent<DynamicVfxTest> dynamicVfxTest("DynamicVfxTest");

} // namespace zento
