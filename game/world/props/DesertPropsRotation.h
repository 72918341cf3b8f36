#pragma once
#include "game/Game.h"

namespace zento {

// Turns the windmills beside a desert track and the sign of the amusement arcade.
class DesertPropsRotation : public Component {
public:
    std::vector<Ref<SceneObject>> windMillfan;       // rotors of the metal windmills
    std::vector<float> windMillRotationSpeed;        // degrees per second; the random speed of each rotor in `windMillfan`
    float minWindMillSpeed = 50;                     // degrees per second
    float maxWindMillSpeed = 100;                    // degrees per second
    std::vector<Ref<SceneObject>> woodenWindMillFan; // rotors of the wooden windmills; these all turn at the same speed
    Ref<SceneObject> arcadeBanner;

    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
