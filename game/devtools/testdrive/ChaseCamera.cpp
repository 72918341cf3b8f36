#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/Game.h"

namespace zento::testdrive {

// Follows behind and above its target, swinging out in bends.
class ChaseCamera : public Component {
public:
    static constexpr int frameOrder = 100; // after whoever moves the target
    Ref<SceneObject> target;
    float distance = 6.5f; // m
    float height = 2.3f;   // m
    float lookHeight = 1.0f;
    float smoothTime = 0.16f; // s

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
    float yaw = 0, yawSpeed = 0;
};
const RegisterComponent<ChaseCamera> chaseCamera("ChaseCamera");

} // namespace zento::testdrive
