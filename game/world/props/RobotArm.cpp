/*
 * Runs each joint as a small state machine of its own: it moves until it passes a limit, turns
 * round, waits and moves back. The joints share no state, so they drift in and out of step.
 */
#include "game/world/props/RobotArm.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<RobotArm> robotArm("RobotArm");

struct SwingLimits {
    float minAngle;   // degrees
    float pauseAtMin; // seconds
    float maxAngle;   // degrees
    float pauseAtMax; // seconds
};
// Frame looks up the limits by joint index, so the rows must keep the order of `joints`.
static constexpr SwingLimits swingLimits[] = {
    {-30, 8, 30, 8},     // base
    {-45, 5, 10, 3},     // hand
    {-360, 10, 360, 10}, // hook
};

// The hand swings around its x axis with a fixed turn of -40 degrees around y; the other joints
// swing around y.
static Vector3 LocalAngles(size_t jointIndex, float angle) {
    constexpr size_t hand = 1;
    if (jointIndex == hand) return {angle, -40, 0};
    return {0, angle, 0};
}

void RobotArm::Frame() {
    const float seconds = Time::Delta();
    for (size_t i = 0; i < joints.size(); ++i) {
        Joint& joint = joints[i];
        if (joint.pause > 0) {
            joint.pause -= seconds;
            continue;
        }

        const SwingLimits& limits = swingLimits[i];
        if (joint.direction == "forward") {
            joint.angle -= joint.speed * seconds;
            // The angle may pass the limit by part of a step. It isn't clamped, because the new
            // direction brings it back after the pause. At 30 degrees per second, the base needs
            // about 2 seconds from -30 to 30, then waits 8.
            if (joint.angle < limits.minAngle) {
                joint.direction = "backward";
                joint.pause = limits.pauseAtMin;
            }
        } else {
            joint.angle += joint.speed * seconds;
            if (joint.angle > limits.maxAngle) {
                joint.direction = "forward";
                joint.pause = limits.pauseAtMax;
            }
        }
        if (joint.pivot) joint.pivot->transform.SetLocalEuler(LocalAngles(i, joint.angle));
    }
}

void RobotArm::Describe(Fields& fields) {
    Component::Describe(fields);
    auto& [base, hand, hook] = joints;
    fields("_baseJoint", base.pivot)("_handJoint", hand.pivot)("_hookJoint", hook.pivot);
    fields("_baseJointRotationValue", base.angle)("_handJointRotationValue", hand.angle)("_hookJointRotationValue", hook.angle);
    fields("_baseJointRotationSpeed", base.speed)("_handJointRotationSpeed", hand.speed)("_hookJointRotationSpeed", hook.speed);
}

} // namespace zento
