#pragma once
#include "game/Game.h"

namespace zento {

// Gives a part of a car, such as a wheel, its own levels of detail once the car is built.
class AddLod : public Component {
public:
    void FirstFrame() override;

private:
    Routine WaitForCar();
    void Build(bool hasStrip);
};

} // namespace zento
