#pragma once
#include "game/Game.h"

#include <array>

namespace zento {

// Swings the three joints of an arm to and fro, with a rest at each end.
class RobotArm : public Component {
public:
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    struct Joint {
        Ref<SceneObject> joint;
        float angle = 0, speed = 0;        // degrees, degrees a second
        std::string direction = "forward"; // the angle falls; or "backward"
        float pause = 0;                   // s that it still rests
    };
    std::array<Joint, 3> joints{Joint{.speed = 30}, {.speed = 40}, {.speed = 150}}; // base, hand, hook
};

} // namespace zento
