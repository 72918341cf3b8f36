#pragma once
#include "game/Game.h"

#include <array>

namespace zento {

// Swings the three joints of a robot arm back and forth. Each joint pauses at both ends of its movement.
class RobotArm : public Component {
public:
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    struct Joint {
        Ref<SceneObject> pivot;            // the object that rotates
        float angle = 0;                   // degrees
        float speed = 0;                   // degrees per second
        std::string direction = "forward"; // "forward" while the angle decreases, "backward" while it increases
        float pause = 0;                   // remaining seconds of the pause; 0 or less while the joint moves
    };
    std::array<Joint, 3> joints{Joint{.speed = 30}, {.speed = 40}, {.speed = 150}}; // base, hand, hook
};

} // namespace zento
