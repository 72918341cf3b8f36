#pragma once
#include "game/Game.h"

namespace zento {

// Turns the windmills of a desert track, and the sign of its arcade.
class DesertPropsRotation : public Component {
public:
    std::vector<Ref<SceneObject>> windMillfan, woodenWindMillFan; // rotors
    std::vector<float> windMillRotationSpeed;                     // degrees a second, of each of the first
    float minWindMillSpeed = 50, maxWindMillSpeed = 100;
    Ref<SceneObject> arcadeBanner;
    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
