/*
 * Moves the angle of each joint at its own speed towards one end of its swing, lets it rest there
 * and sends it back. Limits and rests come from the row of swings with the same index as the
 * joint, and the pose function of that row makes a local rotation of the angle.
 */
#include "game/world/RobotArm.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<RobotArm> robotArm("RobotArm");

// Ends of the swing in degrees, with the rest there in seconds, and how the joint then stands.
struct Swing {
    float lowest, restLow, highest, restHigh;
    Vector3 (*pose)(float angle);
};
// The rows must stay in the order of joints, and a further joint needs a row of its own, since
// Frame reads both by one index.
static constexpr Swing swings[] = {
    {-30, 8, 30, 8,
     [](float angle) {
         return Vector3{0, angle, 0};
     }},
    {-45, 5, 10, 3,
     [](float angle) {
         return Vector3{angle, -40, 0};
     }},
    {-360, 10, 360, 10,
     [](float angle) {
         return Vector3{0, angle, 0};
     }},
};

void RobotArm::Frame() {
    const float seconds = Time::Delta();
    for (size_t i = 0; i < joints.size(); ++i) {
        Joint& joint = joints[i];
        const Swing& swing = swings[i];
        if (joint.pause > 0) {
            joint.pause -= seconds;
            continue;
        }
        const bool isForward = joint.direction == "forward";
        joint.angle += (isForward ? -joint.speed : joint.speed) * seconds;
        // The angle is not clamped: at 30 degrees a second and 0.02 s a frame, -29.8 becomes
        // -30.4, and the base then rests 8 s before it turns back.
        if (isForward ? joint.angle < swing.lowest : joint.angle > swing.highest) {
            joint.direction = isForward ? "backward" : "forward";
            joint.pause = isForward ? swing.restLow : swing.restHigh;
        }
        if (joint.joint) joint.joint->transform.SetLocalEuler(swing.pose(joint.angle));
    }
}

void RobotArm::Describe(Fields& fields) {
    Component::Describe(fields);
    auto& [base, hand, hook] = joints;
    fields("_baseJoint", base.joint)("_handJoint", hand.joint)("_hookJoint", hook.joint);
    fields("_baseJointRotationValue", base.angle)("_handJointRotationValue", hand.angle)("_hookJointRotationValue", hook.angle);
    fields("_baseJointRotationSpeed", base.speed)("_handJointRotationSpeed", hand.speed)("_hookJointRotationSpeed", hook.speed);
}

} // namespace zento
