#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/Game.h"

namespace zento::testdrive {

// A camera that follows behind and above its target. It turns with a short delay, so the car is seen slightly from the side in bends.
class ChaseCamera : public Component {
public:
    static constexpr int frameOrder = 100; // after the components that move the target
    Ref<SceneObject> target;
    float distance = 6.5f;    // metres behind the target
    float height = 2.3f;      // metres above the target
    float lookHeight = 1.0f;  // the camera looks at the point this many metres above the target
    float smoothTime = 0.16f; // seconds; roughly the delay of the turn

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("target", target)("distance", distance)("height", height)("lookHeight", lookHeight)("smoothTime", smoothTime);
    }
    void FirstFrame() override {
        if (target) yaw = target->transform.Euler().y;
    }
    void LateFrame() override {
        if (!target) return;
        yaw = SmoothDampAngle(yaw, target->transform.Euler().y, yawSpeed, smoothTime, Time::Delta());
        const Vector3 focus = target->transform.Position() + Vector3::Up() * lookHeight;
        transform.SetPosition(focus + Quaternion::FromEuler(0, yaw, 0) * Vector3{0, height - lookHeight, -distance});
        transform.LookAt(focus);
    }

private:
    float yaw = 0;      // degrees
    float yawSpeed = 0; // degrees per second
};
const RegisterComponent<ChaseCamera> chaseCamera("ChaseCamera");

} // namespace zento::testdrive
