#pragma once
#include "game/Game.h"

namespace zento {

enum class BladeType : int { Front = 0, Side = 1, Back = 2 };

// Spins the blades of a car's armour. Neighbouring blades spin in opposite directions. The front blades don't spin.
class ArmourBlades : public Component {
public:
    BladeType bladeType = BladeType::Front;
    std::vector<Ref<SceneObject>> bladeTransforms;
    float rotationSpeed = 10;    // degrees per second
    bool invertRotation = false; // reverses the direction of every blade
    void Frame() override { BladeRotation(); }
    void Describe(Fields& fields) override;

private:
    void BladeRotation();
};

} // namespace zento
