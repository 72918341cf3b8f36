#pragma once
#include "game/Game.h"

namespace zento {

enum class BladeType : int { Front = 0, Side = 1, Back = 2 };

// Spins the blades of an armour, each against the next. Those in front stand still.
class ArmourBlades : public Component {
public:
    BladeType bladeType = BladeType::Front;
    std::vector<Ref<SceneObject>> bladeTransforms;
    float rotationSpeed = 10; // degrees a second
    bool invertRotation = false;
    void Frame() override { BladeRotation(); }
    void Describe(Fields& fields) override;

private:
    void BladeRotation();
};

} // namespace zento
